// A seat in the field of a battle: who stands there, how he is, and what happens to him.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "game/battle/fight.h"
#include "ui/framework/lists/list_ctrl_item.h"

namespace engine {
class Image;
}
class ListCtrl;
class RoleStateThing;
class TextCtrl;

class UIBattleItem : public ListCtrlItem {
 public:
  using Tone = FightWatcher::Tone;

  // ---- parts, from the template ----
  Weak<ListCtrl> buf;
  Weak<engine::SceneObject> goBg, effectPos, goStun;
  Weak<engine::Image> icon, hp, sp, wound, fp, time;  // the wound: what he has just lost
  Weak<TextCtrl> nameText, hp_value, fp_value;

  // ---- given by the window ----
  struct Words {
    Ref<engine::Template> blow, skill;
    Weak<engine::SceneObject> container;  // above all fighters
  };
  void SetWords(const Words& words) { words_ = words; }

  void Show(Fighter* fighter);  // null: nobody stands there
  Fighter* FindFighter() const { return fighter_.get(); }
  void Update(float progress);  // his bars and states; how near his next turn is
  void Die();
  void SetHighlight(bool on);

  // Stand over him, one after the other. Words are smaller than numbers.
  void SayNumber(Tone tone, std::string text) { Say({tone, std::move(text), 1}); }
  void Say(Tone tone, std::string text) { Say({tone, std::move(text), 0.7f}); }
  void SaySkill(const std::string& name, engine::Color color);

  void Init() override;
  void OnChangeLanguage(const Args& args) override;

 private:
  struct Line {
    Tone tone;
    std::string text;
    float scale;
  };
  struct Lifted {  // a line over him
    Weak<engine::SceneObject> object;
    float height, scale;
  };
  struct Bars {
    int32_t sp = -1, hp = 0, hpMax = 0, fp = 0, fpMax = 0;
    bool operator==(const Bars&) const = default;
  };

  void UpdateBars();
  void UpdateStates();
  void Flinch(float left);
  void Say(Line line);
  Task<> SayLines();
  void ShowLine(const Line& line);
  engine::SceneObject& MakeWords(const engine::Template& words, const std::string& text,
                                 engine::Color color, engine::Vec2 beside);
  void OnRefused(const RoleStateThing& state, const std::string& id);
  void OnStateChange(const RoleStateThing& state, const std::string& text);

  Ref<Fighter> fighter_;
  Bars bars_;  // as they show
  std::vector<Ref<BufferState>> states_;
  std::deque<Line> lines_;      // still to be said
  std::vector<Lifted> lifted_;  // the latest line last
  Words words_;
};
