// Something that the player is asked to do: what it is, how far he has got, and what he gets for
// it. The task system tells it what happens (task_progress.cpp).
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/data/count_list.h"
#include "game/core/kinds.h"
#include "game/core/record.h"

class Role;
class Thing;

enum class TaskKind : int32_t { Main, Branch };
enum class TaskTarget : int32_t { Role, Thing, Place, Event };
enum class TaskRoleAction : int32_t {  // what is to be done with people
  Battle,
  Talk,
  Give,
  InTeam,
  PlayWith,
  Attack,
  MakeLove,
  Relation,
  Property
};
enum class TaskThingAction : int32_t { Give, Own };
enum class TaskBonus : int32_t { Thing, Event };

class TaskRecord : public Record {
 public:
  // Null, with a line in the log, when no table knows it any more.
  static Ref<TaskRecord> MakeSaved(const JsonObject& saved);

  // ---- what is to be done ----
  TaskKind Kind() const { return static_cast<TaskKind>(RowInt("type")); }
  TaskTarget TargetKind() const { return static_cast<TaskTarget>(RowInt("com_type")); }
  int32_t Action() const { return RowInt("com_sub_type"); }  // of that kind
  bool IsAbout(TaskRoleAction action) const;
  bool IsGiveThingTask() const;
  const Ids& TargetIds() const {
    return targetIds_;
  }  // "?1001": of that kind, "#1100": of that key
  bool IsTarget(std::string_view id) const;
  const Ids& ThingIds() const { return thingIds_; }  // what is to be given; none: anything
  bool Takes(std::string_view thingId) const;
  int32_t Target() const { return RowInt("target"); }
  std::string Desc() const override;
  bool IsBad() const { return RowText("bad") == "1"; }
  bool CanRemove() const;   // by the player
  Role* FindActor() const;  // who has to do it: the player, or who stands for his place

  // ---- how far he has got ----
  int32_t Progress() const { return count_; }
  void SetProgress(int32_t count);
  void AddProgress(int32_t count = 1);
  void UpdateProgress();  // counts anew what can be counted
  bool IsTargetReached() const { return count_ >= Target(); }
  bool IsDone() const;
  bool HasReward() const { return IsDone() || IsTargetReached(); }  // once things are handed in
  bool IsTooLate() const;                                           // whom it is about, is dead
  void HandInThings();

  // ---- what he gets ----
  TaskBonus BonusKind() const { return static_cast<TaskBonus>(RowInt("bonus_type")); }
  CountList BonusItems() const;
  std::string BonusDesc() const;
  int32_t BonusMax() const { return RowInt("get_num"); }  // 0: taken by itself
  int32_t BonusGot() const { return got_; }
  bool IsBonusAllGot() const { return BonusMax() > 0 && got_ >= BonusMax(); }
  void TakeBonus();
  void BeginNext() const;

  void RunEvents(std::string_view column) const;  // one of them, or all: "201;202" or "201,202"

  void Init() override;
  void Fields(Saved& saved) override;
  void Read(const JsonObject& from) override;

 protected:
  std::string TableName() const override { return "task"; }

 private:
  void Prepare();
  bool Meets(const VarObject& record) const;
  std::vector<Ref<Thing>> ThingsFor(const std::string& target) const;
  int32_t CountThings() const;
  int32_t CountRelations() const;
  std::string TargetNames() const;
  std::string MoreText() const;
  bool GiveBonus();

  int32_t count_ = 0, got_ = 0;
  std::string param0_, param1_;  // what was drawn for it: targets; things to be given, or money
  bool handedIn_ = false;

  // not saved
  Ids targetIds_, thingIds_;
  engine::TextMap<int32_t> least_;  // of attributes
};
