/*
 * Holds one task: what its table row asks, how far the actor has got and what he gets for it. Init
 * draws targets and gifts from the row, and Prepare derives the lists used for checking from them,
 * again after each loading. Progress goes through SetProgress, which tells the task system when
 * the target is reached; tasks of handing things over are finished by HandInThings instead.
 * TakeBonus pays, and after the last payment it runs the bonus events and adds the next tasks.
 */
#include "game/goals/task_record.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/goals/task_system.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kTitle = 3645;
constexpr int32_t kOutcome = 3650;  // and the next one: what a fight has to bring
// The place in this list is the place in param1: "3;0;2" asks for lv 3 and quality 2, since
// Prepare skips the 0.
constexpr const char* kLeastOf[] = {"lv", "star", "quality", "power"};

bool IsNone(const std::string& text) { return text.empty() || text == "0"; }

// Empty and "0" both mean no list, so callers can loop over the result without a check.
Ids Pick(const std::string& list) {
  return IsNone(list) ? Ids() : AppUtil::PickFromText(list, true, 1);
}

std::string NameOf(TaskTarget kind, const std::string& id) {
  if (id.empty() || id[0] < '1' || id[0] > '9') return "";  // "0", "?1001", "#1100"
  if (kind == TaskTarget::Role) return Role::NameOf(id);
  if (kind == TaskTarget::Place) return Place::NameOf(id);
  return kind == TaskTarget::Thing ? ThingId::Name(id) : "";
}

}  // namespace

// ---- its row ----

// What is drawn for it is saved with it.
void TaskRecord::Init() {
  Record::Init();
  const bool isThing = TargetKind() == TaskTarget::Thing;
  param0_ = engine::text::Join(AppUtil::PickFromText(RowText("param0"), true, 1), ";");
  // param1_ has two uses: the ids of the things asked for in these two kinds of task, and the
  // money to be paid in a thing task without bonus_item.
  if (IsAbout(TaskRoleAction::Give) || IsAbout(TaskRoleAction::PlayWith)) {
    param1_ = engine::text::Join(Pick(RowText("param1")), ";");
  } else if (isThing && RowText("bonus_item").empty()) {
    // One of each target is priced, then multiplied by the number asked: prices of 30 and 20 with
    // a target of 3 pay 150. A target without a row adds nothing.
    int64_t price = 0;
    for (const std::string& id : engine::text::Split(param0_, ';')) {
      if (const JsonObject* row = ThingId::Row(id)) price += ThingId::PriceOf(*row);
    }
    param1_ = std::to_string(engine::Saturate(engine::MultiplySaturated(price, Target())));
  }
  Prepare();
}

// Null leaves the saved task out, as later code reads its row freely. An entry without an id still
// gets a record.
Ref<TaskRecord> TaskRecord::MakeSaved(const JsonObject& saved) {
  const std::string id = saved.Text("tid");
  if (id.empty() || App::Config()->HasRow("task", id)) return Make<TaskRecord>();
  Log::Warning("left out a task that no table knows: " + id);
  return nullptr;
}

// The derived lists aren't saved, so they are built again once param0_ and param1_ are there.
void TaskRecord::Read(const JsonObject& from) {
  Record::Read(from);
  Prepare();
}

void TaskRecord::Prepare() {
  targetIds_ = engine::text::Split(param0_, ';');
  thingIds_.clear();
  least_.Clear();
  if (IsAbout(TaskRoleAction::Give) || IsAbout(TaskRoleAction::PlayWith)) {
    if (!param1_.empty()) thingIds_ = engine::text::Split(param1_, ';');
  } else if (TargetKind() == TaskTarget::Thing || IsAbout(TaskRoleAction::Property)) {
    // Taken from the row and not from param1_, which can hold the money in a thing task.
    const std::vector<std::string> values = engine::text::Split(RowText("param1"), ';');
    for (size_t i = 0; i < std::min(values.size(), std::size(kLeastOf)); ++i) {
      if (const int32_t value = ValueConvert::ToInt(values[i]); value > 0) {
        least_.Set(kLeastOf[i], value);
      }
    }
  }
  if (IsAbout(TaskRoleAction::Property)) {
    // Changes just the derived list; param0_ keeps its "0" and is saved that way.
    std::ranges::replace(targetIds_, std::string("0"), std::string(kPlayerId));
  }
}

void TaskRecord::Fields(Saved& saved) {
  Record::Fields(saved);
  saved("count", count_);
  saved("got", got_);
  saved("param0", param0_);
  saved("param1", param1_);
  saved("over", handedIn_);
}

// ---- what is to be done ----

bool TaskRecord::IsAbout(TaskRoleAction action) const {
  // The action number alone isn't enough, as thing tasks keep theirs in the same column.
  return TargetKind() == TaskTarget::Role && Action() == static_cast<int32_t>(action);
}

bool TaskRecord::IsGiveThingTask() const {
  return TargetKind() == TaskTarget::Thing &&
         Action() == static_cast<int32_t>(TaskThingAction::Give);
}

bool TaskRecord::IsTarget(std::string_view id) const {
  return std::ranges::find(targetIds_, id) != targetIds_.end();
}

bool TaskRecord::Takes(std::string_view thingId) const {
  // An empty list takes everything. Whoever has to know whether anything was asked for must look
  // at the list itself, as OnRoleGive does.
  return thingIds_.empty() || std::ranges::find(thingIds_, thingId) != thingIds_.end();
}

bool TaskRecord::CanRemove() const {
  // A task with another one after it can't be removed, whatever can_remove says.
  return IsNone(RowText("next_task")) && RowInt("can_remove") == 1;
}

Role* TaskRecord::FindActor() const {
  Role* player = Player::Find();
  // In class 1 the home place of the player acts through a role of its own. The result is null
  // without a player, or in class 1 without a home, so callers have to check it.
  if (!player || RowInt("class") != 1) return player;
  Place* place = Place::Of(*player);
  return place ? &place->self->GetRole() : nullptr;
}

std::string TaskRecord::TargetNames() const {
  std::vector<std::string> names;
  for (const std::string& id : targetIds_) {
    if (std::string name = NameOf(TargetKind(), id); !name.empty()) names.push_back(name);
  }
  // Targets such as "?1001" have no name; if none has one, the text of the row is shown as it
  // stands.
  return names.empty() ? RowText("param0") : GameText::List(names);
}

// What else is asked: the outcome of a fight, a gift, a level.
std::string TaskRecord::MoreText() const {
  const std::string param1 = RowText("param1");
  if (IsAbout(TaskRoleAction::Battle)) return GameConfig::Text(kOutcome + RowInt("param1"));
  // Above 1 it is the id of a certain child, which has a name; 0 and 1 are no ids.
  if (IsAbout(TaskRoleAction::MakeLove) && RowInt("param1") > 1) return ThingId::Name(param1);
  std::vector<std::string> parts;
  for (const std::string& id : thingIds_) parts.push_back(ThingId::Name(id));
  for (const auto& [key, value] : least_) parts.push_back(GameText::Change(key, value));
  return parts.empty() ? param1 : GameText::List(parts);
}

std::string TaskRecord::Desc() const {
  return EventVarScript::FormatText(RowInt("desc"), {Target(), TargetNames(), MoreText()});
}

// ---- how far he has got ----

bool TaskRecord::IsDone() const { return IsGiveThingTask() ? handedIn_ : IsTargetReached(); }

// One target still there is enough to keep the task, and "0" and the player count as there. A task
// that is done is never too late.
bool TaskRecord::IsTooLate() const {
  const auto isThere = [](const std::string& id) {
    return id == "0" || id == kPlayerId || AllRoles().IsAlive(id);
  };
  return TargetKind() == TaskTarget::Role && !IsDone() && !targetIds_.empty() &&
         std::ranges::none_of(targetIds_, isThere);
}

void TaskRecord::AddProgress(int32_t count) {
  // Added in 64 bits and then cut to the range, so a large count can't wrap around to a negative
  // one.
  if (!IsDone()) SetProgress(engine::Saturate(int64_t{count_} + count));
}

// What was done stays done, whatever he has lost since.
void TaskRecord::SetProgress(int32_t count) {
  // The count may fall until the task is done: with a target of 3, going from 2 to 1 is taken
  // over, but after 3 it stays.
  if (count == count_ || (count < count_ && IsDone())) return;
  // What is called below may drop the task from the system; this reference keeps it alive until
  // the end.
  const Ref<TaskRecord> self(this);
  const bool wasDone = IsDone();
  count_ = count;
  // Comparing before and after calls OnOver once, at the step that finishes the task. A task of
  // handing over doesn't finish here, since its IsDone looks at handedIn_.
  if (IsDone() && !wasDone) Tasks().OnOver(*this);
  AppUtil::EmitEvent("task_count", {this});
  // With a BonusMax of 0, each change of the count tries to take the bonus, even before the target
  // is reached.
  if (BonusMax() == 0) TakeBonus();
}

void TaskRecord::UpdateProgress() {
  if (TargetKind() == TaskTarget::Thing) return SetProgress(CountThings());
  if (IsAbout(TaskRoleAction::Relation)) return SetProgress(CountRelations());
  const bool isTeam = IsAbout(TaskRoleAction::InTeam);
  // Other tasks, such as talks or fights, live from AddProgress alone; there is no state to count
  // them from.
  if (!isTeam && !IsAbout(TaskRoleAction::Property)) return;
  SetProgress(engine::Saturate(std::ranges::count_if(targetIds_, [&](const std::string& id) {
    const Role* role = Role::Find(id);
    return role && (isTeam ? Player::Get().team->Has(*role) : Meets(*role));
  })));
}

// An attribute the record lacks counts as 0 and fails, because the values in least_ are all above
// 0. If nothing is asked, everything meets it.
bool TaskRecord::Meets(const VarObject& record) const {
  return std::ranges::all_of(least_, [&record](const auto& least) {
    return record.GetAttrOr(least.key, 0) >= least.value;
  });
}

std::vector<Ref<Thing>> TaskRecord::ThingsFor(const std::string& target) const {
  const Role* actor = FindActor();
  if (!actor) return {};
  // Cuts off the mark, so "#1100" looks up 1100 as a kind key and "?" looks up a kind; without a
  // mark the text is the id of a thing.
  const std::string id = target.substr(target.starts_with('?') || target.starts_with('#') ? 1 : 0);
  ThingList things = target.starts_with('?')   ? actor->things->All(ThingId::Kind(id))
                     : target.starts_with('#') ? actor->things->OfKindKey(ValueConvert::ToInt(id))
                                               : actor->things->OfId(id);
  std::erase_if(things, [this](const Ref<Thing>& thing) { return !Meets(*thing); });
  return things;
}

// Of each of the targets.
int32_t TaskRecord::CountThings() const {
  // The scarcest target decides: five of one and two of another give 2, so a reached target means
  // enough of each.
  int64_t least = INT32_MAX;
  for (const std::string& target : targetIds_) {
    int64_t count = 0;
    for (const Ref<Thing>& thing : ThingsFor(target)) {  // two scrolls of a skill are one skill
      // In a task of handing over each scroll counts, because each one is taken away.
      const bool isKnown = thing->Kind() == ThingKind::Skill && !IsGiveThingTask();
      count += isKnown ? std::min(thing->Count(), 1) : thing->Count();
    }
    least = std::min(least, count);
  }
  return engine::Saturate(least);
}

// A number below 0 asks for people to whom he is no such thing.
int32_t TaskRecord::CountRelations() const {
  const Role* actor = FindActor();
  const int32_t wanted = RowInt("param1"), kinds = std::abs(wanted);
  if (!actor) return 0;
  // Counts everybody of that kind; the sign of param1 plays no part here.
  if (IsTarget("0")) return engine::Saturate(std::ssize(Relations().RoleIds(*actor, kinds)));
  return engine::Saturate(std::ranges::count_if(targetIds_, [&](const std::string& id) {
    const Role* role = Role::Find(id);
    // One common bit is enough. For -4, somebody without that bit compares false with false and
    // counts; a role that isn't found doesn't.
    return role && ((Relations().KindOf(*actor, *role) & kinds) != 0) == (wanted > 0);
  }));
}

void TaskRecord::HandInThings() {
  const Ref<TaskRecord> self(this);
  Role* actor = FindActor();
  // Counts anew first, as he may have lost things since the last count. Only then does
  // IsTargetReached vouch for enough of each target.
  UpdateProgress();
  if (!actor || handedIn_ || !IsGiveThingTask() || !IsTargetReached()) return;
  for (const std::string& target : targetIds_) {
    int32_t left = Target();
    for (const Ref<Thing>& thing : ThingsFor(target)) {
      // Takes from one stack after the other: with 5 asked and stacks of 3 and 4, it takes 3 and
      // then 2. The list from ThingsFor is a separate one, so removing things doesn't disturb the
      // loop.
      const int32_t taken = std::min(left, thing->Count());
      if (taken > 0) actor->things->RemoveObject(*thing, taken);
      left -= taken;
    }
  }
  // Set before OnOver, so that IsDone already holds for whoever asks during the call, and a second
  // hand-in takes nothing.
  handedIn_ = true;
  Tasks().OnOver(*this);
}

// ---- what he gets ----

CountList TaskRecord::BonusItems() const {
  // For an event bonus the column holds ids of events, which must not be read as things.
  if (BonusKind() == TaskBonus::Event) return {};
  const std::string items = RowText("bonus_item");
  if (!items.empty()) return ParseCountList(items);
  CountList money;
  // The price that Init worked out, since the row names no items.
  money.Set(kMoneyId, ValueConvert::ToInt(param1_));
  return money;
}

std::string TaskRecord::BonusDesc() const {
  const std::string text = RowText("bonus_desc");
  return text.empty() ? "" : GameConfig::TextByKey(text);
}

void TaskRecord::TakeBonus() {
  const Ref<TaskRecord> self(this);
  // GiveBonus has to be the last test, because it pays. If it fails, got_ stays as it was and the
  // bonus can be asked for again.
  if (IsBonusAllGot() || (BonusMax() > 0 && !IsDone()) || !GiveBonus()) return;
  ++got_;
  // A bonus with several payments stops here until the last one; the end of the task and what
  // follows happen once.
  if (BonusMax() > 0 && !IsBonusAllGot()) return;
  Tasks().OnGot(*this);
  RunEvents("bonus_event");
  BeginNext();
}

void TaskRecord::BeginNext() const {
  for (const std::string& id : Pick(RowText("next_task"))) Tasks().Add(id, true);
}

// False: none of its events may happen now, so he can ask again.
bool TaskRecord::GiveBonus() {
  if (BonusKind() == TaskBonus::Event) {
    const News::Page page;
    bool isGiven = false;
    // The |= runs each drawn event even after one has succeeded; a single success makes the bonus
    // count as given.
    for (const std::string& id : Pick(RowText("bonus_item"))) isGiven |= Events().Run(id);
    if (!isGiven) News::Bad(3655, {}, kTitle);
    return isGiven;
  }
  Role* actor = FindActor();
  if (!actor) return false;
  News::Good(3251, {GameText::Things(actor->things->AddList(FormatCountList(BonusItems())))},
             kTitle);
  return true;
}

void TaskRecord::RunEvents(std::string_view column) const {
  const Ids ids = Pick(RowText(column));
  if (ids.empty()) return;
  const News::Page page;
  // Whether an event could happen isn't asked here, unlike in GiveBonus: the bonus has been paid
  // by then.
  for (const std::string& id : ids) Events().Run(id);
}
