// Binds what is no control's own bindable property: title="{Name}" of a panel, text="{Action}" of a
// button, color="{Mood}" of a picture. Templates add it where they need it.
#pragma once

#include <string>
#include <vector>

#include "ui/framework/binding/bind_script.h"

class AttributeCtrl : public BindScript {
 public:
  // The member of that name of a script beside this one follows a value of the data context.
  void Bind(const std::string& attribute, const engine::ValueType& type, BindEntry entry);

  void Active() override;
  void Set(std::string_view name, const Value& value, bool checkMember = false) override;

 protected:
  void CopyFrom(const engine::Script& original) override;

 private:
  struct Attribute {
    Ref<DependencyProperty> dp;
    BindEntry entry;
  };
  std::vector<Attribute> attributes_;
};
