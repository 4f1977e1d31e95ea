// Steps of walk-throughs that know this game, besides those for the pointer and the keyboard. The
// rows of a list go by their numbers: "tap UIBell/guests/3".
//
//   open UIBell 12                a window, with its parameter
//   close UIBell
//   language zh                   or en
//   pick BtnRoles 0 2             opens a picker with that button, and takes these rows of it;
//                                 without any as many as go
//   agree                         presses the button of the newest dialog that agrees
//   expect-rows UIBell/guests 14
//   expect-tip "It has rung."     one of those on the screen
//   wander 500 7                  presses 500 controls at random, from the seed 7
//
//   life                          begins one at once, without story, form and guide
//   life 0                        in the mode of that number
//   read                          lets a round come to its end: closes news, adverts and duels, and
//                                 gives the first answer to its questions
//   read question                 stops at one; so does "read advert"
//   event exchange_code LANTERN   tells everybody of it
//   happen 10040                  the game's own event of that number
//   task 101                      the player has it
//   achieve 23                    he has done all that it asks for
//   set v.told 5                  a value of the running game, by its path in event scripts
//   expect-value r99998.age 18
//   server start                  the game's own; "server deaf": one that never picks up
//   server sleeps                 until it "wakes"; or it "dies"
//   server answers                waits until it has, in no time of the game
//
//   gain atk 60000                the player has that much more of it
//   use 3451                      one of his things
//   follow 106016 ?               they are in his team; "?" is anybody who serves nobody
//   bond child 100001 100002      they are his children; or friend, lover, teacher, brother, enemy
//   feel 100004 6000              he has come to feel that for the player
//   fight 100001 ?                the player and his team against all of these, who have no luck at
//                                 evading, and he looks on
//
//   fly 34                        the player is in that place
//   rule 12                       he lives there and leads the force that holds it
//   stock 12 3101;5001-500        the place owns these things too
//   jail 25 100149                that place has caught him, and his own people miss him
//   take 8 34                     that force has the place from now on
//   attack 14 34                  those who are in the one place march on the other, and are there
//                                 in the next round
//   attack 14 34 900000           each of them strikes and parries with that
//
//   strong 40                     the player is at that level, and in good health
//   away                          he looks at something else for a moment, which saves the game
//   seek exit                     goes there in a dungeon, and fights whoever stands in the way;
//                                 also "event", or a thing's id
//   seek 3413 keys                with the arrow keys
//   meet                          walks up to whoever is nearest there
#pragma once

void AddWalkSteps();
void AddDungeonSteps();  // the last of them
