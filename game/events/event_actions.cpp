// What events change: things, attributes, agreed fights, and what people are to each other.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/count_list.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/events/game_event.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/log/news.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kThings = 2053, kAttributes = 2054, kFights = 2055, kRelations = 3009;  // titles
constexpr int32_t kNewRelation = 3007;
constexpr int32_t kGot = 87511, kGone = 87512, kGotAndGone = 87513, kAside = 87514;

// "v2" and "vr2.level" are asked for; all else is meant as it stands.
std::string ValueOf(const std::string& text) {
  return text.starts_with('v') ? EventVarScript::GetValue(text) : text;
}

std::string PickWord(const std::string& words) {
  // Each word has the same chance, so a word that is written twice comes up twice as often.
  const std::vector<std::string> all = engine::text::Split(words, ' ');
  return all[AppUtil::RandomFrom(static_cast<int>(all.size()))];
}

// "5", "5 9" (by chance), "v2", "%20".
struct Amount {
  // The draw happens once, here: whoever reads number later gets the same value again.
  explicit Amount(std::string_view text) : isPercent(text.starts_with('%')) {
    const auto bounds = engine::text::Split(text.substr(isPercent ? 1 : 0), ' ');
    const int32_t from = engine::Saturate(ValueConvert::ToLong(ValueOf(bounds[0])));
    const int32_t to =
        bounds.size() > 1 ? engine::Saturate(ValueConvert::ToLong(ValueOf(bounds[1]))) : from;
    // Both ends can come up: "5 9" draws among 5 values starting at 5. Bounds in the wrong order,
    // as in "9 5", give the first one. The span is reckoned in 64 bits, as two distant bounds
    // would overflow 32.
    number = to > from ? AppUtil::RandomFrom(engine::Saturate(int64_t{to} - from + 1), from) : from;
  }

  bool isPercent;
  int32_t number;
};

// "0" is whom the event is about.
RoleList RolesOf(const std::string& list) {
  // "0" counts only when it is the whole list. Ids that find nobody are left out, so the result
  // may be empty.
  if (list == "0") return {&Events().GetRole()};
  RoleList roles;
  for (const std::string& id : engine::text::Split(list, ';')) {
    if (Role* role = Role::Find(ValueOf(id))) roles.push_back(role);
  }
  return roles;
}

// One of several, each a person or all who live at a place.
RoleList PickRoles(const std::string& list) {
  // Draws one entry and resolves it before the test for "0", so a variable that holds 0 also means
  // the event's own role.
  const std::vector<std::string> all = engine::text::Split(list, ';');
  const std::string id = ValueOf(all[AppUtil::RandomFrom(static_cast<int>(all.size()))]);
  if (id == "0") return {&Events().GetRole()};
  return Role::FindAll(AllRoles().rows->IdsAt(id));
}

// Nobody loses more than he has.
Ref<Thing> ChangeThing(Role& role, const std::string& id, int32_t count) {
  if (count > 0) return role.things->Add(id, count);
  // Found before the removal, so the caller still gets the thing when its last one goes. Who has
  // none of it yields null.
  const Ref<Thing> thing = role.things->Find(id);
  if (!thing) return nullptr;
  // Negated in 64 bits, as the lowest 32-bit number has no positive counterpart.
  const int32_t loss = engine::Saturate(-int64_t{count});
  role.things->Remove(id, std::min(loss, std::max(role.things->Count(id), 0)));
  return thing;
}

// 4 adds a kind of relation and -4 takes it away, -1000 ends all, and -104 leaves just that one.
int32_t NewKind(int32_t kind, int32_t change) {
  // The kinds are bits. From 6, a change of 1 gives 7, -4 gives 2 and -104 gives 4. A kind that is
  // already there, or is already missing, changes nothing.
  if (change > 0) return kind | change;
  if (change > -100) return kind & ~-change;
  return change == -1000 ? int32_t{kNoRelation} : -change - 100;
}

// What has changed stands apart from a story that it follows: "… (Got: Thin Soup. Gone: 50 coin)".
std::string AfterStory(const std::string& textId, const std::string& changes) {
  // A text that starts with "{0}" has no story before the changes, so they go in bare, without the
  // words that set them apart.
  const bool hasStory = !GameConfig::TextByKey(textId).starts_with("{0}");
  return hasStory && !changes.empty() ? GameConfig::Format(kAside, {changes}) : changes;
}

std::string GotAndGone(const CountList& changes) {
  CountList got, gone;
  // Splits by sign and keeps the amounts positive, since the words for got and gone already give
  // the direction.
  for (const auto& [id, count] : changes) {
    (count > 0 ? got : gone).Set(id, engine::Saturate(std::abs(int64_t{count})));
  }
  const std::string gains = got.Empty() ? "" : GameConfig::Format(kGot, {GameText::Things(got)});
  if (gone.Empty()) return gains;
  const std::string losses = GameConfig::Format(kGone, {GameText::Things(gone)});
  return got.Empty() ? losses : GameConfig::Format(kGotAndGone, {gains, losses});
}

}  // namespace

// ---- things: "5001,-50;3001 3002,1 3" ----

void GameEvent::ChangeThings() {
  // Each role gets draws of his own, so two people in one event may end up with different things.
  for (Role* role : RolesOf(RowText("param1"))) ChangeThings(*role);
}

// All counts are drawn, then told, then applied.
void GameEvent::ChangeThings(Role& role) {
  struct Change {
    std::string id;
    int32_t count;
    std::vector<std::string> about;  // what such a thing is about, see Thing::Param1
  };
  std::vector<Change> changes;
  CountList told;
  bool isMeant = false;  // who has nothing to lose hears of it all the same
  for (const std::string& entry : engine::text::Split(RowText("param0"), ';')) {
    const std::vector<std::string> fields = engine::text::Split(entry, ',');
    if (fields.size() < 2) continue;
    const std::string id = PickWord(fields[0]);
    const Amount amount(fields[1]);
    const int32_t owned = std::max(role.things->Count(id), 0);
    // A percentage is taken of what he owns: "%-20" of 50 is -10. Fractions are dropped, so 20
    // percent of 3 is 0.
    const int64_t change = amount.isPercent ? int64_t{owned} * amount.number / 100 : amount.number;
    // A loss stops at what he owns: -50 with 30 in hand becomes -30.
    const int32_t count = engine::Saturate(std::max(change, -int64_t{owned}));
    // Looks at the change before it is cut to what he owns, so a loss that finds nothing to take
    // still counts as meant.
    isMeant |= change != 0;
    if (count == 0) continue;
    changes.push_back({id, count, {}});
    if (fields.size() > 2) changes.back().about = engine::text::Split(fields[2], ' ');
    // Entries that draw the same id are added up, so the news name each thing once.
    told.Set(id, engine::Saturate(int64_t{told.Get(id)} + count));
    // Keeps the last count that was not zero.
    value_ = count;
  }
  if (!isMeant) return;
  // The first change chooses the title and whether the news are good, even if later entries go the
  // other way.
  const bool isState = !changes.empty() && ThingId::Kind(changes[0].id) == ThingKind::RoleState;
  Tell(!changes.empty() && changes[0].count > 0, isState ? kAttributes : kThings,
       {AfterStory(RowText("sid"), GotAndGone(told)), role.Name()});
  for (const Change& change : changes) {
    const Ref<::Thing> thing = ChangeThing(role, change.id, change.count);
    if (!thing || change.about.empty()) continue;
    // Set on the thing that ChangeThing returned, and resolved only now, after the drawing and the
    // telling.
    thing->SetParam1(ValueOf(change.about[0]));
    if (change.about.size() > 1) thing->SetParam2(ValueOf(change.about[1]));
  }
}

// ---- attributes: "hp %-20;fame 5 10" ----

void GameEvent::ChangeAttributes() {
  const RoleList roles = RolesOf(RowText("param1"));
  // A text with a placeholder is told once for each role with his own numbers; one without is told
  // a single time for all of them.
  const bool tellsEach = GameConfig::TextByKey(RowText("sid")).find('{') != std::string::npos;
  bool isGood = false;
  for (Role* role : roles) {
    std::vector<std::string> changes;
    bool isGain = false;
    for (const std::string& entry : engine::text::Split(RowText("param0"), ';')) {
      // Cuts at the first blank only: "fame 5 10" gives the key "fame" and leaves "5 10" as a
      // range for Amount.
      const size_t blank = entry.find(' ');
      if (blank == std::string::npos) continue;
      const std::string key = entry.substr(0, blank);
      const Amount amount(entry.substr(blank + 1));
      value_ = role->ChangeAttr(key, amount.number, amount.isPercent);
      // Follows the first entry that really changes something; entries that come to 0 before it
      // don't settle the matter.
      if (changes.empty()) isGain = value_ > 0;
      if (value_ != 0) changes.push_back(GameText::Change(key, value_));
    }
    // The single line for all takes its tone from the first role.
    if (role == roles.front()) isGood = isGain;
    if (tellsEach) {
      Tell(isGain, kAttributes,
           {AfterStory(RowText("sid"), GameText::List(changes)), role->Name()});
    }
  }
  if (!tellsEach) Tell(isGood, kAttributes);
}

// ---- fights: "100012 100013,3": one of them, in three rounds; -1 for no fixed date ----

void GameEvent::AgreeOnFights() {
  Role& role = Events().GetRole();
  for (const std::string& entry : engine::text::Split(RowText("param0"), ';')) {
    const std::vector<std::string> fields = engine::text::Split(entry, ',');
    const std::string id = PickWord(fields[0]);
    // The drawn id is kept even if no fight comes of it.
    value_ = ValueConvert::ToLong(id);
    const Role* other = Role::Find(id);
    const int32_t rounds = fields.size() > 1 ? ValueConvert::ToInt(fields[1]) : 0;
    // In round 12, a 3 sets the fight for round 15. Without a second field it is set for the
    // current round.
    const int32_t round = rounds == -1 ? AppointRecord::kStanding : Game().Round() + rounds;
    // An unknown opponent or an empty answer from Make means no news; the next entry is still
    // tried.
    if (!other || !role.appoints->Make(*other, round).empty()) continue;
    Args words{other->Name()};
    if (rounds != -1) words.emplace_back(rounds);
    News::Bad(EventVarScript::FormatText(RowInt("sid"), words), {}, kFights);
  }
}

// ---- relations ----

void GameEvent::ChangeRelations() {
  // Both sides are drawn once, before the loops, so every role of the one side meets the same
  // people of the other.
  const RoleList roles = PickRoles(RowText("param0")), others = PickRoles(RowText("param1"));
  for (Role* role : roles) {
    for (Role* other : others) ChangeRelation(*role, *other);
  }
}

void GameEvent::ChangeRelation(Role& role, Role& other) {
  RelationRecord& relation = Relations().Get(role, other);
  const int32_t feel = RowInt("param2"), change = RowInt("param3");
  // The feeling changes in the record of the other towards the role, while the kind below changes
  // in that of the role towards the other.
  if (feel != 0) Relations().Get(other, role).AddFeel(feel);
  const News::PlayerMode mode(Player::InForce(role) || Player::InForce(other));
  const std::string feelText = feel > 0 ? GameText::Signed(feel) : std::to_string(feel);
  if (change == 0) {
    if (feel != 0) Tell(feel > 0, kRelations, {other.Name(), role.Name(), "", feelText});
    return;
  }

  const int32_t before = relation.Kind(), after = NewKind(before, change);
  // Asks only when the lover bit is new, so existing lovers pass. If it is refused, the kind stays
  // as it was, but the feeling added above remains.
  if ((after & ~before & kLover) && !Acts::CanBeLovers(role, other)) return;
  const bool isLoss = change < 0 && change > -100;
  // For -4 the news name the kind that was lost, for 4 the one that was added, and for -104 or
  // -1000 what is left.
  const int32_t told = isLoss ? -change : change > 0 ? change : after;
  // Losing a good relation is bad news and losing a bad one is good news, which is what the
  // comparison works out.
  Tell(RelationKindText::IsGood(told) != isLoss, kRelations,
       {other.Name(), role.Name(), RelationKindText::KindNames(told), feelText}, kNewRelation);
  relation.SetKind(after);
  if (!role.IsPlayer()) return;
  std::vector<int32_t> added, removed;
  // Works from the kinds before and after rather than from the change itself, as a change like
  // -104 can remove several and add one at once.
  RelationKindText::DiffKinds(before, after, added, removed);
  for (const int32_t kind : removed) Relations().RemoveBuffer(role, other, kind);
  for (const int32_t kind : added) Relations().AddBuffer(role, other, kind);
}
