// The five elements: the talent that each gives, and how it lets somebody's attributes grow.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/core/types.h"
#include "framework/data/value_formula.h"

class TalentThing;

enum class FiveElement : int32_t { Metal, Water, Wood, Fire, Earth };

namespace Elements {

using Formulas = std::map<std::string, std::unique_ptr<ValueFormula>>;

Formulas FormulasOf(FiveElement element);  // by attribute
Ref<TalentThing> CreateTalent(FiveElement element);
Ref<TalentThing> RandomTalent();

}  // namespace Elements
