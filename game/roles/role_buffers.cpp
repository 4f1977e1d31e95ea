/*
 * Finds the lasting states among a role's things and decides whether a new one may join them. It
 * keeps no list of its own, so each question goes through the things again.
 */
#include "game/roles/role_buffers.h"

#include <algorithm>

#include "framework/data/game_config.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_things.h"
#include "game/things/buffer_state.h"
#include "game/things/thing_factory.h"

std::vector<Ref<BufferState>> RoleBuffers::All() const {
  std::vector<Ref<BufferState>> buffers;
  for (const auto& [key, thing] : role_.things->ByKey()) {
    if (thing->Kind() != ThingKind::RoleState) continue;
    // The list holds references, so a state that expires while the list is walked stays alive.
    if (auto* state = dynamic_cast<BufferState*>(thing.get())) buffers.emplace_back(state);
  }
  return buffers;
}

bool RoleBuffers::CanAdd() const { return All().size() < 4; }

bool RoleBuffers::CanOperate() const {
  return std::ranges::none_of(All(), [](const BufferState* state) { return state->IsStun(); });
}

BufferState* RoleBuffers::Add(std::string_view id, const VoidCallback& before) {
  const Ref<Thing> made = ThingFactory::Create(id);
  // An id of something else gives null here and is refused.
  auto* state = dynamic_cast<BufferState*>(made.get());
  return state ? Add(*state, before) : nullptr;
}

BufferState* RoleBuffers::Add(BufferState& state, const VoidCallback& before) {
  // Without stamina nobody takes on a state.
  if (role_.body->IsSpEmpty()) return nullptr;
  std::vector<Ref<BufferState>> alike = All();
  std::erase_if(alike, [&](const BufferState* held) { return held->Mode() != state.Mode(); });
  if (!alike.empty()) {
    const BufferState& held = *alike.front();
    if (state.Quality() < held.Quality()) return nullptr;
    const bool replaces = state.Quality() > held.Quality() || state.tid == held.tid;
    const auto limit = static_cast<size_t>(GameConfig::GlobalInt(180 + state.Mode()));
    // Equals with different ids may stand side by side up to the mode's limit, where 0 means none.
    // With a limit of 2 and two held, the first one ends; with one held, none does.
    if (!replaces) alike.resize(limit != 0 && alike.size() >= limit ? 1 : 0);
    for (const Ref<BufferState>& ended : alike) ended->Expire();
  }
  if (role_.things->Admit(state.tid, 1) == 0) return nullptr;
  if (before) before();
  role_.things->AddObject(state);
  return &state;
}
