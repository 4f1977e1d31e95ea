/*
 * Carries out what the player chooses to do with other people and sects, and keeps it within the
 * limits of a round. A typical act asks the round marks first, then whether the player can pay or
 * is able to do it, sets its mark, and leaves the deed itself to Acts. That order matters: a mark
 * set before the last check would cost the player his try for nothing. Inviting guests to a hall
 * builds on the single invitation, which reports a cost but takes no money, so that the sum is
 * paid once at the end.
 */
#include "game/deeds/player_acts.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/buildings/building.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/ratios.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_rules.h"
#include "game/relations/feelings.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_members.h"

namespace {

constexpr int32_t kTriedAlready = 3172, kMembersTitle = 3212, kTalkTitle = 3142;
constexpr int kDrinks = 20;  // row of the table "global": what a talk over drinks costs

RoundMarks& Marks() { return *Relations().marks; }

// False: the money is gone, and he has only talked about the weather.
bool BuyDrinks(Role& role) {
  // One roll settles both the length of the evening and its outcome: below 20 it is long and goes
  // well, from 20 to 49 it is short and goes well, above 49 it fails. A failure therefore costs
  // the short price.
  const int32_t luck = AppUtil::RandomFrom(100);
  const bool isLong = luck < 20;
  const int32_t price = PlayerActs::PriceOfDrinks(isLong);
  // Spends without asking whether he can; Talk has checked the long price before.
  Player::Get().money->Spend(price);
  if (luck > 49) {
    News::Bad(3205, {price}, 3142);
    return false;
  }
  const int32_t feel = isLong ? 10 : 5;
  Relations().Get(role, Player::Get()).AddFeel(feel);
  // Names more than was added above, because Talk goes on to Acts::Answer after true. The player
  // reads one sum for both.
  News::Good(isLong ? 3207 : 3206, {price, role.Name(), feel + Acts::kAnswerFeel}, 3142);
  return true;
}

// How ready somebody is to follow the leader of a sect, from 0 to 1.
float Readiness(const Role& role, const Role& leader) {
  const float feel = static_cast<float>(Relations().Feel(role, leader));
  // Only opposite signs count as opposed; a zero on either side doesn't. The product is taken in
  // 64 bits so that it can't overflow.
  const bool isOpposed = int64_t{leader.traits->Good()} * role.traits->Good() < 0;
  const float liking = feel / static_cast<float>(Feelings::Max()) / (isOpposed ? 2 : 1);
  const int32_t fame = role.traits->Fame() == 0 ? 1 : role.traits->Fame();
  // Fame adds at most 30 percent to the liking, and can't replace it. With half of the highest
  // feeling, a leader's fame of 300 and his own of 200, renown is 1.5 - 0.5 = 1, the bonus 0.2,
  // and the result 0.5 * 1.2 = 0.6. A leader with half his fame or less adds nothing, and a
  // negative feeling ends at 0.
  const float renown = std::clamp(
      static_cast<float>(leader.traits->Fame()) / static_cast<float>(fame) - 0.5f, 0.f, 1.5f);
  return std::clamp(liking * (1 + renown / 1.5f * 0.3f), 0.f, 1.f);
}

}  // namespace

int32_t PlayerActs::PriceOfDrinks(bool isLong) {
  return GameConfig::GlobalInt(kDrinks) * (isLong ? 2 : 1);
}

void PlayerActs::Talk(Role& role, bool withMoney) {
  if (Marks().TalksLeft(role) <= 0) return News::Bad(3170, {}, role.Name());
  // The length of the evening isn't rolled yet, so he must be able to pay for a long one: with a
  // base price of 100 he needs 200, even if he ends up paying 100.
  if (withMoney && !Trade::CanPay(Player::Get(), PriceOfDrinks(true))) return;
  Marks().AddTalk(role);
  const News::Page page;
  if (!withMoney || BuyDrinks(role)) Acts::Answer(role);
}

void PlayerActs::TalkToAll(const RoleList& roles) {
  const News::Page page;
  // A copy, so that the caller's list keeps those who have no talks left. They are passed over
  // silently unless nobody remains.
  RoleList willing = roles;
  std::erase_if(willing, [](const Role* role) { return Marks().TalksLeft(*role) <= 0; });
  if (willing.empty()) return News::Bad(3170, {}, kTalkTitle);
  for (Role* role : willing) {
    Marks().AddTalk(*role);
    Acts::HearOut(*role);
  }
  constexpr size_t kMostNames = 4;
  News::Good(84017, {GameText::People(willing, kMostNames)}, kTalkTitle);
}

void PlayerActs::Give(Role& giver, const CountList& gift, Role& receiver) {
  // What is left of the round's feeling from gifts caps this one, and what GiveGift returns is
  // booked against it. Several small gifts thus share one limit. With nothing left he is refused
  // before the gift changes hands.
  const int32_t left = Marks().GiftFeelLeft(receiver);
  if (left <= 0) return News::Bad(3171, {}, receiver.Name());
  Marks().AddGiftFeel(receiver, Acts::GiveGift(giver, gift, receiver, left));
}

void PlayerActs::PlayWith(Role& role) {
  if (role.location->IsInPrison()) return News::Bad(Acts::WhyLockedIn(role), {}, role.Name());
  if (Marks().Has(RoundMark::Play, role)) return News::Bad(3225, {}, role.Name());
  // Asks for the highest price the day may come to, before the mark is set, so that a lack of
  // money doesn't use up the round.
  if (!Trade::CanPay(Player::Get(), Acts::PriceOfDay(Player::Get(), role).most)) return;
  Marks().Add(RoundMark::Play, role);
  Acts::PlayWith(Player::Get(), role);
}

void PlayerActs::Attack(Role& role, Thing& thing) {
  // Add both tests and sets: false means that the mark was there already.
  if (!Marks().Add(RoundMark::Attack, role)) return News::Bad(3230, {}, role.Name());
  Acts::Attack(Player::Get(), role, thing);
}

void PlayerActs::MakeLoveWith(Role& role) {
  if (role.location->IsInPrison()) return News::Bad(Acts::WhyLockedIn(role), {}, role.Name());
  if (Marks().Has(RoundMark::MakeLove, role)) return News::Bad(3546, {}, role.Name());
  // Being too tired leaves no mark, so he may try again in the same round.
  if (Acts::IsTooTired(Player::Get(), role)) return News::Bad(3551, {}, role.Name());
  Marks().Add(RoundMark::MakeLove, role);
  Acts::MakeLoveWith(Player::Get(), role);
}

void PlayerActs::InviteToForce(Role& role) {
  Role& player = Player::Get();
  Force* force = Force::Of(player);
  if (!force) return;
  if (player.command->IsBusy()) return Screen::Tip(5189);
  // The order is used up before the roll, so a failed invitation costs it as well.
  player.command->Set(PlaceCmdType::RoleInvite);
  const std::string name = role.Name();
  const Ratios::Chance chance = Ratios::InviteRole(player, role);
  const News::Page page;
  if (!AppUtil::Chance(chance.ratio, 1)) {
    // A refusal comes with ratio 0 and takes this way too; its reason then follows the general
    // news.
    Ratios::InviteRoleFail(*force, role);
    News::Bad(5131, {player.Name(), name}, 5129);
    if (chance.refusal != 0) News::Bad(chance.refusal, {}, name);
    return;
  }
  // Kept before Join and put back by SetPos below, since joining may move him.
  const std::string here = role.location->PosId();  // he stays, wherever he belongs now
  force->members->Join(role, true);
  Ratios::InviteRoleOK(*force, role);
  if (RelationKindText::IsGood(Relations().KindOf(player, role))) Loyalty::Pledge(role);
  News::Good(5132, {player.Name(), name}, 5129);
  role.location->SetPos(here);
  // A full team doesn't undo the joining; he is then in the force without travelling along. The
  // event below is sent either way and says whether he is in the team.
  if (std::ssize(player.team->MemberIds()) < BattleSystem::TeamSize() - 1) player.team->Add(role);
  AppUtil::EmitEvent("player_team", {role.tid, player.team->Has(role)});
}

void PlayerActs::CreateRelation(Role& role, RelationKind kind, const CountList& gift, Role& other) {
  // An empty answer means that nothing speaks against it. Only then is the try used up, and it is
  // marked on the other person alone, so a second kind of relation with him has to wait for the
  // next round too.
  const bool isHeard = Acts::CheckCreateRelation(role, kind, gift, other).empty();
  if (isHeard && !Marks().Add(RoundMark::Relation, other)) {
    return News::Bad(kTriedAlready, {}, other.Name());
  }
  Acts::CreateRelation(role, kind, gift, other);  // or tells why he wasn't heard
}

// ---- teams ----

void PlayerActs::AddTeamMember(Role& leader, Role& member) {
  // If something speaks against it, Acts is called all the same to deal with the refusal, and no
  // mark is set.
  if (Acts::WhyNotInTeam(leader, member) != 0) return Acts::AddTeamMember(leader, member);
  if (!Marks().Add(RoundMark::Team, member)) return News::Bad(kTriedAlready, {}, member.Name());
  Acts::AddTeamMember(leader, member);
}

bool PlayerActs::RemoveTeamMember(Role& leader, Role& member) {
  // The mark is the one that AddTeamMember sets: who joined the team this round can't be sent away
  // in it.
  if (!Marks().Has(RoundMark::Team, member)) return Acts::RemoveTeamMember(leader, member);
  News::Bad(3174, {}, member.Name());
  return false;
}

// ---- sects ----

void PlayerActs::EnterClass(Place& place) {
  // He may enter again in the same round; Acts just learns that it isn't the first time. The mark
  // also keeps him from leaving until the round is over.
  const bool isFirst = Marks().Add(RoundMark::Class, place);
  Acts::EnterClass(Player::Get(), place, isFirst);
}

void PlayerActs::LeaveClass(Place& place) {
  if (Marks().Has(RoundMark::Class, place)) return News::Bad(3355, {}, place.ConfigName());
  Acts::LeaveClass(Player::Get(), place, 3218);
}

PlayerActs::ClassTerms PlayerActs::TermsOfClass(const Place& place, const Role& role,
                                                bool withMoney) {
  const PlaceMember* leader = place.members->FindLeader();
  const bool isTold = Marks().Has(RoundMark::InviteClass, role);
  // Empty terms, with chance 0 and cost 0, mean that he can't be won: he was asked this round,
  // nobody leads the place, he belongs to it already, he leads a force, or he is in prison.
  if (isTold || !leader || role.location->ClassId() == place.tid) return {};
  if (Force::IsLeader(role) || role.location->IsInPrison()) return {};
  ClassTerms terms{.chance = Readiness(role, leader->GetRole())};
  // Money lifts a chance of 0.3 to 0.8. From 0.5 on it isn't needed, so neither chance nor cost
  // changes.
  if (terms.chance < 0.5f && withMoney) {
    terms.cost = engine::Truncate(PlaceRules::MoneyRate() * static_cast<float>(role.Power()) / 2);
    terms.chance += 0.5f;
  }
  return terms;
}

PlayerActs::ClassInvitation PlayerActs::InviteToClass(Place& place, Role& role, bool withMoney) {
  // Has to come before the mark, as TermsOfClass gives nothing for somebody who is marked. The
  // mark is set even if he can't be won.
  const ClassTerms terms = TermsOfClass(place, role, withMoney);
  Marks().Add(RoundMark::InviteClass, role);
  // The cost is reported after a refusal too; whoever calls decides by `joined` whether to pay it.
  ClassInvitation result{.cost = terms.cost};
  if (terms.chance <= 0 || !AppUtil::Chance(terms.chance, 1)) return result;
  place.members->Join(role, true);
  PlaceMember& member = *place.members->Find(role);
  member.SetPay(member.RollPay());
  member.SetMindR(engine::Saturate(role.mind->Total()));
  News::Good(3699, {role.Name(), place.Name()}, kMembersTitle);
  result.joined = true;
  return result;
}

int32_t PlayerActs::DoorFee(int64_t power) {
  // Truncated once for the power of the whole group, so fees worked out guest by guest could come
  // to less.
  constexpr int kFeeFactor = 189;  // row of the table "global"
  return engine::Truncate(PlaceRules::BuildCenterRate() * static_cast<float>(power) *
                          GameConfig::GlobalFloat(kFeeFactor));
}

RoleList PlayerActs::InviteGuests(Place& place, const Building& hall, const RoleList& guests,
                                  bool withMoney) {
  const News::Page page;
  // Read once: inviting takes no money here, and the loop compares its running sum with this
  // amount.
  const int64_t money = Player::Get().money->Count();
  RoleList joined;
  int64_t costs = 0, power = 0, price = 0;  // the price is that with the next one
  for (Role* guest : guests) {
    if (place.members->Count() >= hall.TotalN()) break;
    const int32_t cost = TermsOfClass(place, *guest, withMoney).cost;
    price = costs + cost + DoorFee(power + guest->Power());
    // With 300 owed so far, 200 for this guest and a fee of 150 for the group with him, the price
    // is 650. If the player has 600, the round of invitations ends here, and a cheaper guest
    // further down isn't tried.
    if (price > money) break;
    // Who declines adds neither cost nor power, but has been asked for this round.
    if (!InviteToClass(place, *guest, withMoney).joined) continue;
    joined.push_back(guest);
    costs += cost;
    power += guest->Power();
  }
  if (!joined.empty()) {
    const int32_t fee = DoorFee(power);
    Player::Get().money->Spend(engine::Saturate(costs + fee));
    News::Bad(4033, {GameText::BigNumber(costs), GameText::BigNumber(fee)}, hall.Name());
  } else if (!guests.empty()) {
    // Nobody came. The price is that of the last guest considered, or 0 if the hall was full from
    // the start; the tip is for when money wasn't the obstacle.
    if (Trade::CanPay(Player::Get(), price)) Screen::Tip(3700);
  }
  return joined;
}

void PlayerActs::RemoveFromClass(Place& place, Role& role) {
  // Shares its mark with the invitation: who was asked this round can't be removed in it, and who
  // was removed can't be asked back until the next.
  if (!Marks().Add(RoundMark::InviteClass, role)) return News::Bad(3702, {}, kMembersTitle);
  if (!place.members->Has(role)) return;
  place.members->Remove(role);
  News::Good(3701, {role.Name(), place.Name()}, kMembersTitle);
}
