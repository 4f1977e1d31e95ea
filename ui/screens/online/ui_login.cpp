// The way into an account: by its number and password, or without either into a new one. The server
// only ever sees a digest of the password. One that was made up here is shown once, and forgotten.
#include "engine/core/register.h"
#include "engine/platform/crypto.h"
#include "engine/ui/input_field.h"
#include "engine/ui/toggle.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/storage/crypto_util.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/online/net_api.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"

namespace {

// The player copies it by hand, so it has none of the letters that look like others: l, I, 1; O, 0.
std::string MakeRandomPassword(int length) {
  constexpr std::string_view kLetters = "abcdefghijkmnopqrstuvwxyz23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
  std::string password;
  while (length-- > 0) password += kLetters[engine::SecureRandomBelow(kLetters.size())];
  return password;
}

class UILogin : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<engine::InputField> inputRid, inputPwd, inputDevice;
  Weak<engine::Toggle> toggleAutoLogin;

  void Init() override {
    UIWindow::Init();
    Handle(NetApi::EVENT_LOGIN, Hears(this, &UILogin::OnLoginResult));
  }

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    UIBackground::Display(*this, true);
    const DataSystem& data = *App::Data();
    toggleAutoLogin->SetIsOn(data.AutoLogin());
    inputDevice->SetText(AppUtil::DeviceUniqueId());
    inputRid->SetText(data.Rid());
    inputPwd->SetText(data.Rid().empty() ? "" : data.Pwd());
    if (data.Rid().empty() || !data.AutoLogin() || ParamString() == "show") return;
    NetApi::Login(data.Pwd());
  }

  void OnHide() override {
    UIBackground::Display(*this, false);
    const IntCallback done = std::exchange(GameHelper::loginCallback, {});
    done(App::Data()->token.empty() ? 1 : 0);
  }

  void OnAutoLogin() { App::Data()->SetAutoLogin(toggleAutoLogin->IsOn()); }
  void OnBtnHide() { Hide(); }  // the game goes on without a login

  void OnBtnOK() {
    const DataSystem& data = *App::Data();
    const std::string account = inputRid->Text(), stored = data.Rid();
    const std::string typed = inputPwd->Text();
    const bool isTyped = !typed.empty() && typed != data.Pwd();
    // With a new password he tries again: the server may have forgotten him.
    if (data.HasLogin() && account == stored && !isTyped) return Screen::Tip(3132);
    const VoidCallback login(this, [this, account, password = Password(account.empty())] {
      isNew_ = account.empty();
      NetApi::Login(password, account);
    });
    if (account == stored || stored.empty()) return login();
    const auto* container = Owner()->GetAbove<UIContainer>();
    const auto layer = static_cast<UILayer>(container ? container->Level() : 0);
    UIDialog::ShowDialog2(S(3183), "", "", {}, "", login, layer);
  }

 private:
  // As it is sent. The field may still hold the digest of the stored account, which goes as it is;
  // a new account gets one that can be told to the player.
  std::string Password(bool forNew) {
    std::string typed = inputPwd->Text();
    const std::string stored = App::Data()->Pwd();
    if (!stored.empty() && typed == stored) {
      if (!forNew) return stored;
      typed.clear();
    }
    // Who tries again after a lost answer keeps the one that was made up for him.
    constexpr int kLength = 12;
    if (!typed.empty()) {
      plainPassword_ = typed;
    } else if (!isMadeUp_) {
      plainPassword_ = MakeRandomPassword(kLength);
    }
    isMadeUp_ = typed.empty();
    return CryptoUtil::Md5Hex(plainPassword_);
  }

  void OnLoginResult(bool succeeded) {
    if (!succeeded) return;
    const std::string password = std::exchange(plainPassword_, {});
    isMadeUp_ = false;
    // Also when the window was closed meanwhile: nobody else knows the password.
    if (std::exchange(isNew_, false)) return TellOfAccount(password);
    CloseAfterLogin();
  }

  void TellOfAccount(const std::string& password) {
    UIDialog* dialog = UIDialog::ShowDialog1(F(3114, {App::Data()->Rid(), password}), "", "",
                                             {this, &UILogin::CloseAfterLogin}, UILayer::Front3);
    dialog->SetTouchHide(false);
    dialog->MoveToFront();
  }

  void CloseAfterLogin() {
    if (App::Data()->HasLogin() && IsShowing()) Hide();
  }

  std::string plainPassword_;  // until the server has answered
  bool isMadeUp_ = false;
  bool isNew_ = false;  // a new account was asked for
};
const auto type = engine::Register<UILogin, UIWindow>("UILogin")
                      .Fields<&UILogin::inputRid, &UILogin::inputPwd, &UILogin::inputDevice,
                              &UILogin::toggleAutoLogin>()
                      .Methods<&UILogin::OnBtnOK, &UILogin::OnBtnHide, &UILogin::OnAutoLogin>();

}  // namespace
