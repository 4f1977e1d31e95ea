// A record with named whole numbers: attack, health, fame. They begin with what the row gives and
// are saved where they differ from it.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/data/config_object.h"
#include "framework/data/var_access.h"

class VarObject : public ConfigObject, public IVarAccess {
 public:
  // The five values and the fifteen rates that make a fighter's power.
  static const std::vector<std::string>& MainAttrs();
  static const std::vector<std::string>& SubAttrs();

  // Subclasses answer computed values in GetAttrOr, and add bonuses from elsewhere in GetAttr.
  virtual int32_t GetAttrOr(std::string_view key, int32_t missing) const;
  virtual int32_t GetAttr(std::string_view key) const { return GetAttrOr(key, 0); }
  virtual void SetAttr(std::string_view key, int32_t value);
  virtual void AddAttr(std::string_view key, int32_t delta);

  // "" and "name" give the name, "desc" the description, all else a number.
  std::string GetVar(std::string_view key) const override;
  void SetVar(std::string_view key, const std::string& value) override;

  // (sum of weighted main attributes) * (1 + 0.001 * sum of weighted rates). The first counts
  // bonuses to the main attributes; the power of things does not.
  virtual int32_t CombatPower() const;
  virtual int32_t Power() const { return CombatPower(); }
  virtual int32_t CalcThingPower() const;
  virtual int32_t ThingPower() const { return CalcThingPower(); }

  float ActionInterval() const;  // from attack speed, in units of battle time

  int32_t Atk() const { return GetAttr("atk"); }
  int32_t AtkM() const { return GetAttr("atk_m"); }
  int32_t Def() const { return GetAttr("def"); }
  int32_t DefM() const { return GetAttr("def_m"); }
  int32_t Crit() const { return GetAttr("crit"); }
  int32_t CritM() const { return GetAttr("crit_m"); }
  int32_t CritTimes() const { return GetAttr("crit_times"); }
  int32_t CritTimesM() const { return GetAttr("crit_times_m"); }
  int32_t CritDef() const { return GetAttr("critdef"); }
  int32_t Hit() const { return GetAttr("hit"); }
  int32_t Evd() const { return GetAttr("evd"); }
  int32_t Blk() const { return GetAttr("blk"); }
  int32_t Asp() const { return GetAttr("asp"); }
  int32_t Iq() const { return GetAttr("iq"); }
  float Drain() const { return Share("drain"); }
  float DrainM() const { return Share("drain_m"); }
  float DmgAdd() const { return Share("dmg_add"); }
  float DmgAddM() const { return Share("dmg_add_m"); }
  float DmgSub() const { return Share("dmg_sub"); }
  float DmgSubM() const { return Share("dmg_sub_m"); }
  float DmgBack() const { return Share("dmg_back"); }
  float DmgBackM() const { return Share("dmg_back_m"); }

  // What an attribute is called, and what a value of a place's attribute means (empty for others).
  static std::string AttrDisplayName(std::string_view key);
  static std::string FormatPlaceAttr(std::string_view key, int32_t value);

  void Init() override;
  void Write(JsonObject& into) const override;
  void Read(const JsonObject& from) override;

 protected:
  bool CheckNeedSerialize() const override { return !attrs.Empty(); }

  // What a class takes from its row besides the fighting values. It is not saved while it is as in
  // the row, so a loaded record begins with the row's numbers here as well.
  virtual std::span<const std::string_view> RowAttrs() const { return {}; }

  engine::TextMap<int32_t> attrs;

 private:
  void LoadRowAttrs();
  bool ComesFromRow(std::string_view key, int32_t value) const;
  float Share(std::string_view key) const { return static_cast<float>(GetAttr(key)) / 100; }
};
