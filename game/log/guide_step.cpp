/*
 * Leads the player through numbered steps whose rows stand in the config table "guide". Init hangs
 * three methods on the hooks of the player's data: InitStep settles where to go on, Start shows a
 * step when IsTimeFor agrees, End hides it and stores the number that follows. The step under way
 * is held in current_, which Get fills and End clears.
 */
#include "game/log/guide_step.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/rect.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/core/screen_windows.h"
#include "game/maps/map_system.h"
#include "game/places/place.h"
#include "game/places/place_visitors.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"

namespace {

const auto type = engine::Register<GuideSystem, SystemBase>("GuideSystem");

constexpr int32_t kNameStep = 1;    // who the player is
constexpr int32_t kRoofStep = 401;  // his people have no place
constexpr int32_t kOwnPlaceStep = 402;
constexpr int32_t kGiftStep = 301, kFriendStep = 311;
constexpr const char* kGuide = "106016";  // she always has time
constexpr const char* kLoser = "100134";  // of the first bout

// Steps that point at somebody in a list: whom he can talk to, challenge, and meet a round later.
constexpr int32_t kPeopleStep = 103, kBoutStep = 108;
constexpr struct {
  int32_t step;
  const char* roleId;
} kPeople[] = {{kPeopleStep, kGuide}, {106, kLoser}, {kBoutStep, kLoser}};

// A missing row and an empty column both give an empty list, so callers needn't look at the row
// first.
std::vector<std::string> SplitColumn(const JsonObject* row, const char* column, char separator) {
  const std::string text = row ? row->Text(column) : "";
  return text.empty() ? std::vector<std::string>() : engine::text::Split(text, separator);
}

bool HasUnused(const Role& player, ThingKind kind) {
  return std::ranges::any_of(player.things->All(kind),
                             [](const Ref<Thing>& thing) { return !thing->Equipped(); });
}

// Some steps wait until the player has what they are about.
bool IsTimeFor(int32_t step) {
  // Both may be null, so each case that uses them asks first; the last two lean on isLord, which
  // is false without a force.
  const Role* player = Player::Find();
  const Force* force = Player::FindForce();
  const bool isLord = force && force->LeaderId() == kPlayerId;
  switch (step) {
    case 201:
      return player && HasUnused(*player, ThingKind::Equipment);
    case kGiftStep:  // nobody gives any underground
      return player && player->money->Count() >= 50'000 && !Maps().IsPlayerBelow();
    case kFriendStep:
      return player && !Relations().RoleIds(*player, kFriend).empty();
    case kRoofStep:
      return isLord && force->members->RoleIds().size() > 4;
    case kOwnPlaceStep:
      return isLord && !force->places->PlaceIds().empty();
    default:
      return true;
  }
}

// Who has a cold, loses.
void CatchCold() {
  // Multiplied before it is divided, for 2 / 5 alone is 0 in integers: of 100 he keeps 40.
  if (Role* role = Role::Find(kLoser)) role->body->SetHp(role->body->HpMax() * 2 / 5);
}

}  // namespace

// ---- a step ----

bool GuideStepRecord::IsAuto() const { return RowInt("auto") == 1; }
bool GuideStepRecord::IsEffect() const { return RowInt("effect") == 1; }
int32_t GuideStepRecord::Next() const { return RowInt("next"); }

std::vector<std::string> GuideStepRecord::WindowNames() const {
  return SplitColumn(Row(), "ui", ';');
}
std::vector<std::string> GuideStepRecord::TargetPath() const {
  return SplitColumn(Row(), "hi", '/');
}

std::string_view GuideStepRecord::RoleId() const {
  for (const auto& [step, roleId] : kPeople) {
    if (tid == std::to_string(step)) return roleId;
  }
  return {};
}

engine::Rect* GuideStepRecord::FindTarget() {
  const bool isRow = !RoleId().empty();  // which may soon show somebody else
  // What was found is kept as long as it lives; target_ is weak, so once the Rect is gone it is
  // looked up anew.
  if (!target_ || isRow) target_ = Screen::guideTarget(*this);
  return target_;
}

void GuideStepRecord::Show() {
  showing_ = true;
  Screen::ShowInFront("UIGuide", {this});
}

void GuideStepRecord::Hide() {
  showing_ = false;
  Screen::Hide("UIGuide");
}

// ---- the guide ----

void GuideSystem::Init() {
  SystemBase::Init();
  PlayerHooks::Guide& hooks = DataSystem::hooks.guide;
  hooks.init = {this, &GuideSystem::InitStep};
  hooks.start = {this, &GuideSystem::Start};
  hooks.end = {this, &GuideSystem::End};
}

// Only some steps can be taken up again after a while. From the others the next chapter follows.
void GuideSystem::InitStep() {
  const int32_t step = App::Data()->GuideStep();
  const std::string id = std::to_string(step);
  if (App::Config()->HasRow("guide", id)) {
    const bool canGoOn = App::Config()->GetJson("guide", id)->Int("trigger") == 1;
    // Drops the step within its hundred and goes to the first one of the next: 305 becomes 300 +
    // 101 = 401.
    if (!canGoOn) App::Data()->SetGuideStep(step / 100 * 100 + 101);
  } else if (step < 100) {
    // From 100 up, a number without a row stays as it is.
    App::Data()->SetGuideStep(201);
  }
  Log::Info("guide init: " + std::to_string(App::Data()->GuideStep()));
}

void GuideSystem::Start(int32_t step) {
  // Comes before the step's own condition: a lord who has a place is sent on even if his people
  // are too few for kRoofStep.
  if (step == kRoofStep && IsTimeFor(kOwnPlaceStep)) {  // they have one already
    return App::Data()->SetGuideStep(kOwnPlaceStep);
  }
  if (step == kGiftStep && IsTimeFor(kFriendStep)) {  // he knows how friends are made
    return App::Data()->SetGuideStep(kFriendStep);
  }
  // A second call for a step on show changes nothing, so its people aren't gathered or weakened
  // again. After PutAway the same record can be shown once more.
  const bool isOn = current_ && current_->tid == std::to_string(step) && current_->Showing();
  if (isOn || !IsTimeFor(step)) return;
  if (step == kNameStep) return Screen::ShowInFront("UIDialogUserEdit");
  // Both changes come before Show, so that the list and the loser's health are ready when the
  // window opens.
  if (step == kPeopleStep) GatherVisitors();
  if (step == kPeopleStep || step == kBoutStep) CatchCold();
  Get(step).Show();
}

void GuideSystem::End(int32_t step) {
  // Holds the record beyond the clearing of current_, as Next and IsAuto are still read from it.
  const Ref<GuideStepRecord> record(&Get(step));
  record->Hide();
  current_ = nullptr;
  App::Data()->SetGuideStep(record->Next());
  // Comes last: by now current_ is empty and the new number stored, so the next step starts from a
  // settled state.
  if (record->IsAuto()) App::Data()->GuideStart(record->Next());
}

// The reference holds until current_ changes: a call with another number replaces the record, and
// End lets go of it.
GuideStepRecord& GuideSystem::Get(int32_t step) {
  const std::string id = std::to_string(step);
  if (!current_ || current_->tid != id) current_ = ConfigObject::Create<GuideStepRecord>(id);
  return *current_;
}

// A short list, with those in it whom the guide talks about.
void GuideSystem::GatherVisitors() const {
  constexpr size_t kMost = 7;
  const GameSmall* game = FindGame();
  Place* place = game ? game->FindPlace() : nullptr;
  if (!place) return;
  const RoleList present = place->visitors->Roles();
  // Of ten the first three go and seven stay. The sum on the left avoids present.size() - kMost,
  // which would wrap round with fewer than seven.
  for (size_t i = 0; i + kMost < present.size(); ++i) place->visitors->Remove(*present[i]);
  // After the thinning, which may have sent these two away. With both added there can be nine.
  for (const char* id : {kLoser, kGuide}) {
    Role* role = Role::Find(id);
    if (role && !place->visitors->Has(*role)) place->visitors->Add(*role);
  }
  EMIT(eGuidePeople, {place});
}
