#include "game/roles/role_buffers.h"

#include <algorithm>

#include "framework/data/game_config.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_things.h"
#include "game/things/role_state_thing.h"
#include "game/things/thing_factory.h"

std::vector<Ref<RoleStateThing>> RoleBuffers::All() const {
  std::vector<Ref<RoleStateThing>> buffers;
  for (const auto& [key, thing] : role_.things->ByKey()) {
    if (thing->Kind() != ThingKind::RoleState) continue;
    auto* state = dynamic_cast<RoleStateThing*>(thing.get());
    if (state && state->IsBuffer()) buffers.emplace_back(state);
  }
  return buffers;
}

bool RoleBuffers::CanAdd() const { return All().size() < 4; }

bool RoleBuffers::CanOperate() const {
  return std::ranges::none_of(All(), [](const RoleStateThing* state) { return state->IsStun(); });
}

RoleStateThing* RoleBuffers::Add(std::string_view id, const VoidCallback& before) {
  const Ref<Thing> made = ThingFactory::Create(id);
  auto* state = dynamic_cast<RoleStateThing*>(made.get());
  return state ? Add(*state, before) : nullptr;
}

RoleStateThing* RoleBuffers::Add(RoleStateThing& state, const VoidCallback& before) {
  if (role_.body->IsSpEmpty()) return nullptr;
  std::vector<Ref<RoleStateThing>> alike = All();
  std::erase_if(alike, [&](const RoleStateThing* held) { return held->Mode() != state.Mode(); });
  if (!alike.empty()) {
    const RoleStateThing& held = *alike.front();
    if (state.Quality() < held.Quality()) return nullptr;
    const bool replaces = state.Quality() > held.Quality() || state.tid == held.tid;
    const auto limit = static_cast<size_t>(GameConfig::GlobalInt(180 + state.Mode()));
    if (!replaces) alike.resize(limit != 0 && alike.size() >= limit ? 1 : 0);
    for (const Ref<RoleStateThing>& ended : alike) ended->Expire();
  }
  if (role_.things->CanTake(state.tid, 1) == 0) return nullptr;
  if (before) before();
  role_.things->AddObject(state);
  return &state;
}
