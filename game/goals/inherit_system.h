// What a life leaves to the next one: an heir with talents and things, and the soul that pays for
// echoes. It outlives the games, so it has a record of its own among the preferences.
#pragma once

#include <string>
#include <vector>

#include "framework/data/count_list.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"
#include "game/goals/inherit_thing.h"

class Role;
class Thing;

class InheritSystem : public GameSystem {
 public:
  InheritSystem();
  ~InheritSystem() override;

  int32_t Week() const { return week_; }  // how many lives came before, one from the other
  void SetWeek(int32_t week);
  Role* FindHeir() const { return heir_.get(); }  // who waits for the next life; null: nobody
  // Of the player, when he is an heir: in his valley they are young again, and don't know him.
  bool IsParent(std::string_view roleId) const;

  // ---- echoes ----
  using Kind = InheritThing::Kind;
  using Souls = std::vector<InheritThing*>;
  Souls GetSouls(Kind kind = Kind::All, const std::string& param1 = {},
                 bool onlyOwned = false) const;
  int32_t SoulValue() const { return soul_; }  // what can still be spent on them
  void SetSoulValue(int32_t value);
  int32_t SoulTotal() const;  // with what was spent
  void ResetSoul();           // gives half of that back
  bool CanBuySoul() const;
  // How many of a thing pass on, or at which level.
  int32_t SoulValueOf(const Thing& thing, std::string_view key) const;

  // ---- what comes from outside this life; some things only so many times ----
  int32_t MostToAdd(std::string_view thingId, int32_t count) const;
  std::string CheckAdd(const CountList& things) const;  // why not; empty: all of it may
  std::string Import(const CountList& things);          // adds them to the player's, and names them
  int32_t BonusMoney() const { return bonusMoney_; }    // for the next life
  void SetBonusMoney(int32_t money) { bonusMoney_ = money; }
  bool LoginBonus() const { return loginBonus_; }  // taken in this life
  void SetLoginBonus(bool taken) { loginBonus_ = taken; }

  // ---- questions: what a life was asked in its first rounds, the next one is asked late ----
  void KeepQuestion(const std::string& eventId);
  bool IsTooEarlyFor(std::string_view eventId) const;

  void OnPlayerInit();
  void OnSaveCurrent();

  void Init() override;
  void Stop() override;
  void Over(const std::string& reason) override;
  void Fields(Saved& saved) override;

 private:
  void LoadLimits();
  void Load();
  void Save() const;
  void ChooseHeir(const std::string& reason);
  void Introduce(Role& player, const Role& heir) const;
  void OpenAnew(const Role& player);
  void PassTalents(Role& player, Role& heir, bool all) const;
  void PassThings(Role& player, Role& heir) const;
  void PassThing(Role& player, Role& heir, Thing& thing) const;
  void GiveBonusMoney(Role& player);

  CountList imported_;
  bool loginBonus_ = false;

  // not saved: it has a record of its own
  int32_t week_ = 0;
  Ref<Role> heir_, backup_;  // the backup was the last one who lived
  std::vector<Ref<InheritThing>> souls_;
  int32_t soul_ = 0;
  int32_t bonusMoney_ = 0;
  Ids parents_;
  Ids asked_, askedBefore_;  // events, of this life and of the one before
  CountList limits_;         // of what may be imported in one life
  bool isOver_ = false;
};

inline InheritSystem& Heirs() { return GameSystem::Of<InheritSystem>(); }
