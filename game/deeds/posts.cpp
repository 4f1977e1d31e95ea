/*
 * Gives offices in a force and settles who gets a position in a place. An office is simply set,
 * and the change in loyalty is measured around it. A request for a position either goes straight
 * to the appointment or, for a leader's chair that is taken, passes through a question and a duel
 * first. Both of these answer later, so each callback looks the member up again before it goes on.
 */
#include "game/deeds/posts.h"

#include "framework/data/game_config.h"
#include "game/battle/duel.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/force_positions.h"

static constexpr int32_t kPostTitle = 3675;

void Posts::GiveOffice(Role& role, int32_t office) {
  Force* force = Force::Of(role);
  if (!force) return;
  // Both are read before Set, which changes what they are compared with. A loyalty of 90 that
  // becomes 95 is told as a change of 5.
  const int32_t before = force->positions->Of(role.tid), loyalty = Loyalty::Of(role);
  force->positions->Set(office, role.tid);
  const int32_t change = Loyalty::Of(role) - loyalty;  // a friend couldn't be more loyal
  TellOfOffice(role, before, change == 0 ? "" : GameText::Change("loyalty", change));
}

void Posts::TellOfOffice(const Role& role, int32_t before, const std::string& change) {
  constexpr int32_t kNone = ForcePositions::kNone;
  const int32_t office = ForcePositions::Of(role);
  const Args what{role.Name(), ForcePositions::NameOf(office), change};
  // A lower number is a higher office: from 3 to 2 is good news, from 2 to 3 bad. The test for
  // kNone keeps the loss of an office out of the good news, whatever number it has.
  if (before == kNone || (office < before && office != kNone)) {
    News::Good(5216, what, kPostTitle);
  } else {
    News::Bad(5217, what, kPostTitle);
  }
}

namespace {

void Appoint(PlaceMember& member, int32_t position) {
  const std::string name = member.GetRole().Name();
  const PlacePositions& positions = *member.GetPlace().positions;
  // The result decides the news, so even the winner of a duel is told of a failure if the place
  // doesn't appoint him.
  if (member.GetPlace().positions->Appoint(member, position, true)) {
    News::Good(4025, {name, positions.Name(position)}, kPostTitle);
  } else {
    News::Bad(4027, {name}, kPostTitle);
  }
}

// The answer comes when the fight is over. By then he may have left.
void FightForChair(PlaceMember& member, Role& leader) {
  const Ref<Role> role = &member.GetRole();
  const Weak<Place> place(&member.GetPlace());
  // Takes the role and a weak hold on the place instead of the member, whose entry may be gone
  // when the fight ends. If either lookup fails, nothing is told.
  Duel::Fight(*role, leader, {.type = BattleType::Single}, [role, place](int32_t winGroup) {
    PlaceMember* challenger = place ? place->members->Find(*role) : nullptr;
    if (!challenger) return;
    const News::Page page;
    // Group 0 is the challenger's, who is passed to the duel first.
    if (winGroup == 0) return Appoint(*challenger, PlacePositions::kLeader);
    News::Bad(4027, {role->Name()}, kPostTitle);
  });
}

// Who thinks better of it, hasn't asked for anything.
void AskToFight(PlaceMember& member, const PlaceMember& leader) {
  const Ref<Role> role = &member.GetRole(), head = &leader.GetRole();
  const Weak<Place> home(&member.GetPlace());
  Screen::Ask({.text = GameConfig::Format(4109, {head->Name()}),
               .title = GameConfig::Text(kPostTitle),
               .no = "",
               .onYes = [role, head, home] {
                 PlaceMember* challenger = home ? home->members->Find(*role) : nullptr;
                 if (!challenger) return;
                 // Set before the fight, so a lost duel uses up the round as well.
                 Relations().marks->Add(RoundMark::PromoteClass, *role);
                 FightForChair(*challenger, *head);
               }});
}

}  // namespace

void Posts::Ask(PlaceMember& member, int32_t position) {
  if (position == member.PositionKey()) return Screen::Tip(5215);
  Place& place = member.GetPlace();
  if (Relations().marks->Has(RoundMark::PromoteClass, member.GetRole())) {
    return News::Bad(3782, {}, place.Name());
  }
  const News::Page page;
  const PlaceMember* leader = place.members->FindLeader();
  // Somebody has to hold the chair for it to be fought over; a vacant one is asked for like other
  // positions.
  const bool isHeld = position >= PlacePositions::kLeader && leader;
  // Check is asked only about a taken chair. Otherwise Appoint makes the decision itself and tells
  // the outcome.
  const bool mayHaveIt = !isHeld || place.positions->Check(member, position) == AppointCheck::Ok;
  if (isHeld && mayHaveIt) return AskToFight(member, *leader);
  // From here on the request counts, whether it is granted or not. The way through the duel has
  // returned above without a mark, since he may still think better of it.
  Relations().marks->Add(RoundMark::PromoteClass, member.GetRole());
  if (mayHaveIt) return Appoint(member, position);
  place.positions->Appoint(member, position, true);  // tells why not
}
