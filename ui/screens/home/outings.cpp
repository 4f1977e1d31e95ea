/*
 * Tells the player what time with others will cost him, and goes ahead once he agrees. SpendDay
 * and SpendNight pick out who is willing, add up the prices and hand ids to PlayerActs; if nobody
 * is willing, the act is tried on all, so that each refusal gets told. TakeAlong gathers lines
 * from four checks on the companions and puts them into one question. What waits for an answer
 * keeps ids or a weak reference instead of plain pointers, since people may be gone by then.
 */
#include "ui/screens/home/outings.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_commands.h"
#include "game/world/force_places.h"
#include "game/world/place_cmd.h"
#include "ui/screens/places/vm_place_cmd.h"

namespace {

// Three are still named; from four on only their number is given.
std::string NamesOf(const RoleList& roles) {
  constexpr size_t kMostNames = 3;
  return roles.size() > kMostNames ? GameConfig::Format(85011, {roles.size()})
                                   : GameText::People(roles);
}

Ids IdsOf(const RoleList& roles) {
  Ids ids;
  for (const Role* role : roles) ids.push_back(role->tid);
  return ids;
}

void WithEach(const Ids& ids, void (*act)(Role& other)) {
  const News::Page page;
  for (const std::string& id : ids) {
    // Looked up right before his turn, as an earlier act may have changed who is there.
    if (Role* other = Role::Find(id)) act(*other);
  }
}

void Play(const Ids& ids) { WithEach(ids, &PlayerActs::PlayWith); }
void Love(const Ids& ids) { WithEach(ids, &PlayerActs::MakeLoveWith); }

}  // namespace

void Outings::SpendDay(const RoleList& partners) {
  RoleList willing;
  Acts::DayPrice price;
  for (Role* partner : partners) {
    // Who already bears the mark is left out of both the price and the outing.
    if (Relations().marks->Has(RoundMark::Play, *partner)) continue;
    const Acts::DayPrice day = Acts::PriceOfDay(Player::Get(), *partner);
    // Both ends add up: 10 to 20 and 5 to 15 make 15 to 35.
    price = {price.least + day.least, price.most + day.most};
    willing.push_back(partner);
  }
  if (willing.empty()) return Play(IdsOf(partners));  // they say why
  constexpr int64_t kPartOfPurse = 10;  // friends go out every round: less isn't worth a question
  // With 1000 in the purse, a day of up to 100 goes ahead unasked. The highest price counts, not
  // the lowest.
  if (price.most * kPartOfPurse <= Player::Get().money->Count()) return Play(IdsOf(willing));
  const std::string least = GameText::BigNumber(price.least),
                    most = GameText::BigNumber(price.most);
  // One text names a single sum, the other a range.
  const int32_t text = price.least == price.most ? 85007 : 85008;
  Screen::Ask({.text = GameConfig::Format(text, {NamesOf(willing), least, most}),
               .no = "",
               .onYes = [ids = IdsOf(willing), most = price.most] {
                 // The purse may have changed since the question, so it is checked again, and
                 // against the most it can come to.
                 if (Trade::CanPay(Player::Get(), most)) Play(ids);
               }});
}

void Outings::SpendNight(const RoleList& lovers) {
  const Role& player = Player::Get();
  RoleList willing;
  int64_t mind = 0, money = 0;
  bool mayBearChild = false;
  for (Role* lover : lovers) {
    const std::optional<Acts::NightPrice> night = Acts::PriceOfNight(player, *lover);
    // No price means that this one won't; he is passed over as long as somebody else will.
    if (!night || Relations().marks->Has(RoundMark::MakeLove, *lover)) continue;
    // The sum stops at what the player has. With a mind of 50 and prices of 30 and 40, it goes to
    // 30 and then to 50, not 70. Money is treated the same way.
    mind = std::min(mind + night->mind, player.mind->Total());
    money = std::min<int64_t>(money + night->money, player.money->Count());
    mayBearChild |= night->mayBearChild;
    willing.push_back(lover);
  }
  if (willing.empty()) return Love(IdsOf(lovers));  // they say why
  constexpr int32_t kChild = 86268;
  const float chance =
      Acts::ChanceOfNight(player, *willing.front());  // of several each has his own
  // The fraction is cut off, not rounded: 0.129 shows as 12%. The figure is used only when there
  // is a single lover.
  const std::string percent = std::to_string(engine::Truncate(chance * 100)) + "%";
  Screen::Ask({.text = GameConfig::Format(
                   84601, {NamesOf(willing), GameText::BigNumber(mind), GameText::BigNumber(money),
                           willing.size() == 1 ? percent : "",
                           mayBearChild ? GameConfig::Text(kChild) : ""}),
               .no = "",
               .onYes = [ids = IdsOf(willing)] { Love(ids); }});
}

void Outings::Drink(Role& other) {
  if (Relations().marks->TalksLeft(other) < 1) return PlayerActs::Talk(other, true);  // he says why
  Screen::Ask({.text = GameConfig::Format(85013, {other.Name(), PlayerActs::PriceOfDrinks(),
                                                  PlayerActs::PriceOfDrinks(true)}),
               .no = "",
               .onYes = [other = Weak(&other)] {
                 // If he no longer exists when the answer comes, nothing happens.
                 if (other) PlayerActs::Talk(*other, true);
               }});
}

namespace {

// Whoever serves him elsewhere leaves his post for it, and maybe a place with nobody to hold it.
Ids PostsLeft(const RoleList& companions) {
  constexpr int32_t kLeaveTheirPosts = 86300;
  RoleList posted;
  for (Role* role : companions) {
    // Who stands where the player stands is not counted as leaving a post.
    const bool isHere = role->location->PosId() == Player::Get().location->PosId();
    if (Player::InForce(*role) && !isHere) posted.push_back(role);
  }
  if (posted.empty()) return {};
  Ids lines{GameConfig::Format(kLeaveTheirPosts, {GameText::People(posted)})};
  // All of them are handed over at once, and the line is added only if there is something to tell.
  const std::string empty = VMPlaceCmd::LeftEmpty(posted);
  if (!empty.empty()) lines.push_back(empty);
  return lines;
}

// A friend who serves somebody else leaves that house for it, where he could have let him in. That
// is nothing to a lord, who has a house.
Ids HomesLeft(const RoleList& companions) {
  constexpr int32_t kLeaveTheirHomes = 84717;
  constexpr size_t kMostNames = 3;
  const Force* force = Player::FindForce();
  // A leader without any place goes on to the check, just like somebody who serves; only one with
  // a place is let off.
  if (!force || (force->LeaderId() == kPlayerId && !force->places->PlaceIds().empty())) return {};
  RoleList friends;
  for (Role* role : companions) {
    // The kind is a set of flags, so a friend counts whatever else he may be to the player.
    const bool isFriend = (Relations().KindOf(Player::Get(), *role) & kFriend) != 0;
    if (isFriend && Place::Of(*role) && !Player::InForce(*role)) friends.push_back(role);
  }
  if (friends.empty()) return {};
  return {GameConfig::Format(kLeaveTheirHomes, {GameText::People(friends, kMostNames)})};
}

// An army turns back when one of its people is missing.
Ids MarchesLeft(const RoleList& companions) {
  constexpr int32_t kWouldEnd = 84724;
  const Force* force = Player::FindForce();
  if (!force) return {};
  Ids lines;
  for (const Ref<PlaceCmd>& march : force->commands->All(PlaceCmdType::FightPlace)) {
    // A copy for each march, because it is cut down to those who take part in that march. One
    // companion may thus appear in several lines.
    RoleList missing = companions;
    std::erase_if(missing, [&march](const Role* role) { return !march->Has(*role); });
    const Place* aim = march->FindWarAim();
    if (!aim || missing.empty()) continue;
    lines.push_back(GameConfig::Format(kWouldEnd, {GameText::People(missing), aim->Name()}));
  }
  return lines;
}

// Whoever comes to live with him while he has no place yet.
Ids KeepOf(const RoleList& companions) {
  const Force* force = Player::FindForce();
  const bool isOwn = force && force->LeaderId() == kPlayerId && force->places->PlaceIds().empty();
  RoleList newcomers;
  int64_t coin = 0, grain = 0;
  for (Role* companion : companions) {
    // This also guards the budget below: without a force isOwn is false, and that line is not
    // reached.
    if (!isOwn || Player::InForce(*companion)) continue;
    newcomers.push_back(companion);
    coin += force->budget->RolePay(companion->tid);
    grain += ForceBudget::MealsOf(*companion);
  }
  if (newcomers.empty()) return {};
  return {GameConfig::Format(
      85009, {NamesOf(newcomers), GameText::BigNumber(coin), GameText::BigNumber(grain)})};
}

}  // namespace

// With nothing to tell, go runs before this returns; otherwise it runs after a yes, or not at all.
// Callers must not count on it having run.
void Outings::TakeAlong(const RoleList& companions, const VoidCallback& go) {
  Ids lines;
  // The order here is the order of the lines in the question. A further check needs the same
  // signature and an empty list for nothing to tell.
  for (const auto& costs : {&KeepOf, &HomesLeft, &PostsLeft, &MarchesLeft}) {
    for (const std::string& line : costs(companions)) lines.push_back(line);
  }
  if (lines.empty()) return go();
  Screen::Ask({.text = engine::text::Join(lines, "\n"), .no = "", .onYes = go});
}
