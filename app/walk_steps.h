// What walk-throughs can do with windows: "open UIBell 12", "close UIBell"; with lists:
// "expect-rows UIBell/guests 14", "tap UIBell/guests/3"; with tips, of which several can be on the
// screen: "expect-tip "The bell has been rung.""; and with texts: "language zh".
#pragma once

void AddWalkSteps();
