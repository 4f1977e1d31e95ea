// A level that is explored step by step: its ground, what stands on it, who may go where, and when
// it is done. Whether somebody looks at it makes no difference to it.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/maps/dungeon_generator.h"

class JsonObject;
class MapObject;
class Role;

class Dungeon : public Object, public IMapStep {
 public:
  enum class CellKind { None, Block, Role, Prev, Next, Thing, Event };
  static constexpr const char* kKeyId = "3413";

  Dungeon();
  ~Dungeon() override;

  // Calls back with whether it could be made: at once, unless it is a prepared one.
  void Create(const std::string& mapId, const engine::Delegate<void(bool)>& done);

  const std::string& MapId() const { return mapId_; }
  const JsonObject* Row() const;  // null: there is no such level any more
  std::string Name() const;
  int32_t StepSp() const;  // what each step costs the player
  int32_t StepMind() const;
  int32_t KeyNeed() const;  // below 1: its exit is closed
  const std::string& Param() const { return param_; }
  void SetParam(std::string levelId) { param_ = std::move(levelId); }  // won with it, or ""

  // ---- its cells ----
  const DungeonGenerator& Ground() const { return *ground_; }
  int32_t CellValue(Cell cell) const;  // the id of what stands there, or the tile
  CellKind KindOf(Cell cell) const;
  bool FindTile(int32_t value, Cell& cell) const;
  Cell MapSize() const override;
  void AddWalkable(Cell from, std::vector<Cell>& neighbours) const override;
  std::vector<Cell> FindPath(Cell from, Cell to) const;

  // ---- what stands on it ----
  const engine::TextMap<Ref<MapObject>>& Objects() const { return objects_; }
  MapObject* FindPlayer() const { return FindObject(playerId_); }
  MapObject* FindObject(std::string_view id) const;
  MapObject* FindObjectByTid(std::string_view tid) const;
  MapObject* FindObjectAt(Cell cell) const;  // but for the player's figure
  int32_t CountGroupOneRoles() const;        // enemies that are left
  void RemoveObject(const std::string& id);

  // ---- playing ----
  // Whether he can go there. `onArrive` is for when he has got there; it may be empty. Who walks
  // into an enemy is shown him: the window "UIDialogAppoint" gets his id and a callback that begins
  // the fight.
  bool CheckMove(const MapObject& mover, Cell to, VoidCallback& onArrive);
  void OnFightResult(int32_t winGroup, const Role& role);
  void OnWonOver(const Role& role);  // he has joined the player
  // What he wants to do takes more mind than he has left: asks whether to end the round.
  static void OfferRound(int64_t mindNeeded);

  // ---- whether the player is in it ----
  bool IsVisible() const { return visible_; }
  void Show();
  void Hide() { visible_ = false; }
  void Drop() { dropped_ = true; }  // it won't be shown again
  void Leave();                     // nor played
  bool IsDropped() const { return dropped_; }

  void Fields(Saved& saved);

 private:
  enum class End { Key = 1, Kill = 2 };  // as the column "over_type" adds them up

  bool Generate();
  static bool PlaceContent(DungeonGenerator& ground, const JsonObject& row);
  void TakeObjects();  // out of the ground
  MapObject* AddObject(int32_t templateId, Cell cell);
  void AskToLeaveByKey();
  void LeaveByKey();
  static void Dismiss(const std::string& roleId);
  void Meet(const MapObject& enemy);
  void Fight(const std::string& roleId);
  void Over(End end);
  void Finish();

  std::string mapId_;
  bool visible_ = false;
  int32_t nextObjectId_ = 100;
  std::string playerId_;
  std::string param_;
  Ref<DungeonGenerator> ground_;
  engine::TextMap<Ref<MapObject>> objects_;

  // not saved
  bool dropped_ = false;
};
