// A thing that can be raised: a skill, equipment, a talent, a building. Formulas in its row say
// what its level gives and what the next one costs; stars unlock further levels.
#pragma once

#include <memory>
#include <vector>

#include "framework/data/value_formula.h"
#include "game/things/thing.h"

class ConditionList;

class UpgradableThing : public Thing {
 public:
  using Formulas = std::vector<std::unique_ptr<ValueFormula>>;

  // ---- level and star ----
  int32_t Level() const { return level_; }
  virtual void SetLevel(int32_t level);
  int32_t MaxLevel() const;
  bool CanLevelUp() const { return level_ < MaxLevel(); }
  // Towards the next level, below 1. More than that raises levels, which may bring rewards.
  float Progress() const { return progress_; }
  void SetProgress(float progress);

  int32_t Star() const { return star_; }
  std::optional<Rank> IconRank() const override { return Rank{level_, star_}; }
  void SetStar(int32_t star);
  int32_t MaxStar() const;
  int32_t LevelsPerStar() const;
  int32_t LevelCap() const;  // what its stars allow
  // As tables write it: 3.5 is level 3, half way to the next. 0 leaves the level or the star.
  // One more of a pile, as of a skill, never makes it worse.
  void SetGrade(float level, int32_t star);

  // What the row asks of the owner before the next level.
  bool CheckConditions() const;
  std::string UnmetConditions() const;  // "Level 4"; empty also when one offers to meet them
  void LogUnmetConditions();            // may offer to meet them

  // ---- what it gives: each attribute has its stored part and what the level adds ----
  int32_t GetAttrOr(std::string_view key, int32_t missing) const override;
  int32_t BaseAttrOr(std::string_view key, int32_t missing) const;  // the stored part
  const Formulas& PropFormulas() const;
  int32_t PropValue(std::string_view name) const;           // now
  int32_t PropValue(std::string_view name, float x) const;  // at that level

  // ---- what the next level and star cost, at least 1 each ----
  virtual int32_t ItemCost() const;
  virtual int32_t MoneyCost() const;
  int32_t ItemCostAt(int32_t level, float factor) const;
  int32_t MoneyCostAt(int32_t level, float factor) const;
  int32_t StarItemCost() const;
  int32_t StarMoneyCost() const;
  virtual int32_t StarUpCost() const;
  static int32_t StarCostFactor(int32_t star);
  int32_t QualityStarCost() const;  // and its worth when fed to another

  void Fields(Saved& saved) override;

 protected:
  virtual bool HasAutoStages() const { return false; }  // staged formulas follow the level alone
  int32_t LevelCost(std::string_view formula, int32_t level, float factor) const;
  float OwnerFactor() const;  // the wiser the owner, the cheaper
  void OnPowerChanged();

 private:
  struct PropNow {
    std::string name;
    int32_t value;
  };
  struct Growth {
    Formulas props, costs;
    int32_t maxLevel = 0, maxStar = 0, levelsPerStar = 0;
    // What the formulas give at this level and star: power asks for it all the time.
    std::vector<PropNow> now;
    float nowLevel = -1;
    int32_t nowStar = -1;
  };
  Growth& GetGrowth() const;  // of the row
  float CostValue(std::string_view name, int32_t level, int32_t star) const;
  int32_t StarCost(std::string_view formula) const;
  std::string LevelText(std::string_view column, char separator, int32_t otherwise) const;
  ConditionList GetConditions() const;
  void GiveLevelRewards();
  void OfferSexChange(RoleSex sex);

  int32_t level_ = 0;
  float progress_ = 0;
  int32_t star_ = 0;

  // not saved
  mutable std::unique_ptr<Growth> growth_;
};
