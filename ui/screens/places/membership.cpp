/*
 * Puts entering or leaving a place to the player as a question that states the terms, and acts
 * only on his yes. Both functions get the terms from Acts, and whatever stands in the way ends in
 * a message without a question. The handler of the yes holds a Ref to the place, so it outlasts
 * the wait, and passes it to PlayerActs. The terms themselves are not passed on: the text shows
 * them as they were when the question was asked.
 */
#include "ui/screens/places/membership.h"

#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/roles/role.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_positions.h"

static constexpr int32_t kTitle = 3212;

void Membership::AskToEnter(Place& place) {
  constexpr int32_t kElsewhere = 84716, kQuestion = 84508, kCompanionsServe = 84511;
  const Role& player = Player::Get();
  const Acts::DoorTerms door = Acts::TermsAtDoor(player, place);
  // Who belongs to a place, even this one, gets no question. If his home won't let him go, that
  // reason comes first; otherwise he is told the terms at this door.
  if (const Place* home = Place::Of(player)) {
    const int32_t mustStay = Acts::TermsOfLeaving(player, *home).refusal;
    if (mustStay != 0) return Screen::Tip(mustStay);
    return Screen::Tip(kElsewhere, {GameText::BigNumber(door.price), door.friends,
                                    GameText::BigNumber(door.power)});
  }
  const Force* force = Force::Of(place);
  const Role* lord = force ? force->FindLeader() : nullptr;
  const JsonObject* guest = ForcePositions::RowOf(ForcePositions::kNone);
  // These are the terms of the place he is about to enter, so that he knows beforehand what
  // leaving it would cost.
  const Acts::LeavingTerms leaving = Acts::TermsOfLeaving(player, place);
  // Without a leader the place's own name stands in for his, and without a force or a row for
  // kNone the pay reads 0.
  std::string text = GameConfig::Format(
      kQuestion, {place.Name(), lord ? lord->Name() : place.Name(),
                  GameText::BigNumber(force && guest ? guest->Int("pay") : 0),
                  GameText::BigNumber(leaving.price), GameText::BigNumber(leaving.feel),
                  GameText::BigNumber(door.price), door.friends, GameText::BigNumber(door.power)});
  if (!player.team->MemberIds().empty()) text += GameConfig::Text(kCompanionsServe);
  Screen::Ask({.text = text,
               .title = GameConfig::Text(kTitle),
               .no = "",
               .onYes = [where = Ref<Place>(&place)] { PlayerActs::EnterClass(*where); }});
}

void Membership::AskToLeave(Place& place) {
  constexpr int32_t kQuestion = 84509, kCompanionsStay = 84510;
  const Role& player = Player::Get();
  const Acts::LeavingTerms terms = Acts::TermsOfLeaving(player, place);
  if (terms.refusal != 0) return News::Bad(terms.refusal, {}, place.Name());
  const PlaceMember* member = place.members->Find(player);
  // No member entry counts as 0, and 0 is put into the text as an empty string, not as a number.
  const int32_t contri = member ? member->Contri() : 0;  // which he could still spend in the store
  std::string text = GameConfig::Format(
      kQuestion, {place.Name(), GameText::BigNumber(terms.fee), GameText::BigNumber(terms.feel),
                  contri > 0 ? GameText::BigNumber(contri) : ""});
  if (!player.team->MemberIds().empty()) text += GameConfig::Text(kCompanionsStay);
  Screen::Ask({.text = text,
               .title = GameConfig::Text(kTitle),
               .no = "",
               .onYes = [where = Ref<Place>(&place)] { PlayerActs::LeaveClass(*where); }});
}
