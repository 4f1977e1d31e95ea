// One skill of one person, and the ways to make it better: a page each.
#pragma once

#include "engine/ui/image.h"
#include "ui/framework/windows/ui_window.h"

class SkillRecord;
class TextCtrl;

// Its parameter is the skill's key and its owner's id: "1102;99998".
class UISkillUp : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textMoney, textMind, textTitle, textQuality;
  Weak<engine::Image> icon;

  SkillRecord* Skill() const { return skill_.get(); }
  static SkillRecord* SkillOf(const BaseCtrl& page);        // of the window around a page
  static SkillRecord* FindSkill(const std::string& param);  // null: he doesn't know it any more
  void Refresh();
  void OnIcon();  // of a page: the skill's story

  void Init() override;
  void OnShowBefore() override;
  void OnShow() override;

 private:
  void UpdateLogic() override;

  Weak<SkillRecord> skill_;
};
