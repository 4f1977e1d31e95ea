// What walk-throughs can do with windows: "open UIBell 12", "close UIBell"; with lists:
// "expect-rows UIBell/guests 14", "tap UIBell/guests/3"; with tips, of which several can be on the
// screen: "expect-tip "The bell has been rung.""; and with texts: "language zh". Values of the
// running game go by their paths in event scripts: "set v.told 5", "expect-value r99998.age 18".
// "event exchange_code LANTERN" tells everybody of an event. "server start", "server answers" and
// "server dies" play the game's server.
// "life" begins one at once, without story, form and guide; "read" lets a round come to
// its end, closes its notices and gives the first answer to its questions.
#pragma once

void AddWalkSteps();
void AddDungeonSteps();  // a part of them
