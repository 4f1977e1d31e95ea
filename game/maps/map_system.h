// Dungeons: which one is being explored.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Dungeon;

class MapSystem : public GameSystem {
 public:
  MapSystem();
  ~MapSystem() override;

  // The window "UIMap" shows it. One that was begun goes on, unless `anew`. Null: it couldn't be
  // made, and the player knows.
  Dungeon* Show(const std::string& mapId, bool anew = false, const VoidCallback& onFinished = {});
  void Close(Dungeon& dungeon);   // it is over and gone
  void Finish(Dungeon& dungeon);  // the player has mastered it

  Dungeon* FindCurrent() const { return current_.get(); }  // null: none
  std::string CurrentId() const;                           // "": none
  bool IsPlayerBelow() const;                              // there, and not come up for a while
  int32_t Practise() const;  // how far the endless dungeon was mastered

  void OnFightResult(int32_t winGroup, const Role& role);
  void OnPlayerRole(Role& role);  // he has joined the player

  void Start() override;
  void Stop() override;
  void Over(const std::string& reason) override;
  void Fields(Saved& saved) override;

 private:
  int32_t loop_ = 0;
  Ref<Dungeon> current_;

  // not saved
  VoidCallback onFinished_;
};

inline MapSystem& Maps() { return GameSystem::Of<MapSystem>(); }
