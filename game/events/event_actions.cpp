#include "game/events/game_event.h"
void GameEvent::ChangeThings() {}
void GameEvent::ChangeAttributes() {}
void GameEvent::AgreeOnFights() {}
void GameEvent::ChangeRelations() {}
