// What people do for their force when they have arrived where it sent them.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/ai/force_strategy.h"
#include "game/battle/siege.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/deeds/ratios.h"
#include "game/events/game_event_system.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/places/place_rules.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_teams.h"
#include "game/world/place_cmd.h"

namespace {

constexpr int32_t kReport = 5129, kHearsay = 87501;  // titles: of our own people, of others
constexpr int32_t kMovedIn = 5128, kLostTarget = 5187;

bool Succeeds(float ratio) { return AppUtil::Chance(ratio, 1); }

// No more than there is.
int32_t TakeFrom(RoleStock& stock, int32_t amount) {
  // From a stock of 30 a demand of 50 takes 30, from one of 80 it takes 50. Below 0, both stock
  // and demand count as 0; the upper bound must not be negative, since clamp needs its bounds in
  // order. What is returned was really taken, so callers can pass on or report exactly that.
  amount = std::clamp(stock.Count(), 0, std::max(amount, 0));
  stock.Spend(amount);
  return amount;
}

using GameText::Change;

// Their arrival: who they are, and whom it concerns.
class Arrival {
 public:
  Arrival(PlaceCmd& command, Role& leader, Force& force, Place* home)
      : command_(command),
        leader_(leader),
        force_(force),
        home_(home),
        isOurs_(command.IsPlayers()),
        isAgainstUs_(command.TouchesPlayer()),
        isHeardOf_(isOurs_ || isAgainstUs_ || Player::HearsOf(leader)) {}

  void Invite();
  void Explore();
  void Give();
  void AskForHelp();
  void AskForReturn();
  void AskToSurrender();
  void Alienate();
  void SpreadWords();
  void Burn();
  void Rob();
  void Lie();
  bool Transport(Place& target);
  bool MoveIn(Place& target);

 private:
  EventLogKind KindOf(bool isSuccess, EventLogKind others = EventLogKind::Log) const;
  int32_t Title() const { return isOurs_ ? kReport : kHearsay; }
  void Tell(bool isSuccess, int32_t text, Args args, EventLogKind others = EventLogKind::Log) const;
  void Refuse(int32_t text, const Args& args, const std::string& message, const Role& by) const;
  void TakeAlong(Role& role);
  void ShiftFeel(const Role& other, int32_t by) const;  // what the lord who sent them feels
  std::string Free(Place& place);                       // one of its prisoners

  PlaceCmd& command_;
  Role& leader_;
  Force& force_;
  Place* home_;  // null: the force has no place left
  // Initialised in this order: isHeardOf_ is worked out from the two before it and must stay
  // behind them. Unlike those it changes later, when somebody of interest to the player turns out
  // to be involved or he has been told already.
  bool isOurs_, isAgainstUs_, isHeardOf_;
};

// ---- telling of it ----

EventLogKind Arrival::KindOf(bool isSuccess, EventLogKind others) const {
  // Success is good news when the command is ours and bad when it is aimed at us; for a failure it
  // is the other way round. Where neither holds, the caller's kind is used.
  if (!isOurs_ && !isAgainstUs_) return others;
  return isSuccess == isOurs_ ? EventLogKind::Good : EventLogKind::Bad;
}

void Arrival::Tell(bool isSuccess, int32_t text, Args args, EventLogKind others) const {
  if (!isHeardOf_) return;
  // The leader's name becomes the first argument of each text, so callers pass only what follows
  // it.
  args.insert(args.begin(), leader_.Name());
  News::Tell(KindOf(isSuccess, others), text, args, Title());
}

// Two pieces of news: the report that it has failed, and below it the answer under the name of the
// one who gave it. Without a message only the report is told.
void Arrival::Refuse(int32_t text, const Args& args, const std::string& message,
                     const Role& by) const {
  const News::Page page;
  Tell(false, text, args);
  if (isHeardOf_ && !message.empty()) News::Tell(KindOf(false), message, {}, by.Name());
}

// Empty for 0, which makes Refuse leave out the answer.
std::string TextOf(int32_t refusal) { return refusal == 0 ? "" : GameConfig::Text(refusal); }

void Arrival::ShiftFeel(const Role& other, int32_t by) const {
  if (const Role* lord = force_.FindLeader()) Relations().Get(*lord, other).AddFeel(by);
}

// Being listed in the command is what takes him home with the others. Whoever calls this has first
// moved him to his new force, as joining one ends old teams.
void Arrival::TakeAlong(Role& role) {
  role.location->SetPos(leader_.location->PosId());
  command_.roleIds.push_back(role.tid);
  leader_.team->Add(role);
}

// ---- people ----

void Arrival::Invite() {
  const std::string& id = command_.param1;
  const std::string name = Role::NameOf(id);
  // He may have died while they were on the road. His name is fetched by id beforehand, so that
  // the report can still name him.
  Role* role = AllRoles().IsAlive(id) ? Role::Find(id) : nullptr;
  if (!role) return Tell(false, 5525, {name});
  if (force_.members->Has(*role)) return Tell(false, 5188, {name});
  const Ratios::Chance chance = Ratios::InviteRole(leader_, *role);
  // Without a place to take him to, the invitation fails however good the chance is.
  if (!home_ || !Succeeds(chance.ratio)) {
    Ratios::InviteRoleFail(force_, *role);
    return Refuse(5131, {name}, TextOf(chance.refusal), *role);
  }
  constexpr int32_t kFarewell = 86269, kGone = 86297, kPeople = 2076;
  // Has to be told before Join, while he still counts as one of the player's force. A companion or
  // a friend who is free says farewell himself; otherwise the player learns of the loss only if he
  // is the lord.
  const bool isFriend = RelationKindText::IsGood(Relations().KindOf(Player::Get(), *role));
  const bool saysSo =  // who sits in their cells can't
      Player::InTeam(*role) ||
      (isFriend && Player::InForce(*role) && !role->location->IsInPrison());
  if (saysSo || (Player::InForce(*role) && Force::IsLeader(Player::Get()))) {
    const News::PlayerMode mode(true);
    News::Great(EventLogKind::Bad, saysSo ? kFarewell : kGone, {name, force_.Name()}, kPeople);
  }
  // Asked before the move, for then he is still in the player's sect. The second question below
  // comes after it, when his new position counts.
  isHeardOf_ |= Player::InClass(*role);
  home_->members->Join(*role, true);
  TakeAlong(*role);
  Ratios::InviteRoleOK(force_, *role);
  isHeardOf_ |= Player::HearsOf(*role);
  const News::PlayerMode mode(isOurs_);  // one more of his own people
  Tell(true, 5132, {name}, EventLogKind::Warn);
}

// Every place sends somebody, but only those whom the player has sent bring him anything.
void Arrival::Explore() {
  // Runs over a copy, because an event may change who belongs to the command.
  for (const std::string& id : Ids(command_.roleIds)) {
    Events().SetRoleId(id);
    Events().SetVar("sent", command_.param2.empty() ? "0" : command_.param2);
    Events().Check(EventTrigger::RoleExplore);
  }
  // Cleared so that later checks don't go on speaking of the last one sent.
  Events().SetRoleId("");
}

void Arrival::Alienate() {
  Role* role = Role::Find(command_.param1);
  if (!role || !Force::Of(*role)) return;  // he has left his lord already
  const Ratios::Effect effect = Ratios::Alienate(leader_, *role);
  if (!Succeeds(effect.ratio)) return Tell(false, 5202, {role->Name()});
  Loyalty::Add(*role, -effect.amount);
  // The news also reaches the player when the victim, not the envoy, is somebody he hears of.
  isHeardOf_ |= Player::HearsOf(*role);
  Tell(true, 5201, {role->Name(), Change("loyalty", -effect.amount)});
}

// A team of the other side turns back.
void Arrival::Lie() {
  const Role* role = Role::Find(command_.param1);
  Force* force = role ? Force::Of(*role) : nullptr;
  // If he no longer leads a team there is nobody to deceive, and nothing is told.
  if (!force || !force->teams->IsLeader(*role)) return;
  if (!Succeeds(Ratios::Lie(leader_, *role))) return Tell(false, 5211, {role->Name()});
  // Held by a Ref because turning back may end the command while it is still at work.
  if (const Ref<PlaceCmd> theirs = force->commands->FindOf(*role)) theirs->ReturnHome();
  const News::PlayerMode mode(isAgainstUs_);  // his army is on its way home
  Tell(true, 5210, {role->Name()});
}

// ---- between forces ----

void Arrival::Give() {
  const Force* force = Force::Find(command_.param1);
  Role* receiver = force ? force->FindLeader() : nullptr;
  if (!receiver) return;  // they carry it home again
  // Taken out of the command, so that it can't be carried home as well. This stands after the test
  // for a receiver: without one, param2 keeps the gift for the way back.
  const CountList gift = ParseCountList(std::exchange(command_.param2, ""));
  const int32_t feel = Acts::GiveGift(leader_, gift, *receiver);
  const Role* lord = force_.FindLeader();
  if (isOurs_ && lord && lord != &leader_) {  // the player can't bring it himself
    // The envoy has won the receiver's favour by handing it over; the lord who sent him gains just
    // as much.
    Relations().Get(*receiver, *lord).AddFeel(feel);
  }
}

void Arrival::AskForHelp() {
  Force* force = Force::Find(command_.param1);
  const Place* place = Place::Find(command_.param2);
  const Role* lord = force ? force->FindLeader() : nullptr;
  if (!lord || !place) return;
  std::string message;
  const Args names{lord->Name(), place->Name()};
  // The other force decides for itself and fills in the message, which is passed on as its lord's
  // answer.
  if (!force->strategy->TryHelp(force_, *place, leader_, message)) {
    return Refuse(5311, names, message, *lord);
  }
  Tell(true, 5312, names);
  ShiftFeel(*lord, PlaceRules::CmdFeelShift());
}

void Arrival::AskForReturn() {
  // Leads from the prisoner to his prison, to the force that holds it and to its lord. If one link
  // is missing, as when he is free by now, the errand ends without news and without a payment.
  Role* prisoner = Role::Find(command_.param1);
  Place* prison = prisoner ? Place::Find(prisoner->location->PrisonId()) : nullptr;
  const Force* holder = prison ? Force::Of(*prison) : nullptr;
  Role* lord = holder ? holder->FindLeader() : nullptr;
  if (!lord) return;
  // Reckoned from the prisoner's power as it is now, and paid before the outcome is drawn.
  const int32_t ransom = prisoner->power->Scaled();
  lord->money->Add(ransom);  // whatever comes of it
  command_.param2.clear();
  const Args names{lord->Name(), prisoner->Name()};
  const Ratios::Chance chance = Ratios::ReturnRole(leader_, *holder);
  const bool isFree = home_ && Succeeds(chance.ratio);
  if (lord->IsPlayer()) {  // others have decided it in his name
    constexpr int32_t kLetGo = 86291, kKeptBoth = 86292, kRansom = 5147;
    const News::PlayerMode mode(true);
    News::Great(EventLogKind::Good, isFree ? kLetGo : kKeptBoth,
                {force_.Name(), prisoner->Name(), ransom}, kRansom);
    // The player has just read the outcome as the holder of the prison, so the usual report at the
    // end is silenced.
    isHeardOf_ = false;
  }
  if (!isFree) return Refuse(5196, names, TextOf(chance.refusal), *lord);
  // He leaves the cell first, then joins, and only then goes along with the team.
  prison->prison->Remove(*prisoner);
  home_->members->Join(*prisoner);
  TakeAlong(*prisoner);
  Tell(true, 5197, names);
  ShiftFeel(*lord, PlaceRules::ReleaseFeelShift());
}

void Arrival::AskToSurrender() {
  // Held because the merger may be the end of this force, while its lord is still named
  // afterwards.
  const Ref<Force> force(Force::Find(command_.param1));
  const Role* lord = force ? force->FindLeader() : nullptr;
  if (!lord) return;
  const Ratios::Chance chance = Ratios::Surrender(leader_, *force);
  if (!Succeeds(chance.ratio)) return Refuse(5200, {lord->Name()}, TextOf(chance.refusal), *lord);
  force->MergeInto(force_);
  Tell(true, 5199, {lord->Name()});
}

void Arrival::SpreadWords() {
  const Force *force = Force::Find(command_.param1), *against = Force::Find(command_.param2);
  const Role* lord = force ? force->FindLeader() : nullptr;
  const Role* other = against ? against->FindLeader() : nullptr;
  if (!lord || !other) return;
  const Ratios::Effect effect = Ratios::Words(leader_, *force);
  if (!Succeeds(effect.ratio)) return Tell(false, 5204, {lord->Name()});
  // Works in one direction only: the lord of the force in param1 thinks less of the one in param2,
  // not the reverse.
  Relations().Get(*lord, *other).AddFeel(-effect.amount);
  Tell(true, 5203, {lord->Name(), other->Name(), Change("feel", -effect.amount)});
}

// ---- raids ----

void Arrival::Burn() {
  Place* place = Place::Find(command_.param1);
  // The place may have come into their own hands on the way, and then it is spared.
  if (!place || force_.places->Has(*place)) return;
  const Ratios::Fire fire = Ratios::Burn(leader_, *place);
  if (!Succeeds(fire.ratio)) return Tell(false, 5206, {place->Name()});
  place->land->SetDurable(place->land->Durable() - fire.durable);
  const Force* holder = Force::Of(*place);
  Role* lord = holder ? holder->FindLeader() : nullptr;
  // The food is the lord's, not the place's: without a lord nothing burns but the walls. The
  // report names what was really lost, which can be less than the ratio set.
  const int32_t food = lord ? TakeFrom(*lord->food, fire.food) : 0;
  Tell(true, 5205,
       {place->Name(), GameText::List({Change("durable", -fire.durable), Change("food", -food)})});
}

void Arrival::Rob() {
  Place* place = Place::Find(command_.param1);
  if (!place || force_.places->Has(*place)) return;
  const Ratios::Loss loss = Ratios::Rob(leader_, *place);
  if (!Succeeds(loss.ratio)) return Tell(false, 5209, {place->Name()});
  const Force* holder = Force::Of(*place);
  Role* victim = holder ? holder->FindLeader() : nullptr;
  const int32_t money = victim ? TakeFrom(*victim->money, loss.money) : 0;
  if (Role* lord = force_.FindLeader()) lord->money->Add(money);
  Ids gains{Change("money", money)};
  // The share counts out of 100 here, unlike the ratio above. It is drawn only if somebody sits in
  // the prison.
  if (!place->prison->IsEmpty() && AppUtil::Chance(loss.share, 100)) gains.push_back(Free(*place));
  Tell(true, 5208, {place->Name(), GameText::List(gains)});
}

// Their own man comes along; others only change their prison.
std::string Arrival::Free(Place& place) {
  const RoleList prisoners = place.prison->Roles();
  if (prisoners.empty()) return {};
  const int drawn = AppUtil::RandomFrom(static_cast<int>(prisoners.size()));
  Role& role = *prisoners[static_cast<size_t>(drawn)];
  // He is out of this prison in any case. A stranger goes into the prison at their home; if they
  // have no home, he is simply free.
  place.prison->Remove(role);
  if (Force::Of(role) == &force_) {
    TakeAlong(role);
  } else if (home_) {
    role.location->SetPos(*home_);
    home_->prison->Add(role);
  }
  return role.Name();
}

// ---- coming to an own place: false when it has been lost meanwhile ----

bool Arrival::MoveIn(Place& target) {
  const bool isHeld = force_.places->Has(target);
  // They settle there only if the place still belongs to the force. The result lets Execute send
  // them home when it doesn't.
  if (isHeld) target.members->Join(command_.Roles());
  Tell(isHeld, isHeld ? kMovedIn : kLostTarget, {target.Name()});
  return isHeld;
}

bool Arrival::Transport(Place& target) {
  if (!MoveIn(target)) return false;
  // The soldiers are taken out of the command only after MoveIn has succeeded. If the place is
  // lost, they stay in param2 and go back with the others.
  const int64_t soldiers = ValueConvert::ToInt(std::exchange(command_.param2, ""));
  // Added up in 64 bits and then cut to what the field can hold, so a huge transport can't
  // overflow.
  target.people->SetSoldier(engine::Saturate(target.people->Soldier() + soldiers));
  return true;
}

}  // namespace

// Carries out the command at its target. False is returned only after ReturnHome has been called,
// so the command has been dealt with there; true means that nobody is sent back from here, also
// when leader, force or target no longer exist.
bool PlaceCmd::Execute() {
  // Both are held for the whole call: returning home can end the command, and a siege or a merger
  // can change the forces, while this function still uses them.
  const Ref<PlaceCmd> self(this);
  const Ref<Force> force(force_.get());
  Role* leader = FindLeader();
  Place* target = FindTarget();
  if (!leader || !force || !target) return true;
  // What an envoy reports is news, also from his own; but what they find on the way is his.
  const News::PlayerMode mode(type == PlaceCmdType::RoleExplore && IsPlayers());
  // Without a place to return to, home is null. Invitations and pleas for a prisoner then fail,
  // and freed strangers are left to themselves.
  Arrival arrival(*this, *leader, *force, ChooseHome() ? FindHome() : nullptr);
  switch (type) {
    case PlaceCmdType::RoleExplore:
      arrival.Explore();
      return true;
    case PlaceCmdType::FightPlace: {
      force->strategy->OnAttack(*target);
      // If the target has become their own on the way, they move in instead of fighting.
      if (force->places->Has(*target)) return arrival.MoveIn(*target);
      if (const Force* enemy = Force::Of(*target); enemy && enemy->strategy->IsInPeace()) {
        ReturnHome();  // it has changed hands while they were on the road
        return false;
      }
      // Copied before ReturnHome ends the command and with it the order in which they stood; the
      // loop below puts each one back into his seat before the challenge.
      const engine::TextMap<int32_t> seats = leader->formation->Seats();
      ReturnHome();  // which ends this command; who wins stays there
      for (const Role* role : leader->team->Roles()) {  // they fight as they were drawn up
        leader->formation->SetSeat(*role, seats.Get(role->tid));
      }
      if (Siege::Challenge(*leader, *target) == 0) force->commands->EndOf(*leader);
      return false;
    }
    case PlaceCmdType::RoleMove:
    case PlaceCmdType::FightTransport: {
      const bool isTransport = type == PlaceCmdType::FightTransport;
      // Done when they have moved in. Otherwise the target is lost, and they turn round.
      if (isTransport ? arrival.Transport(*target) : arrival.MoveIn(*target)) return true;
      ReturnHome(false);  // with all that they carry
      return false;
    }
    case PlaceCmdType::RoleInvite:
      arrival.Invite();
      break;
    case PlaceCmdType::ForceGive:
      arrival.Give();
      break;
    case PlaceCmdType::ForceHelp:
      arrival.AskForHelp();
      break;
    case PlaceCmdType::ForceReturn:
      arrival.AskForReturn();
      break;
    case PlaceCmdType::ForceSurrender:
      arrival.AskToSurrender();
      break;
    case PlaceCmdType::SkillAlienate:
      arrival.Alienate();
      break;
    case PlaceCmdType::SkillWords:
      arrival.SpreadWords();
      break;
    case PlaceCmdType::SkillBurn:
      arrival.Burn();
      break;
    case PlaceCmdType::SkillRob:
      arrival.Rob();
      break;
    case PlaceCmdType::SkillLie:
      arrival.Lie();
      break;
    // Nobody sets out for these.
    case PlaceCmdType::None:
    case PlaceCmdType::Patrol:
    case PlaceCmdType::Commerce:
    case PlaceCmdType::Farm:
    case PlaceCmdType::Conscript:
    case PlaceCmdType::Train:
    case PlaceCmdType::Build:
    case PlaceCmdType::RoleGet:
    case PlaceCmdType::RoleGive:
    case PlaceCmdType::Appoint:
    case PlaceCmdType::Adviser:
    case PlaceCmdType::Nobility:
    case PlaceCmdType::Award:
    case PlaceCmdType::PrisonKill:
    case PlaceCmdType::Release:
    case PlaceCmdType::Position:
    case PlaceCmdType::SkillInspire:
    case PlaceCmdType::SkillHelp:
    case PlaceCmdType::SkillDisturb:
      // These types are listed by name instead of under a default, so that a compiler which checks
      // switches can point to a new type that has no case.
      return true;
  }
  // Envoys and raiders come here whether they have succeeded or not, together with those whom
  // TakeAlong has added to the command.
  ReturnHome();
  return false;
}
