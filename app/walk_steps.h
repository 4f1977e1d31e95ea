// What walk-throughs can do with windows: "open UIBell 12", "close UIBell".
#pragma once

void AddWalkSteps();
