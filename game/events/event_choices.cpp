#include "game/events/game_event.h"
void GameEvent::Ask() {}
void GameEvent::RunOthers() {}
void GameEvent::DoSpecial() {}
