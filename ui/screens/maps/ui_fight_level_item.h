// A level that can be played: a dungeon, or one strong enemy. Once it is won it can be swept, which
// brings its reward without the way there.
#pragma once

#include <string>

#include "ui/framework/lists/list_ctrl_item.h"

class JsonObject;

// Its entry is the level's id.
class UIFightLevelItem : public ListCtrlItem {
 public:
  void Init() override;
  void OnInit() override;
  void OnUpdate() override { OnInit(); }
  void OnChangeLanguage(const Args& args) override { OnInit(); }
  void OnSelect(const std::string& button) override;

 protected:
  std::string Id() const;
  engine::SceneObject& Part(const char* name) const;

 private:
  void ShowView(const JsonObject& row);
  void ShowCost(const JsonObject& row);
  void ShowTimes();
  bool IsMapCurrent() const;
  void Use();
  void Begin();
};

// One of them can be chosen, whatever list it stands in.
class UIFightLevelSelItem : public UIFightLevelItem {
 public:
  static inline std::string currentTid;  // ""; none

  void OnInit() override;
  void OnSelect(const std::string& button) override;

 private:
  void ShowChoice();
};
