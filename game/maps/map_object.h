// Whoever and whatever stands in a dungeon: the player's figure, enemies, things to pick up, places
// where something happens.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/world/path_finders.h"

namespace engine {
class Sprite;
}
class JsonObject;
class Saved;

class MapObject : public Object {
 public:
  enum class Type { Object, Role, Thing, Event };

  // Of the kind that the template's row names. Null: there is no such row.
  static Ref<MapObject> Create(int32_t templateId);
  static Ref<MapObject> MakeSaved(const JsonObject& saved);

  virtual Type ObjectType() const { return Type::Object; }
  const std::string& Id() const { return id_; }  // in its level
  int32_t TemplateId() const { return template_; }
  int32_t RowInt(std::string_view column) const;
  std::string RowText(std::string_view column) const;
  const std::string& Tid() const { return tid_; }    // the person or the thing that it is
  int32_t Group() const { return RowInt("group"); }  // 1: an enemy of the player
  bool IsPlayer() const { return tid_ == kPlayerId; }
  std::string Name() const;
  Ref<engine::Sprite> Icon() const;  // null: nothing is to be seen

  Cell Pos() const { return pos_; }
  void SetPos(Cell pos) { pos_ = pos; }
  int32_t Face() const { return face_; }  // 1: to the right, -1: to the left
  void SetFace(int32_t direction) { face_ = direction < 0 ? -1 : 1; }

  // Somebody walks into it.
  struct Hit {
    bool canMove = false;    // onto its cell
    bool isRemoved = false;  // then, or at once when he can't
    VoidCallback onArrive = {};
  };
  virtual Hit OnHit(const MapObject& mover) { return {.isRemoved = true}; }

  virtual void Init();  // new on its level, not loaded
  void Fields(Saved& saved);

 protected:
  virtual const JsonObject* ObjectData() const;  // the row of what it stands for, or its own

  std::string tid_;
  const JsonObject* row_ = nullptr;  // of the template; not saved

 private:
  friend class Dungeon;

  int32_t template_ = 0;
  Cell pos_;
  int32_t face_ = 1;

  // not saved
  std::string id_;
};

class MapRole : public MapObject {
 public:
  Type ObjectType() const override { return Type::Role; }
  void Init() override;  // may make somebody up

 protected:
  const JsonObject* ObjectData() const override;
};

class MapThing : public MapObject {
 public:
  Type ObjectType() const override { return Type::Thing; }
  Hit OnHit(const MapObject& mover) override;

 private:
  void Collect();
};

class MapEvent : public MapObject {
 public:
  Type ObjectType() const override { return Type::Event; }
  Hit OnHit(const MapObject& mover) override;
};
