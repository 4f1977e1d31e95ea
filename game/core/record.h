// The base of persons, places, forces and things: named numbers, parts, and what is saved.
#pragma once

#include "framework/data/var_object.h"
#include "game/core/part.h"

class Record : public VarObject, public HasParts {
 public:
  virtual void Fields(Saved& saved);  // overrides call the base first

  void Init() override;
  void Write(JsonObject& into) const override;
  void Read(const JsonObject& from) override;
};
