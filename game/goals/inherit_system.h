// What a life leaves to the next one.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Role;

class InheritSystem : public GameSystem {
 public:
  InheritSystem();
  ~InheritSystem() override;

  int32_t Week() const;    // how many lives have left something
  Role* FindHeir() const;  // who waits for the next life; null: nobody
  int32_t SoulValue() const;  // what this life has earned for the next
  void SetSoulValue(int32_t value);

  void OnPlayerInit();
  void OnSaveCurrent();
  void Over(const std::string& reason) override;
};

inline InheritSystem& Heirs() { return GameSystem::Of<InheritSystem>(); }
