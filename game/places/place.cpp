/*
 * Makes places on demand out of table rows and keeps them in a registry, so that a second request
 * for an id gives the same object. A lookup asks for the made ones first, then for those that are
 * gone, then for the rows. A place holds little itself, an attitude and a name: the rest lies in
 * its parts, which are built with a reference back to it. Its methods gather from these parts what
 * is shown or asked for by key, and pass the turn of a round on to them in a fixed order.
 */
#include "game/places/place.h"

#include <stdexcept>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "game/ai/place_ai.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/places/place_commands.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_positions.h"
#include "game/places/place_prison.h"
#include "game/places/place_rows.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/places/place_system.h"
#include "game/places/place_visitors.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/world/force.h"

// The parts get a reference to a place that is still being built and has no id yet, since Find
// sets tid only after Make. Their constructors may keep it but can't look anything up with it;
// that has to wait for Init.
Place::Place()
    : self(*this),
      people(*this),
      land(*this),
      positions(*this),
      members(*this),
      studies(*this),
      prison(*this),
      visitors(*this),
      commands(*this),
      ai(*this) {}

// Stands here because destroying the parts needs their full types, which the header only declares.
Place::~Place() = default;

// ---- finding one ----

Place* Place::Find(std::string_view id) {
  if (Place* made = FindMade(id)) return made;
  // Reached only for ids outside the registry: whoever is still registered has been returned
  // above.
  if (AllPlaces().IsGone(id) || !AllPlaces().rows->Find(id)) return nullptr;
  const Ref<Place> place = Make<Place>();
  place->tid = id;
  // Registered before Init, so that a lookup of the same id while it runs, such as Place::Of for a
  // new member, finds this object. Otherwise it would make a second place and start Init over.
  AllPlaces().places_.Set(id, place);
  place->Init();
  return place;
}

Place& Place::Get(std::string_view id) {
  if (Place* place = Find(id)) return *place;
  throw std::invalid_argument("there is no place " + std::string(id));
}

Place* Place::FindMade(std::string_view id) {
  const Ref<Place>* made = AllPlaces().places_.Find(id);
  return made ? made->get() : nullptr;
}

// May make the place, with all that Init does. It goes by the role's location and not by the list
// of members, so a result doesn't mean that he has an entry there.
Place* Place::Of(const Role& role) { return Find(role.location->ClassId()); }

Place* Place::OfSelf(const Role& role) {
  Place* place = FindMade(role.location->ClassId());  // it belongs to the place that it stands for
  // Residents carry the same class id, so the part has to confirm that this role is the one which
  // stands for the place.
  return place && place->self->Is(role) ? place : nullptr;
}

// Makes no place just for its name. A made one may have been renamed, so it is asked before the
// row.
std::string Place::NameOf(std::string_view id) {
  const Place* made = FindMade(id);
  return made ? made->Name() : GameText::PlaceName(ConfigText::Name(RowOf(id)));
}

const JsonObject* Place::RowOf(std::string_view id) { return AllPlaces().rows->Find(id); }

// No row counts as Special, so Kind and IsClassId can pass on a lookup that found nothing.
PlaceKind Place::KindOf(const JsonObject* row) {
  return row ? static_cast<PlaceKind>(row->Int("type")) : PlaceKind::Special;
}

bool Place::IsClassId(std::string_view id) {
  return ValueConvert::ToInt(id) >= 1 && KindOf(RowOf(id)) == PlaceKind::Class;
}

// ---- what it is ----

JsonObject* Place::Row() const {
  // New places have their rows in the registry's own table. The result may be null, which Kind and
  // Levels allow for.
  return PlaceRows::IsNew(tid) ? AllPlaces().rows->Find(tid) : Record::Row();
}

PlaceKind Place::Kind() const { return KindOf(Row()); }

// Whole blocks of 5000 people count, times the trust above 300: 52000 people with a support of 450
// give 10 * 150 = 1500, so a fame of 1. Trust of 300 or less gives 0, not a negative fame. The
// product is formed in 64 bits, as it could outgrow 32.
int32_t Place::Fame() const {
  const int64_t trust = int64_t{people->Size() / 5000} * (land->Support() - 300);
  return trust <= 0 ? 0 : static_cast<int32_t>(trust / 1000);
}

std::vector<std::string> Place::LevelsOf(const JsonObject& row) {
  const std::string levels = row.Text("level");
  return levels.empty() ? std::vector<std::string>() : engine::text::Split(levels, ';');
}

std::vector<std::string> Place::Levels() const {
  const JsonObject* row = Row();
  return row ? LevelsOf(*row) : std::vector<std::string>();
}

std::string Place::State() const { return RowText("state"); }

std::string Place::StateColorOf(std::string_view id) {
  const JsonObject* row = RowOf(id);
  const JsonObject* state =
      row ? App::Config()->GetJson("place_state", row->Text("state")) : nullptr;
  return state ? state->Text("color") : "";
}

std::string Place::ConfigName() const { return name_.empty() ? ConfigText::Name(Row()) : name_; }

void Place::SetConfigName(const std::string& name) {
  // Compared with the name in use, not with name_: giving an unrenamed place its row's name stores
  // nothing and sends no event. An empty name brings the row's back.
  if (name == ConfigName()) return;
  name_ = name;
  AppUtil::EmitEvent("place_name", {this});
}

std::string Place::Name() const { return GameText::PlaceName(ConfigName()); }

std::string Place::ConfigDesc() const {
  const PlaceMember* leader = members->FindLeader();
  std::string text = GameConfig::Text(5150) + " " + Force::NameOf(*this) + "\n" +
                     AttrDisplayName("leader") + " " +
                     (leader ? leader->GetRole().ConfigName() : GameConfig::Text(2066));
  // The line break comes first, so the text doesn't end with an empty line.
  const auto add = [&text](const std::string& name, const std::string& value) {
    text += "\n" + name + " " + value;
  };
  const struct {
    const char* key;
    int32_t value, max;
  } measures[] = {{"support", land->Support(), PlaceRules::SupportMax()},
                  {"moneyS", land->MoneyS(), land->MoneySpeedMax()},
                  {"foodS", land->FoodS(), land->FoodSpeedMax()},
                  {"durable", land->Durable(), land->DurableMax()}};
  for (const auto& [key, value, max] : measures) {
    add(AttrDisplayName(key), GameConfig::Format(3359, {value, max}));
  }
  add(GameConfig::Text(5090), std::to_string(people->Soldier()));
  add(GameConfig::Text(5083), std::to_string(members->Count()));
  add(AttrDisplayName("power"), GameText::BigNumber(members->Power(), 1));
  return text;
}

// ---- named values ----

std::span<const std::string_view> Place::RowAttrs() const {
  // moneyS and foodS aren't listed: PlaceLand::Init fills them from the columns money_speed and
  // food_speed.
  static constexpr std::string_view kAttrs[] = {"soldier", "server", "durable", "support"};
  return kAttrs;
}

int32_t Place::GetAttrOr(std::string_view key, int32_t missing) const {
  // Counted from the members at each call. The sum has 64 bits and is capped to fit the 32 of a
  // named value.
  if (key == "power" || key == "p") return engine::Saturate(members->Power());
  if (key == "member") return members->Count();
  return Record::GetAttrOr(key, missing);
}

// ---- its life as a record ----

void Place::UpdateRound() {
  // Frees last round's commands before anything else happens. The ai comes last, so it plans with
  // the people, members and prisoners as this round has left them.
  commands->ForgetUsed();
  people->Drift();
  people->TakeServants();
  members->UpdateRound();
  prison->UpdateRound();
  if (!Player::Heads(*this)) ai->UpdateRound();  // his have had their turn
}

void Place::Fields(Saved& saved) {
  Record::Fields(saved);
  saved("name", name_);
  saved("goodType", attitude_, static_cast<PlaceAttitude>(saved.row.Int("good")));
}
