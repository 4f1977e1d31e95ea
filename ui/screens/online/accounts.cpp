// The player's account on the server: its number and state, name and face as others see them, and
// the things that it brings into every life.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/input_field.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_base.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/online/net_api.h"
#include "game/things/thing_factory.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/ui_dialog_user_edit.h"

namespace {

// ---- the profile: the server keeps it, and has the last word ----

class UIAccountInfo : public UIDialogUserEdit {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textRid;
  Weak<engine::InputField> inputDevice, inputDeviceUid;

  // Fills the parts that the base dialog doesn't know. The second device id gets a line only when
  // it is there and differs from the first; otherwise its whole object is switched off, not just
  // emptied.
  void OnShow() override {
    UIDialogUserEdit::OnShow();
    textRid->SetTextFormat({App::Data()->Rid()});
    textRid->SetVisible(!App::Data()->Rid().empty());
    inputDevice->SetText(AppUtil::DeviceUniqueId());
    const std::string uid = AppUtil::DeviceUid();
    const bool tellsMore = !uid.empty() && uid != AppUtil::DeviceUniqueId();
    inputDeviceUid->SetText(tellsMore ? F(3913, {uid}) : "");
    inputDeviceUid->Owner()->SetActive(tellsMore);
  }
  void OnHide() override {}  // the guide asked for the other one

  // The window closes first, and a face of the other sex needs a yes before anything is applied.
  // Without that yes Apply never runs, and name and face stay as they were.
  void OnBtnPositive() {
    Hide();
    if (!NetApi::IsOtherSex(IconId())) return Apply();
    Screen::Ask({.text = S(3133), .no = "", .onYes = {this, [this] {
                                                        // The consent is noted before Apply, so it already
                                                        // stands when the request goes out.
                                                        NetApi::agreedFace = IconId();
                                                        Apply();
                                                      }}});
  }

 protected:
  // An unchanged name and face cause no request at all. Without an account number the change is
  // made on the device; with one it goes to the server after a login, and a login that fails drops
  // it.
  void Apply() override {
    const std::string name = NameText(), icon = IconId();
    if (name == App::Data()->UserName() && icon == App::Data()->UserIcon()) return;
    if (App::Data()->Rid().empty()) return ApplyHere();
    // Name and icon are captured as copies, because the login may end long after this call, when
    // the inputs may hold something else.
    GameHelper::RequireLogin([name, icon](int result) {
      if (result == 0) NetApi::SetInfo(name, icon);
    });
  }

 private:
  // Without an account the device keeps both.
  void ApplyHere() {
    // Asked before the base class applies the choice, so the answer tells of the state before the
    // change. A running game is restarted only if the sex changes with the face.
    const bool isAnother = NetApi::IsOtherSex(IconId());
    UIDialogUserEdit::Apply();
    if (isAnother && GameBase::GameStarted()) GameBase::Running()->RestartGame();
  }
};
const auto infoType = engine::Register<UIAccountInfo, UIDialogUserEdit>("UIAccountInfo")
                          .Fields<&UIAccountInfo::textRid, &UIAccountInfo::inputDevice,
                                  &UIAccountInfo::inputDeviceUid>()
                          .Methods<&UIAccountInfo::OnBtnPositive>();

// ---- its line among the settings ----

class UINetAccountItem : public ListCtrlItem {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textNum, textHasLogin;

  // Login, logout and a new connection all lead to the same Refresh, which reads everything
  // afresh, so it doesn't matter which of them comes first or how often.
  void Init() override {
    ListCtrlItem::Init();
    const EventCallback refresh = Hears(this, &UINetAccountItem::Refresh);
    Handle(NetApi::EVENT_LOGIN, refresh);
    Handle("acc_logout", refresh);
    Handle(DataSystem::EVENT_CONNECT, refresh, App::Data());
  }
  void Enter() override { Refresh(); }
  void OnInit() override { Refresh(); }

  void OnSelect(const std::string& button) override {
    if (button == "login") {
      // The answer comes through a callback, and the login window opens only if the server can be
      // reached. The profile below needs no such test, as it also works without an account.
      NetApi::Reach([](bool isThere) {
        if (isThere) GameHelper::ShowLoginWindow();
      });
    }
    if (button == "info") GameHelper::ShowWindow("UIAccountInfo");
  }

 private:
  // The number depends on Rid alone and the state on HasLogin. A device that has a number but
  // isn't logged in therefore shows the number together with text 3131.
  void Refresh() {
    const DataSystem& data = *App::Data();
    textNum->SetVisible(!data.Rid().empty());
    textNum->SetTextFormat({data.Rid()});
    textHasLogin->SetText(data.HasLogin() ? 3130 : 3131);
  }
};
const auto accountType = engine::Register<UINetAccountItem, ListCtrlItem>("UINetAccountItem")
                             .Fields<&UINetAccountItem::textNum, &UINetAccountItem::textHasLogin>();

// ---- its things ----

class UIBagNet : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<engine::SceneObject> empty;

  // Purchases and logins redraw the list only while the window is open; a closed one loses
  // nothing, since OnShow reads the things again.
  void Init() override {
    UIWindow::Init();
    const EventCallback refresh = Hears(this, [this] {
      if (IsShowing()) Refresh();
    });
    Handle(NetApi::EVENT_LOGIN, refresh);
    Handle(NetApi::EVENT_SHOP_BUY, refresh);
  }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    Refresh();
  }

 private:
  // Builds a Thing for each id and count of the account's list. An id that the factory can't make
  // is skipped, so of two entries one may be left, and the sign for an empty bag goes by what was
  // really made.
  void Refresh() {
    std::vector<Ref<Thing>> things;
    for (const auto& [id, count] : ParseCountList(App::Data()->UserItem())) {
      const Ref<Thing> thing = ThingFactory::Create(id);
      if (!thing) continue;
      thing->SetCount(count);
      things.push_back(thing);
    }
    list->UpdateData(things);
    empty->SetActive(things.empty());
  }
};
const auto bagType =
    engine::Register<UIBagNet, UIWindow>("UIBagNet").Fields<&UIBagNet::list, &UIBagNet::empty>();

class UIBagNetItem : public ListCtrlItem {
 public:
  // The entry is used without a check, so the list may only be filled with things, as UIBagNet
  // does.
  void OnInit() override {
    Thing& thing = *Entry<Thing>();
    Get<IconCtrl>("icon")->SetThing(&thing);
    Get<TextCtrl>("name")->SetTextRaw(thing.ConfigName());
    Get<TextCtrl>("desc")->SetTextRaw(thing.ConfigDesc());
    Get<TextCtrl>("num")->SetTextRaw(GameText::BigNumber(thing.Count()));
  }
};
const auto bagItemType = engine::Register<UIBagNetItem, ListCtrlItem>("UIBagNetItem");

}  // namespace
