// Describes a bindable property of a control, in the control's .cpp:
//
//   const Ref<DependencyProperty> SliderCtrl::ValueProperty = Describe<float>("Value");
#pragma once

#include "engine/core/register.h"
#include "framework/core/dependency_property.h"
#include "ui/framework/binding/bindable.h"

struct PropertyNotes {
  BindInfo::Mode mode = BindInfo::Mode::None;  // how templates bind it when they don't say
  Value initial = {};                          // reads while nothing is stored
};

// void describes a command, which carries no value.
template <class T>
Ref<DependencyProperty> Describe(const char* name, const PropertyNotes& notes = {}) {
  const Ref<DependencyProperty> dp = DependencyProperty::Register(name, engine::ValueTypeOf<T>());
  if (notes.mode != BindInfo::Mode::None) dp->AddMeta("mode", notes.mode);
  if (!notes.initial.IsNone()) dp->AddMeta("def", notes.initial);
  return dp;
}
