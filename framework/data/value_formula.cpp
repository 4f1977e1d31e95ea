/*
 * Builds growth curves from table text and evaluates them at a level. Parse splits the text, lets
 * Create pick the kind and hands two numbers to Init; Apply then works from what was stored. The
 * quadratic curve reads limit at each call, but staged growth reads it only while its stages are
 * being set.
 */
#include "framework/data/value_formula.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/convert.h"
#include "engine/core/numbers.h"
#include "engine/core/text.h"

namespace {

constexpr float kAutoStages = 10;

}  // namespace

void LinearValueFormula::Init(std::span<const float> parameters) {
  if (parameters.empty()) return;
  a_ = parameters[0];
  if (parameters.size() == 2) b_ = parameters[1];
}

float LinearValueFormula::Apply(float x) const { return b_ + a_ * x; }

void QuadraticValueFormula::Init(std::span<const float> parameters) {
  if (!parameters.empty()) a_ = parameters[0];
  if (parameters.size() > 1) b_ = parameters[1];
}

float QuadraticValueFormula::Apply(float x) const {
  if (limit > 0) x = std::min(x, limit);
  return x * (b_ + a_ * x);
}

void GrowthFormulaStaged::Init(std::span<const float> parameters) {
  base_ = parameters.empty() ? 0 : parameters[0];
  const float stages = parameters.size() > 1 ? parameters[1] : 0;
  // Must come before SetStages, which divides the limit: 40 levels in 10 stages make 4 levels per
  // stage.
  if (limit == 0) limit = 40;
  autoStage_ = stages <= 0;
  SetStages(autoStage_ ? kAutoStages : stages);
}

void GrowthFormulaStaged::SetAutoStage(bool on) {
  if (on && !autoStage_) SetStages(kAutoStages);
  autoStage_ = on;
}

void GrowthFormulaStaged::SetStages(float stages) {
  scale_ = 1 / std::exp2(stages - 1);
  levelsPerStage_ = static_cast<float>(std::max(1, engine::Round(limit / stages)));
}

float GrowthFormulaStaged::Apply(float x) const {
  // With 4 levels per stage, level 5 rounds to stage 1 and level 7 already to stage 2.
  const float now = autoStage_ ? static_cast<float>(engine::Round(x / levelsPerStage_)) : stage;
  // Without this, level 0 would still get half the value of stage 1.
  if (x <= 0 && now <= 0) return 0;
  // The lower bound matters where rounding up puts x before its stage: level 7 in stage 2, which
  // starts at 8, counts as 0 within.
  const float within = std::max(0.0f, x - now * levelsPerStage_) / levelsPerStage_;
  // With 10 stages scale_ is 1/512, so level 40 in stage 10 gives base * 512 / 512.
  return base_ * std::exp2(now - 1) * scale_ * (1 + 0.5f * within);
}

std::unique_ptr<ValueFormula> ValueFormulaFactory::Create(std::string_view kind) {
  if (kind == "1") return std::make_unique<LinearValueFormula>();
  if (kind == "2") return std::make_unique<QuadraticValueFormula>();
  if (kind == "3") return std::make_unique<GrowthFormulaStaged>();
  return nullptr;
}

std::vector<std::unique_ptr<ValueFormula>> ValueFormulaFactory::Parse(std::string_view text) {
  std::vector<std::unique_ptr<ValueFormula>> formulas;
  // Otherwise "0" would pass for an entry and become a quadratic formula of that name.
  if (text == "0") return formulas;
  for (const std::string& entry : engine::text::Split(text, ';')) {
    if (entry.empty()) continue;
    const std::vector<std::string> fields = engine::text::Split(entry, ' ');
    std::unique_ptr<ValueFormula> formula = Create(fields.size() > 3 ? fields[3] : "2");
    if (!formula) continue;
    const auto number = [&](size_t i) {
      return i < fields.size() ? engine::ToFloat(fields[i]) : 0;
    };
    formula->name = fields[0];
    formula->Init(std::array{number(1), number(2)});
    formulas.push_back(std::move(formula));
  }
  return formulas;
}
