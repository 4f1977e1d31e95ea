// A state on the clock of a fight: stunned, hardened, bleeding.
#pragma once

#include <optional>

#include "game/things/role_state_thing.h"

class BufferState : public RoleStateThing {
 public:
  enum class BuffMode { Stun, Prop, DontAddThing };

  int32_t Mode() const;  // a BuffMode
  bool IsStun() const { return IsMode(BuffMode::Stun); }
  bool IsNotStunBuff() const { return !IsStun(); }
  float Duration() const { return GetClock().duration; }  // in seconds of a fight; 0: without end
  float TimeLeft() const { return Duration() - elapsed_; }
  float Period() const { return GetClock().period; }  // 0: acts only once
  int32_t KindKey() const override;

  bool Advance(float seconds);  // true: it has expired
  void OnWatchedThingAdded(Role& role, const std::string& id, int32_t count) override;

  std::string ConfigDesc() const override;
  std::string Desc() const override;
  void Fields(Saved& saved) override;

 protected:
  void Act(bool isFirst) override;

 private:
  bool IsMode(BuffMode mode) const { return Mode() == static_cast<int32_t>(mode); }
  std::string EffectText() const;
  bool IsBlocking() const { return IsMode(BuffMode::DontAddThing); }
  bool Blocks(std::string_view id) const;
  void LoseBlocked();

  struct Clock {
    float duration, period;
  };
  const Clock& GetClock() const;

  // not saved
  float elapsed_ = 0;  // seconds of fights, saved as its first text
  mutable std::optional<Clock> clock_;
};
