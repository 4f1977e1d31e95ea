/*
 * Keeps two tallies by thing id, uses and failures, and saves both with the game. Uses go up when
 * the player uses a limited thing, and CanUse compares them with the limit in its row. Failures
 * are added by callers, who ask CanFail whether the next try may still go wrong.
 */
#include "game/things/thing_system.h"

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/roles/role.h"
#include "game/things/thing_id.h"

namespace {
const auto type = engine::Register<ThingSystem, BaseScript>("ThingSystem");

constexpr int32_t kMoneySound = 7;
constexpr const char* kPoison = "6104";
}  // namespace

ThingSystem::ThingSystem() : GameSystem("thing") {}
ThingSystem::~ThingSystem() = default;

bool ThingSystem::CanUse(std::string_view id) const {
  const int32_t most = ThingId::UseMax(id);
  // With a limit of 3, counts 0 to 2 pass and 3 does not; a limit below 1 is no limit.
  return most < 1 || Count(id) < most;
}

int32_t ThingSystem::Fails(std::string_view id, int32_t missing) const {
  const int32_t* fails = fails_.Find(id);
  return fails ? *fails : missing;
}

int32_t ThingSystem::AddFail(std::string_view id, int32_t fails) {
  return fails_[id] = engine::Saturate(int64_t{fails_[id]} + fails);
}

bool ThingSystem::CanFail(std::string_view id, int32_t limit) const {
  // With a limit of 3, tallies 0 and 1 may fail once more, while at 2 the third try has to
  // succeed.
  return Fails(id) < limit - 1;
}

void ThingSystem::OnThingUse(Thing& thing) {
  const Role* owner = thing.FindOwner();
  // Unlimited things are not counted, so their tally stays as it was.
  if (owner && owner->IsPlayer() && thing.UseMax() > 0) ++uses_[thing.tid];
}

void ThingSystem::OnRoleSetThing(Role& role, Thing& thing, int32_t amount) {
  if (!role.IsPlayer() || amount < 1) return;
  if (thing.tid == kPoison) Game().AddStat("poison");
  if (thing.tid == kMoneyId) Screen::PlaySound(kMoneySound);
}

void ThingSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("uses", uses_);
  saved("fails", fails_);
}
