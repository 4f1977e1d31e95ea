// What the player takes along from life to life. Each of it costs soul, which he gets by living.
#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// The open tab picks the kind of soul, and both the list and the pair of counts follow from it.
// The balance lives in Heirs(), so this window and its cells read it afresh and keep no copy.
class UISoul : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TabCtrl> tab;
  Weak<TextCtrl> textNum, textSoul;

  void Init() override {
    UIWindow::Init();
    Handle("inherit_soul", Hears(this, &UISoul::ShowSoul));
    // The counts belong to the open tab, so a soul of the other kind changes nothing that is on
    // view.
    Handle("soul_over", Hears(this, [this](const InheritThing& soul) {
             if (soul.GetKind() == Kind()) ShowCount();
           }));
  }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    OnTab(tab->CurSel());
    ShowSoul();
  }

  void OnTab(int) {
    constexpr int kForEverybody = 76916, kForAnHeir = 76917;
    Get<TextCtrl>("about")->SetText(Kind() == InheritThing::Kind::Thing ? kForAnHeir
                                                                        : kForEverybody);
    // The list is filled anew at each change of tab, since Kind() reads the tab and the old cells
    // hold souls of the other kind.
    list->UpdateData(Heirs().GetSouls(Kind()));
    ShowCount();
  }
  void OnBtnReset() {
    Screen::Ask({.text = S(4154), .no = "", .onYes = {this, [this] {
                                                        Heirs().ResetSoul();
                                                        // Going through OnTab fills the list again, so that
                                                        // the cells show who owns what after the reset, and
                                                        // brings the counts up to date.
                                                        OnTab(tab->CurSel());
                                                        Screen::Tip(3912);
                                                      }}});
  }

 private:
  // Tab 1 holds the things, and whatever other index the tab gives counts as the properties.
  InheritThing::Kind Kind() const {
    return tab->CurSel() == 1 ? InheritThing::Kind::Thing : InheritThing::Kind::Property;
  }
  void ShowSoul() { textSoul->SetTextFormat({Heirs().SoulValue()}); }
  void ShowCount() {
    textNum->SetTextFormat(
        {std::ssize(Heirs().GetSouls(Kind(), "", true)), std::ssize(Heirs().GetSouls(Kind()))});
  }
};
const auto type = engine::Register<UISoul, UIWindow>("UISoul")
                      .Fields<&UISoul::list, &UISoul::tab, &UISoul::textNum, &UISoul::textSoul>()
                      .Methods<&UISoul::OnTab, &UISoul::OnBtnReset>();

class UISoulItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const InheritThing& soul = *Entry<InheritThing>();
    Get<TextCtrl>("name")->SetTextRaw(soul.Name());
    Get<TextCtrl>("desc")->SetTextRaw(soul.Desc());
    Get<IconCtrl>("icon")->SetSprite(GameHelper::GetIcon(soul.IconName()));
    TextCtrl& price = *Get<TextCtrl>("num");
    // A locked soul tells its condition where the price would be, since it can't be bought yet
    // whatever the balance.
    if (soul.IsUnlocked()) {
      price.SetTextFormatId(4151, {soul.SoulCost()});
    } else {
      price.SetTextRaw(soul.CondText());
    }
    OnUpdate();
  }

  void OnUpdate() override {
    // Just one of the two children shows: "use" until the soul is owned, "on" from then on.
    const bool isOwned = Entry<InheritThing>()->Owned();
    CommonUtil::GetChild(Owner(), "use", true)->SetActive(!isOwned);
    CommonUtil::GetChild(Owner(), "on", true)->SetActive(isOwned);
  }

  void OnSelect(const std::string& button) override {
    if (button != "use") return;
    InheritThing& soul = *Entry<InheritThing>();
    if (!soul.IsUnlocked()) return Screen::Tip(4155);
    // A balance equal to the price is enough: with 30 soul and a price of 30 the purchase goes
    // through and leaves 0. The lock is checked first, so a locked soul names that reason even to
    // a player who is also short of soul.
    if (Heirs().SoulValue() < soul.SoulCost()) return Screen::Tip(4153);
    Heirs().SetSoulValue(Heirs().SoulValue() - soul.SoulCost());
    soul.SetOwned(true);
    OnUpdate();
    Screen::PlaySound(9);
    Screen::Tip(4156);
  }
};
const auto itemType = engine::Register<UISoulItem, ListCtrlItem>("UISoulItem");

}  // namespace
