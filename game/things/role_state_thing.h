// What somebody is in for a while: poisoned, blessed, stunned. Buffs run on the clock of a fight,
// other states by rounds.
#pragma once

#include <optional>

#include "game/things/thing.h"

class RoleStateThing : public Thing {
 public:
  enum class Type {  // the sub-kind
    Property,        // changes its owner each round, and kills in the end
    Bond,            // of somebody in the owner's team
    Lasting,         // a change that is taken back in the end
    Watch,           // keeps things away from the player
    Rounds,          // only counts
    Buffer
  };
  enum class BuffMode { Stun, Prop, DontAddThing };

  int32_t Mode() const;  // a BuffMode
  bool IsBuffer() const { return IsOf(Type::Buffer); }
  bool IsStun() const { return IsBuffer() && IsMode(BuffMode::Stun); }
  bool IsPropertyState() const { return IsOf(Type::Property); }
  bool IsNotStunBuff() const { return !IsStun(); }
  bool IsRepeating() const;
  float Duration() const;      // in seconds of a fight; 0: without end
  float TimeLeft() const { return Duration() - elapsed_; }
  float Period() const;        // 0: acts only once
  int32_t RoundLimit() const;  // below 1: without end
  int32_t KindKey() const override;
  bool IsEquipable() const override { return IsOf(Type::Bond); }  // worn while the other is near
  Thing* UnequipSameSlot() override { return nullptr; }           // several bonds hold at once

  bool Advance(float seconds);  // true: it has expired
  void OnRound() override;
  void Expire();  // its time is up; a cure removes it instead

  // Its owner is about to gain something: it may refuse or change that.
  void OnWatchedThingAdded(Role& role, const std::string& id, int32_t count);

  std::string ParamAttrKey() const;  // which attribute a bond raises
  Ids Cures() const;                 // items that take it away

  std::string ConfigDesc() const override;
  std::string Desc() const override;
  std::string IconName() const override;
  void Destroy() override;
  void Fields(Saved& saved) override;

 protected:
  void OnOwnerChanged() override;

 private:
  bool IsOf(Type type) const { return SubKind() == static_cast<int32_t>(type); }
  bool IsMode(BuffMode mode) const { return Mode() == static_cast<int32_t>(mode); }
  bool IsBlocking() const { return IsBuffer() && IsMode(BuffMode::DontAddThing); }
  std::string RowText(std::string_view column) const;
  int32_t RowInt(std::string_view column) const;

  struct Clock {
    float duration, period;
  };
  const Clock& GetClock() const;

  void Apply(const Ids& entries, int32_t textId, bool undoLater);
  void ApplyRow(int32_t textId);  // what it does each round
  void ApplyBond();
  bool Watches(std::string_view id) const;
  bool Blocks(std::string_view id) const;
  void LoseBlocked();
  void Absorb(Role& role, const std::string& id, int32_t count);
  std::string BuffEffects() const;
  std::string BuffDesc() const;
  std::string RoundEffects() const;

  int32_t rounds_ = 0;  // that it has acted
  std::string undo_;    // takes back what it changed: "atk;-20 def;5"

  // not saved
  float elapsed_ = 0;  // seconds of fights, saved as its first text
  mutable std::optional<Clock> clock_;
};
