/*
 * Works out what a thing's level and star give and cost. Formulas and limits are parsed from the
 * config row at the first question, into a Growth that the const methods share; level, progress
 * and star are the state that changes. Progress and grades raise the level through SetLevel, and a
 * real change marks the owner's power as changed. An attribute is its stored part plus the
 * formula's value at the present level, and the price of a level is the difference between two
 * formula totals.
 */
#include "game/things/upgradable_thing.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/condition.h"
#include "game/core/game_text.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_power.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kUpgradeTitle = 3524;

template <class Formulas>
ValueFormula* Find(const Formulas& formulas, std::string_view name) {
  // A plain search: the first formula of that name wins. The pointer is not const because callers
  // write the stage into the formula before they apply it.
  for (const auto& formula : formulas) {
    if (formula->name == name) return formula.get();
  }
  return nullptr;
}

// Rounds up, so 2.1 costs 3. A formula that is missing, flat or falling still costs 1.
int32_t AtLeastOne(double cost) { return std::max(1, engine::Ceil(cost)); }

constexpr std::string_view kSex = "r.sex";

// What a condition like "r.lv>=4" asks for: "Level 4". Empty for what has no name.
std::string DescribeCondition(const Condition& condition) {
  const std::string_view key = condition.Left();
  if (!key.starts_with("r.")) return {};
  const std::string_view field = key.substr(2);
  // A field that starts with t and has a digit in it names a thing by id: "r.t2001" looks up the
  // name of "2001". Any other field is taken as an attribute.
  const std::string name = field.starts_with('t') && field.find_first_of("0123456789") != field.npos
                               ? ThingId::Name(field.substr(field.find_first_of("0123456789")))
                               : VarObject::AttrDisplayName(field);
  return GameText::Figure(name, condition.RightValue());
}

}  // namespace

// ---- the row ----

UpgradableThing::Growth& UpgradableThing::GetGrowth() const {
  // The row is read once for each thing and the result kept. A thing without a row keeps an empty
  // Growth, so its maximum level is 0 and it has no formulas.
  if (growth_) return *growth_;
  growth_ = std::make_unique<Growth>();
  const JsonObject* row = Row();
  if (!row) return *growth_;
  growth_->props = ValueFormulaFactory::Parse(row->Text("param1"));
  growth_->costs = ValueFormulaFactory::Parse(row->Text("param2"));
  // This virtual question is asked here, at first use, and not in a constructor, where a derived
  // class's answer would not be reached.
  if (HasAutoStages()) {
    for (const Formulas* formulas : {&growth_->props, &growth_->costs}) {
      for (const auto& formula : *formulas) {
        if (auto* staged = dynamic_cast<GrowthFormulaStaged*>(formula.get()))
          staged->SetAutoStage(true);
      }
    }
  }
  // "30;3" means 30 levels, 3 stars and, by division, 10 levels for each star; "30;3;5" states 5
  // itself. The division drops its remainder, so "20;3" gives 6. With no stars and no third number
  // it stays 0.
  const std::vector<std::string> limits = engine::text::Split(row->Text("param3"), ';');
  const auto limit = [&limits](size_t i) {
    return i < limits.size() ? ValueConvert::ToInt(limits[i]) : 0;
  };
  growth_->maxLevel = limit(0);
  growth_->maxStar = limit(1);
  if (limits.size() > 2) {
    growth_->levelsPerStar = limit(2);
  } else if (growth_->maxStar > 0) {
    growth_->levelsPerStar = growth_->maxLevel / growth_->maxStar;
  }
  return *growth_;
}

// The entry of a column like "4@r.lv>=4 8@r.lv>=8" for the present level. One that names no level
// is for `otherwise`.
std::string UpgradableThing::LevelText(std::string_view column, char separator,
                                       int32_t otherwise) const {
  std::string found;
  if (!Row()) return found;
  for (const std::string& entry : engine::text::Split(Row()->Text(column), ' ')) {
    const std::vector<std::string> fields = engine::text::Split(entry, separator);
    const bool hasLevel = fields.size() == 2;
    if ((hasLevel ? ValueConvert::ToInt(fields[0]) : otherwise) != level_) continue;
    found = hasLevel ? fields[1] : entry;
  }
  return found;
}

// ---- level and star ----

int32_t UpgradableThing::MaxLevel() const { return GetGrowth().maxLevel; }
int32_t UpgradableThing::MaxStar() const { return GetGrowth().maxStar; }
int32_t UpgradableThing::LevelsPerStar() const { return GetGrowth().levelsPerStar; }

int32_t UpgradableThing::LevelCap() const {
  // With 10 levels for each star, a thing without stars may reach 10 and one with 2 stars 30.
  // SetLevel and SetProgress stop at MaxLevel and do not look at this cap, so whoever raises a
  // level by payment has to ask for it.
  return MaxLevel() == 0 ? 0 : engine::Saturate(int64_t{LevelsPerStar()} * (star_ + 1));
}

void UpgradableThing::SetLevel(int32_t level) {
  // Cut before the comparison: asking for 12 at level 10 of 10 changes nothing and sends no event.
  level = std::min(level, MaxLevel());
  if (level == level_) return;
  level_ = level;
  OnPowerChanged();
  AppUtil::EmitEvent("thing_lv", {this, level});
}

void UpgradableThing::SetStar(int32_t star) {
  star = std::min(star, MaxStar());
  if (star == star_) return;
  star_ = star;
  OnPowerChanged();
  AppUtil::EmitEvent("thing_star", {this, star});
}

void UpgradableThing::SetProgress(float progress) {
  if (progress == progress_) return;
  // The event and the rewards in the loop run code outside this class, so the thing holds on to
  // itself until the end.
  const Ref<Thing> self(this);
  progress_ = progress;
  // At level 3, a progress of 2.5 makes two passes and ends at level 5 with 0.5 left. Each pass
  // takes its 1 off before the level rises, and gives the rewards of the level just reached.
  while (progress_ >= 1 && CanLevelUp()) {
    progress_ -= 1;
    SetLevel(level_ + 1);
    GiveLevelRewards();
  }
  // At the top level nothing is left to work towards, so the remainder is dropped.
  if (!CanLevelUp()) progress_ = 0;
  OnPowerChanged();
}

void UpgradableThing::SetGrade(float level, int32_t star) {
  const bool isPile = !IsUnique();
  // A pile keeps the better grade: at 3.5, a grade of 3.2 changes nothing, while 4.25 makes it
  // level 4 with 0.25 progress. A unique thing takes any grade above 0, even a lower one.
  const float least = isPile ? static_cast<float>(level_) + progress_ : 0;
  if (level > least) {
    // The level goes first because the progress is what remains above it. With a grade of 12 and a
    // maximum of 10, the 2 left over are dropped by SetProgress. Levels set in this way bring no
    // rewards, since only SetProgress gives those.
    SetLevel(engine::Truncate(level));
    SetProgress(level - static_cast<float>(level_));
  }
  if (star > (isPile ? star_ : 0)) SetStar(star);
}

void UpgradableThing::OnPowerChanged() {
  if (Role* owner = FindOwner()) owner->power->SetChanged();
}

void UpgradableThing::GiveLevelRewards() {
  // An entry without a level is the reward for reaching the maximum. The level has already risen
  // here, so "5=..." is given on arrival at 5.
  const std::string rewards = LevelText("levelup", '=', MaxLevel());
  if (rewards.empty() || !FindOwner()) return;
  const CountList given = FindOwner()->things->AddList(rewards);
  News::Good(3523, {Name(), level_, GameText::Things(given)}, kUpgradeTitle);
}

// ---- conditions ----

bool UpgradableThing::CheckConditions() const { return GetConditions().Test(); }

ConditionList UpgradableThing::GetConditions() const {
  // Entries are chosen by the present level, so "4@..." is asked of whoever wants to go from 4 to
  // 5. An entry without a level counts at level 0 only.
  ConditionList conditions(LevelText("up_cond", '@', 0));
  if (FindOwner()) conditions.roleId = FindOwner()->tid;
  return conditions;
}

std::string UpgradableThing::UnmetConditions() const {
  const ConditionList conditions = GetConditions();
  Ids missing;
  for (const Condition& condition : conditions.Unmet()) {
    const std::string text = condition.Left() == kSex ? "" : DescribeCondition(condition);
    // One condition that cannot be put into words empties the whole answer, so that no partial
    // list is shown. A condition on the sex is treated so on purpose: LogUnmetConditions answers
    // it with a question.
    if (text.empty()) return {};
    missing.push_back(text);
  }
  constexpr int32_t kOr = 87521;
  return conditions.IsOr() ? engine::text::Join(missing, GameConfig::Text(kOr))
                           : GameText::List(missing);
}

void UpgradableThing::LogUnmetConditions() {
  const Role* owner = FindOwner();
  if (!owner) return;
  for (const Condition& condition : GetConditions().Unmet()) {
    if (condition.Left() != kSex) continue;
    // The first unmet condition on the sex takes over: the question is asked and no line about the
    // other conditions is logged.
    return OfferSexChange(static_cast<RoleSex>(condition.RightValue()));
  }
  const std::string missing = UnmetConditions();
  if (!missing.empty()) News::Bad(3622, {owner->Name(), missing}, kUpgradeTitle);
}

void UpgradableThing::OfferSexChange(RoleSex sex) {
  Role* owner = FindOwner();
  if (!owner) return;
  if (owner->traits->Sex() != RoleSex::Male) {
    return Screen::Ask({.text = GameConfig::Text(3528), .title = GameConfig::Text(kUpgradeTitle)});
  }
  const auto change = [this, sex] {
    // The answer comes later, when the thing may have changed hands or have no owner, so he is
    // looked up again and not captured.
    Role* owner = FindOwner();
    if (!owner) return;
    owner->traits->SetSex(sex);
    // The news tells the change that ChangeAttr returned, which need not be the 50 asked for.
    const int32_t hurt = owner->ChangeAttr("hp", -50);
    News::Good(3526, {ConfigText::SexText(static_cast<int32_t>(sex)), GameText::Change("hp", hurt)},
               kUpgradeTitle);
  };
  Screen::Ask({.text = GameConfig::Text(3525),
               .title = GameConfig::Text(kUpgradeTitle),
               .no = "",
               .onYes = VoidCallback(this, change)});
}

// ---- what it gives ----

const UpgradableThing::Formulas& UpgradableThing::PropFormulas() const { return GetGrowth().props; }

int32_t UpgradableThing::PropValue(std::string_view name) const {
  Growth& growth = GetGrowth();
  const float level = static_cast<float>(level_) + progress_;
  // The values are worked out anew only when level, progress or star differ from the last time.
  // Both marks start at -1, so the first call fills the list. Whatever else a formula came to
  // depend on would have to be compared here too.
  if (growth.nowLevel != level || growth.nowStar != star_) {
    growth.now.clear();
    for (const auto& formula : growth.props) {
      growth.now.push_back({formula->name, PropValue(formula->name, level)});
    }
    growth.nowLevel = level;
    growth.nowStar = star_;
  }
  for (const PropNow& prop : growth.now) {
    if (prop.name == name) return prop.value;
  }
  return 0;
}

int32_t UpgradableThing::PropValue(std::string_view name, float x) const {
  ValueFormula* formula = Find(GetGrowth().props, name);
  if (!formula) return 0;
  // The formula is shared and remembers its stage, so it is set before each use. x may lie between
  // levels: at 3.5 the progress counts as well, and the result is cut to a whole number.
  formula->stage = static_cast<float>(star_);
  return engine::Truncate(formula->Apply(x));
}

int32_t UpgradableThing::BaseAttrOr(std::string_view key, int32_t missing) const {
  // Calls the base class by name. A plain GetAttrOr would reach the override below, which calls
  // this method again without end.
  return Thing::GetAttrOr(key, missing);
}

int32_t UpgradableThing::GetAttrOr(std::string_view key, int32_t missing) const {
  if (key == "lv") return level_;
  if (key == "star") return star_;
  if (key == "quality") return Quality();
  if (key == "power") return Power();
  // `missing` replaces the stored part alone: with 5 for it and 3 from the formula, the answer is
  // 8.
  return engine::Saturate(int64_t{BaseAttrOr(key, missing)} + PropValue(key));
}

// ---- what it costs ----

float UpgradableThing::OwnerFactor() const {
  return FindOwner() ? FindOwner()->traits->StudyFactor() : 1;
}

float UpgradableThing::CostValue(std::string_view name, int32_t level, int32_t star) const {
  ValueFormula* formula = Find(GetGrowth().costs, name);
  if (!formula) return 0;
  formula->stage = static_cast<float>(star);
  return formula->Apply(static_cast<float>(level));
}

int32_t UpgradableThing::LevelCost(std::string_view formula, int32_t level, float factor) const {
  // The formulas give totals, not steps. If the total is 90 at level 3 and 160 at level 4, the
  // step is 70, and a factor of 0.5 makes it 35.
  const float step = CostValue(formula, level + 1, star_) - CostValue(formula, level, star_);
  return AtLeastOne(step * factor);
}

int32_t UpgradableThing::StarCost(std::string_view formula) const {
  // The same difference, but between two stars at an unchanged level.
  const float step = CostValue(formula, level_, star_ + 1) - CostValue(formula, level_, star_);
  return AtLeastOne(step * OwnerFactor());
}

int32_t UpgradableThing::ItemCost() const { return ItemCostAt(level_, OwnerFactor()); }
int32_t UpgradableThing::MoneyCost() const { return MoneyCostAt(level_, OwnerFactor()); }

int32_t UpgradableThing::ItemCostAt(int32_t level, float factor) const {
  return LevelCost("i", level, factor);
}
int32_t UpgradableThing::MoneyCostAt(int32_t level, float factor) const {
  return LevelCost("m", level, factor);
}

int32_t UpgradableThing::StarItemCost() const { return StarCost("i"); }
int32_t UpgradableThing::StarMoneyCost() const { return StarCost("m"); }

int32_t UpgradableThing::StarUpCost() const {
  // Priced for the star to come, so a thing without stars pays factor 1 and not 0. The product is
  // made in 64 bits and then held within range.
  const int64_t cost = int64_t{StarCostFactor(star_ + 1)} * QualityStarCost();
  return engine::Saturate(std::max<int64_t>(cost, 1));
}

int32_t UpgradableThing::StarCostFactor(int32_t star) {
  // Grows with the square of the star: if the global value were 1.5, star 2 would give 6 and star
  // 3 would give 13, cut from 13.5.
  return engine::Truncate(GameConfig::GlobalFloat(142) * static_cast<float>(star) *
                          static_cast<float>(star));
}

int32_t UpgradableThing::QualityStarCost() const {
  const std::vector<std::string> costs = engine::text::Split(GameConfig::GlobalText(143), ';');
  const int32_t quality = Quality();
  // Qualities count from 1: in "10;20;40" quality 2 costs 20. One outside the list gives 0, which
  // StarUpCost lifts to 1.
  if (quality < 1 || quality > static_cast<int32_t>(costs.size())) return 0;
  return ValueConvert::ToInt(costs[quality - 1]);
}

void UpgradableThing::Fields(Saved& saved) {
  Thing::Fields(saved);
  saved("level", level_);
  saved("prog", progress_);
  saved("star", star_);
}
