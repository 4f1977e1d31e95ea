/*
 * Keeps an object's named whole numbers in attrs and gives them out as numbers, script texts,
 * power and display texts. Init and Read fill attrs from the row, and Read then lays the saved
 * values over them. Write leaves out what that fill will bring back, so LoadRowAttrs, the RowAttrs
 * loop in Read and ComesFromRow must stay in step. GetAttrOr gives the plain number, while GetAttr
 * may add to it, so it matters which of the two a calculation calls.
 */
#include "framework/data/var_object.h"

#include <algorithm>
#include <span>
#include <stdexcept>

#include "engine/core/numbers.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"

namespace {

struct AttrText {
  std::string_view key;
  int text;
};

// These ids lead to texts that take the value, those in kNames to plain names, so a key such as
// "fame" stands in both.
constexpr AttrText kPlaceTexts[] = {
    {"fame", 5526},  {"durable", 5455}, {"support", 5456}, {"moneyS", 5457},
    {"foodS", 5458}, {"people", 5459},  {"server", 5460},  {"prison", 5527},
    {"force", 5461}, {"wisdom", 5462},  {"cmd", 5463},     {"politics", 5464},
    {"same", 5465},  {"loyalty", 5466}, {"speed", 5467},   {"luck", 5468}};

constexpr AttrText kNames[] = {
    {"place_name", 2002}, {"initPower", 2070},  {"power", 2070},
    {"age", 2071},        {"life", 2072},       {"health", 2073},
    {"hp", 2073},         {"money", 3055},      {"hit", 3373},
    {"evd", 3374},        {"blk", 3375},        {"asp", 3376},
    {"atk", 3377},        {"def", 3378},        {"crit", 3379},
    {"critdef", 3380},    {"fp", 3381},         {"fpuse", 3447},
    {"fpmax", 3448},      {"fpatk", 3449},      {"fpout", 3450},
    {"air", 3451},        {"fpmake", 3452},     {"sp", 3456},
    {"iq", 3485},         {"good", 3495},       {"fpn", 3497},
    {"fpp", 3498},        {"another", 3514},    {"dmg_back", 3517},
    {"dmg_sub", 3518},    {"dmg_add", 3519},    {"fplimit", 3520},
    {"fpmax_add", 3521},  {"fp_heal", 3522},    {"fpmax_add_limit", 3529},
    {"pt_hit", 3612},     {"pt_sub_def", 3613}, {"use_ratio", 3614},
    {"hw_hit", 3615},     {"lv", 3623},         {"star", 3653},
    {"quality", 3654},    {"fame", 3829},       {"iq_fo", 3859},
    {"iq_dao", 3860},     {"v", 3930},          {"use_cd", 3962},
    {"use_fp", 3963},     {"soul", 4192},       {"cmd", 5010},
    {"force", 5011},      {"wisdom", 5012},     {"politics", 5013},
    {"speed", 5014},      {"crit_times", 5015}, {"atk_m", 5016},
    {"def_m", 5017},      {"crit_m", 5018},     {"crit_times_m", 5019},
    {"dmg_sub_m", 5020},  {"dmg_add_m", 5021},  {"dmg_back_m", 5022},
    {"drain", 5023},      {"drain_m", 5024},    {"morale", 5062},
    {"eff0", 5064},       {"eff_hp_sub", 5065}, {"eff_morale_sub", 5066},
    {"member", 5083},     {"people", 5089},     {"soldier", 5090},
    {"server", 5091},     {"durable", 5092},    {"support", 5093},
    {"moneyS", 5094},     {"foodS", 5095},      {"place", 5115},
    {"leader", 5116},     {"loyalty", 5120},    {"force_name", 5150},
    {"cell_name", 5084},  {"feel", 5152},       {"food", 5207},
    {"moneyAdd", 5226},   {"moneySub", 5231},   {"foodAdd", 5232},
    {"foodSub", 5233},    {"same", 5257},       {"luck", 5350},
    {"contri", 45009},    {"pot", 47003},       {"mind", 47005},
    {"exp", 78705}};

const AttrText* FindText(std::span<const AttrText> texts, std::string_view key) {
  const auto found = std::find_if(texts.begin(), texts.end(),
                                  [&](const AttrText& text) { return text.key == key; });
  return found == texts.end() ? nullptr : &*found;
}

// Single precision, as all power is counted.
template <class Read>
float WeightedSum(const std::vector<std::string>& keys, Read read) {
  // Float addition depends on the order, so reordering the keys can move a truncated power by one.
  float sum = 0;
  for (const std::string& key : keys) {
    sum += GameConfig::GlobalFloat(key) * static_cast<float>(read(key));
  }
  return sum;
}

// Main 10 and rates 250 give 10 * 1.25 = 12.5, cut to 12.
int32_t PowerOf(float main, float rates) { return engine::Truncate(main * (1 + 0.001f * rates)); }

}  // namespace

const std::vector<std::string>& VarObject::MainAttrs() {
  static const std::vector<std::string> keys{"atk", "atk_m", "def", "def_m", "hp"};
  return keys;
}

const std::vector<std::string>& VarObject::SubAttrs() {
  static const std::vector<std::string> keys{"crit",      "crit_times", "crit_m",    "crit_times_m",
                                             "hit",       "evd",        "blk",       "drain",
                                             "drain_m",   "dmg_sub",    "dmg_add",   "dmg_back",
                                             "dmg_sub_m", "dmg_add_m",  "dmg_back_m"};
  return keys;
}

int32_t VarObject::GetAttrOr(std::string_view key, int32_t missing) const {
  const int32_t* value = attrs.Find(key);
  return value ? *value : missing;
}

void VarObject::SetAttr(std::string_view key, int32_t value) {
  attrs.Set(key, value);
  SetNeedSerialize(true);
}

void VarObject::AddAttr(std::string_view key, int32_t delta) {
  // Starts from GetAttrOr, since GetAttr could write a subclass's bonus into the stored value. The
  // sum is made in 64 bits and held at the int32_t limits: 2147483647 + 1 stays 2147483647.
  SetAttr(key, engine::Saturate(int64_t{GetAttrOr(key, 0)} + delta));
}

std::string VarObject::GetVar(std::string_view key) const {
  if (key.empty() || key == "name") return Name();
  if (key == "desc") return ConfigDesc();
  // Main attributes are told with their bonuses, all others without, so a script reading "crit"
  // may see another number than Crit() returns.
  const bool isMain = std::ranges::find(MainAttrs(), key) != MainAttrs().end();
  return std::to_string(isMain ? GetAttr(key) : GetAttrOr(key, 0));
}

void VarObject::SetVar(std::string_view key, const std::string& value) {
  SetAttr(key, ValueConvert::ToInt(value));
}

int32_t VarObject::CombatPower() const {
  const auto total = [this](const std::string& key) { return GetAttr(key); };
  return PowerOf(WeightedSum(MainAttrs(), total), WeightedSum(SubAttrs(), total));
}

int32_t VarObject::CalcThingPower() const {
  const auto own = [this](const std::string& key) { return GetAttrOr(key, 0); };
  const auto total = [this](const std::string& key) { return GetAttr(key); };
  // The rates go through GetAttr here too, so bonuses to them still count.
  return PowerOf(WeightedSum(MainAttrs(), own), WeightedSum(SubAttrs(), total));
}

float VarObject::ActionInterval() const {
  constexpr float perPoint = 0.003066666889935732f;
  // The bounds keep the interval between 100 / 300, about 0.33, and 100 / 33, about 3.03; a speed
  // of 1000 gives 100 / 36.07, about 2.77.
  return 100 / std::clamp(33 + static_cast<float>(Asp()) * perPoint, 33.0f, 300.0f);
}

std::string VarObject::AttrDisplayName(std::string_view key) {
  if (const AttrText* name = FindText(kNames, key)) return GameConfig::Text(name->text);
  // Full names are tried first, so the suffix only counts for keys without an entry: "atk_p"
  // becomes the name of "atk" followed by text 3954.
  if (key.ends_with("_p")) {
    return AttrDisplayName(key.substr(0, key.size() - 2)) + GameConfig::Text(3954);
  }
  Log::Warning("no name for the value " + std::string(key));
  return GameConfig::Text(4173) + std::string(key);
}

std::string VarObject::FormatPlaceAttr(std::string_view key, int32_t value) {
  const AttrText* format = FindText(kPlaceTexts, key);
  if (!format) return {};
  // Only "durable" is converted before it is shown: 255 gives 25 + 10 = 35, as the division drops
  // the rest.
  return GameConfig::Format(format->text, {key == "durable" ? value / 10 + 10 : value});
}

void VarObject::Init() {
  ConfigObject::Init();
  LoadRowAttrs();
}

void VarObject::LoadRowAttrs() {
  const JsonObject* row = Row();
  if (!row) return;
  for (const auto* keys : {&MainAttrs(), &SubAttrs()}) {
    for (const std::string& key : *keys) {
      // A row value of 0 or less is not taken over, so a key without an earlier value stays
      // missing in attrs.
      if (const int32_t value = row->ContainsKey(key) ? row->Int(key) : 0; value > 0) {
        // Bypasses SetAttr, so loading does not mark the record for saving.
        attrs.Set(key, value);
      }
    }
  }
}

// Whether loading takes it from the row by itself.
bool VarObject::ComesFromRow(std::string_view key, int32_t value) const {
  const auto holds = [key](const auto& keys) {
    return std::ranges::find(keys, key) != std::end(keys);
  };
  // RowAttrs keys count with any value because Read takes them whatever their sign; the others
  // need a positive one. A 0 for "atk" is therefore saved even when the row holds 0 too, as
  // loading would not bring it back.
  return holds(RowAttrs()) || (value > 0 && (holds(MainAttrs()) || holds(SubAttrs())));
}

void VarObject::Write(JsonObject& into) const {
  ConfigObject::Write(into);
  Ref<JsonObject> changed;
  const JsonObject* row = attrs.Empty() ? nullptr : Row();
  for (const auto& [key, value] : attrs) {
    const bool asInRow = row && row->ContainsKey(key) && row->Long(key) == value;
    // With 50 in the row, "atk" 50 is skipped and 60 is saved; a skipped value follows the row if
    // the row changes later.
    if (asInRow && ComesFromRow(key, value)) continue;
    if (!changed) changed = Make<JsonObject>();
    changed->SetItem(key, value);
  }
  if (changed) into.SetItem("prop", changed);
}

void VarObject::Read(const JsonObject& from) {
  ConfigObject::Read(from);
  // Has to run before the saved values are applied, or the row would overwrite them.
  LoadRowAttrs();
  for (const std::string_view key : RowAttrs()) {
    if (Row() && Row()->ContainsKey(key)) attrs.Set(key, Row()->Int(key));
  }
  // Write leaves "prop" out when nothing differs, so its absence is normal.
  if (!from.ContainsKey("prop")) return;
  const JsonObject* saved = from.Child("prop");
  if (!saved) throw std::invalid_argument("the saved attributes are no object");
  for (const auto& [key, value] : *saved) attrs.Set(key.View(), ValueConvert::ToInt(value));
}
