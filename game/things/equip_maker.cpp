/*
 * Draws the properties of a piece of equipment from a recipe. Make settles quality, slot and level
 * first, because the rules use them for their values; then come one main property, the random ones
 * and, if wanted, a name. AddMainProps takes what it uses out of the list of kept properties, so
 * it has to run before AddRandomProps. Improve works later on the finished piece and finds the
 * rules again through the prefix stored in it.
 */
#include "game/things/equip_maker.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"

namespace {

constexpr int32_t kLastNormalLevel = 40;

// How one property is drawn: it grows with the level, or lies between two bounds.
struct Rule {
  static const Rule* Find(const std::string& name);
  int32_t Roll(int32_t level, int32_t quality) const;
  int32_t Reroll(int32_t level, int32_t quality, int32_t current) const;

  std::string prop;
  // 0 grows with the level by init and up; 1 lies between min and max whatever the level; with
  // others Roll gives 0.
  int32_t type = 0;
  float init = 0, up = 0;
  int32_t min = 0, max = 0;
};

// Both bounds can come out; max must not be below min.
int32_t Between(int32_t min, int32_t max) { return AppUtil::RandomFrom(max - min + 1, min); }

// By name; the table is read once.
const Rule* Rule::Find(const std::string& name) {
  static Ref<JsonObject> table;
  static engine::TextMap<Rule> rules;
  // A different table object means that the config was replaced, and the rules are rebuilt.
  // Holding a reference to the old one keeps its address from being used again for the new one.
  // Rules found earlier must not be used after a rebuild.
  if (JsonObject* now = App::Config()->GetJson("equip_make_prop"); now != table) {
    table = now;
    rules.Clear();
    for (const auto& [id, value] : *now) {
      const JsonObject& row = *value.As<JsonObject>();
      rules.Set(row.Text("name"), {row.Text("prop_name"), row.Int("type"), row.Float("init"),
                                   row.Float("up"), row.Int("min"), row.Int("max")});
    }
  }
  const Rule* rule = rules.Find(name);
  if (!rule) Log::Warning("no rule makes the property " + name);
  return rule;
}

int32_t Rule::Roll(int32_t level, int32_t quality) const {
  if (type == 1) return Between(min, max);
  const float factor = GameConfig::GlobalFloat(1100 + quality);
  // With a factor of 1.5 for the quality, init 10 and up 2, level 20 gives 1.5 * 50 = 75.
  return type == 0 ? engine::Truncate(factor * (init + up * static_cast<float>(level))) : 0;
}

// The higher above the normal levels, the closer to the upper bound.
int32_t Rule::Reroll(int32_t level, int32_t quality, int32_t current) const {
  // Whatever is drawn, the value never falls below the current one.
  if (type != 1) return std::max(current, Roll(level, quality));
  // With bounds 10 and 30, level 45 draws from 20 to 30 and level 50 gives 30. Up to level 40 the
  // clamp leaves the whole range. The inner max keeps the clamp valid should the bounds be the
  // wrong way round.
  const int32_t lower = min + (max - min) * (level - kLastNormalLevel) / 10;
  return std::max(current, Between(std::clamp(lower, min, std::max(min, max)), max));
}

// The name and the picture of a piece, from the words for its slot.
void SetName(EquipMaker::Made& made, bool isMagic) {
  const auto wordsFor = [&]() -> std::vector<int32_t> {
    // Magic pieces have their slots moved up by 10: slot 1 is case 11. A slot without words leaves
    // name and icon untouched.
    switch (made.slot + (isMagic ? 10 : 0)) {
      case 0:
        return {2101, 2102};
      case 1:
        return {2201, 2202};
      case 2:
        return {2301};
      case 3:
        return {2401};
      case 4:
        return {2501};
      case 5:
        return {2601};
      case 10:
        return {2111, 2112};
      case 11:
        return {2211};
    }
    return {};
  };
  const std::vector<int32_t> words = wordsFor();
  if (words.empty()) return;
  const size_t drawn = words.size() > 1 ? AppUtil::RandomFrom(static_cast<int>(words.size())) : 0;
  const JsonObject* row = App::Config()->GetJson("thing_name", words[drawn]);
  if (!row) return;
  const Ids icons = engine::text::Split(row->Text("icon"), ';');
  // Qualities 5 and 6 take the last picture, lower ones the first; a single picture serves both.
  made.icon = made.quality > 4 ? icons.back() : icons.front();
  made.name = GameConfig::Text(row->Int("prefix")) + GameConfig::Text(row->Int("ext"));
}

void AddMain(EquipMaker::Made& made, const std::string& ruleName) {
  const Rule* rule = Rule::Find(ruleName);
  if (!rule) return;
  made.props.Set(rule->prop, rule->Roll(made.level, made.quality));
  // Remembered apart from the values: the number of main ones limits the random ones, and Improve
  // treats them differently.
  made.mainProps.push_back(rule->prop);
}

// A kept attribute that can be the main one stays it; else one is drawn.
void AddMainProps(EquipMaker::Made& made, const std::string& rules, Ids& keep) {
  for (size_t i = keep.size(); i-- > 0;) {
    for (const std::string& entry : engine::text::Split(rules, ';')) {
      const std::string rule = engine::text::Split(entry, '-').front();
      // The rule must be exactly the prefix plus the kept name. With the prefix "a_" and "def"
      // kept, "a_def" fits, while "a_x_def" has the right ending but is too long.
      if (!rule.ends_with("_" + keep[i]) || rule.size() != made.prefix.size() + keep[i].size())
        continue;
      // Taken out so that AddRandomProps does not make room for it a second time.
      keep.erase(keep.begin() + static_cast<ptrdiff_t>(i));
      return AddMain(made, rule);
    }
  }
  for (const std::string& rule : AppUtil::PickFromText(rules, true, 1)) AddMain(made, rule);
}

void AddRandomProps(EquipMaker::Made& made, const std::string& rules, Ids keep, const Ids& fixed) {
  // The quality is the number of properties in all: quality 4 with one main one leaves 3.
  const int32_t count = made.quality - static_cast<int32_t>(made.mainProps.size());
  if (count < 1) return;
  Ids open;
  for (const std::string& entry : engine::text::Split(rules, ';')) {
    const Rule* rule = Rule::Find(engine::text::Split(entry, '-').front());
    const bool isTaken = !rule || made.props.Contains(rule->prop) ||
                         std::ranges::find(fixed, rule->prop) != fixed.end();
    // The whole entry is kept, so that the part after the "-" still reaches PickFromText.
    if (!isTaken) open.push_back(entry);
  }
  const int32_t most = std::min(count, static_cast<int32_t>(open.size()));
  Ids added;
  for (const std::string& name : AppUtil::PickFromText(engine::text::Join(open, ";"), true, most)) {
    const Rule* rule = Rule::Find(name);
    // A kept property that is drawn uses up its draw but gets no new value here. Two rules may
    // also lead to the same property; the first one counts.
    if (std::erase(keep, rule->prop) > 0 || made.props.Contains(rule->prop)) continue;
    made.props.Set(rule->prop, rule->Roll(made.level, made.quality));
    // The order decides who gives way: if b, c and d were drawn and a is kept, b is removed and a
    // has its place.
    added.push_back(rule->prop);
  }
  // What is kept without having been drawn pushes others out.
  for (size_t i = 0; i < std::min(keep.size(), added.size()); ++i) made.props.Remove(added[i]);
}

}  // namespace

EquipMaker::Made EquipMaker::Make(std::string_view recipeId, Order order) {
  Made made;
  const JsonObject* row = App::Config()->GetJson("equip_make", recipeId);
  // An unknown recipe gives an empty piece.
  if (!row) return made;
  const auto choose = [row](const char* column, int32_t given, int32_t min, int32_t max) {
    // An order counts from min upwards, so slot 0 can be ordered while quality 0 leaves it to the
    // row. A -1 in the row means drawn: for the quality, 1 to 6.
    const int32_t value = given >= min ? given : row->Int(column);
    return value == -1 ? Between(min, max) : value;
  };
  made.quality = choose("quality", order.quality, 1, 6);
  made.slot = choose("type", order.slot, 0, static_cast<int32_t>(EquipSlot::Shoes));
  made.level = order.again ? order.level : row->Int("level");
  // Reached when no level is set so far: the ordered one is taken if there is one, else any from 1
  // to 40.
  if (made.level < 1) made.level = order.level > 0 ? order.level : Between(1, kLastNormalLevel);

  const std::string mainRules = row->Text("main_prop");
  // "a_atk;a_def" gives "a_". Without an underscore, npos + 1 is 0 and the prefix stays empty.
  made.prefix = mainRules.substr(0, mainRules.find('_') + 1);
  AddMainProps(made, mainRules, order.keep);
  AddRandomProps(made, row->Text("rand_prop"), order.keep, order.fixed);
  if (order.withName) SetName(made, row->Int("magic") == 1);
  return made;
}

bool EquipMaker::Made::Improve() {
  // One try in five succeeds; otherwise nothing is changed.
  if (!AppUtil::ChanceInt(20, 100)) return false;
  for (auto& [prop, value] : props) {
    if (std::ranges::find(mainProps, prop) != mainProps.end()) {
      // The fraction is dropped, so a small value may stand still: 10 times 1.05 is 10 again.
      value = engine::Truncate(static_cast<float>(value) * (1.05f + AppUtil::RandomFromF(0.2f)));
    } else if (const Rule* rule = Rule::Find(prefix + prop)) {
      // Prefix and property together are the name of the rule. Where none is found the value
      // stays.
      value = rule->Reroll(level, quality, value);
    }
  }
  return true;
}
