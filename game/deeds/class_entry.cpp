// How somebody gets into a sect, and out again.
#include <algorithm>
#include <cstdlib>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_rows.h"
#include "game/places/place_self.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"

namespace {

constexpr int kWelcome = 22, kMindedGood = 158, kLeaveFee = 200;  // rows of the table "global"

// A place without a row reads as 0. For friends and power that means that this way in doesn't
// exist, see IsWelcome.
int32_t Column(const Place& place, const char* name) {
  const JsonObject* row = place.Row();
  return row ? row->Int(name) : 0;
}

bool FitsAttitude(const Role& role, const Place& place) {
  // Only a marked character is turned away, and only by a place of the opposite attitude. With a
  // threshold of 50, a value of -60 is refused by a good place, while -40 fits everywhere. The
  // test for 0 keeps the undecided welcome even if the threshold is 0.
  const int32_t good = role.traits->Good();
  if (std::abs(good) < GameConfig::GlobalInt(kMindedGood) || good == 0) return true;
  return place.Attitude() != (good < 0 ? PlaceAttitude::Good : PlaceAttitude::Bad);
}

// The text that shuts the door for good; 0: he may still be let in.
int32_t Refusal(const Role& role, const Place& place) {
  // In both columns -1 lifts the limit. Otherwise enter_lover is the highest number of lovers
  // allowed: at 0 a single one is too many.
  const int32_t sex = Column(place, "enter_sex"), lovers = Column(place, "enter_lover");
  if (sex != -1 && sex != static_cast<int32_t>(role.traits->Sex())) return 3214;
  const auto has = static_cast<int32_t>(Relations().RoleIds(role, kLover).size());
  if (lovers != -1 && lovers < has) return 3215;
  return FitsAttitude(role, place) ? 0 : 3811;
}

int32_t FriendsIn(const Role& role, const Place& place) {
  int32_t count = 0;
  for (const std::string& id : Relations().RoleIds(role, kFriend)) {
    const Role* other = Role::Find(id);
    if (other && other->location->ClassId() == place.tid) ++count;
  }
  return count;
}

bool IsWelcome(const Role& role, const Place& place) {
  const int32_t friends = Column(place, "enter_friends"), power = Column(place, "enter_power");
  // Either condition is enough. A column of 0 closes its way instead of opening it to everybody:
  // with 3 friends and a power of 0 asked for, only the third friend helps, however strong he is.
  return (friends > 0 && FriendsIn(role, place) >= friends) || (power > 0 && role.Power() >= power);
}

void TellNoWayIn(const Role& role, const Place& place) {
  const Acts::DoorTerms terms = Acts::TermsAtDoor(role, place);
  News::Bad(3216, {terms.friends, terms.power, terms.price}, place.Name());
}

void PayAndJoin(Role& role, int32_t fee, Place& place) {
  // Asked again because this runs when the question is answered, and by then he may have entered a
  // sect.
  if (!role.location->ClassId().empty()) return Screen::Tip(3210);
  if (Trade::Pay(role, fee)) Acts::JoinClass(role, place);
}

void OfferToPay(Role& role, int32_t fee, Place& place) {
  // The question outlives this call, so it holds both only weakly. If one of them is gone by the
  // time of the answer, nothing happens.
  const Weak<Role> who(&role);
  const Weak<Place> where(&place);
  Screen::Question question;
  question.text = GameConfig::Format(4019, {GameText::BigNumber(fee)});
  question.no = "";
  question.onYes = [who, where, fee] {
    if (who && where) PayAndJoin(*who, fee, *where);
  };
  question.onNo = [who, where] {
    if (who && where) TellNoWayIn(*who, *where);
  };
  Screen::Ask(question);
}

// Everybody who lives there feels so much more for him.
void ChangeFeelings(const Place& place, const Role& about, int32_t feel) {
  for (const std::string& id : AllRoles().rows->IdsAt(place.tid)) {
    const Role* role = Role::Find(id);
    // He is left out because on joining he already lives there himself when this runs.
    if (role && role != &about) Relations().Get(*role, about).AddFeel(feel);
  }
}

// A lord's rewards win him the player's heart, too. Once he has left, they are no allies.
void ForgetLord(Role& role, const Force* served) {
  const Role* lord = served ? served->FindLeader() : nullptr;
  // Only the player's liking is reset, and only when it is above 0: a grudge against the lord
  // remains.
  if (!role.IsPlayer() || !lord || lord == &role || Relations().Feel(role, *lord) <= 0) return;
  Relations().Get(role, *lord).SetFeel(0);
}

}  // namespace

Acts::DoorTerms Acts::TermsAtDoor(const Role& role, const Place& place) {
  return {IsWelcome(role, place) ? 0 : Column(place, "enter_money"), Column(place, "enter_friends"),
          Column(place, "enter_power")};
}

// The order matters. Hatred by the place's own role shuts out even luck; luck comes before the
// lasting refusals, so somebody well liked gets in whatever his sex, his lovers or his character.
// Then come those who are welcome, and last those who can pay.
void Acts::EnterClass(Role& role, Place& place, bool withLuck) {
  if (!role.location->ClassId().empty()) return Screen::Tip(3210);
  const Role& self = place.self->GetRole();
  const int32_t kinds = Relations().KindOf(role, self);
  if (kinds & kHatred) return News::Bad(3813, {}, place.Name());
  const float feel = static_cast<float>(Relations().Feel(self, role));
  // A feeling of 300 out of 1000 gives 0.3, and friendship lifts it to 0.8. A negative sum leaves
  // no chance.
  const float chance = feel / static_cast<float>(Feelings::Max()) + (kinds & kFriend ? 0.5f : 0);
  if (withLuck && AppUtil::Chance(chance, 1)) return JoinClass(role, place);
  if (const int32_t refusal = Refusal(role, place)) return News::Bad(refusal, {}, place.Name());
  if (IsWelcome(role, place)) return JoinClass(role, place);
  // Those who are welcome have already been let in, so 0 means here that this place takes no
  // money.
  const int32_t fee = TermsAtDoor(role, place).price;
  if (fee > 0 && role.money->Count() >= fee) return OfferToPay(role, fee, place);
  TellNoWayIn(role, place);
}

void Acts::JoinClass(Role& role, Place& place) {
  const News::Page page;
  News::Good(3217, {}, place.Name());
  // Read before Join changes it, and held so that the comparison and ForgetLord can still use it
  // afterwards.
  const Ref<Force> before(Force::Of(role));
  place.members->Join(role, true);
  // Moving to another sect of the same force keeps the lord, and with him the feeling.
  if (before != Force::Of(place)) ForgetLord(role, before.get());
  // Relies on Join having entered him: the result of Find is used without a test.
  PlaceMember& member = *place.members->Find(role);
  member.SetPay(member.RollPay());
  AppUtil::EmitEvent("player_class", {place.tid, true});
  ChangeFeelings(place, role, GameConfig::GlobalInt(kWelcome));
}

Acts::LeavingTerms Acts::TermsOfLeaving(const Role& role, const Place& place) {
  constexpr int32_t kFounder = 3794, kLord = 84503;
  // A refusal is returned alone, with price, fee and feeling left at 0.
  if (PlaceRows::IsNew(place.tid)) return {.refusal = kFounder};
  const Force* force = Force::Of(place);
  if (force && force->LeaderId() == role.tid) return {.refusal = kLord};
  // Leaving costs three times what joining brought: with a welcome of 20 everybody there feels 60
  // less.
  LeavingTerms terms{.feel = 3 * GameConfig::GlobalInt(kWelcome)};
  if (role.IsPlayer() && role.growth->Star() == 0) {
    const float power = static_cast<float>(role.growth->StarPower());
    terms.price = engine::Truncate(GameConfig::GlobalFloat(kLeaveFee) * power);
    // Poverty doesn't hold him back. With a price of 500 and 300 in his purse the fee is 300, and
    // with a purse at or below 0 it is 0.
    terms.fee = std::min(terms.price, std::max(role.money->Count(), 0));
  }
  return terms;
}

void Acts::LeaveClass(Role& role, Place& place, int32_t textId) {
  if (role.location->ClassId() != place.tid) return Screen::Tip(3211);
  // Worked out while he still belongs to the place, and used for the fee as well as for the
  // feelings further down.
  const LeavingTerms terms = TermsOfLeaving(role, place);
  if (terms.refusal != 0) return News::Bad(terms.refusal, {}, place.Name());
  const News::Page page;
  if (textId > 0) News::Bad(textId, {}, place.Name());
  if (terms.fee > 0) {
    role.money->Spend(terms.fee);
    News::Bad(4180, {terms.fee}, place.Name());
  }
  place.members->Leave(role, true);
  ForgetLord(role, Force::Of(place));
  AppUtil::EmitEvent("player_class", {place.tid, false});
  ChangeFeelings(place, role, -terms.feel);
  // The place's own role cools by the same amount. EnterClass draws its luck from that feeling, so
  // coming back becomes harder.
  Relations().Get(place.self->GetRole(), role).AddFeel(-terms.feel);
}
