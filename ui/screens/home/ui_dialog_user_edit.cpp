/*
 * Edits a name, a sex and a face, and writes them to the saved data only in Apply. Name and sex
 * live in their controls and the icon in iconId_; the face is drawn again whenever name or icon
 * changes. Hiding without the positive button drops the edits, unless no name is saved yet.
 */
#include "ui/screens/home/ui_dialog_user_edit.h"

#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/roles/random_roles.h"
#include "game/roles/role_system.h"
#include "ui/screens/game_helper.h"

static const auto type =
    engine::Register<UIDialogUserEdit, UIWindow>("UIDialogUserEdit")
        .Methods<&UIDialogUserEdit::OnBtnRandomName, &UIDialogUserEdit::OnBtnRandomIcon,
                 &UIDialogUserEdit::OnBtnNegative, &UIDialogUserEdit::OnBtnPositive>();

void UIDialogUserEdit::Init() {
  UIWindow::Init();
  engine::Dropdown& sex = *Get<engine::Dropdown>("sex");
  sex.options = {{S(84707)}, {S(84708)}};
  sex.RefreshShownValue();
  sex.onValueChanged.Add(Hears(this, &UIDialogUserEdit::OnBtnRandomIcon));
  engine::InputField& name = *Get<engine::InputField>("name");
  name.onValueChanged.Add(Hears(this, &UIDialogUserEdit::ShowFace));
  name.onEndEdit.Add(Hears(this, &UIDialogUserEdit::OnNameEnd));
}

void UIDialogUserEdit::OnShow() {
  const DataSystem& data = *App::Data();
  GameHelper::PopIn(*Owner());
  // Set silently, so that merely opening the window doesn't run the handler that draws a new
  // random face.
  Get<engine::Dropdown>("sex")->SetValueSilently(data.UserSex());
  SetIcon(data.UserIcon());
  SetName(data.UserName());
  // The random face is picked for the chosen sex, so the dropdown must already hold its value.
  if (iconId_.empty()) OnBtnRandomIcon();
  if (data.UserName().empty()) OnBtnRandomName();
  // Leaving without an answer is offered only to a player who already has a saved name.
  Get<engine::Button>("BtnNegative")->Owner()->SetActive(!data.UserName().empty());
}

// Nobody goes without a name.
void UIDialogUserEdit::OnHide() {
  if (App::Data()->UserName().empty()) Apply();
  App::Data()->GuideEnd(1);
}

// ---- what is chosen ----

std::string UIDialogUserEdit::NameText() const { return Get<engine::InputField>("name")->Text(); }
int UIDialogUserEdit::Sex() const { return Get<engine::Dropdown>("sex")->Value(); }

void UIDialogUserEdit::SetName(const std::string& name) {
  Get<engine::InputField>("name")->SetText(name);
}

void UIDialogUserEdit::SetIcon(const std::string& icon) {
  iconId_ = icon;
  ShowFace();
}

void UIDialogUserEdit::ShowFace() {
  constexpr int kYoung = 18;
  Get<engine::Image>("head")->SetSprite(
      GameHelper::Face(NameText(), iconId_, kYoung, Portrait::Crop::Bust));
}

void UIDialogUserEdit::OnBtnRandomName() { SetName(AllRoles().random->Name()); }
void UIDialogUserEdit::OnBtnRandomIcon() {
  SetIcon(AllRoles().random->Icon(static_cast<RoleSex>(Sex())));
}

void UIDialogUserEdit::OnNameEnd() {
  // Checked when editing ends and not at each key, so a half-typed name is left alone until then.
  if (NameText().empty() || !GameConfig::IsValidName(NameText())) SetName(S(3336));
}

// ---- the answer ----

void UIDialogUserEdit::OnBtnPositive() {
  Apply();
  Hide();
}

void UIDialogUserEdit::Apply() {
  DataSystem& data = *App::Data();
  data.SetUserName(NameText());
  data.SetUserIcon(iconId_);
  data.SetUserSex(Sex());
  // The game is given what the data hands back, not what the controls hold, so the two agree.
  if (GameSmall* game = FindGame(); game && game->Started()) {
    game->SetPlayerName(data.UserName());
    game->SetPlayerIcon(data.UserIcon());
    game->SetPlayerSex(data.UserSex());
  }
  // Comes last, so that listeners find both the data and the game already changed.
  EMIT("user_edit");
}
