// A study hall: who finds out more about which skill there, and what that may cost.
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "game/buildings/study_hall.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/ui_building.h"
#include "ui/screens/roles/ui_thing_select.h"
#include "ui/screens/roles/vm_role_select.h"

namespace {

// Lets the player pick a skill and a student for a study hall and set the money and mind to be
// spent on it. The two choices are held by the page as ids, where an empty id means none. Each
// choice redraws its own half and then the cost, which needs both. The hall gets the ids and the
// two amounts when the button is pressed, and then an event tells others about the student.
class UIPageBuildStudy : public UIPageBuildBase {
 public:
  Weak<engine::Image> icon1, icon2, prog;  // the skill, the student; how far the next level is
  Weak<TextCtrl> textSkill, textRole, textLv, textPower, textMind, textCost;
  Weak<engine::InputField> inputMoney, inputMind;

  void Init() override {
    UIPageBuildBase::Init();
    // The icons start out with the pictures for "none". They are kept here before ShowSkill and
    // ShowRole replace them, so that they can be put back later.
    noSkill_ = icon1->GetSprite();
    nobody_ = icon2->GetSprite();
  }

  // Called for its effect on the field; the number is read again when it is saved.
  void OnMoneyEdited(const std::string&) { ReadNumber(*inputMoney); }
  void OnMindEdited(const std::string&) { ReadNumber(*inputMind); }

  void OnBtnSelSkillAtk() {
    const std::vector<Ref<Thing>> skills = GetPlace().studies->Skills();
    if (skills.empty()) return Screen::Tip(76564);
    UIThingSelect::Select({.things = skills,
                           .title = S(76540),
                           .mayBeNone = true,
                           .onChosen = {this, [this](const std::vector<Ref<Thing>>& chosen) {
                                          // The choice may be none, which comes as an empty list
                                          // and is kept as an empty id.
                                          skillId_ = chosen.empty() ? "" : chosen[0]->tid;
                                          ShowSkill();
                                        }}});
  }

  void OnBtnSelRole() {
    Ids ids;
    for (const auto& member : GetPlace().members->All()) ids.push_back(member->RoleId());
    // The present student is marked beforehand. Without one the list of marks must be empty, not
    // hold an empty id.
    VMRoleSelect::Show({.ids = ids,
                        .fields = {"wisdom", "iq", "mind"},
                        .maxSel = 1,
                        .sel = roleId_.empty() ? Ids() : Ids{roleId_},
                        .onChosen = {this, [this](const Ids& chosen) {
                                       roleId_ = chosen.empty() ? "" : chosen.front();
                                       ShowRole();
                                     }}});
  }

 protected:
  void Refresh() override {
    UIPageBuildBase::Refresh();
    GetWindow().SetPositiveButton(3682, {this, &UIPageBuildStudy::OnBtnSave});
    const StudyHall& hall = Get<StudyHall>();
    // Both ids are set before anything is drawn, because ShowSkill already works out the cost, and
    // that depends on the student too.
    skillId_ = hall.SkillKey();
    // A student who is no longer a member is shown as nobody. The hall itself isn't changed by
    // this.
    roleId_ = GetPlace().members->Find(hall.StudentId()) ? hall.StudentId() : "";
    ShowSkill();
    ShowRole();
    WriteNumber(*inputMoney, hall.Money());
    WriteNumber(*inputMind, hall.Mind());
  }
  void ShowHead() override { GetWindow().ShowHead(3715, {Get().TotalN()}); }
  void OnUpgraded() override {
    UIPageBuildBase::OnUpgraded();
    ShowCost();  // which the seats bring down
  }

 private:
  void ShowSkill() {
    // No id, an id the place doesn't find among its things, and a thing that is no skill all end
    // in null. The page then shows the empty icon and zeros.
    const auto* skill = dynamic_cast<const SkillRecord*>(
        skillId_.empty() ? nullptr : GetPlace().self->GetRole().things->FindByKey(skillId_));
    icon1->SetSprite(skill ? skill->Icon() : noSkill_);
    textSkill->SetTextRaw(skill ? skill->Name() : S(76542));
    // The whole part is the level reached and the rest the way to the next one: 3.25 shows level 3
    // and a bar filled to a quarter.
    const float studied = skill ? GetPlace().studies->Progress(skillId_) : 0;
    const int32_t level = engine::Truncate(studied);
    textLv->SetTextFormat({level, skill ? skill->MaxLevel() : 0});
    prog->SetFillAmount(studied - static_cast<float>(level));
    const int32_t power = skill ? GetPlace().studies->PowerOf(skillId_) : 0;
    textPower->SetTextFormat({GameText::BigNumber(power)});
    ShowCost();
  }

  void ShowRole() {
    const PlaceMember* member = GetPlace().members->Find(roleId_);
    icon2->SetSprite(member ? GameHelper::Face(member->GetRole()) : nobody_);
    // A face is drawn in white, which leaves its colours as they are; the picture for nobody gets
    // a tint of its own.
    icon2->SetColor(member ? engine::Color{255, 255, 255, 255} : kNobody);
    textRole->SetTextRaw(member ? member->GetRole().Name() : S(76542));
    // Counted among the student's own things, not those of the place.
    const int32_t mind = member ? member->GetRole().things->Count("5005") : 0;
    textMind->SetTextFormat({GameText::BigNumber(mind)});
    ShowCost();
  }

  // Which depends on both.
  void ShowCost() {
    const Thing* thing =
        skillId_.empty() ? nullptr : GetPlace().self->GetRole().things->FindByKey(skillId_);
    const auto* skill = dynamic_cast<const SkillRecord*>(thing);
    const PlaceMember* member = GetPlace().members->Find(roleId_);
    const float studied = skill ? GetPlace().studies->Progress(skillId_) : 0;
    const int32_t level = engine::Truncate(studied);
    // A cost makes sense just when somebody studies something that can still rise. At the highest
    // level, or with either choice open, the text is hidden and the rest skipped.
    const bool isToCome = member && skill && level < skill->MaxLevel();
    textCost->SetVisible(isToCome);
    if (!isToCome) return;
    // Just the missing part of the level is charged. At 3.25 that is 4 - 3.25 = 0.75, and with a
    // cost factor of 2 for this student the costs of level 3 are taken times 1.5.
    const float left = static_cast<float>(level + 1) - studied;
    const float factor = left * Get<StudyHall>().CostFactor(member->GetRole());
    textCost->SetTextFormat({GameText::BigNumber(skill->ItemCostAt(level, factor)),
                             GameText::BigNumber(skill->MoneyCostAt(level, factor))});
  }

  void OnBtnSave() {
    StudyHall& hall = Get<StudyHall>();
    hall.SetParam1(skillId_);
    hall.SetParam2(roleId_);
    hall.SetMoney(ReadNumber(*inputMoney));
    hall.SetMind(ReadNumber(*inputMind));
    // Sent after the hall has all its new values, so that whoever hears it finds them there. The
    // id is empty when nobody is to study.
    EMIT("building_mind_role", {&hall, roleId_});
    TellSaved(hall.Money());
  }

  // The tint for the empty student icon.
  static constexpr engine::Color kNobody{0xa8, 0x97, 0x7c, 0xff};

  // As shown; stored only by the button. Until then a student who has left goes on.
  std::string skillId_, roleId_;
  // The pictures for "none", taken from the icons in Init.
  Ref<engine::Sprite> noSkill_, nobody_;
};
const auto type =
    engine::Register<UIPageBuildStudy, UIPageBuildBase>("UIPageBuildStudy")
        .Fields<&UIPageBuildStudy::icon1, &UIPageBuildStudy::icon2, &UIPageBuildStudy::prog,
                &UIPageBuildStudy::textSkill, &UIPageBuildStudy::textRole,
                &UIPageBuildStudy::textLv, &UIPageBuildStudy::textPower,
                &UIPageBuildStudy::textMind, &UIPageBuildStudy::textCost,
                &UIPageBuildStudy::inputMoney, &UIPageBuildStudy::inputMind>()
        .Methods<&UIPageBuildStudy::OnMoneyEdited, &UIPageBuildStudy::OnMindEdited,
                 &UIPageBuildStudy::OnBtnSelSkillAtk, &UIPageBuildStudy::OnBtnSelRole>();

}  // namespace
