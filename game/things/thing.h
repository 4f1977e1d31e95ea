// Whatever somebody can own: skills, equipment, items, money, states, talents, buildings, and
// people too, who can be handed out like any other thing. ThingFactory makes them; what an id alone
// tells is in thing_id.h.
#pragma once

#include "game/core/kinds.h"
#include "game/core/record.h"
#include "ui/framework/controls/icon_subject.h"

class Role;

class Thing : public Record, public IIconSubject {
 public:
  // Of the kind that its saved id tells. Null, with a line in the log, when no table knows it.
  static Ref<Thing> MakeSaved(const JsonObject& saved);

  // ---- what it is ----
  // Its id among somebody's things: the template's, or one of its own for what is unique.
  const std::string& Key() const { return key_; }
  void SetKey(std::string key) { key_ = std::move(key); }
  ThingKind Kind() const { return kind_; }
  int32_t SubKind() const;
  void SetSubKind(int32_t subKind);
  virtual int32_t KindKey() const;  // for sorting: kind x 1000 + sub-kind x 100
  bool IsUnique() const;
  virtual int32_t Quality() const;
  void SetQuality(int32_t quality) { quality_ = quality; }

  // ---- how many, and whose ----
  int32_t Count() const { return count_; }
  void SetCount(int32_t count);  // may be below 0: debts
  Role* FindOwner() const { return owner_; }
  void SetOwner(Role* owner);

  // ---- what it is worth ----
  virtual int32_t Price() const;
  virtual int32_t SellPrice() const { return Price(); }
  bool DropDelete() const;  // the piece itself changes hands after a fight

  // ---- what can be done with it ----
  bool IsUsable() const;
  int32_t UseBattle() const;
  bool IsBattleActive() const { return UseBattle() == 1; }
  bool IsBattleTriggered() const { return UseBattle() == 2; }
  bool IsBattleUsable() const { return UseBattle() > 0; }
  bool IsPlayerOnly() const;
  bool IsAutoUse() const;
  int32_t UseMax() const;
  virtual void Use(Role& role) {}  // may use the thing up

  // ---- wearing it ----
  virtual bool IsEquipable() const { return false; }
  bool CanEquip() const { return canEquip_; }
  virtual void SetCanEquip(bool can) { canEquip_ = can; }
  bool Equipped() const { return equipped_; }
  virtual void SetEquipped(bool equipped);
  virtual Thing* UnequipSameSlot();  // the one that it replaces, or null

  // Two texts that say what this piece is about: whose bond, which place, how far it has got.
  const std::string& Param1() const { return param1_; }
  const std::string& Param2() const { return param2_; }
  void SetParam1(std::string text) { param1_ = std::move(text); }
  void SetParam2(std::string text) { param2_ = std::move(text); }

  // Once a round, for all that somebody owns.
  virtual void OnRound() {}

  // Of the row, without what this piece was given.
  std::string RowName() const;

  std::string ConfigName() const override;
  void SetConfigName(const std::string& name) override;
  std::string IconName() const override;
  void SetIconName(const std::string& name) override;
  Ref<engine::Sprite> IconSprite() const override { return Icon(); }
  int IconQuality() const override { return Quality(); }
  void Init() override;
  void Fields(Saved& saved) override;

 protected:
  std::string TableName() const override;
  virtual void OnOwnerChanged() {}    // not for null
  static void TakeOff(Thing& thing);  // at once, without looking at the rest of the slot

 private:
  std::string key_;
  ThingKind kind_ = ThingKind::Special;
  int32_t count_ = 1;
  std::string param1_, param2_;
  std::string name_, icon_;  // in place of the row's
  int32_t quality_ = -1;     // -1: the row's
  int32_t subKind_ = -1;     // -1: the row's
  bool equipped_ = true;     // also of what can't be worn
  bool canEquip_ = true;

  // not saved
  Weak<Role> owner_;
};
