// What items do when they are used.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "framework/data/var_object.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/events/game_event_system.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_prison.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/drop_system.h"
#include "game/things/find_person.h"
#include "game/things/item_thing.h"
#include "game/things/shop_goods.h"
#include "game/things/shop_system.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"
#include "game/things/thing_system.h"
#include "game/things/upgradable_thing.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"

namespace {

constexpr int32_t kUseTitle = 2075;
constexpr int32_t kMostOwnRoles = 10, kMostOwnForces = 1;  // in a game
constexpr const char* kOwnRoles = "own_role";
constexpr const char* kOwnForces = "own_force";
constexpr int32_t kExchangeEvery = 5;

std::vector<std::string> Split(const std::string& text, char separator) {
  return engine::text::Split(text, separator);
}
int32_t IntAt(const std::vector<std::string>& fields, size_t i, int32_t missing = 0) {
  return i < fields.size() ? ValueConvert::ToInt(fields[i]) : missing;
}
float FloatAt(const std::vector<std::string>& fields, size_t i) {
  return i < fields.size() ? ValueConvert::ToFloat(fields[i]) : 0;
}

// Takes away whole stacks of the items for which `isOne` holds. `except` spares the one in use,
// which its caller still has to use up.
void LoseAll(Role& role, bool (ItemThing::*isOne)() const, const Thing* except = nullptr) {
  for (const Ref<Thing>& thing : role.things->All(ThingKind::Item)) {
    const auto* item = dynamic_cast<const ItemThing*>(thing.get());
    if (item && item != except && (item->*isOne)()) role.things->Remove(thing->tid, thing->Count());
  }
}

// ---- what they do to somebody ----

struct Effect {
  std::string thing, role, attribute;
  bool isByItself;
  int32_t count = 0;
  int64_t change = 0;

  // Count and change are left out, as they are what Add sums up.
  bool IsLike(const Effect& other) const {
    return std::tie(thing, role, attribute, isByItself) ==
           std::tie(other.thing, other.role, other.attribute, other.isByItself);
  }
  void Tell() const;
};

void Effect::Tell() const {
  const JsonObject* row = ThingId::Row(thing);
  const int32_t own = row ? row->Int("told") : 0;
  // What happened by itself has its own text; otherwise a text named in the row goes before the
  // general one.
  const int32_t text = isByItself ? 2081 : own != 0 ? own : 2074;
  News::Tell(change < 0 ? EventLogKind::Bad : EventLogKind::Good, text,
             {GameText::Amount(thing, count), VarObject::AttrDisplayName(attribute),
              GameText::Signed(change), "", "", role},
             kUseTitle);
}

// How many Sum objects are alive. They may be nested, and effects are collected as long as this is
// above 0.
int32_t openSums = 0;
std::vector<Effect> effects;

// Of lottery tickets a blank is only told when nothing was won.
enum class Draw { None, Blank, Prize };
// Outlives a single ticket: within a Sum one prize among many tickets keeps the blanks from being
// told.
Draw draw = Draw::None;

void TellDraw() {
  constexpr int32_t kBlank = 3064;
  if (std::exchange(draw, Draw::None) == Draw::Blank) News::Bad(kBlank, {}, kUseTitle);
}

// Without an open Sum the effect is told at once. Within one, three potions of +5 for the same
// role and attribute become one line with a count of 3 and +15.
void Add(const Effect& effect) {
  if (openSums == 0) return effect.Tell();
  const auto like = [&effect](const Effect& known) { return known.IsLike(effect); };
  const auto known = std::ranges::find_if(effects, like);
  if (known == effects.end()) return effects.push_back(effect);
  known->count += effect.count;
  known->change += effect.change;
}

}  // namespace

ItemThing::Sum::Sum() { ++openSums; }
ItemThing::Sum::~Sum() {
  // Only the end of the outermost Sum tells anything. The list is emptied before the telling, so
  // effects added meanwhile can't disturb the loop.
  if (--openSums > 0) return;
  for (const Effect& effect : std::exchange(effects, {})) effect.Tell();
  TellDraw();
}

// The item is held because UseUp may drop its last reference. UseAs decides whether one is used up
// here; whatever waits for an answer returns false and sees to that later.
void ItemThing::Use(Role& role) {
  const Ref<Thing> self(this);
  AppUtil::EmitEvent("thing_use", {this});
  if (UseAs(static_cast<Type>(SubKind()), role)) UseUp();
}

// The numbers given to GiveContents are the texts for use by hand and by itself. A plan falls
// under the default: using it has no effect but using it up.
bool ItemThing::UseAs(Type type, Role& role) {
  switch (type) {
    case Type::Attr:
      ChangeAttr(role);
      return true;
    case Type::Gift:
      GiveContents(role, {2074, 2081, ""});
      return true;
    case Type::Progress:
      return UseProgress();
    case Type::Special:
      return UseSpecial(role);
    default:
      return true;
  }
}

// Also runs as a callback long after Use, when the item may have no owner any more.
void ItemThing::UseUp() {
  if (FindOwner()) FindOwner()->things->RemoveObject(*this, 1);
}

// What is told, and passed on to a second attribute, is the change that role.ChangeAttr returned,
// not the number in the row. In param4, "x;5" changes x by 5, while "x;5;1" changes it by the same
// amount as the first.
void ItemThing::ChangeAttr(Role& role) {
  const std::string key = RowText("param1");
  const int32_t change = role.ChangeAttr(key, RowInt("param2"), RowInt("param3") == 1);
  if (const std::string also = RowText("param4"); !also.empty() && also != "0") {
    const std::vector<std::string> fields = Split(also, ';');
    role.ChangeAttr(fields[0], IntAt(fields, 2) == 1 ? change : IntAt(fields, 1));
  }
  Add({tid, role.Name(), key, IsAutoUse(), 1, change});
}

// ---- what is inside ----

void ItemThing::GiveContents(Role& role, const Telling& telling) {
  // With "0" for weights each entry is given, otherwise a single one. Weights belong to entries by
  // position: with "10;30;60" the second comes 30 times in 100. A position beyond the entries
  // gives nothing.
  const std::vector<std::string> entries = Split(RowText("param1"), ';');
  const std::string weightsText = RowText("param3");
  if (weightsText != "0") {
    std::vector<int> weights;
    for (const std::string& weight : Split(weightsText, ';')) {
      weights.push_back(ValueConvert::ToInt(weight));
    }
    const size_t drawn = weights.size() > 1 ? AppUtil::WeightedIndex(weights) : 0;
    if (drawn < entries.size()) GiveEntry(Split(entries[drawn], '='), role, telling);
    return;
  }
  for (const std::string& entry : entries) GiveEntry(Split(entry, '='), role, telling);
}

// The fields are id, count, upper bound, and two for the grade. A missing count is 1, and a
// negative one takes things away.
void ItemThing::GiveEntry(const std::vector<std::string>& fields, Role& role,
                          const Telling& telling) {
  Role* owner = FindOwner();
  if (!owner) return;
  int32_t count = IntAt(fields, 1, 1);
  // For "id=2=5" this asks for 5 - 2 + 1 = 4 values starting at 2, so 2 to 5 come out.
  if (fields.size() > 2) count = AppUtil::RandomFrom(IntAt(fields, 2) - count + 1, count);
  // A prize overrides a blank but never the other way round. Outside a Sum the result is told
  // right here, as nothing else would do it; a count of 0 then ends without further news.
  if (tid == "3203" || tid == "3204") {  // tickets
    if (count > 0) draw = Draw::Prize;
    if (draw == Draw::None) draw = Draw::Blank;
    if (openSums == 0) TellDraw();
    if (count == 0) return;
  }

  constexpr int32_t kCured = 88260;
  // Only the removal of a state goes to whom the item is used for. The rest is the owner's gain or
  // loss.
  const bool isCure = count < 0 && ThingId::Kind(fields[0]) == ThingKind::RoleState;
  Role& receiver = isCure ? role : *owner;
  const bool isPlayers = Player::InForce(*owner);
  // A 1 in param2 turns the meaning round: gaining 2 of it is then bad news and losing some is
  // good.
  const bool isGood = (count >= 0) == (RowInt("param2") != 1);
  const EventLogKind kind = !isPlayers ? EventLogKind::Log
                            : isGood   ? EventLogKind::Good
                                       : EventLogKind::Bad;
  const std::string amount = (count > 0 ? "+" : "") + std::to_string(count);
  Ref<Thing> given;
  // A piece of equipment may get its name when it is rolled for its first owner, so it has to be
  // added before the news names it.
  if (count > 0 && ThingId::Kind(fields[0]) == ThingKind::Equipment) {
    given = receiver.things->Add(fields[0], count);  // what it is shows only then
  }
  {
    const News::PlayerMode mode(isPlayers);
    News::Tell(kind,
               isCure        ? kCured
               : IsAutoUse() ? telling.byItself
                             : telling.byHand,
               {GameText::Amount(tid, 1), given ? given->Name() : ThingId::Name(fields[0]), amount,
                Name(), telling.extra, receiver.Name()},
               kUseTitle);
  }
  if (count < 0) receiver.things->Remove(fields[0], -count);
  if (count <= 0) return;
  // Equipment was added before the news; adding it here again would give it twice.
  if (!given) given = receiver.things->Add(fields[0], count);
  if (auto* upgradable = dynamic_cast<UpgradableThing*>(given.get())) {
    upgradable->SetGrade(FloatAt(fields, 3), IntAt(fields, 4));
  }
}

// ---- what opens after several rounds ----

ItemThing::WorkPrice ItemThing::PriceOfWork() const {
  // Reads "money;mind" from param5. A missing part costs nothing, and neither do items of other
  // kinds.
  if (!IsOf(Type::Progress)) return {};
  const std::vector<std::string> costs = Split(RowText("param5"), ';');
  return {IntAt(costs, 0), IntAt(costs, 1)};
}

bool ItemThing::IsDoneForThisRound() const {
  return IsOf(Type::Progress) && Param1() == std::to_string(Game().Round());
}

// Takes one paid step and returns true when the item is open. Param1 keeps the round of the last
// step, param2 the progress. A failed payment leaves the round unmarked, so he can try again in
// the same one.
bool ItemThing::UseProgress() {
  Role& player = Player::Get();
  if (IsDoneForThisRound()) {
    Screen::Tip(3081);
    return false;
  }
  const auto [money, mind] = PriceOfWork();
  if (!Trade::Pay(player, money, mind)) return false;

  SetParam1(std::to_string(Game().Round()));
  const std::vector<std::string> steps = Split(RowText("param4"), ';');
  const float spread = FloatAt(steps, 1);
  // The spread is relative to the step: "0.2;0.1" gives a factor between 0.9 and 1.1, so a step of
  // 0.18 to 0.22.
  const float step = FloatAt(steps, 0) * (1 + AppUtil::RandomFromF(2 * spread, -spread));
  const float progress = Progress() + step;

  const News::Page page;
  std::string paid;
  if (money > 0) paid = GameConfig::Format(3086, {money});
  if (mind > 0) paid += GameConfig::Format(3553, {mind});
  News::Good(3083, {Name(), GameText::Tenths(step * 100), paid}, kUseTitle);
  SetParam2(progress >= 1 ? "1" : engine::FixedText(progress, 3));
  AppUtil::EmitEvent("item_prog", {this});
  if (Progress() < 1) return false;  // as he reads it: 0.9996 is 1
  if (ContentKind() == Content::Baby) {
    const Role* baby = Role::Find(babyId_);
    GiveContents(player, {3549, 3549, baby ? baby->Name() : GameConfig::Text(2066)});
  } else {
    GiveContents(player, {3082, 3082, ""});
  }
  return true;
}

// ---- what each does in its own way ----

bool ItemThing::UseSpecial(Role& role) {
  // The result tells Use whether to take one away. FindRole and Riddle do it themselves once they
  // are settled, and OwnForce removes its items through LoseAll, so a true there would take too
  // much.
  switch (static_cast<Action>(RowInt("param1"))) {
    case Action::Exchange:
      AskForCode();
      return true;
    case Action::Account:
      PayAccount();
      return true;
    case Action::FindRole:
      FindPerson::Ask(Name(), {}, {this, &ItemThing::UseUp});
      return false;  // whoever is found uses it up
    case Action::Riddle:
      AskRiddle();
      return false;  // the answer uses it up
    case Action::Market:
      OpenMarket();
      return true;
    case Action::Drop:
      RollDrop(role);
      return true;
    case Action::OwnRole:
      if (IsForNobody(role)) return false;
      UseOwnRole(role);
      return true;
    case Action::OwnForce:
      if (!IsForNobody(role)) AskForWhom(role);  // this one goes with the others
      return false;
  }
  return true;
}

// Most of them hold advice, every fifth one asks for a code.
void ItemThing::AskForCode() {
  // Counts over all items of this kind while the program runs and isn't saved. Uses 0 to 3 give
  // advice, 4 asks and starts again at 0.
  static int32_t uses = 0;
  const bool isAsking = uses == kExchangeEvery - 1;
  uses = (uses + 1) % kExchangeEvery;
  if (!isAsking) return News::Good(90001 + AppUtil::RandomFrom(3), {}, Name());
  const auto redeem = [](const std::string& code) {
    if (code.empty()) return Screen::Tip(3179);
    AppUtil::EmitEvent("exchange_code", {code});  // what talks to the server hears it
  };
  Screen::AskText(
      {.title = GameConfig::Text(3177), .button = GameConfig::Text(3178), .onText = redeem});
}

void ItemThing::PayAccount() {
  const std::string reward = RowText("param2");
  if (reward == "0") {
    const int32_t money = RowInt("param3");
    // This is the money that DataSystem keeps, not the things of a role. The sum is made in 64
    // bits, so a large reward stops at the limit instead of wrapping round.
    DataSystem::SetMoney(engine::Saturate(int64_t{DataSystem::Money()} + money));
    News::Good(3348, {money}, 3349);
  } else if (reward == "1") {
    App::Data()->SetUserVip(true);
    News::Good(3350, {}, 3349);
  }
}

void ItemThing::AskRiddle() {
  // Using it again while the question is open does nothing. Both answering and leaving clear the
  // flag, but leaving doesn't use the item up.
  if (isAsking_) return;
  isAsking_ = true;
  const Ref<Thing> self(this);  // it may be sold before he answers
  Screen::AskText({.title = Name(),
                   .text = GameConfig::Text(4095),
                   .onText = [self, this](const std::string& answer) { AnswerRiddle(answer); },
                   .onLeave = [self, this] { isAsking_ = false; }});
}

void ItemThing::AnswerRiddle(const std::string& answer) {
  isAsking_ = false;
  // The answer counts only if the owner still holds this very object; it may have been sold or
  // used up meanwhile.
  if (!FindOwner() || FindOwner()->things->FindByKey(Key()) != this) return;
  // Values saved with the item go before those of its row. A wrong or empty answer uses it up like
  // a right one.
  const std::string expected = Param1().empty() ? RowText("param2") : Param1();
  const std::string event = Thing::Param2().empty() ? RowText("param3") : Thing::Param2();
  if (answer.empty() || answer != expected) {
    News::Bad(4096, {}, Name());
  } else {
    Events().Run(event);
  }
  UseUp();
}

void ItemThing::OpenMarket() {
  // The item is used up as soon as this returns, while the market is still to be shown, so the
  // callbacks keep it alive.
  const Ref<Thing> self(this);
  const auto show = [self] {
    const Ref<engine::List> offer = Make<engine::List>();
    for (const Ref<ShopGoods>& goods : Shop().Offer()) offer->items.push_back(goods);
    const EventCallback take = Hears(self.get(), [](ShopGoods& goods) { Shop().Take(goods); });
    Screen::Show("UIMarket", {offer, self, take});
  };
  const auto renew = [show] {
    Shop().Refresh();
    show();
  };
  // An empty offer is renewed without asking. Otherwise he chooses between new goods and the old
  // ones, and must answer: the item is spent, and leaving would bring him no market.
  if (Shop().Offer().empty()) return renew();
  Screen::Ask(
      {.text = GameConfig::Text(5483), .no = "", .onYes = renew, .onNo = show, .mustAnswer = true});
}

void ItemThing::RollDrop(Role& role) {
  // A drop saved with the item goes before that of the row. What it yields goes to the role it is
  // used for, unlike the contents of a gift.
  const std::string drop = Param1().empty() ? RowText("param2") : Param1();
  if (drop.empty() || drop == "0") return;
  const CountList found = Drops().Roll(drop);
  News::Good(4187, {GameText::Things(found)}, Name());
  for (const auto& [id, count] : found) role.things->Add(id, count);
}

// Adds what was used in this game to what the player holds: 7 used and 3 held reach the limit of
// 10. For forces one held item is enough. Without a game or a player nothing is too many.
bool ItemThing::IsOneTooMany(std::string_view id) {
  const Ref<Thing> thing = ThingFactory::MakeBare(id);
  const auto* item = dynamic_cast<const ItemThing*>(thing.get());
  const Role* player = FindGame() ? Player::Find() : nullptr;
  if (!item || !player) return false;
  const auto isReached = [player](bool (ItemThing::*isOne)() const, const char* uses,
                                  int64_t most) {
    int64_t count = Uses().Count(uses);
    for (const Ref<Thing>& held : player->things->All(ThingKind::Item)) {
      // The cast relies on everything listed under ThingKind::Item being an ItemThing.
      if ((static_cast<const ItemThing&>(*held).*isOne)()) count += held->Count();
    }
    return count >= most;
  };
  if (item->IsOwnForceItem())
    return isReached(&ItemThing::IsOwnForceItem, kOwnForces, kMostOwnForces);
  return item->IsOwnRoleItem() && isReached(&ItemThing::IsOwnRoleItem, kOwnRoles, kMostOwnRoles);
}

// Up to the ninth use this ends quietly. The tenth still brings somebody over, then tells that it
// was the last and removes the other items of the kind. This one is spared, as Use takes it away
// afterwards.
void ItemThing::UseOwnRole(Role& role) {
  const int32_t before = Uses().Count(kOwnRoles);
  Role* target = Role::Find(RowText("param2"));
  if (before < kMostOwnRoles) {
    Uses().SetCount(kOwnRoles, before + 1);
    if (target) BringOver(*target, role);
    if (before + 1 < kMostOwnRoles) return;
  }
  Screen::Tip(5415);
  LoseAll(role, &ItemThing::IsOwnRoleItem, this);
}

void ItemThing::BringOver(Role& target, Role& role) {
  if (Force* force = Force::Of(role)) force->members->Join(target, true);
  if (Place* prison = Place::Find(target.location->PrisonId())) prison->prison->Remove(target);
  target.location->SetPos(role.location->PosId());
  // One place in the team stays free of members: with a size of 6 he joins when there are at most
  // 4. Otherwise he just stands where the role is.
  if (static_cast<int32_t>(role.team->MemberIds().size()) < BattleSystem::TeamSize() - 1) {
    role.team->Add(target);
  }
  News::Good(5132, {role.Name(), target.Name()}, Name());
}

// Then he keeps it, and hears why.
bool ItemThing::IsForNobody(const Role& role) const {
  constexpr int32_t kIsOneOfHis = 86314, kIsGone = 86315;
  const std::string id = RowText("param2");
  const Role* target = Role::Find(id);
  const Force* theirs = target ? Force::Of(*target) : nullptr;
  const bool isGone = !target || (IsOwnForceItem() && !theirs);
  const bool isOneOfHis = theirs && theirs == Force::Of(role);
  if (isGone || isOneOfHis) {
    Screen::Tip(GameConfig::Format(isGone ? kIsGone : kIsOneOfHis, {Role::NameOf(id)}));
  }
  return isGone || isOneOfHis;
}

// Whoever serves a lord wins all of them for him.
void ItemThing::AskForWhom(Role& role) {
  constexpr int32_t kForHisLord = 86316;
  const Force* force = Force::Of(role);
  const Role* lord = force ? force->FindLeader() : nullptr;
  if (!lord || lord == &role) return UseOwnForce(role);
  const Ref<Thing> self(this);
  // He may lose the item before he answers, so its owner is looked up again and is the one who
  // uses it.
  const auto use = [self, this] {
    if (Role* owner = FindOwner()) UseOwnForce(*owner);
  };
  Screen::Ask(
      {.text = GameConfig::Format(kForHisLord, {Role::NameOf(RowText("param2")), lord->Name()}),
       .no = "",
       .onYes = use});
}

// The single use allowed reaches the limit at once, so the tip and the removal always follow.
// Nothing is excepted from LoseAll: this item goes here and not through UseUp.
void ItemThing::UseOwnForce(Role& role) {
  const int32_t before = Uses().Count(kOwnForces);
  if (before < kMostOwnForces) {
    Uses().SetCount(kOwnForces, before + 1);
    if (Role* target = Role::Find(RowText("param2"))) MergeForces(*target, role);
  }
  Screen::Tip(5415);
  LoseAll(role, &ItemThing::IsOwnForceItem);
}

// The target's force goes into that of the role, not the other way round. Without two different
// forces nothing happens. The places are read after the merge, and the first becomes where the
// game moves to unless the role is there already.
void ItemThing::MergeForces(Role& target, Role& role) {
  Force* force = Force::Of(target);
  Force* own = Force::Of(role);
  if (!force || !own || force == own) return;
  const News::Page page;
  force->MergeInto(*own);
  News::Good(5199, {role.Name(), target.Name()}, Name());
  const Ids& places = own->places->PlaceIds();
  if (!places.empty() && places[0] != role.location->PosId()) Game().FlyPlace(places[0]);
}
