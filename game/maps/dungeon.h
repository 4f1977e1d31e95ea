// A level that is explored step by step: its ground, what stands on it, who may go where, and when
// it is done. Whether somebody looks at it makes no difference to it.
#pragma once

#include <string>
#include <vector>

#include "engine/core/geometry.h"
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

  bool Create(const std::string& mapId);  // false: it couldn't be made

  const std::string& MapId() const { return mapId_; }
  const JsonObject& Row() const { return *row_; }
  std::string Name() const;
  int32_t StepSp() const;  // what each step costs the player
  int32_t StepMind() const;
  int32_t KeyNeed() const;  // below 1: its exit is closed
  const std::string& Param() const { return param_; }
  void SetParam(std::string levelId) { param_ = std::move(levelId); }  // won with it, or ""

  // ---- its cells ----
  int32_t CellValue(Cell cell, bool withObjects = true) const;  // an object's id, or the tile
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
  MapObject* FindObjectAt(Cell cell) const;
  int32_t CountGroupOneRoles() const;  // enemies that are left
  void RemoveObject(const std::string& id);

  // ---- playing ----
  // Whether he can go there. Who meets an enemy is asked about a fight. `onArrive` is for when he
  // has got there; it may be empty.
  bool CheckMove(const MapObject& mover, Cell to, VoidCallback& onArrive);
  void OnFightResult(int32_t winGroup, const Role& role);

  // ---- its view: built when it is first shown ----
  bool IsVisible() const { return visible_; }
  void Show();
  void Hide();
  void Drop();  // it won't be shown again
  bool IsDropped() const { return dropped_; }
  engine::Vec3 CellToWorld(Cell cell) const;
  Cell WorldToCell(engine::Vec3 position) const;

  void Fields(Saved& saved);

 private:
  friend class MapObject;

  enum class End { Key, Kill };

  bool PlaceContent(DungeonGenerator& generator) const;
  struct Placed {
    int32_t requested = 0, failed = 0;
    bool hasAll = true;  // that must be there
  };
  static Placed PlaceObjects(DungeonGenerator& generator, const std::string& entries,
                             const std::vector<DungeonGenerator::Area>& areas);
  void TakeObjects();  // out of the ground
  MapObject& AddObject(Ref<MapObject> object, Cell cell);
  void Index();
  void MoveObject(MapObject& object, Cell to);
  void LeaveByKey();
  void Meet(const MapObject& enemy);
  void Fight(Role& role);
  void Over(End end);
  void Finish();
  void BuildView();
  void AddFigure(MapObject& object);

  std::string mapId_;
  bool visible_ = false;
  int32_t nextObjectId_ = 100;
  std::string playerId_;
  std::string param_;
  engine::TextMap<Ref<MapObject>> objects_;
  DungeonGenerator ground_;

  // not saved
  const JsonObject* row_ = nullptr;
  std::vector<MapObject*> byCell_;
  bool isShown_ = false;  // its view is built
  bool dropped_ = false;
};
