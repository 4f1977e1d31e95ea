/*
 * Turns an element into two things: formulas by which attributes grow, read from the row numbered
 * like the element, and a talent whose id is counted from the first one.
 */
#include "game/roles/elements.h"

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/var_object.h"
#include "game/things/talent_thing.h"
#include "game/things/thing_factory.h"

namespace {
constexpr int32_t kFirstTalent = 8101;

std::unique_ptr<ValueFormula> GrowsTo(float value) {
  std::unique_ptr<ValueFormula> formula = ValueFormulaFactory::Create("3");
  formula->Init(std::array{value, 0.0f});
  return formula;
}
}  // namespace

Elements::Formulas Elements::FormulasOf(FiveElement element) {
  Formulas formulas;
  const JsonObject* row = App::Config()->GetJson("five_elements", static_cast<int>(element));
  if (!row) return formulas;
  for (const std::string& key : VarObject::MainAttrs()) {
    // An attribute missing from the row gets no formula at all, so callers have to expect gaps.
    if (row->ContainsKey(key)) formulas[key] = GrowsTo(row->Float(key));
  }
  formulas["fpmax"] = GrowsTo(row->Float("fpmax"));
  formulas["fplimit"] = GrowsTo(row->Float("fpmax"));
  return formulas;
}

Ref<TalentThing> Elements::CreateTalent(FiveElement element) {
  const std::string id = std::to_string(kFirstTalent + static_cast<int32_t>(element));
  // Fire is 3 and gives 8104, so the ids must follow the order of FiveElement.
  const Ref<Thing> talent = ThingFactory::Create(id);
  // Null when the thing made is no TalentThing.
  return dynamic_cast<TalentThing*>(talent.get());
}

Ref<TalentThing> Elements::RandomTalent() {
  return CreateTalent(static_cast<FiveElement>(AppUtil::RandomFrom(5)));
}
