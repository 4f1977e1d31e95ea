// What walk-throughs can do with windows: "open UIBell 12", "close UIBell"; and with texts:
// "language zh".
#pragma once

void AddWalkSteps();
