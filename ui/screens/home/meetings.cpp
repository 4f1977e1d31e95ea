/*
 * Arranges the player's bouts and has them fought, one at a time or all together for a fee.
 * Arranging puts a standing appointment into the player's list; once it has expired and its man is
 * not held up, Meet or MeetAllDue hands it to Duel::RunAppoint. The list is the state they share,
 * and a bout may change it or end the game, so whatever runs later checks both again. Whoever can
 * hardly stand is asked before he fights, and the fee is taken only after a yes.
 */
#include "ui/screens/home/meetings.h"

#include "framework/data/game_config.h"
#include "game/battle/duel.h"
#include "game/core/game_base.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/world/force.h"

namespace {

constexpr int32_t kNobodyElse = 4179, kOthersWait = 84001, kEatsWithYou = 84002;

// Of these, in their order, whom the player's mind suffices for.
int32_t CountInReach(const Ids& roleIds) {
  // A trial run on a local copy; nothing is set aside yet. With a mind of 10 and costs of 6, 5 and
  // 4, the first leaves 4, the second is passed over, the third fits: 2 bouts.
  int64_t mind = Player::Get().mind->Total();
  int32_t count = 0;
  for (const std::string& id : roleIds) {
    const Role* role = Role::Find(id);
    const int32_t cost = role ? AppointRecord::CostFor(*role, AppointRecord::kStanding) : 0;
    if (!role || cost > mind) continue;
    mind -= cost;
    ++count;
  }
  return count;
}

// Why not; empty when it is arranged.
std::string TryArrange(Role& other) {
  // An empty refusal means success, and only then is it logged.
  const std::string refusal = Player::Get().appoints->Make(other, AppointRecord::kStanding);
  if (refusal.empty()) News::Log(2003, {other.Name()}, 2004);
  return refusal;
}

// Returns a list of its own, so the caller can walk it while bouts change the player's
// appointments.
AppointList Due() {
  AppointList due;
  for (const Ref<AppointRecord>& appoint : Player::Get().appoints->All()) {
    if (appoint->IsExpired() && !appoint->IsHeldUp()) due.push_back(appoint);
  }
  return due;
}

// What is left of his stamina, when he can hardly stand; else empty.
std::string Weakness() {
  constexpr int32_t kHardlyStands = 10;  // a share of his health
  const RoleBody& body = *Player::Get().body;
  // With a maximum health of 200 the limit is 20: stamina 19 gives a text, 20 gives none. Callers
  // use the text both as the answer and as the words to show.
  return body.Sp() < body.HpMax() / kHardlyStands ? GameText::BigNumber(body.Sp()) : "";
}

// Who has been told that he can hardly stand, may lose them all.
void MeetDue(bool isTold) {
  constexpr int32_t kGoOn = 84003;
  const News::Page page;
  for (const Ref<AppointRecord>& appoint : Due()) {
    if (!GameBase::GameStarted()) return;  // the last one was too strong
    // An earlier bout of this loop may have settled this one as well.
    if (!appoint->IsExpired()) continue;
    // Looked at before each bout, since the one before costs strength. If he grows weak halfway,
    // the loop ends with a question, and a yes starts it again for the rest, with no further
    // question and no second fee.
    const std::string stamina = isTold ? "" : Weakness();
    if (!stamina.empty()) {
      // Counted afresh, as the list being walked still holds those already fought.
      const auto waiting = static_cast<int32_t>(Due().size());
      return Screen::Ask(
          {.text = GameConfig::Format(kGoOn, {stamina, waiting}), .no = "", .onYes = [] {
             if (GameBase::GameStarted()) MeetDue(true);
           }});
    }
    Duel::RunAppoint(Player::Get(), *appoint);
  }
}

void AskForFee(int32_t question, Args words, const std::function<void()>& action) {
  constexpr int32_t kPowerPerCoin = 50;
  // A power of 1234 makes a fee of 24. The callback keeps this figure, so he pays what the
  // question named even if his power has changed since.
  const int32_t fee = Player::Get().Power() / kPowerPerCoin;
  words.insert(words.begin(), GameText::BigNumber(fee));
  Screen::Ask({.text = GameConfig::Format(question, words), .no = "", .onYes = [fee, action] {
                 if (!GameBase::GameStarted()) return;
                 if (Trade::Pay(Player::Get(), fee)) action();
               }});
}

}  // namespace

bool Meetings::IsArranged(const Role& other) {
  return Player::Get().appoints->Find(other, AppointRecord::kStanding) != nullptr;
}

void Meetings::Arrange(Role& other) {
  if (other.location->IsInPrison()) return News::Bad(Acts::WhyLockedIn(other), {}, other.Name());
  if (Player::IsFamily(other) || Player::InTeam(other)) {
    return Screen::Tip(kEatsWithYou, {other.Name()});
  }
  const std::string refusal = TryArrange(other);
  if (refusal.empty()) return;
  Screen::Ask(
      {.text = News::Line(2005).Text({other.Name(), refusal}), .title = GameConfig::Text(2004)});
}

void Meetings::Meet(Role& other) {
  const Ref<AppointRecord> appoint(Player::Get().appoints->Find(other, AppointRecord::kStanding));
  // Covers both nobody expecting him and somebody who expects him later.
  if (!appoint || !appoint->IsExpired()) return Screen::Ask({.text = GameConfig::Text(2063)});
  if (appoint->IsHeldUp()) {  // which frees the mind that was set aside for him
    Player::Get().appoints->Cancel(other, appoint->Round());
    return News::Bad(Acts::WhyLockedIn(other), {}, other.Name());
  }
  // Used at once or after the question. It holds a reference to the appointment and checks again,
  // because time may pass before the answer.
  const auto fight = [appoint] {
    if (!GameBase::GameStarted() || !appoint->IsExpired()) return;
    Duel::RunAppoint(Player::Get(), *appoint, {}, [](int32_t) {});  // with a callback he looks on
  };
  constexpr int32_t kFightAllTheSame = 84005;
  const std::string stamina = Weakness();
  if (stamina.empty()) return fight();
  Screen::Ask({.text = GameConfig::Format(kFightAllTheSame, {stamina}), .no = "", .onYes = fight});
}

// Neither who is close to him is asked, nor who serves him, nor a child, nor who sits in a cell.
void Meetings::ArrangeAll(const Ids& roleIds) {
  // Only a leader spares the people of his force; one who merely serves in it may still challenge
  // them.
  const bool isLord = Force::IsLeader(Player::Get());
  const auto isSpared = [isLord](const std::string& id) {
    const Role* role = Role::Find(id);
    return !role || Player::InTeam(*role) || (isLord && Player::InForce(*role)) ||
           role->growth->IsChild() || role->location->IsInPrison() ||
           RelationKindText::IsGood(Relations().KindOf(Player::Get(), *role));
  };
  // Turned round, so the last of the list is asked first. CountInReach and the callback go through
  // the same order, as the number in the question depends on it.
  Ids others(roleIds.rbegin(), roleIds.rend());
  std::erase_if(others, isSpared);
  if (others.empty()) return Screen::Tip(kNobodyElse);
  const int32_t bouts = CountInReach(others);
  if (bouts == 0) return Screen::Tip(2010);  // before the errand boy is paid
  AskForFee(84000, {bouts}, [others] {
    bool isOver = true;
    for (const std::string& id : others) {
      Role* role = Role::Find(id);
      // A refusal doesn't end the loop: somebody further on may cost less mind and still be won.
      if (role && !TryArrange(*role).empty()) isOver = false;
    }
    Screen::Tip(isOver ? kNobodyElse : kOthersWait);
  });
}

void Meetings::MeetAllDue() {
  constexpr int32_t kNobodyAsked = 84004;
  if (Player::Get().appoints->All().empty()) return Screen::Tip(kNobodyAsked);
  if (Due().empty()) return Screen::Tip(kNobodyElse);  // before the yard is paid
  const std::string stamina = Weakness();
  // His weakness is told in the same question as the fee. If he was well then, MeetDue still
  // watches for it.
  AskForFee(4178, {stamina}, [isTold = !stamina.empty()] { MeetDue(isTold); });
}
