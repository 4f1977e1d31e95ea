/*
 * Rolls the attributes of worn gear, raises its level with points from other pieces, and prices
 * it. The first owner change leads to Make, which sends an order to EquipMaker and merges the
 * result with the row's fixed attributes and the kept old ones; Reforge takes the same path a
 * level higher. PointsOf turns another piece into points, LevelWith foretells the level they would
 * reach and AddPoints spends them, so the last two have to count alike. Hidden weapons use param5
 * and param6 for a state and a value instead of materials.
 */
#include "game/things/equip_thing.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/things/buffer_state.h"
#include "game/things/equip_maker.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kUseTitle = 2064;
constexpr double kTolerance = 1e-3;  // a level isn't missed by what rounding took

std::string TextOf(const JsonObject* row, std::string_view column) {
  return row ? row->Text(column) : std::string();
}

}  // namespace

const JsonObject* EquipThing::Recipe() const {
  const std::string id = TextOf(Row(), "make_id");
  return id.empty() || id == "0" ? nullptr : App::Config()->GetJson("equip_make", id);
}

int32_t EquipThing::Quality() const {
  if (const int32_t quality = Thing::Quality(); quality > 0) return quality;
  const JsonObject* recipe = Recipe();
  if (!recipe) return 0;
  return recipe->Int("quality") == -1 ? 6 : recipe->Int("quality");
}

// What isn't made of attributes costs what its row says.
int32_t EquipThing::Price() const {
  const int32_t power = ThingPower();
  if (power < 1) return Thing::Price();
  return engine::Truncate(GameConfig::GlobalFloat(1) * static_cast<float>(power));
}

// What is thrown or kept for luck has no power, and brings a part of its price: nobody lives by
// reselling.
int32_t EquipThing::SellPrice() const {
  constexpr int32_t kPart = 3;
  const int32_t power = CombatPower();
  if (power < 1) return Price() / kPart;
  return engine::Truncate(GameConfig::GlobalFloat(1) * static_cast<float>(power) *
                          ThingId::PriceFactor);
}

int32_t EquipThing::UpgradeCost() const { return LevelCost("p", Level(), OwnerFactor()); }

// Takes the share of this piece's own material in the other one, times its power. Rounding down
// comes after the count is in: at 0.5 and a power of 5, three pieces bring 7 points, not three
// times 2.
int32_t EquipThing::PointsOf(const EquipThing& piece, int64_t count) const {
  const float power = static_cast<float>(piece.Power() * count);
  return engine::Truncate(piece.MaterialAmount(Material()) * power);
}

// Spreads the money for the current level over its points: 1000 for 400 points is 2.5 each, so 100
// points cost 250. The rate stays that of this level even if the points reach further.
int32_t EquipThing::FeeFor(int32_t points) const {
  const float perPoint = static_cast<float>(MoneyCost()) / static_cast<float>(UpgradeCost());
  return engine::Truncate(perPoint * static_cast<float>(points));
}

bool EquipThing::IsAtRoleCap() const { return Level() >= RoleGrowth::MaxLevel(); }

// A dry run of AddPoints. Only the first level has progress to take off: at 0.25 of 400 points 300
// are missing, so 350 points bring the next level and leave 50 towards the one after.
int32_t EquipThing::LevelWith(int32_t points) const {
  int32_t level = Level();
  double done = Progress();
  for (; level < std::min(MaxLevel(), RoleGrowth::MaxLevel()); ++level, done = 0) {
    const double rest = (1 - done) * LevelCost("p", level, OwnerFactor());
    if (points + kTolerance < rest) break;
    points -= std::max(engine::Ceil(rest - kTolerance), 1);
  }
  return level;
}

void EquipThing::AddPoints(int32_t points) {
  while (points > 0 && CanLevelUp() && !IsAtRoleCap()) {
    const double need = UpgradeCost();
    const double rest = (1 - static_cast<double>(Progress())) * need;
    if (points + kTolerance < rest) {
      return SetProgress(Progress() + static_cast<float>(points / need));
    }
    // At least one point goes with each level, so the points run out even when the rest rounds to
    // 0.
    points -= std::max(engine::Ceil(rest - kTolerance), 1);
    SetProgress(1);
  }
}

// ---- how it is made ----

void EquipThing::Init() {
  UpgradableThing::Init();
  if (Row()) SetLevel(Row()->Int("lv"));
}

// The flag is set before the roll and is saved, so later owners and loads don't roll it again.
void EquipThing::OnOwnerChanged() {
  if (made_) return;
  made_ = true;
  Make(false);
}

// Three sources end up in the attributes: fixed ones of the row, kept old ones, and the drawn
// ones, which are written last. Without a recipe nothing is touched.
bool EquipThing::Make(bool again, Ids keep, bool improve) {
  if (!Recipe()) return false;
  EquipMaker::Order order;
  engine::TextMap<int32_t> props;
  for (const std::string& entry : engine::text::Split(Row()->Text("props"), ';')) {
    const Ids fields = engine::text::Split(entry, '=');
    if (fields.size() < 2) continue;
    props.Set(fields[0], ValueConvert::ToInt(fields[1]));
    order.fixed.push_back(fields[0]);
    std::erase(keep, fields[0]);
  }
  const bool isNamed = Row()->Int("make_name") == 1;
  order.withName =
      !again && (isNamed || TextOf(Row(), "name").empty() || TextOf(Row(), "icon").empty());
  // Its own level counts first; a row level of 0 makes a first forging follow the owner's level.
  order.level = Level() > 0 || !FindOwner() ? Level() : FindOwner()->growth->Level();
  order.keep = keep;
  if (again) {
    order.again = true;
    order.quality = Quality();
    order.slot = SubKind();
  }

  EquipMaker::Made made = EquipMaker::Make(Row()->Text("make_id"), order);
  SetLevel(made.level);
  SetQuality(made.quality);
  SetSubKind(made.slot);
  if (!keep.empty()) {  // what it is mainly for is held with anything else
    keep.insert(keep.end(), made.mainProps.begin(), made.mainProps.end());
  }
  // Kept values are read before ReplaceAttrs overwrites them. One of 40 beats a new draw of 35 and
  // yields to 52; one that wasn't drawn at all goes to props, where Improve doesn't reach it.
  for (const std::string& key : keep) {
    const int32_t now = BaseAttrOr(key, 0);
    if (int32_t* drawn = made.props.Find(key)) {
      *drawn = std::max(*drawn, now);
    } else {
      props.Set(key, now);
    }
  }
  const bool isBetter = improve && made.Improve();
  for (const auto& [key, value] : made.props) props.Set(key, value);
  ReplaceAttrs(props);

  if (!made.name.empty() && (isNamed || TextOf(Row(), "name").empty())) SetConfigName(made.name);
  if (!made.icon.empty() && (isNamed || TextOf(Row(), "icon").empty())) SetIconName(made.icon);
  return isBetter;
}

int32_t EquipThing::ReforgeCost() const {
  // At the cap it costs the base amount, three levels above it the base and three steps. The
  // 64-bit factor keeps the product from overflowing before it is saturated.
  const int64_t above = Level() - RoleGrowth::MaxLevel();
  return engine::Saturate(GameConfig::GlobalInt(331) + GameConfig::GlobalInt(332) * above);
}

bool EquipThing::Reforge(const Ids& keep, bool improve) {
  // Make orders the roll at Level(), so the level has to rise first.
  SetLevel(Level() + 1);
  return Make(true, keep, improve);
}

// What the row gives by itself is saved as 0, or it would be back after a load.
void EquipThing::ReplaceAttrs(const engine::TextMap<int32_t>& props) {
  engine::TextMap<int32_t> kept;
  for (const auto& [key, value] : attrs) {
    if (Row()->Int(key) != 0) kept.Set(key, 0);
  }
  for (const auto& [key, value] : props) kept.Set(key, value);
  attrs = kept;
  OnPowerChanged();
}

// ---- what it is made of ----

std::vector<EquipThing::Stuff> EquipThing::Materials() const {
  std::vector<Stuff> materials;
  if (Slot() == EquipSlot::HideWeapon) return materials;
  const auto add = [&materials](const Ids& fields) {
    materials.push_back(
        {ValueConvert::ToInt(fields[0]), fields.size() > 1 ? ValueConvert::ToFloat(fields[1]) : 1});
  };
  AppUtil::SplitEntries(TextOf(Row(), "param6"), add);
  return materials;
}

// 0 stands for no listed material; MaterialAmount then falls back to the general amount, so other
// pieces still bring points to this one.
int32_t EquipThing::Material() const {
  if (Slot() == EquipSlot::Special) return RowInt("param5");
  const std::vector<Stuff> materials = Materials();
  return materials.empty() ? 0 : materials.front().material;
}

float EquipThing::MaterialAmount(int32_t material) const {
  for (const Stuff& stuff : Materials()) {
    if (stuff.material == material) return stuff.amount;
  }
  return material == 0 ? GameConfig::GlobalFloat(73) : 0;
}

std::string EquipThing::MaterialName() const { return GameConfig::Text(Material() + 44910); }

// ---- hidden weapons ----

int32_t EquipThing::HideWeaponValue() const {
  return Slot() == EquipSlot::HideWeapon ? RowInt("param6") : 0;
}

Thing* EquipThing::ApplyStateTo(Role& role) {
  // Both are held because losing the piece may free it while it is still in use here. The owner
  // loses it even if the state was refused.
  const Ref<Thing> self(this);
  const Ref<Role> owner(FindOwner());
  const std::string stateId = TextOf(Row(), "param5");
  const Ref<Thing> state = ThingFactory::Create(stateId);
  News::Good(3231, {role.Name(), Name(), state ? state->ConfigDesc() : ""}, kUseTitle);
  auto* buffer = dynamic_cast<BufferState*>(state.get());
  Thing* caused = buffer ? role.buffers->Add(*buffer) : nullptr;
  if (!caused) News::Bad(3959, {}, kUseTitle);
  if (owner) owner->things->RemoveObject(*this, 1);
  return caused;
}

std::string EquipThing::ConfigDesc() const {
  if (Slot() != EquipSlot::HideWeapon) return UpgradableThing::ConfigDesc();
  const Ref<Thing> state = ThingFactory::MakeBare(TextOf(Row(), "param5"));
  if (!state) return {};
  return GameConfig::Format(76970, {state->Name(), state->ConfigDesc()});
}

void EquipThing::Fields(Saved& saved) {
  UpgradableThing::Fields(saved);
  saved("maked", made_);
}
