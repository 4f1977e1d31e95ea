// An echo: something that passes from one life to the next, once it has been paid for with soul.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class JsonObject;
class Thing;

class InheritThing : public Object {
 public:
  enum class Kind : int32_t { Property, Thing, All = 99 };
  enum class Condition : int32_t { None, Achieve };
  static constexpr const char* CountKey = "count";
  static constexpr const char* LevelKey = "lv";

  explicit InheritThing(const JsonObject& row) : row_(row) {}

  const JsonObject& Row() const { return row_; }
  std::string Id() const;
  Kind GetKind() const;
  std::string Param1() const;
  int32_t Value() const;
  int32_t SoulCost() const;

  std::string ThingId() const;
  std::string AttrKey() const;  // how many of it, or its level
  std::string Target() const;   // many things at once; empty: only that one
  bool Covers(const ::Thing& thing) const;

  bool IsUnlocked() const;
  bool Owned() const { return owned_; }
  void SetOwned(bool owned);

  std::string Name() const;
  std::string IconName() const;
  std::string Desc() const;
  std::string CondText() const;  // empty: no condition

 private:
  friend class InheritSystem;

  std::string Part(size_t index) const;

  const JsonObject& row_;
  bool owned_ = false;
};
