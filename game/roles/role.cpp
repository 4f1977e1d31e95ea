/*
 * Ties a person's record to its config row, answers and changes its values by name, and takes it
 * through rounds, copies and saves. Two tables of small functions, one for reading and one for
 * changing, pass a key on to the part that holds the value; a key they don't know falls back to
 * the general attributes. A change made by name also marks the power as changed, so that what is
 * added up there follows. The scope is worked out from the row before saved values are read, so id
 * and row have to be known by then.
 */
#include "game/roles/role.h"

#include "engine/core/numbers.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_command.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_passes.h"
#include "game/roles/role_power.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"

// The parts get a reference to their owner and reach one another through it. While this list runs,
// the parts further down don't exist yet, so a part's constructor may keep the reference but must
// not call on them. The four stocks are of one class and differ in the id they are given.
Role::Role()
    : growth(*this),
      traits(*this),
      location(*this),
      things(*this),
      money(*this, kMoneyId),
      exp(*this, kExpId),
      pot(*this, kPotId),
      food(*this, kFoodId),
      gear(*this),
      buffers(*this),
      passes(*this),
      power(*this),
      body(*this),
      appoints(*this),
      mind(*this),
      team(*this),
      formation(*this),
      command(*this) {}
// Defined here because the header merely declares the classes of the parts, while here they are
// complete.
Role::~Role() = default;

// ---- who it is ----

RoleScope Role::ScopeOf(const JsonObject* row) {
  // A missing row counts as place 0 and gives Role, as does every place other than -3 and -2.
  // Class never comes out of here; it has to be set with SetScope.
  const int32_t place = row ? row->Int("place") : 0;
  if (place == -3) return RoleScope::Groups;
  return place == -2 ? RoleScope::Team : RoleScope::Role;
}
RoleScope Role::ScopeOf(std::string_view id) { return ScopeOf(RowOf(id)); }

// Asks the table of rows and makes no Role, so it also serves ids of people who haven't been made
// yet.
const JsonObject* Role::RowOf(std::string_view id) { return AllRoles().rows->Find(id); }

JsonObject* Role::Row() const {
  // A row that was found is kept, while a miss is looked up again at the next call. The tid has to
  // be set first, and a later change of it would go unnoticed.
  if (!row_) row_ = AllRoles().rows->Find(tid);
  return row_;
}

std::string Role::NameOf(std::string_view id) {
  return GameText::RoleName(ConfigText::Name(RowOf(id)));
}

std::string Role::ConfigName() const {
  constexpr int32_t kOfPlace = 10995;  // the name of a row that stands for any place
  // Only a role that stands for a place and bears the general name asks for its place. Without a
  // place it keeps the name that Thing finds.
  const Place* place =
      IsClass() && Row() && Row()->Int("name") == kOfPlace ? Place::OfSelf(*this) : nullptr;
  return place ? place->ConfigName() + GameConfig::Text(3795) : Thing::ConfigName();
}

std::string Role::Name() const { return GameText::RoleName(ConfigName()); }

std::string Role::Alias() const { return GameConfig::TextOrId(RowText("alias")); }

std::span<const std::string_view> Role::RowAttrs() const {
  static constexpr std::string_view keys[] = {"iq", "speed"};
  return keys;
}

// ---- named values ----

namespace {

// Null when the role belongs to no place or the place doesn't list it, so both tables below have
// to allow for that.
PlaceMember* FindMember(const Role& role) {
  const Place* place = Place::Of(role);
  return place ? place->members->Find(role) : nullptr;
}

using Reader = int32_t (*)(const Role& role);

// Built at the first call and shared by all roles from then on. The entries are plain function
// pointers, so their lambdas can't capture anything and get the role as an argument. Several keys
// may lead to one reader, as "hp", "health" and "h" do.
const engine::TextMap<Reader>& Readers() {
  static const engine::TextMap<Reader> readers = [] {
    engine::TextMap<Reader> all;
    const auto add = [&all](std::initializer_list<const char*> keys, Reader read) {
      for (const char* key : keys) all.Set(key, read);
    };
    add({"age", "a"}, [](const Role& role) { return role.growth->Age(); });
    add({"life", "l"}, [](const Role& role) { return role.growth->Life(); });
    add({"lv"}, [](const Role& role) { return role.growth->Level(); });
    add({"star"}, [](const Role& role) { return role.growth->Star(); });
    add({"good", "g"}, [](const Role& role) { return role.traits->Good(); });
    add({"sex"}, [](const Role& role) { return static_cast<int32_t>(role.traits->Sex()); });
    add({"hp", "health", "h"}, [](const Role& role) { return role.body->Hp(); });
    add({"hpmax"}, [](const Role& role) { return role.body->HpMax(); });
    add({"fit"}, [](const Role& role) { return role.body->HpPercent(); });
    add({"sp"}, [](const Role& role) { return role.body->Sp(); });
    add({"fp"}, [](const Role& role) { return role.body->Fp(); });
    add({"morale"}, [](const Role& role) { return role.body->Morale(); });
    add({"mind"}, [](const Role& role) { return engine::Saturate(role.mind->Total()); });
    add({"money", "m"}, [](const Role& role) { return role.money->Count(); });
    add({"food"}, [](const Role& role) { return role.food->Count(); });
    add({"power", "p"}, [](const Role& role) { return role.Power(); });
    add({"initPower", "i"}, [](const Role& role) { return role.power->Initial(); });
    add({"quality"}, [](const Role& role) { return role.Quality(); });
    add({"contri"}, [](const Role& role) {
      const PlaceMember* member = FindMember(role);
      return member ? member->Contri() : 0;
    });
    add({"feel"}, [](const Role& role) { return Relations().Feel(role, Player::Get()); });
    add({"loyalty"}, [](const Role& role) { return Loyalty::Of(role); });
    // Ignores the role: there is one such value for the whole game.
    add({"soul"}, [](const Role&) { return Heirs().SoulValue(); });
    return all;
  }();
  return readers;
}

using Changer = void (*)(Role& role, int32_t amount);

// The sum is made in 64 bits and then limited: 2000000000 + 500000000 gives 2147483647 instead of
// wrapping round to a negative number.
int32_t Plus(int64_t value, int32_t amount) { return engine::Saturate(value + amount); }

// The counterpart of Readers, but with keys of its own: short forms such as "a" or "l" can be read
// and are not known here. Most entries add to the present value and leave its limits to the setter
// of the part.
const engine::TextMap<Changer>& Changers() {
  static const engine::TextMap<Changer> changers = [] {
    engine::TextMap<Changer> all;
    const auto add = [&all](std::initializer_list<const char*> keys, Changer change) {
      for (const char* key : keys) all.Set(key, change);
    };
    add({"hp", "health"},
        [](Role& role, int32_t n) { role.body->SetHp(Plus(role.body->Hp(), n)); });
    add({"sp"}, [](Role& role, int32_t n) { role.body->SetSp(Plus(role.body->Sp(), n)); });
    add({"fp"}, [](Role& role, int32_t n) { role.body->SetFp(Plus(role.body->Fp(), n)); });
    add({"fpmax"}, [](Role& role, int32_t n) { role.body->SetFpMax(Plus(role.body->FpMax(), n)); });
    add({"fplimit"},
        [](Role& role, int32_t n) { role.body->SetFpLimit(Plus(role.body->FpLimit(), n)); });
    add({"fpp"}, [](Role& role, int32_t n) { role.body->SetFpPos(Plus(role.body->FpPos(), n)); });
    add({"fpn"}, [](Role& role, int32_t n) { role.body->SetFpNeg(Plus(role.body->FpNeg(), n)); });
    add({"morale"},
        [](Role& role, int32_t n) { role.body->SetMorale(Plus(role.body->Morale(), n)); });
    add({"lv"},
        [](Role& role, int32_t n) { role.growth->SetLevel(Plus(role.growth->Level(), n)); });
    add({"star"},
        [](Role& role, int32_t n) { role.growth->SetStar(Plus(role.growth->Star(), n)); });
    add({"age"}, [](Role& role, int32_t n) { role.growth->SetAge(Plus(role.growth->Age(), n)); });
    add({"life"},
        [](Role& role, int32_t n) { role.growth->SetLife(Plus(role.growth->Life(), n)); });
    add({"good"},
        [](Role& role, int32_t n) { role.traits->SetGood(Plus(role.traits->Good(), n)); });
    add({"fame"},
        [](Role& role, int32_t n) { role.traits->SetFame(Plus(role.traits->Fame(), n)); });
    // Here the number is the new value itself, not something to add.
    add({"sex"}, [](Role& role, int32_t sex) { role.traits->SetSex(static_cast<RoleSex>(sex)); });
    add({"mind"}, [](Role& role, int32_t n) {
      role.mind->SetTotal(engine::AddSaturated(role.mind->Total(), n));
    });
    // The power is worked out from other values, so the amount is ignored and it is merely marked
    // as changed.
    add({"power"}, [](Role& role, int32_t) { role.power->SetChanged(); });
    add({"initPower"},
        [](Role& role, int32_t n) { role.power->SetInit(Plus(role.power->Initial(), n)); });
    add({"contri"}, [](Role& role, int32_t n) {
      // Somebody who is no member of a place has nowhere to keep this, so the change is dropped.
      if (PlaceMember* member = FindMember(role)) member->SetContri(Plus(member->Contri(), n));
    });
    add({"soul"}, [](Role&, int32_t n) { Heirs().SetSoulValue(Plus(Heirs().SoulValue(), n)); });
    return all;
  }();
  return changers;
}

RoleStock* FindStock(Role& role, std::string_view key) {
  if (key == "money") return &*role.money;
  if (key == "exp") return &*role.exp;
  if (key == "pot") return &*role.pot;
  return key == "food" ? &*role.food : nullptr;
}

// Values outside the stocks that ChangeAttr must not take below zero. Others, such as "sp", are
// left to their setters.
bool RunsOut(std::string_view key) {
  return key == "mind" || key == "hp" || key == "health" || key == "morale";
}

}  // namespace

int32_t Role::GetAttrOr(std::string_view key, int32_t missing) const {
  const Reader* read = Readers().Find(key);
  return read ? (*read)(*this) : Thing::GetAttrOr(key, missing);
}

// A variation may be negative, but the result never is: a total of 5 with a variation of -8 gives
// 0.
int32_t Role::GetAttr(std::string_view key) const {
  return std::max(Plus(power->TotalAttr(key), power->Variation(key)), 0);
}

// Settles the amount first, then hands it to a stock, a changer or the general attributes, in that
// order. What it returns is the amount after the percentage and the limit for losses; an upper
// limit in a setter doesn't show in it.
int32_t Role::ChangeAttr(std::string_view key, int32_t amount, bool percent) {
  if (percent) {
    // Percentages of "hp" and "sp" are taken of the greatest health, those of "fp" of the greatest
    // force points, others of the value itself. With a whole of 500, -10 becomes -50; fractions
    // are cut off, so 5 percent of 10 is 0.
    const bool ofMost = key == "hp" || key == "sp" || key == "fp";
    const int64_t whole = key == "fp" ? body->FpMax() : GetAttr(ofMost ? "hpmax" : key);
    amount = engine::Saturate(whole * amount / 100);
  }
  RoleStock* stock = FindStock(*this, key);
  if (stock || RunsOut(key)) {  // nobody loses what he hasn't got
    const int32_t left = stock ? stock->Count() : GetAttrOr(key, 0);
    // With 30 left, -50 becomes -30. The inner max keeps a value that is already negative from
    // turning a loss into a gain.
    amount = std::max(amount, -std::max(left, 0));
  }
  if (stock) {
    stock->SetCount(Plus(stock->Count(), amount));
  } else if (const Changer* change = Changers().Find(key)) {
    (*change)(*this, amount);
  } else {
    AddAttr(key, amount);
  }
  if (amount != 0) power->SetChanged();          // abilities and rates count in it, too
  // Has to come after the change, since SetFp limits the points by the new wisdom. It can only
  // lower them: more wisdom leaves the present points as they are.
  if (key == "wisdom") body->SetFp(body->Fp());  // the most that he can have follows it
  return amount;
}

int32_t Role::CombatPower() const { return power->Score(); }

// ---- its life as a record ----

void Role::UpdateRound() {
  // Rows with a negative place stand for several people, such as teams and groups.
  const bool isSeveral = Row() && Row()->Int("place") < 0;
  if (isSeveral && !IsPlayer()) body->SetHp(body->HpMax());  // a person's troops don't come back
  // Stamina is capped by health, so it is filled after health has been restored.
  if (body->Sp() < body->Hp()) body->SetSp(body->Hp());
  body->SetFp(body->FpMax());
  for (const Ref<Thing>& thing : things->All()) thing->OnRound();
  appoints->ForgetFought();
  mind->Forget();
  team->ForgetMind();
}

// The new variation enters the values through GetAttr.
void Role::OnRound() { power->RollVariation(); }

// Copies by way of the saved form, so whatever isn't saved, such as the last opponent, starts
// afresh. It needs a time when no AsThing lives, because Read would then return at once and leave
// the copy unfilled.
Ref<Role> Role::Clone() const {
  const Ref<JsonObject> saved = Make<JsonObject>();
  Write(*saved);
  const Ref<Role> copy = Make<Role>();
  // The id and the row come before Read, which takes the scope from the row.
  copy->tid = tid;
  copy->SetRow(Row());
  copy->Read(*saved);
  return copy;
}

void Role::Init() {
  // This overwrites a scope that was set earlier, so Class has to be set after Init.
  scope_ = ScopeOf(Row());
  Thing::Init();
}

void Role::Destroy() {
  Thing::Destroy();
  things->Destroy();
}

Ref<engine::Sprite> Role::Icon() const {
  // The hook may be unset, and a role that stands for a place has no face; both get the icon of an
  // ordinary thing.
  return Screen::hooks.face && !IsClass() ? Screen::hooks.face(*this) : Thing::Icon();
}

std::optional<IIconSubject::Rank> Role::IconRank() const {
  return Rank{growth->Level(), growth->Star()};
}

void Role::Fields(Saved& saved) {
  Thing::Fields(saved);
  saved("fighted", fought_);
}

void Role::Write(JsonObject& into) const {
  // Calls the grandparent's version on purpose, passing over what Thing would add.
  if (AsThing::active) return ConfigObject::Write(into);
  Thing::Write(into);
}

void Role::Read(const JsonObject& from) {
  // Such an entry holds no state of the person, so nothing is taken from it.
  if (AsThing::active) return;
  // A role that stands for a place keeps its scope, which its row could not give back.
  if (!IsClass()) scope_ = ScopeOf(Row());
  Thing::Read(from);
}
