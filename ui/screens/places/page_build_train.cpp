// A training ground: who trains which skill there, with which weapon, and for how much.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "framework/data/game_config.h"
#include "game/buildings/training_ground.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "game/things/thing_id.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/places/ui_building.h"
#include "ui/screens/roles/ui_thing_select.h"

namespace {

// Lets the player set which skill is trained with which weapon, by how many people and for how
// much money. Choices are kept as keys on the page and reach the ground by the save button, which
// also moves the use from the old things to the new ones. The two use buttons work differently:
// they switch a thing at once, without saving. The number of people depends on skill, weapon, room
// and free hands, so it is checked again whenever one of the two choices changes and when saving.
class UIPageBuildTrain : public UIPageBuildBase {
 public:
  Weak<engine::Image> icon1, icon2, prog;  // the skill, the weapon; how far the next level is
  Weak<TextCtrl> textSkill, textWp, textPower, textPowerWp, textLv, textNum;
  Weak<engine::SceneObject> on1, on2;  // the place uses them
  Weak<engine::InputField> inputMoney, inputPeople;

  void Init() override {
    UIPageBuildBase::Init();
    // Taken before ShowSkill and ShowWeapon change the icons, to be shown again when nothing is
    // chosen.
    noSkill_ = icon1->GetSprite();
    noWeapon_ = icon2->GetSprite();
  }

  // Another skill or weapon can be chosen again only after some rounds. Who finds nothing to choose
  // has lost none.
  void OnBtnSelSkillAtk() {
    if (GetPlace().studies->Studied().empty()) return Screen::Tip(76551);
    AskToChange({this, &UIPageBuildTrain::SelectSkill});
  }
  void OnBtnSelWp() {
    if (GetPlace().self->Weapons().empty()) return Screen::Tip(76552);
    AskToChange({this, &UIPageBuildTrain::SelectWeapon});
  }

  // This changes the thing itself right away. ShowUse locks the button for a choice that isn't
  // saved, so just the stored skill or weapon is switched.
  void OnBtnEquip1() { ToggleUse(Find(skillId_), *on1); }
  void OnBtnEquip2() { ToggleUse(Find(weaponKey_), *on2); }
  void OnMoneyEdited(const std::string&) { ReadNumber(*inputMoney); }
  // Unlike the money, the number of people has limits that depend on the skill and the weapon.
  void OnPeopleEdited(const std::string&) { ReadPeople(); }
  void OnBtnFree() {
    // First all free hands are written, then ReadPeople cuts them down. With 30 free, room for 20
    // and 12 weapons for a skill that needs one, 12 remain.
    WriteNumber(*inputPeople, FreeHands());
    ReadPeople();
  }

 protected:
  // What is stored goes into use again.
  void Refresh() override {
    UIPageBuildBase::Refresh();
    GetWindow().SetPositiveButton(3682, {this, &UIPageBuildTrain::OnBtnSave});
    const TrainingGround& ground = Get<TrainingGround>();
    skillId_ = ground.SkillKey();
    weaponKey_ = ground.WeaponKey();
    // With no key given for before, nothing is put out of use, and an empty key does nothing at
    // all.
    Use(skillId_);
    Use(weaponKey_);
    ShowSkill();
    ShowWeapon();
    WriteNumber(*inputMoney, ground.Money());
    WriteNumber(*inputPeople, ground.People());
  }
  void ShowHead() override { GetWindow().ShowHead(3716, {Get().TotalN()}); }

 private:
  const RoleThings& Stock() const { return *GetPlace().self->GetRole().things; }
  // An empty key means that nothing is chosen and gives null without a search.
  Thing* Find(const std::string& key) const {
    return key.empty() ? nullptr : Stock().FindByKey(key);
  }

  // ---- skill and weapon ----

  void Use(const std::string& key, const std::string& before = {}) const {
    // An unchanged key is left alone. So saving other values doesn't bring a thing back into use
    // that the player has switched off.
    if (key == before) return;
    // The old thing is released before the new one is taken. Either may be missing and is then
    // passed over.
    if (Thing* thing = Find(before)) thing->SetEquipped(false);
    if (Thing* thing = Find(key)) thing->SetEquipped(true);
  }

  void ShowSkill() {
    const auto* skill = dynamic_cast<const SkillRecord*>(Find(skillId_));
    icon1->SetSprite(skill ? skill->Icon() : noSkill_);
    textSkill->SetTextRaw(skill ? skill->Name() : S(76542));
    // Two levels are shown side by side: the one the skill has now, and the one the place's
    // studies have reached, cut to a whole number, so 4.7 counts as 4.
    const int32_t known = skill ? engine::Truncate(GetPlace().studies->Progress(skill->tid)) : 0;
    textLv->SetTextFormat({skill ? skill->Level() : 0, known});
    // The bar shows the progress of the skill itself, not that of the studies.
    prog->SetFillAmount(skill ? skill->Progress() : 0);
    textPower->SetTextFormat({GameText::BigNumber(skill ? skill->Power() : 0)});
    ShowUse(skill, skillId_ == Get<TrainingGround>().SkillKey(), *on1);
  }

  void ShowWeapon() {
    const Thing* weapon = Find(weaponKey_);
    icon2->SetSprite(weapon ? weapon->Icon() : noWeapon_);
    textWp->SetTextRaw(weapon ? weapon->Name() : S(76542));
    // The key stands for one thing, but the number shown counts all in the stock with the same
    // tid.
    textNum->SetTextFormat({weapon ? Stock().Count(weapon->tid) : 0});
    textPowerWp->SetTextFormat({GameText::BigNumber(weapon ? weapon->Power() : 0)});
    ShowUse(weapon, weaponKey_ == Get<TrainingGround>().WeaponKey(), *on2);
  }

  // What isn't saved yet goes into use then.
  static void ShowUse(const Thing* thing, bool isSaved, engine::SceneObject& mark) {
    // A new choice is marked as in use before it is saved, because saving will make it so. A saved
    // one shows its real state. Without a thing there is no mark.
    mark.SetActive(thing && (!isSaved || thing->Equipped()));
    // The button lies above the mark in the scene. It can be pressed just for a saved thing.
    mark.GetAbove<engine::Button>()->SetInteractable(thing && isSaved);
  }

  // The mark is set from the thing after the change, so the two agree.
  static void ToggleUse(Thing* thing, engine::SceneObject& mark) {
    if (!thing) return;
    thing->SetEquipped(!thing->Equipped());
    mark.SetActive(thing->Equipped());
  }

  void AskToChange(VoidCallback select) {
    constexpr int kRounds = 201;  // row of the table "global"
    // Until the ground is ready there is just a tip. Otherwise the player is told the number of
    // rounds first, and the picker opens after the answer yes.
    if (!Get<TrainingGround>().IsReady()) return Screen::Tip(4209);
    Screen::Ask({.text = F(4210, {GameConfig::GlobalInt(kRounds)}), .no = "", .onYes = select});
  }

  void SelectSkill() {
    UIThingSelect::Select({.things = GetPlace().studies->Studied(),
                           .title = S(76540),
                           .mayBeNone = true,
                           .onChosen = {this, [this](const std::vector<Ref<Thing>>& chosen) {
                                          skillId_ = chosen.empty() ? "" : chosen[0]->tid;
                                          ShowSkill();
                                          // Another skill may need a weapon or have none to go
                                          // with it, so the number typed before may be too high
                                          // now. It is lowered without a tip.
                                          ReadPeople(false);
                                        }}});
  }

  void SelectWeapon() {
    UIThingSelect::Select({.things = GetPlace().self->Weapons(),
                           .title = S(76541),
                           .mayBeNone = true,
                           .onChosen = {this, [this](const std::vector<Ref<Thing>>& chosen) {
                                          // A weapon is kept by its Key, whereas the skill above
                                          // is kept by its tid.
                                          weaponKey_ = chosen.empty() ? "" : chosen[0]->Key();
                                          ShowWeapon();
                                          ReadPeople(false);
                                        }}});
  }

  // ---- people ----

  // No more than are free, have room, and have a weapon where the skill asks for one.
  int32_t ReadPeople(bool tells = true) {
    // The typed number is looked at before it is cut to 0, so that the tip comes just when people
    // were asked for. A field that already holds 0 causes none.
    const auto refuse = [&](int tip) {
      const bool isAsked = ReadNumber(*inputPeople) > 0;
      if (tells && isAsked) Screen::Tip(tip);
      return ReadNumber(*inputPeople, 0);
    };
    const auto* skill = dynamic_cast<const SkillRecord*>(Find(skillId_));
    if (!skill) return refuse(3721);
    int64_t most = std::min<int64_t>(FreeHands(), Get().TotalN());
    // A skill of weapon kind 0 needs no weapon, so free hands and room are its limits.
    if (skill->WeaponKind() != 0) {
      const Thing* weapon = Find(weaponKey_);
      if (!weapon) return refuse(3722);
      const int32_t weapons = Stock().Count(weapon->tid);
      // This must come before the last line, which cuts the number to the limit and would leave
      // nothing to complain about. With 18 typed, 12 weapons and enough hands and room, the tip
      // comes and 12 is returned.
      if (tells && weapons < ReadNumber(*inputPeople)) Screen::Tip(4038);
      most = std::min<int64_t>(most, weapons);
    }
    return ReadNumber(*inputPeople, most);
  }

  void OnBtnSave() {
    TrainingGround& ground = Get<TrainingGround>();
    // Compared while the ground still holds the old keys. A save that changes just money or people
    // doesn't call MarkStart.
    const bool isOther = skillId_ != ground.SkillKey() || weaponKey_ != ground.WeaponKey();
    if (isOther) ground.MarkStart();
    // Both calls need the old keys from the ground, so they come before SetParam1 and SetParam2.
    // Afterwards old and new would be equal, and Use would do nothing.
    Use(skillId_, ground.SkillKey());
    Use(weaponKey_, ground.WeaponKey());
    ground.SetParam1(skillId_);
    ground.SetParam2(weaponKey_);
    ground.SetMoney(ReadNumber(*inputMoney));
    // The limits are applied once more, without tips, since hands or weapons may have changed
    // after the number was typed.
    ground.SetPeople(ReadPeople(false));
    // Drawn again because the choices are stored now: the marks follow the real use from here on,
    // and the use buttons are unlocked.
    ShowSkill();
    ShowWeapon();
    TellSaved(ground.Money());
  }

  std::string skillId_, weaponKey_;  // as shown; stored only by the button
  Ref<engine::Sprite> noSkill_, noWeapon_;
};
const auto type =
    engine::Register<UIPageBuildTrain, UIPageBuildBase>("UIPageBuildTrain")
        .Fields<&UIPageBuildTrain::icon1, &UIPageBuildTrain::icon2, &UIPageBuildTrain::prog,
                &UIPageBuildTrain::textSkill, &UIPageBuildTrain::textWp,
                &UIPageBuildTrain::textPower, &UIPageBuildTrain::textPowerWp,
                &UIPageBuildTrain::textLv, &UIPageBuildTrain::textNum, &UIPageBuildTrain::on1,
                &UIPageBuildTrain::on2, &UIPageBuildTrain::inputMoney,
                &UIPageBuildTrain::inputPeople>()
        .Methods<&UIPageBuildTrain::OnBtnSelSkillAtk, &UIPageBuildTrain::OnBtnSelWp,
                 &UIPageBuildTrain::OnBtnEquip1, &UIPageBuildTrain::OnBtnEquip2,
                 &UIPageBuildTrain::OnMoneyEdited, &UIPageBuildTrain::OnPeopleEdited,
                 &UIPageBuildTrain::OnBtnFree>();

}  // namespace
