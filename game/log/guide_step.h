// The new player's guide: walks him through the first windows, one step at a time. A step points at
// something that he is to use; when he has, the next one follows. Windows tell where he is through
// DataSystem::GuideStart and GuideEnd, which also know which step he has reached.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base_script.h"
#include "framework/data/config_object.h"

namespace engine {
class Rect;
}

class GuideStepRecord : public ConfigObject {
 public:
  bool IsAuto() const;    // the next one begins at once
  bool IsEffect() const;  // the target is adorned, and followed when it moves
  int32_t Next() const;
  std::vector<std::string> WindowNames() const;  // the first one has the target
  std::vector<std::string> TargetPath() const;
  std::string_view RoleId() const;  // in the list that the path leads to; empty: it is no list

  engine::Rect* FindTarget();  // null: it points at nothing, or that isn't there yet
  bool Showing() const { return showing_; }
  void PutAway() { showing_ = false; }  // unused: it may come again

 protected:
  std::string TableName() const override { return "guide"; }

 private:
  friend class GuideSystem;

  void Show();
  void Hide();

  Weak<engine::Rect> target_;
  bool showing_ = false;
};

// One of the program's systems: it comes before the player's data, which asks it where to go on.
class GuideSystem : public SystemBase {
 public:
  // Global: the people at the player's place were changed for the guide; lists show them anew.
  static constexpr std::string_view eGuidePeople = "eGuidePeople";

  GuideStepRecord* FindCurrent() const { return current_; }  // null: no step is under way

  void Init() override;

 private:
  void InitStep();
  void Start(int32_t step);
  void End(int32_t step);
  GuideStepRecord& Get(int32_t step);
  void GatherVisitors() const;

  Ref<GuideStepRecord> current_;
};
