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
  float limit = 0;   // an upper bound on x for some kinds, 0 = none
  float stage = 0;   // a working number of staged growth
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

class ValueFormulaFactory {
 public:
  // Kinds: "1" linear, "2" quadratic, "3" staged growth. Null for any other.
  static std::unique_ptr<ValueFormula> Create(std::string_view kind);

  // Missing numbers are 0, a missing kind is "2"; entries of an unknown kind are left out.
  static std::vector<std::unique_ptr<ValueFormula>> Parse(std::string_view text);
};
