// How a value grows with a level: tables describe it as "atk 2 30 2;hp 50 100 1" (name, two
// numbers, kind).
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class ValueFormula {
 public:
  virtual ~ValueFormula() = default;
  virtual void Init(std::span<const float> parameters) {}
  virtual float Apply(float x) const { return x; }

  std::string name;  // the attribute or quantity it computes
  float limit = 0;   // the highest x that some kinds count, 0 = none
  float stage = 0;   // of staged growth, set before each use
};

// b + a * x
class LinearValueFormula : public ValueFormula {
 public:
  void Init(std::span<const float> parameters) override;
  float Apply(float x) const override;

 private:
  float a_ = 0;
  float b_ = 0;
};

// x * (b + a * x)
class QuadraticValueFormula : public ValueFormula {
 public:
  void Init(std::span<const float> parameters) override;
  float Apply(float x) const override;

 private:
  float a_ = 0;
  float b_ = 0;
};

// Doubles from stage to stage up to `base` at the last one, and grows by half within a stage. The
// stage is `stage`, or follows from x when the stages are automatic.
class GrowthFormulaStaged : public ValueFormula {
 public:
  void Init(std::span<const float> parameters) override;  // base, stages: 0 = automatic ones
  void SetAutoStage(bool on);
  float Apply(float x) const override;

 private:
  void SetStages(float stages);

  float base_ = 0;
  float scale_ = 1;  // of the first stage
  float levelsPerStage_ = 1;
  bool autoStage_ = false;
};

class ValueFormulaFactory {
 public:
  // Kinds: "1" linear, "2" quadratic, "3" staged growth. Null for any other.
  static std::unique_ptr<ValueFormula> Create(std::string_view kind);

  // Missing numbers are 0, a missing kind is "2"; entries of an unknown kind are left out.
  static std::vector<std::unique_ptr<ValueFormula>> Parse(std::string_view text);
};
