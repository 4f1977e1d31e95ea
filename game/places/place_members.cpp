/*
 * Keeps who belongs to a place and settles who sits on its chair. People arrive by Join, which
 * takes them out of their old home, and go by Leave; an arrival or departure ends in Reseat, which
 * chooses a head unless the player keeps the chair. SetLeader then swaps the ranks. In the course
 * of a round it notes the first head and those who left, and TellOfRound turns the notes into news
 * and empties them. The list owns its entries: pointers handed out are good only until their
 * member is removed.
 */
#include "game/places/place_members.h"

#include <algorithm>
#include <tuple>

#include "engine/core/text.h"
#include "engine/core/text_map.h"
#include "framework/core/app_util.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_positions.h"
#include "game/places/place_rows.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_command.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/world_system.h"

PlaceMembers::PlaceMembers(Place& place) : place_(place) {}
PlaceMembers::~PlaceMembers() = default;

// Asks about the place where he belongs, not about a force. Who lives somewhere without an entry
// leads nothing.
bool PlaceMembers::IsLeader(const Role& role) {
  const Place* place = Place::Of(role);
  const PlaceMember* member = place ? place->members->Find(role) : nullptr;
  return member && member->IsLeader();
}

// ---- the list ----

RoleList PlaceMembers::Roles() const {
  RoleList roles;
  // Throws for a role that is gone, so after a load DropGone has to come before this.
  for (const auto& member : members_) roles.push_back(&member->GetRole());
  return roles;
}

PlaceMember* PlaceMembers::Find(std::string_view roleId) const {
  const auto found = std::ranges::find_if(
      members_, [&](const auto& member) { return member->RoleId() == roleId; });
  return found == members_.end() ? nullptr : found->get();
}

PlaceMember* PlaceMembers::Find(const Role& role) const { return Find(role.tid); }

int64_t PlaceMembers::Power() const {
  int64_t power = 0;
  for (const auto& member : members_) {
    const Role& role = member->GetRole();
    // Who has no health left doesn't count. Followers are left out too, unlike in
    // PlaceMember::Power.
    if (role.body->Hp() > 0) power += role.Power();
  }
  return power;
}

PlaceMember& PlaceMembers::Add(Role& role, PlaceMemberType type) {
  // He must not have an entry yet; Join asks for that first.
  PlaceMember& member = *members_.emplace_back(Make<PlaceMember>(place_, role, type));
  role.location->SetClassId(place_.tid);
  // Gives the player back the merit that Remove kept from his last stay. The store is emptied so
  // that it counts once.
  if (role.IsPlayer()) member.SetContri(std::exchange(playersContri_, 0));
  AppUtil::EmitEvent("place_m_add", {&place_, role.tid});
  return member;
}

void PlaceMembers::Remove(const Role& role) {
  // Some live here without a rank.
  Role* gone = Role::FindMade(role.tid);
  // Only while he still belongs here: a home that he has found elsewhere stays. FindMade is
  // enough, and it makes no role just to take it out.
  if (gone && gone->location->ClassId() == place_.tid) gone->location->SetClassId("");
  // A reference of its own keeps the entry alive while the list lets go of it.
  const Ref<PlaceMember> member = Find(role);
  if (!member) return;
  if (role.IsPlayer()) playersContri_ = member->Contri();
  std::erase(members_, member);
  AppUtil::EmitEvent("place_m_remove", {&place_, role.tid});
}

// ---- choosing among them ----

MemberList PlaceMembers::Where(const std::function<bool(const PlaceMember&)>& fits) const {
  MemberList members;
  for (const auto& member : members_) {
    if (fits(*member)) members.push_back(member.get());
  }
  return members;
}

MemberList PlaceMembers::Present() const { return Where(&PlaceMember::IsAtPlace); }

MemberList PlaceMembers::Ready() const {
  return Where([](const PlaceMember& member) {
    const Role& role = member.GetRole();
    return member.IsAtPlace() && !role.command->IsBusy() && !role.growth->IsChild();
  });
}

MemberList PlaceMembers::ReadyForAi() const {
  MemberList members = Ready();
  // Those in the player's team are left out, so the ai sends nobody away from him.
  std::erase_if(members,
                [](const PlaceMember* member) { return Player::InTeam(member->GetRole()); });
  return members;
}

MemberList PlaceMembers::ByPosition(int32_t key, int32_t direction, bool withPlayer) const {
  return Where([=](const PlaceMember& member) {
    if (!withPlayer && member.RoleId() == kPlayerId) return false;
    // Direction tells the side: for key 202, 0 gives those at 202, 1 those at 203 or 300, and -1
    // those at 201 or 100.
    const int32_t above = member.PositionKey() - key;
    return direction == 0 ? above == 0 : above * direction > 0;
  });
}

void PlaceMembers::SortList(MemberList& members) {
  using Rank = std::tuple<int32_t, int32_t, int32_t, PlaceMember*>;
  std::vector<Rank> ranks;  // asked for once each: power takes long
  for (PlaceMember* member : members) {
    // Rank and power are negated, so the smallest comes first and that is the highest: -300, the
    // leader, before -203. The office in the force isn't negated: there the lower number goes
    // ahead.
    ranks.emplace_back(-member->PositionKey(), member->ForcePosition(), -member->GetRole().Power(),
                       member);
  }
  // Leaves the pointer out of the comparison. Equals keep their former order, where comparing
  // whole tuples would sort them by address.
  std::ranges::stable_sort(ranks, [](const Rank& a, const Rank& b) {
    return std::tie(std::get<0>(a), std::get<1>(a), std::get<2>(a)) <
           std::tie(std::get<0>(b), std::get<1>(b), std::get<2>(b));
  });
  std::ranges::transform(ranks, members.begin(),
                         [](const Rank& rank) { return std::get<3>(rank); });
}

void PlaceMembers::Sort() {
  MemberList sorted(members_.begin(), members_.end());
  SortList(sorted);
  // The new list takes its references before the old one gives up its own, so no member is
  // destroyed in between.
  members_ = {sorted.begin(), sorted.end()};
}

// ---- who leads ----

PlaceMember* PlaceMembers::FindLeader() const {
  const auto found =
      std::ranges::find_if(members_, &PlaceMember::IsLeader,
                           [](const auto& member) -> const PlaceMember& { return *member; });
  return found == members_.end() ? nullptr : found->get();
}

// Null leaves the chair empty. The old head steps down before the new one sits, since FindLeader
// takes the first leader in the list and must not meet two.
void PlaceMembers::SetLeader(PlaceMember* member) {
  PlaceMember* leader = FindLeader();
  if (member == leader) return;
  // Read now, as the flag is cleared below.
  const bool isBack = member && member->hasStoodUp_;
  if (leader) {
    leader->SetPositionKey(place_.positions->BelowLeader());
    // Only who makes way for the lord keeps a claim to the chair. Who is replaced by anybody else
    // loses it.
    leader->hasStoodUp_ = member && member == FindLord();
  }
  if (member) {
    member->SetPositionKey(PlacePositions::kLeader);
    member->hasStoodUp_ = false;
  }
  // Only the first change of a round is noted, with an empty id for an empty chair. If it goes
  // from A to B and back to A, TellOfRound finds A again and reports nothing.
  if (!headBefore_) headBefore_ = leader ? leader->RoleId() : "";
  TellOfChair(leader, member, isBack);
  AppUtil::EmitEvent("place_leader", {&place_});
}

// Of the player's own. A lord has one wherever he goes. Lords come and go: only the first time is a
// great one.
void PlaceMembers::TellOfChair(const PlaceMember* before, const PlaceMember* now,
                               bool isBack) const {
  constexpr int32_t kLost = 84501, kWon = 84502, kAgain = 86257;
  // Somebody must sit there now, and one of the two must be the player. So when the new head is
  // somebody else, `before` is the player and can't be null below.
  if (!now || !(now->RoleId() == kPlayerId || (before && before->RoleId() == kPlayerId))) return;
  if (!Find(kPlayerId) || Force::IsLeader(Player::Get())) return;
  if (now->RoleId() != kPlayerId) {
    // SetLeader has lowered him by now, so this names the post that he is left with.
    News::Bad(kLost, {now->GetRole().Name(), place_.positions->Name(*before)}, place_.Name());
  } else if (isBack) {
    News::Good(kAgain, {place_.positions->Name(*now)}, place_.Name());
  } else {
    News::Great(EventLogKind::Good, kWon, {place_.positions->Name(*now)}, place_.Name());
  }
}

// Where the player lives: a chair may change hands more than once in a round, and people move in
// crowds. Who dies, or serves somebody else now, has other news.
void PlaceMembers::TellOfRound() {
  constexpr int32_t kAnother = 86271, kMovedOut = 84301;
  // Both notes are emptied before the first return, so that nothing is carried over into the next
  // round.
  const std::optional<std::string> before = std::exchange(headBefore_, std::nullopt);
  const Ids left = std::exchange(left_, {});
  const Force* force = Force::Of(place_);
  if (!left.empty() && Count() == 0 && force && force->LeaderId() == kPlayerId) {
    constexpr int32_t kEmpty = 85607, kWar = 3785;
    // If everybody who left still serves the same force, the place was emptied on purpose and a
    // plain entry will do. A single one who has changed sides or is gone makes it a warning.
    const bool isOrdered = std::ranges::all_of(left, [force](const std::string& id) {
      const Role* role = Role::FindMade(id);
      return role && Force::Of(*role) == force;
    });
    News::Tell(isOrdered ? EventLogKind::Log : EventLogKind::Warn, kEmpty, {place_.Name()}, kWar);
  }
  if (!Find(kPlayerId) || Force::IsLeader(Player::Get())) return;
  const PlaceMember* head = FindLeader();
  // Also true when no change was noted or the chair is empty now, so the next line can rely on
  // both `before` and `head`. Changes to or from the player have been told by TellOfChair.
  const bool isSame = !before || !head || head->RoleId() == *before;
  if (!isSame && head->RoleId() != kPlayerId && *before != kPlayerId) {
    News::Log(kAnother, {head->GetRole().Name()}, place_.Name());
  }
  // Grouped by new home, so that several people moving to the same place make one entry.
  engine::TextMap<Ids> movers;
  for (const std::string& id : left) {
    const Role* role = Role::FindMade(id);
    const Place* home = role ? Place::Of(*role) : nullptr;
    // Leaves out who has no home, who has come back, and who follows another force.
    if (!home || home == &place_ || Force::Of(*role) != Force::Of(place_)) continue;
    if (!Force::IsLeader(*role)) movers[home->tid].push_back(role->Name());
  }
  for (const auto& [home, names] : movers) {
    News::Log(kMovedOut, {GameText::Names(names), Place::NameOf(home)}, place_.Name());
  }
}

// The force's leader, while he is there. Nobody disputes the chair of a founder: no road leads to
// it.
PlaceMember* PlaceMembers::FindLord() const {
  const Force* force = Force::Of(place_);
  // In a new place without a force the head counts as his own lord, so ChooseLeader confirms him.
  if (!force) return PlaceRows::IsNew(place_.tid) ? FindLeader() : nullptr;
  PlaceMember* lord = Find(force->LeaderId());
  // Belonging here isn't enough: a lord who is travelling has no claim for now.
  return lord && lord->IsAtPlace() ? lord : nullptr;
}

// What a lord has sat on goes back to the player who stood up for him, whoever else is there.
PlaceMember* PlaceMembers::FindPlayerBehindLord() const {
  const PlaceMember* head = FindLeader();
  const Force* force = Force::Of(place_);
  // A chair that somebody other than the lord holds isn't taken back.
  const bool isFree = !head || (force && head->RoleId() == force->LeaderId());
  PlaceMember* player = Find(kPlayerId);
  return isFree && player && player->hasStoodUp_ ? player : nullptr;
}

PlaceMember* PlaceMembers::ChooseLeader() const {
  if (PlaceMember* lord = FindLord()) return lord;
  if (PlaceMember* player = FindPlayerBehindLord()) return player;
  MemberList present = Present();
  // A head who is present sorts first by his key of 300 and so keeps the chair; one who is away
  // loses it to the highest of those present. With nobody there it stays empty.
  SortList(present);
  return present.empty() ? nullptr : present.front();
}

// ---- moving somebody ----

// What the player has won stays his, also while he travels, until his lord comes himself.
void PlaceMembers::Reseat(const Role* comer) {
  const PlaceMember *leader = FindLeader(), *lord = FindLord();
  // A player at the head gives way only if the lord is the one arriving now. Other arrivals, or a
  // departure, which comes with null, leave him there.
  const bool isLordsVisit = comer && lord && lord->RoleId() == comer->tid;
  if (leader && leader->RoleId() == kPlayerId && !isLordsVisit) return;
  SetLeader(ChooseLeader());
}

// An empty chair is filled, and the lord takes his own.
void PlaceMembers::WelcomeBack(const Role& role) {
  // Otherwise a return changes nothing, even if he ranks above the present head.
  if (!FindLeader() || FindLord()) Reseat(&role);
}

void PlaceMembers::Join(Role& role, bool clear) {
  if (Has(role))
    return WelcomeBack(role);  // where somebody lives says nothing: a free person may join there
  Force* oldForce = Force::Of(role);
  Force* newForce = Force::Of(place_);
  // Asked for before anything moves: once Add has set his class id, this would give the new place.
  Place* oldPlace = Place::Of(role);
  std::string players;  // the post that the player gives up, which he may not have thought of
  if (oldPlace && oldPlace->members->Has(role)) {
    if (role.IsPlayer() && oldForce == newForce && !Force::IsLeader(role)) {
      // Read now, for Leave removes the entry that holds the post.
      players = oldPlace->positions->Name(*oldPlace->members->Find(role));
    }
    oldPlace->members->Leave(role, clear);
  } else if (oldForce && oldForce != newForce) {
    // Without an entry to leave, he can only be a wanderer of another force, and that force has to
    // let him go.
    oldForce->members->RemoveWanderer(role, clear);
  }
  Add(role, PlaceMemberType::Worker);
  // With a home he is no longer one of the new force's wanderers either.
  if (newForce && newForce->members->IsWanderer(role)) {
    newForce->members->RemoveWanderer(role, clear);
  }
  // He starts as a worker and may get the chair right here. The news below reads his post
  // afterwards, so it names the one he ends up with.
  Reseat(&role);
  if (!players.empty()) {
    constexpr int32_t kMoved = 86155;
    News::Log(kMoved,
              {place_.Name(), place_.positions->Name(*Find(role)), oldPlace->Name(), players},
              place_.Name());
  }
  if (Player::Has(place_)) AppUtil::EmitEvent("player_role", {role.tid});
}

void PlaceMembers::Join(const RoleList& roles) {
  for (Role* role : roles) Join(*role);
}

void PlaceMembers::Leave(Role& role, bool clear) {
  // Off the list first, or Reseat could choose him again.
  Remove(role);
  // Noted for TellOfRound. Remove alone leaves no such note.
  left_.push_back(role.tid);
  Force* force = Force::Of(place_);
  if (force && clear) force->members->Clear(role);
  Reseat(nullptr);
}

Place& PlaceMembers::MoveOut(Role& role, Force* force) {
  if (!force) force = Force::Of(role);
  if (force) {
    force->members->RemoveWanderer(role, false);
    for (const std::string& id : World().NeighbourIds(place_.tid)) {
      // Asks the force first, so that a neighbour that isn't its own doesn't get made. The first
      // one that fits is taken.
      Place* neighbour = force->places->Has(id) ? Place::Find(id) : nullptr;
      if (!neighbour) continue;
      role.location->SetPos(*neighbour);  // first: he may have to lead there
      // Join takes him out of his old home, if he has an entry there.
      neighbour->members->Join(role);
      return *neighbour;
    }
    // No neighbour is left to him: if the force doesn't count him yet, he joins it without an
    // office.
    if (!force->members->Has(role)) force->positions->Set(ForcePositions::kNone, role.tid);
  }
  // Only moves where he stands; to which place he belongs stays as it was.
  role.location->SetPos(place_);
  return place_;
}

// ---- its life ----

// The player's service earns him merit where he stays. Who leads a place earns it by what it makes.
void PlaceMembers::UpdateRound() {
  PlaceMember* player = Find(kPlayerId);
  if (player && !player->IsLeader() && player->IsAtPlace()) {
    player->AddContri(PlaceMember::kServiceContri);
  }
}

// Entries are "id-position key-contribution", the last two optional: the first one leads then.
void PlaceMembers::Init() {
  const JsonObject* row = place_.Row();
  const std::string entries = row ? row->Text("mem") : "";
  if (entries.empty()) return;
  int32_t key = 300;
  for (const std::string& entry : engine::text::Split(entries, ';')) {
    const std::vector<std::string> fields = engine::text::Split(entry, '-');
    // Counts the entries and not the people taken: if the first is skipped, the second still gets
    // 100, and the choice at the end fills the chair. "12-203-500;15" makes 12 an officer of rank
    // 3 with 500 merits and 15 a worker.
    const int32_t usual = std::exchange(key, 100);
    // Looks only among made roles at first, as just these can have moved. Role::Find comes after
    // that and may still find nobody.
    Role* role = Role::FindMade(fields[0]);
    if (role && role->location->ClassId() != place_.tid) continue;  // he has moved by now
    if (!role) role = Role::Find(fields[0]);
    if (!role) continue;
    PlaceMember& member = Add(*role, PlaceMemberType::Worker);
    member.SetPositionKey(fields.size() > 1 ? ValueConvert::ToInt(fields[1]) : usual);
    if (fields.size() > 2) member.SetContri(ValueConvert::ToInt(fields[2]));
    // After the rank is set, since the pay depends on it.
    member.SetPay(member.RollPay());
  }
  // Settles it by presence: a head named in the row who isn't at the place gives way to somebody
  // who is.
  SetLeader(ChooseLeader());
  headBefore_.reset();  // he has always led
}

void PlaceMembers::Fields(Saved& saved) {
  saved("mem", members_);
  saved("contri", playersContri_);
  // Entries don't save their place, and after a load it would be null. When saving, this sets the
  // same pointer again. The notes for TellOfRound aren't saved.
  for (const auto& member : members_) member->place_ = &place_;
}

// Has to wait until the roles can be found, or it would empty the list. It sends no events and
// fills no chair: whoever led may be missing until the next Reseat.
void PlaceMembers::DropGone() {
  std::erase_if(members_, [](const auto& member) { return !Role::Find(member->RoleId()); });
}
