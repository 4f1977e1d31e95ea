/*
 * Turns the player's state at the end of a life into a flat JSON record, and that record into the
 * told story. The two steps are kept apart: the telling functions read nothing from the player, so
 * a stored record can be told again later or under another name. Over runs both in order, then
 * measures power, sets the score and, outside easy mode, raises the best values of all lives.
 * While a life runs, Update adds up play time and keeps the highest power, and Log collects money
 * entries until UpdateRound or Stop clears them.
 */
#include "game/goals/life_story.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/core/time.h"
#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/events/game_event_system.h"
#include "game/goals/inherit_system.h"
#include "game/maps/map_system.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_system.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_team.h"
#include "game/things/equip_thing.h"
#include "game/things/skill_record.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"

namespace {

const auto type = engine::Register<LifeStory, GameSystem>("LifeStory");

constexpr int64_t kLegend = 5'000'000;  // the power that has no better word

// How a kind of relation is called in the record, and in which sentence it is told.
struct Bond {
  RelationKind kind;
  const char* key;
  int32_t textId;
  // The user stat that keeps the best count of all lives; Max marks a bond for which no best is
  // kept.
  UserStat best;
};
// The order here is the order in which Family tells the bonds, before friends, team and children.
// The keys go into stored records, so a renamed key is no longer found in records kept from
// before.
const Bond kBonds[] = {{kHatred, "hatred", 3577, UserStat::Hatred},
                       {kMasterOrPupil, "master", 3578, UserStat::Max},
                       {kLover, "lover", 3579, UserStat::Lover},
                       {kRelative, "relative", 3580, UserStat::Relative}};

// ---- the facts of a life ----

int32_t Count(const Ids& ids) { return static_cast<int32_t>(ids.size()); }

// A count of 0 or below leaves no key in the record. The tellers read a missing key as nothing and
// don't mention it.
void SetAbove0(JsonObject& life, const char* key, int32_t count) {
  if (count > 0) life.SetItem(key, count);
}

void WriteGear(JsonObject& life, const Role& player) {
  int32_t known = 0;
  for (const Ref<SkillRecord>& skill : player.gear->Skills(SkillType::Advance)) {
    // Adds a bool, so a skill still at level 0 isn't counted.
    known += skill->Level() > 0;
  }
  life.SetItem("skillCount", known);
  if (const SkillRecord* skill = player.gear->FindSkill(SkillType::Advance)) {
    // The level must stay behind the last blank: NameOf cuts there to get the name back, which may
    // hold blanks itself.
    life.SetItem("skill", skill->ConfigName() + " " + std::to_string(skill->Level()));
  }
  for (const auto& [slot, key] :
       {std::pair(EquipSlot::Weapon, "e_weapon"), {EquipSlot::Pet, "e_pet"}}) {
    const EquipThing* worn = player.gear->FindEquip(slot);
    // An empty slot gives power 0, so the check below leaves out gear without power and also keeps
    // a null worn from being read.
    const int32_t power = worn ? worn->ThingPower() : 0;
    if (power > 0) life.SetItem(key, worn->ConfigName() + " " + std::to_string(power));
  }
  // The power at the very end, which the story tells. The score takes the highest of the life from
  // power_ instead.
  life.SetItem("power", player.Power());
  const Ref<JsonObject> attrs = Make<JsonObject>();
  for (const auto* keys : {&VarObject::MainAttrs(), &VarObject::SubAttrs()}) {
    for (const std::string& key : *keys) attrs->SetItem(key, player.GetAttr(key));
  }
  life.SetItem("prop", attrs);
}

// Places and followers are recorded just for the leader, fame and total power for whoever belongs
// to the force. Power looks for the ffame key to see whether he had a force, so it has to be
// written even when fame is 0.
void WriteForce(JsonObject& life, const Force& force) {
  if (force.LeaderId() == kPlayerId) {
    SetAbove0(life, "place", Count(force.places->PlaceIds()));
    const Ids members = force.members->RoleIds();
    // He isn't his own follower: a member list of him and two others gives 2.
    SetAbove0(life, "role",
              Count(members) - static_cast<int32_t>(std::ranges::count(members, kPlayerId)));
  }
  life.SetItem("ffame", force.Fame());
  life.SetItem("fpower", force.TotalPower());
}

void WriteBonds(JsonObject& life, const Role& player) {
  for (const Bond& bond : kBonds) {
    SetAbove0(life, bond.key, Count(Relations().RoleIds(player, bond.kind)));
  }
  const Ids lovers = Relations().RoleIds(player, kLover);
  // Family tells this name in place of the number, so it is written for exactly one lover and no
  // more.
  if (lovers.size() == 1) life.SetItem("loverName", Role::Get(lovers.front()).ConfigName());
  SetAbove0(life, "team", Count(player.team->MemberIds()));
  Ids friends = Relations().RoleIds(player, kFriend);
  std::erase_if(friends, [&player](const std::string& id) {  // the others are told by another word
    // KindOf can join several kinds in one value. A friend who is also a lover doesn't equal
    // kFriend and drops out here.
    return Relations().KindOf(player, Role::Get(id)) != kFriend;
  });
  // Has to come after erase_if, which invalidates iterators into the list. On a tie the first
  // friend wins, and an empty list gives end(), so the name is guarded below.
  const auto closest = std::ranges::max_element(friends, {}, [&player](const std::string& id) {
    return Relations().Feel(Role::Get(id), player);
  });
  SetAbove0(life, "friend", Count(friends));
  if (closest != friends.end()) life.SetItem("friendName", Role::Get(*closest).ConfigName());
  const int32_t children = Count(Relations().RoleIds(player, kRelativeParent));
  const Role* heir = Heirs().FindHeir();
  if (children == 0) return;
  // Without an heir the text ends in the blank, as "2 ", and Family reads an empty name behind it.
  life.SetItem("baby", std::to_string(children) + " " + (heir ? heir->ConfigName() : ""));
}

// "Mayor of Greysalt", or what a lord without a place is called.
std::string PostOf(const Role& player) {
  constexpr int32_t kPostAndPlace = 76320;
  const Place* home = Place::Of(player);
  // A post in his home place goes before an office in his force. The office is asked for when he
  // has no home or isn't among its members.
  if (const PlaceMember* member = home ? home->members->Find(player) : nullptr) {
    return GameConfig::Format(kPostAndPlace, {member->Title(), home->ConfigName()});
  }
  const int32_t office = ForcePositions::Of(player);
  return office == ForcePositions::kNone ? "" : ForcePositions::NameOf(office);
}

Ref<JsonObject> RecordOf(const Role& player, const std::string& reason) {
  const Ref<JsonObject> life = Make<JsonObject>();
  life->SetItem("dieReason", reason);
  // Written whatever the reason was; ReasonOf puts it into the text just for "fight" and "force".
  if (const Role* winner = player.FindLastOpponent()) life->SetItem("dieBy", winner->ConfigName());
  life->SetItem("week", Heirs().Week());
  life->SetItem("age", player.growth->Age());
  const std::string post = reason == "force" ? "" : PostOf(player);  // he has just lost it
  if (!post.empty()) life->SetItem("forceDesc", post);
  WriteGear(*life, player);
  // These are stored even at 0, unlike the counts that go through SetAbove0; Times keeps a 0 out
  // of the story.
  for (const char* key : {"win", "lose", "poison"}) life->SetItem(key, Game().Stat(key));
  if (const Force* force = Force::Of(player)) WriteForce(*life, *force);
  SetAbove0(*life, "killClass", Game().Stat("killClass"));
  WriteBonds(*life, player);
  return life;
}

// ---- and how they are told ----

std::string Text(int32_t id) { return GameConfig::Text(id); }
std::string Format(int32_t id, const Args& args) { return GameConfig::Format(id, args); }

// Nothing of what never happened.
std::string Times(int32_t textId, const JsonObject& life, const char* key) {
  const int32_t count = life.Int(key);
  return count > 0 ? GameText::Several(textId, count) : "";
}

// "Old Oak 12" is Old Oak.
std::string NameOf(const JsonObject& life, const char* key) {
  const std::string text = life.Text(key);
  // Without a blank rfind gives npos, and the whole text comes back.
  return text.substr(0, text.rfind(' '));
}

// A reason not listed here gives an empty text, and the headline is told without one.
std::string ReasonOf(const JsonObject& life) {
  const std::string reason = life.Text("dieReason");
  if (reason == "age") return Text(3027);
  if (reason == "health" || reason == "hp") return Text(3028);
  if (reason == "fight") return Format(3029, {life.Text("dieBy")});
  if (reason == "force") return Format(5304, {life.Text("dieBy")});
  return {};
}

std::string Headline(const JsonObject& life, const std::string& name) {
  const std::string office = life.Text("forceDesc");
  return Format(
      3567, {name, life.Int("age"), ReasonOf(life), office.empty() ? "" : Format(3850, {office})});
}

std::string Skills(const JsonObject& life) {
  // Asks whether the key exists, not what it is worth, so WriteGear must leave out what shouldn't
  // be told.
  const auto with = [&life](const char* key, int32_t textId) {
    return life.ContainsKey(key) ? Format(textId, {NameOf(life, key)}) : "";
  };
  const int64_t power = life.Long("power");
  return Format(
      3568, {Times(86201, life, "skillCount"), with("skill", 3569), with("e_weapon", 3031),
             Feelings::WordOf(power, kLegend), GameText::BigNumber(power, 3), with("e_pet", 5305)});
}

std::string Battles(const JsonObject& life) {
  return Format(3573, {Times(86202, life, "win"), Times(86203, life, "lose"),
                       Times(86204, life, "poison"), ""});
}

std::string Power(const JsonObject& life) {
  if (!life.ContainsKey("ffame")) return {};  // served nobody
  const int32_t places = life.Int("place"), fallen = life.Int("killClass");
  // Whoever holds as many places as there are first ids gets a sentence of its own in place of the
  // number.
  const bool isAll = places == Count(AllPlaces().FirstIds());
  const std::string kept = isAll ? Text(5306) : Times(5307, life, "place");
  return "\n" + Format(3851, {kept, life.Int("ffame"), life.Int("role"),
                              GameText::BigNumber(life.Long("fpower")),
                              fallen > 0 ? Format(3852, {fallen}) : ""});
}

// Over tells masters and pupils and MakeShortStoryFromRec leaves them out, so one record can give
// two different texts.
std::string Family(const JsonObject& life, bool withMasters) {
  constexpr int32_t kCompanions = 87530, kChildren = 87531, kOnlyLover = 84953;
  constexpr int32_t kFriends = 86262, kFirstOfAll = 86263, kWhoItWas = 86264;
  const std::string children = life.Text("baby");  // "2 Wren": how many, and the heir
  const size_t blank = children.find(' ');
  const int32_t childCount = ValueConvert::ToInt(children.substr(0, blank));
  Ids parts;
  for (const Bond& bond : kBonds) {
    int32_t count = life.Int(bond.key);
    // Children are among the relatives too. With 5 relatives and "2 Wren" this tells 3 relatives
    // here and 2 children further down.
    if (bond.kind == kRelative) count -= childCount;  // who are told below
    if (count <= 0 || (bond.kind == kMasterOrPupil && !withMasters)) continue;
    const std::string lover = bond.kind == kLover ? life.Text("loverName") : "";
    parts.push_back(lover.empty() ? GameText::Several(bond.textId, count)
                                  : Format(kOnlyLover, {lover}));
  }
  if (const int32_t friends = life.Int("friend")) {
    // Both keys come from the same filtered list in WriteBonds, so a friend count above 0 has a
    // name with it.
    parts.push_back(GameText::Several(kFriends, friends) +
                    Format(friends > 1 ? kFirstOfAll : kWhoItWas, {life.Text("friendName")}));
  }
  if (const int32_t team = life.Int("team")) parts.push_back(GameText::Several(kCompanions, team));
  if (childCount > 0) {
    const std::string heir = blank == children.npos ? "" : children.substr(blank + 1);
    parts.push_back(GameText::Several(kChildren, childCount) +
                    (heir.empty() ? Text(3582) : Format(3583, {heir})));
  }
  return "\n" + (parts.empty() ? Text(3575) : Format(3576, {GameText::Names(parts)}));
}

// Power and Family begin with a line break of their own, so breaks can pile up around an empty
// part. The loop removes one break at a time until no three stand in a row: four become two, which
// is one blank line.
std::string Tell(const JsonObject& life, const std::string& name, bool withMasters) {
  std::string story =
      Headline(life, name) + Skills(life) + Battles(life) + Power(life) + Family(life, withMasters);
  // Parts that had nothing to say leave no gap.
  for (size_t gap; (gap = story.find("\n\n\n")) != story.npos;) story.erase(gap, 1);
  return story;
}

}  // namespace

// Starts with an empty record and not with null, because NewRecord reads it without a check.
LifeStory::LifeStory() : GameSystem("log"), record_(Make<JsonObject>()) {}
LifeStory::~LifeStory() = default;

// ---- the story ----

void LifeStory::Over(const std::string& reason) {
  const Role& player = Player::Get();
  // Comes first, as the story and KeepBest both read from this record.
  record_ = RecordOf(player, reason);
  std::string name = App::Data()->UserName();
  if (name.empty()) name = player.ConfigName();
  // Weeks count from 0: week 0 leaves the name bare, week 1 adds the text with a 2.
  if (const int32_t week = Heirs().Week(); week > 0) name += Format(3581, {week + 1});
  story_ = Tell(*record_, name, true);
  // Has to run before the two lines below, since SetCurScore takes power_ and KeepBest takes
  // teamPower_.
  MeasurePower();
  Game().SetCurScore(power_);
  // A life in easy mode still gets its story and its score, but leaves the best values as they
  // were.
  if (!GameSmall::IsEasyMode()) KeepBest();
}

std::string LifeStory::MakeShortStoryFromRec(const JsonObject& record, const std::string& name) {
  return Tell(record, name, false);
}

void LifeStory::NewRecord() const {
  // Keeps the facts and not the told text, so MakeShortStoryFromRec can tell them again. Call it
  // after Over: record_ isn't saved with the game and is empty until then.
  App::Data()->SetUserStat(UserStat::RecordShort, record_->ToText());
}

// Raises a value when the present one is higher and never lowers it: after 900, a fall to 700
// leaves 900. The two highs can come from different moments, and the team's includes the player's
// own power.
void LifeStory::MeasurePower() {
  const Role& player = Player::Get();
  power_ = std::max(power_, int64_t{player.Power()});
  teamPower_ = std::max(teamPower_, player.team->Power() + player.Power());
}

// The best of all lives.
void LifeStory::KeepBest() const {
  // User stats are text. One that is no number counts as 0, so a value has to be above 0 to be
  // written then; an equal value isn't written again.
  const auto keep = [](UserStat stat, int64_t value) {
    const int64_t best = engine::ParseLong(App::Data()->GetUserStat(stat)).value_or(0);
    if (value > best) App::Data()->SetUserStat(stat, std::to_string(value));
  };
  const Role& player = Player::Get();
  keep(UserStat::Age, player.growth->Age());
  for (const Bond& bond : kBonds) {
    if (bond.best != UserStat::Max) keep(bond.best, record_->Int(bond.key));
  }
  keep(UserStat::MapPractise, Maps().Practise());
  keep(UserStat::Week, Heirs().Week());
  keep(UserStat::TeamPower, teamPower_);
  keep(UserStat::Author, Events().Var("4029"));
  // A life without a force has no ffame in its record and so can't beat an earlier grade.
  keep(UserStat::Grade, record_->Int("ffame"));
}

// ---- the ledger ----

void LifeStory::Log(MoneyLogKind kind, int64_t id, int64_t amount, int64_t mark) {
  Log(kind, std::to_string(id), std::to_string(amount), std::to_string(mark));
}

void LifeStory::Log(MoneyLogKind kind, const std::string& id, const std::string& amount,
                    const std::string& mark) {
  const MoneyLogEntry entry{id, amount, mark};
  // emplace leaves an entry that is already there untouched and points to it, so a later one of
  // the same kind is merged in. The first is stored just as it was given.
  const auto [known, isNew] = money_.emplace(kind, entry);
  if (!isNew) known->second.Merge(entry);
}

// Null if nothing of that kind was logged this round. The pointer holds until UpdateRound or Stop
// clears the ledger, so don't keep it.
const LifeStory::MoneyLogEntry* LifeStory::FindMoney(MoneyLogKind kind) const {
  const auto found = money_.find(kind);
  return found == money_.end() ? nullptr : &found->second;
}

// ids and amounts run in parallel: the place of an id is the place of its sum, so both must grow
// together. With ids "3;7" and amounts "10;5", merging 4 for id 7 gives "10;9", while merging 2
// for id 8 gives "3;7;8" and "10;5;2".
void LifeStory::MoneyLogEntry::Merge(const MoneyLogEntry& other) {
  const std::vector<std::string> known = engine::text::Split(ids, ';');
  const auto found = std::ranges::find(known, other.ids);
  if (found == known.end()) {
    ids += ";" + other.ids;
    amounts += ";" + other.amounts;
  } else {
    std::vector<std::string> sums = engine::text::Split(amounts, ';');
    std::string& sum = sums.at(static_cast<size_t>(found - known.begin()));
    sum = std::to_string(engine::AddSaturated(engine::ParseLong(sum).value_or(0),
                                              engine::ParseLong(other.amounts).value_or(0)));
    amounts = engine::text::Join(sums, ";");
  }
  // Marks don't run in parallel with ids: one is added at each merge, also for a known id,
  // provided the entry began with a mark other than "0".
  if (!marks.empty() && marks != "0") marks += ";" + other.marks;
}

// ---- the game's life ----

void LifeStory::Update() {
  // After the end neither the time nor the highs move, so they stay as Over used them.
  if (Game().Over()) return;
  time_ += engine::Time::Delta();
  if (!Battles().DuringBattle()) MeasurePower();  // what he borrows for a fight is not his
}

Task<> LifeStory::UpdateRound() {
  money_.clear();
  co_return;
}

void LifeStory::Stop() {
  GameSystem::Stop();
  money_.clear();
}

// The keys are the names in the save, so renaming one loses its value in older saves. Story,
// record and ledger are left out and begin empty after loading.
void LifeStory::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("time", time_);
  saved("power", power_);
  saved("teamPower", teamPower_);
}
