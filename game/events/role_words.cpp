// What event scripts can ask of a person, and tell it: "r100023.team_n".
#include <algorithm>
#include <sstream>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/value_convert.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/deeds/ratios.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_self.h"
#include "game/places/place_system.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/role_state_thing.h"
#include "game/things/upgradable_thing.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"

namespace {

std::string YesNo(bool yes) { return yes ? "1" : "0"; }
template <class Number>
std::string Text(Number value) {
  return std::to_string(value);
}

// The list is the caller's own, so things may be removed from the role while it is gone through.
ThingList Poisons(const Role& role) {
  constexpr auto poison = static_cast<int32_t>(RoleStateThing::Type::Property);
  ThingList states = role.things->All(ThingKind::RoleState);
  std::erase_if(states, [](const Thing* state) { return state->SubKind() != poison; });
  return states;
}

// Null both when he has no relations at all and when he has none to that person; the questions
// below turn either into 0.
const RelationRecord* RecordOf(const Role& role, const std::string& otherId) {
  const RoleRelations* known = Relations().FindAll(role);
  return known ? known->Find(otherId) : nullptr;
}

// The equipment that the place has in store where somebody stands.
ThingList StoreAt(const Role& role) {
  // A place keeps its store as the things of a role of its own, reached through `self`. A position
  // that is no place gives an empty list.
  const Place* place = Place::Find(role.location->PosId());
  return place ? place->self->GetRole().things->All(ThingKind::Equipment) : ThingList();
}

// The office after the one that he holds; 0 when he has nothing above him, or serves nobody.
int32_t NextOffice(const Role& role) {
  // Offices rise as their numbers fall: from 3 the next is 2, from 2 it is 1, and from 1 there is
  // none. A result above 0 also proves that he has a force, and CanRise and Rise rely on that.
  const int32_t office = ForcePositions::Of(role);
  if (!Force::Of(role) || office < 2) return 0;
  return office == ForcePositions::kNone ? ForcePositions::kLeader : office - 1;
}

// ---- questions: the number behind a word comes as a text ----

std::string Owns(const Role& role, const std::string& id) {
  // The range of the number tells whether a person or a place is meant. Besides "1" and "0" there
  // is the empty answer, for a role without a force or an id that is neither.
  const Force* force = Force::Of(role);
  const int32_t number = ValueConvert::ToInt(id);
  if (!force) return "";
  if (IsPersonId(number)) return YesNo(force->members->Has(id));
  return IsPlaceId(number) ? YesNo(force->places->Has(id)) : "";
}

// Only the leader of a force can get a yes, and the fame that counts is the force's. Force::Of
// needs no check of its own: without a force NextOffice gives 0 and no row is looked up. A no is
// the empty text here, not "0".
std::string CanRise(const Role& role, const std::string&) {
  const int32_t next = Force::IsLeader(role) ? NextOffice(role) : 0;
  const JsonObject* row = next > 0 ? ForcePositions::RowOf(next) : nullptr;
  return row && Force::Of(role)->Fame() >= row->Int("need_fame") ? "1" : "";
}

// The digit after the word picks the question: "class0" is the id of his class, "class1" the
// place's "enter_lover" or "999" when he has no place, "class2" his kind of membership or "0" when
// he isn't a member.
std::string OfClass(const Role& role, const std::string& question) {
  const Place* place = Place::Of(role);
  if (question == "0") return role.location->ClassId();
  if (question == "1") return place ? Text(place->RowInt("enter_lover")) : "999";
  if (question != "2") return "";
  const PlaceMember* member = place ? place->members->Find(role) : nullptr;
  return member ? Text(static_cast<int32_t>(member->Type())) : "0";
}

// Of those who are that to him: who sits in a cell, or neither travels with him nor is where he is.
std::string CountAway(const Role& role, const std::string& kinds) {
  // Fetched once for the whole count, since the test below looks into it for each person.
  const Ids team = role.team->RoleIds();
  const auto isAway = [&](const std::string& id) {
    const Role* other = Role::Find(id);
    // Two cases in one: an id that finds nobody isn't counted, while a prisoner is, even if he is
    // held where the role stands.
    if (!other || other->location->IsInPrison()) return other != nullptr;
    return std::ranges::find(team, id) == team.end() &&
           other->location->PosId() != role.location->PosId();
  };
  return Text(std::ranges::count_if(Relations().RoleIds(role, ValueConvert::ToInt(kinds)), isAway));
}

// "child8": his children who are at least eight.
std::string CountChildren(const Role& role, const std::string& age) {
  // The age itself is enough: with "child8" a child of 8 counts and one of 7 doesn't. Ids that
  // find nobody are left out.
  const auto isOldEnough = [least = ValueConvert::ToInt(age)](const std::string& id) {
    const Role* child = Role::Find(id);
    return child && child->growth->Age() >= least;
  };
  return Text(std::ranges::count_if(Relations().RoleIds(role, kRelativeParent), isOldEnough));
}

using Question = std::string (*)(const Role& role, const std::string& number);

// The table is built at the first question and kept. Its words may hold neither a digit nor a
// minus sign, because Role::GetVar cuts the key at the first of them and would never find such a
// word. The entries capture nothing, as they have to fit a plain function pointer.
const engine::TextMap<Question>& Questions() {
  static const engine::TextMap<Question> questions = [] {
    engine::TextMap<Question> all;
    all.Set("id", [](const Role& role, const std::string&) { return role.tid; });
    all.Set("m", [](const Role& role, const std::string&) { return Text(role.money->Count()); });
    all.Set("fpmax", [](const Role& role, const std::string&) { return Text(role.body->FpMax()); });
    all.Set("wisdom",
            [](const Role& role, const std::string&) { return Text(role.traits->Wisdom()); });
    all.Set("speed",
            [](const Role& role, const std::string&) { return Text(role.traits->Speed()); });
    // With a life of 70 this is "1" from the age of 60 on.
    all.Set("dying", [](const Role& role, const std::string&) {
      return YesNo(role.growth->Age() >= role.growth->Life() - 10);
    });
    // His own power and that of his team are added up.
    all.Set("tp", [](const Role& role, const std::string&) {
      return Text(role.Power() + role.team->Power());
    });

    // SplitAtNumber leaves the minus sign with the number, so "t-5" arrives here as "-5" and is
    // looked up as the key of one thing. When no thing has that key, the count by id answers
    // instead.
    all.Set("t", [](const Role& role, const std::string& id) {
      const Thing* unique = id.starts_with('-') ? role.things->FindByKey(id) : nullptr;
      return Text(unique ? unique->Count() : role.things->Count(id));
    });
    // The cast gives null both for a thing that he hasn't got and for one that has no levels, so
    // both answer 0.
    all.Set("t_lv", [](const Role& role, const std::string& id) {
      const auto* thing = dynamic_cast<const UpgradableThing*>(role.things->Find(id));
      return Text(thing ? thing->Level() : 0);
    });
    all.Set("poison",
            [](const Role& role, const std::string&) { return Text(Poisons(role).size()); });

    all.Set("r", [](const Role& role, const std::string& id) {
      const RelationRecord* record = RecordOf(role, id);
      return Text(record ? record->Kind() : 0);
    });
    // Without a number the question is about what he feels for the player.
    all.Set("f", [](const Role& role, const std::string& id) {
      const RelationRecord* record = RecordOf(role, id.empty() ? std::string(kPlayerId) : id);
      return Text(record ? record->Feel() : 0);
    });
    all.Set("n", [](const Role& role, const std::string& kinds) {
      return Text(Relations().RoleIds(role, ValueConvert::ToInt(kinds)).size());
    });

    all.Set("away", CountAway);
    all.Set("child", CountChildren);

    all.Set("team",
            [](const Role& role, const std::string& id) { return YesNo(role.team->Has(id)); });
    all.Set("team_m", [](const Role& role, const std::string& seat) {
      return role.team->IdAt(ValueConvert::ToInt(seat));
    });
    // The one is himself, as the member list is taken to be the others: two members make a team of
    // 3.
    all.Set("team_n", [](const Role& role, const std::string&) {
      return Text(role.team->MemberIds().size() + 1);
    });

    all.Set("own", Owns);
    // Only the numbers of places are compared, not which ones they are. Without a force the answer
    // is empty rather than "0".
    all.Set("p_all", [](const Role& role, const std::string&) -> std::string {
      const Force* force = Force::Of(role);
      return force ? YesNo(force->places->PlaceIds().size() == AllPlaces().FirstIds().size()) : "";
    });
    all.Set("place_n", [](const Role& role, const std::string&) {
      const Force* force = Force::Of(role);
      return Text(force ? force->places->PlaceIds().size() : 0);
    });
    all.Set("force_leader", [](const Role& role, const std::string&) {
      const Force* force = Force::Of(role);
      return force ? force->LeaderId() : "";
    });
    all.Set("force_id", [](const Role& role, const std::string&) {
      const Force* force = Force::Of(role);
      return force ? force->tid : "";
    });
    all.Set("can_pos", CanRise);

    all.Set("class", OfClass);
    all.Set("p_e", [](const Role& role, const std::string&) { return Text(StoreAt(role).size()); });
    all.Set("place_name", [](const Role& role, const std::string&) {
      return Place::NameOf(role.location->PosId());
    });
    return all;
  }();
  return questions;
}

// ---- orders ----

// People who are named in one text: "100001_100002".
RoleList Named(const std::string& ids) { return Role::FindAll(engine::text::Split(ids, '_')); }

// The answers go into the memories "1", the ids with spaces between them, and "2", their power
// together, and replace what stood there. The limit is the part of the value before the first
// space: "2" keeps the first two of five, while 0 or less keeps them all.
void GetRoles(Role& role, const std::string& kinds, const std::string& value) {
  Ids ids = Relations().RoleIds(role, ValueConvert::ToInt(kinds));
  const int32_t most = ValueConvert::ToInt(value.substr(0, value.find(' ')));
  // cmp_less compares the signed limit with the unsigned size without converting either. The list
  // is only ever shortened, since resizing it upwards would add empty ids.
  if (most > 0 && std::cmp_less(most, ids.size())) ids.resize(most);
  std::string names;
  int64_t power = 0;
  for (const std::string& id : ids) {
    names += (names.empty() ? "" : " ") + id;
    // An id that finds nobody stays among the names but adds no power.
    if (const Role* other = Role::Find(id)) power += other->Power();
  }
  Events().SetVar("1", names);
  Events().SetVar("2", std::to_string(power));
}

// The new people join the force of the role and are moved to where he stands. Without a force
// nothing happens, and nobody is moved.
void AddRoles(Role& role, const std::string&, const std::string& value) {
  Force* force = Force::Of(role);
  if (!force) return;
  for (Role* other : Named(value)) {
    force->members->Join(*other, true);
    Ratios::InviteRoleOK(*force, *other);
    other->location->SetPos(role.location->PosId());
  }
}

// They leave the force that the role belongs to at this moment; without one the order does
// nothing.
void RemoveRoles(Role& role, const std::string&, const std::string& value) {
  Force* force = Force::Of(role);
  if (!force) return;
  for (Role* other : Named(value)) force->members->Leave(*other, true);
}

void AddPlaces(Role& role, const std::string&, const std::string& value) {
  // The Ref keeps the force alive through the loop, whatever a joining place sets off. The force
  // is tested in the loop's condition, so without one no id is read.
  const Ref<Force> force = Force::Of(role);
  std::istringstream text(value);
  for (std::string id; force && std::getline(text, id, '_');) {
    // Ids that find no place are skipped, and the rest still join.
    if (Place* place = Place::Find(id)) force->places->Join(*place);
  }
}

// The force named by the value goes into the role's own, not the other way round. It is held by a
// Ref so that it lasts until the merging is done, and a force is never merged into itself.
void TakeOver(Role& role, const std::string&, const std::string& value) {
  Force* own = Force::Of(role);
  const Ref<Force> other = Force::Find(value);
  if (own && other && other != own) other->MergeInto(*own);
}

// From office 4 he gets office 3, and its name is remembered as "1" for the texts that follow.
// Fame isn't asked for here; that is the question "can_pos", which a script has to put beforehand.
void Rise(Role& role, const std::string&, const std::string&) {
  const int32_t next = NextOffice(role);
  if (next == 0) return;
  Force::Of(role)->positions->Set(next, role.tid);
  Events().SetVar("1", ForcePositions::NameOf(next));
}

// His lord gets one piece of what the place has in store.
void Plunder(Role& role, const std::string&, const std::string&) {
  const ThingList store = StoreAt(role);
  const Force* force = Force::Of(role);
  Role* leader = force ? force->FindLeader() : nullptr;
  // This has to come before the draw, which needs at least one piece to choose from. On leaving
  // here the memory "1" keeps its old text.
  if (store.empty() || !leader) return;
  const Ref<Thing>& piece = store[AppUtil::RandomFrom(static_cast<int>(store.size()))];
  // The name is taken before the piece changes hands, so that the text doesn't depend on what
  // becomes of it.
  const std::string name = piece->Name();
  CountList one;
  // Things are given by key and number, so of several of the same piece only one goes.
  one.Set(piece->Key(), 1);
  piece->FindOwner()->things->GiveTo(one, *leader);
  Events().SetVar("1", name);
}

void ForgetHatred(Role& role, const std::string&, const std::string&) {
  for (const std::string& id : Relations().RoleIds(role, kHatred)) {
    const Role* enemy = Role::Find(id);
    // The record that is changed is what the other one feels for this role, not what he feels
    // himself. It stays in place with a feeling of 0.
    RelationRecord* record = enemy ? Relations().Find(*enemy, role) : nullptr;
    if (record) record->SetFeel(0);
  }
}

// With "1" at the seat of his force, else where they are held.
void KillPrisoners(Role& role, const std::string& where, const std::string& value) {
  const Force* force = Force::Of(role);
  const bool atSeat = where == "1";
  for (Role* prisoner : Named(value)) {
    // "kill1" takes the first place of the role's force, any other number the prison of each
    // prisoner. An empty id, as when the force has no places, falls back on the place that the
    // prisoner belongs to by Place::Of.
    const std::string placeId = !atSeat ? prisoner->location->PrisonId()
                                : force && !force->places->PlaceIds().empty()
                                    ? force->places->PlaceIds().front()
                                    : "";
    Place* place = placeId.empty() ? Place::Of(*prisoner) : Place::Find(placeId);
    // Each one is killed through the prison of the place that was found, one at a time, because
    // their places may differ.
    if (place) place->prison->Kill({prisoner});
  }
}

using Order = void (*)(Role& role, const std::string& number, const std::string& value);

// Built once like the questions, and under the same rule for its words. An order gets both the
// number from the key and the value: "kill1=100001_100002" hands over "1" and the two ids.
const engine::TextMap<Order>& Orders() {
  static const engine::TextMap<Order> orders = [] {
    engine::TextMap<Order> all;
    all.Set("thing", [](Role& role, const std::string&, const std::string& list) {
      role.things->AddList(list);
    });
    all.Set("poison_clear", [](Role& role, const std::string&, const std::string&) {
      // Poisons gives a separate list, so removing from the role's things doesn't disturb the
      // loop. Taking the full count leaves nothing of that state.
      for (const Ref<Thing>& poison : Poisons(role)) {
        role.things->RemoveByKey(poison->Key(), poison->Count());
      }
    });
    all.Set("clear_hatred", ForgetHatred);
    all.Set("get_role", GetRoles);
    all.Set("add_role", AddRoles);
    all.Set("rm_role", RemoveRoles);
    all.Set("add_place", AddPlaces);
    all.Set("f_add", TakeOver);
    all.Set("pos_up", Rise);
    all.Set("p_e_get", Plunder);
    all.Set("kill", KillPrisoners);
    // The value is the id of a text, not of a class; the class that he leaves is that of his
    // present place.
    all.Set("class_leave", [](Role& role, const std::string&, const std::string& textId) {
      if (Place* place = Place::Of(role)) {
        Acts::LeaveClass(role, *place, ValueConvert::ToInt(textId));
      }
    });
    return all;
  }();
  return orders;
}

}  // namespace

// "team_m2" is looked up as "team_m" and asked with "2". A word that isn't in the table goes on to
// Thing with the whole key, its number included.
std::string Role::GetVar(std::string_view key) const {
  const auto [word, number] = EventVarScript::SplitAtNumber(key);
  const Question* question = Questions().Find(word);
  return question ? (*question)(*this, number) : Thing::GetVar(key);
}

// Questions and orders are separate tables: "m" can be asked above, but setting it goes to Thing.
void Role::SetVar(std::string_view key, const std::string& value) {
  const auto [word, number] = EventVarScript::SplitAtNumber(key);
  const Order* order = Orders().Find(word);
  order ? (*order)(*this, number, value) : Thing::SetVar(key, value);
}
