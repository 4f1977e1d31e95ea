// What walk-throughs can do with windows: "open UIBell 12", "close UIBell"; with lists:
// "expect-rows UIBell/guests 14", "tap UIBell/guests/3"; and with texts: "language zh".
#pragma once

void AddWalkSteps();
