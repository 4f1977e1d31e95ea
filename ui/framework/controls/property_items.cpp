/*
 * Fills list rows with a name and a value, and lets derived rows take a press, a choice, a typed
 * number or a lock. Setters that find a change store it and mark the row dirty; UpdateLogic then
 * calls RefreshText once, however many setters ran, and some derived rows override that step to
 * fill their own control. Input goes the other way, from the control through OnEvent or OnEndEdit
 * to the callback. OnReset readies a row for its next use and drops its callback, so whoever fills
 * the row must set that again.
 */
#include "ui/framework/controls/property_items.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/rect.h"
#include "framework/core/hears.h"
#include "framework/data/value_convert.h"
#include "framework/data/var_object.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/choice_ctrls.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/game_helper_base.h"
#include "ui/framework/windows/ui_tip.h"

using engine::Register;

static const auto itemType = Register<UIPropertyItem, ListCtrlItem>("UIPropertyItem")
                                 .Fields<&UIPropertyItem::textCtrl, &UIPropertyItem::textValue,
                                         &UIPropertyItem::btnPop, &UIPropertyItem::tipContainer>();
// The cast picks the overload without arguments, as the class also brings in those of ListCtrlItem
// by a using declaration.
static const auto buttonType =
    Register<UIPropertyBtnItem, UIPropertyItem>("UIPropertyBtnItem")
        .Method("OnEvent", static_cast<void (UIPropertyBtnItem::*)()>(&UIPropertyBtnItem::OnEvent));
static const auto dropdownType =
    Register<UIPropertyDropdownItem, UIPropertyItem>("UIPropertyDropdownItem")
        .Fields<&UIPropertyDropdownItem::dropdown>()
        .Methods<&UIPropertyDropdownItem::OnEndEdit>();
static const auto inputType = Register<UIPropertyInputItem, UIPropertyItem>("UIPropertyInputItem")
                                  .Fields<&UIPropertyInputItem::input>()
                                  .Methods<&UIPropertyInputItem::OnEndEdit>();
static const auto lockType = Register<UIPropertyLockItem, UIPropertyItem>("UIPropertyLockItem")
                                 .Fields<&UIPropertyLockItem::imageLock>()
                                 .Methods<&UIPropertyLockItem::ToggleLock>();

// ---- a name and a value ----

void UIPropertyItem::Change(std::string& text, const std::string& to) {
  if (text == to) return;
  text = to;
  MarkDirty();
}

// The value 0 serves just to learn whether the key has a description; without one the button is
// hidden.
void UIPropertyItem::SetKey(const std::string& key) {
  if (key == key_) return;
  Change(key_, key);
  if (btnPop) btnPop->SetVisible(!VarObject::FormatPlaceAttr(key, 0).empty());
}

// The label now comes from the screen and not from the key, so the button that explains the key
// goes. A later SetKey with another key may show it again.
void UIPropertyItem::SetKeyString(const std::string& text) {
  if (text == keyString_) return;
  Change(keyString_, text);
  if (btnPop) btnPop->SetVisible(false);
}

void UIPropertyItem::SetValue(int value) {
  if (value == value_) return;
  value_ = value;
  MarkDirty();
}

void UIPropertyItem::SetValueString(const std::string& text) { Change(valueString_, text); }

// The flag is cleared before the refresh, so a change made during it is shown by the next update.
void UIPropertyItem::UpdateLogic() {
  if (std::exchange(dirty_, false)) RefreshText();
}

std::string UIPropertyItem::Label() const {
  return keyString_.empty() ? VarObject::AttrDisplayName(key_) : keyString_;
}

void UIPropertyItem::RefreshText() {
  if (!textCtrl) return;
  // The string wins over the number, and the percent sign joins either: a value string "12" on a
  // rate gives "12%", which follows the label after a space if there is no textValue.
  std::string number =
      valueString_.empty() ? GameHelperBase::FormatBigNumber(value_, 1) : valueString_;
  if (rate_) number += "%";
  textCtrl->SetTextRaw(textValue ? Label() : Label() + " " + number);
  if (textValue) textValue->SetTextRaw(number);
}

// The name, the value and the text on the screen stay until the row is filled again.
void UIPropertyItem::OnReset() {
  ListCtrlItem::OnReset();
  rate_ = false;
  // Emptied without marking the row dirty, so the old text is not redrawn as blanks. It also makes
  // a later SetKey with the same key count as a change and refresh the row.
  key_.clear();
  keyString_.clear();
  valueString_.clear();
}

// Names of attributes are the tables'; all others are the screen's.
void UIPropertyItem::OnChangeLanguage(const Args&) {
  if (!key_.empty()) MarkDirty();
}

// ---- the explanation ----

void UIPropertyItem::Active() {
  ListCtrlItem::Active();
  if (!btnPop) return;
  Handle("down", Hears(this, &UIPropertyItem::OnPopDown), btnPop.get());
  Handle("up", Hears(this, &UIPropertyItem::OnPopUp), btnPop.get());
  // A press that is cancelled ends like a release, else nothing here would let the explanation go.
  Handle("cancel", Hears(this, &UIPropertyItem::OnPopUp), btnPop.get());
}

void UIPropertyItem::OnPopUp() { UIPopupTip::LetGo(); }

// The tip is shared, so this is also true while another row's explanation shows.
bool UIPropertyItem::ShowDesc() const { return UIPopupTip::IsShowing(); }

// The window holds the explanation: the list would cut off what stands out of it.
void UIPropertyItem::SetShowDesc(bool on) {
  if (!on) return UIPopupTip::Hide();
  engine::Rect& row = engine::Rect::Of(*Owner());
  const UIWindow* window = Window();
  // The template's container comes first, then the window, then the list's own object for a row
  // without a window.
  engine::SceneObject* container = tipContainer ? tipContainer.get()
                                   : window     ? window->Owner()
                                                : list->Owner();
  UIPopupTip::Show(VarObject::FormatPlaceAttr(key_, value_), engine::Rect::Of(*container), &row);
}

// ---- a button ----

void UIPropertyBtnItem::OnEvent() {
  if (cb) cb();
}

void UIPropertyBtnItem::OnReset() {
  UIPropertyItem::OnReset();
  cb = {};
}

// ---- a choice ----

bool UIPropertyDropdownItem::CheckOptions(const engine::Dropdown& dropdown,
                                          const std::vector<std::string>& options) {
  // With both ends given, std::equal compares the lengths too: {A, B} against {A} differs, and so
  // do the same texts in another order.
  return std::equal(dropdown.options.begin(), dropdown.options.end(), options.begin(),
                    options.end(),
                    [](const engine::Dropdown::Option& option, const std::string& text) {
                      return option.text == text;
                    });
}

void UIPropertyDropdownItem::Setup(const std::vector<std::string>& options, int index) {
  engine::Dropdown* choice = dropdown ? dropdown->Owner()->Get<engine::Dropdown>() : nullptr;
  if (choice && !CheckOptions(*choice, options)) {
    choice->options.clear();
    for (const std::string& text : options) choice->options.push_back({text, {}});
    choice->RefreshShownValue();
    // Going through 0 does not ensure a refresh: with a value of 0 and an index of 0 both SetValue
    // calls return early, and it is MarkDirty that has the choice applied to the new options.
    SetValue(0);
    MarkDirty();  // the control still has the choice among the old ones
  }
  SetValue(index);
}

void UIPropertyDropdownItem::RefreshText() {
  if (textCtrl) textCtrl->SetTextRaw(Label());
  if (dropdown) {
    // A value string is read as an index here, so "2" gives index 2 whatever Value says.
    dropdown->SetIndex(ValueString().empty() ? Value() : ValueConvert::ToInt(ValueString()));
  }
}

void UIPropertyDropdownItem::OnEndEdit(int index) {
  // Stored before the callback, which can thus read the new index from Value.
  SetValue(index);
  if (cb) cb();
}

void UIPropertyDropdownItem::OnReset() {
  UIPropertyItem::OnReset();
  cb = {};
}

// ---- a number ----

std::string UIPropertyInputItem::InputString() const { return input ? input->Text() : ""; }

// Text that is no number counts as 0, and the bounds come after: with 1 to 99, "250" gives 99 and
// "abc" gives 1. Should the bounds cross, the minimum wins, as it is applied last.
int UIPropertyInputItem::Clamp(const std::string& text) const {
  const int number = engine::Saturate(engine::ParseLong(text).value_or(0));
  return std::max(min_, std::min(max_, number));
}

int UIPropertyInputItem::InputValue() const { return Clamp(InputString()); }

std::string UIPropertyInputItem::ClampText(const std::string& text) const {
  return std::to_string(Clamp(text));
}

void UIPropertyInputItem::OnEndEdit(const std::string& text) {
  // The field is rewritten just when parsing or the bounds changed the text. Value stays as it
  // was; a callback gets the typed number from InputValue.
  const std::string kept = ClampText(text);
  if (input && kept != text) input->SetText(kept);
  if (cb) cb();
}

// All digits, since the player may confirm the number as it stands.
void UIPropertyInputItem::RefreshText() {
  if (textCtrl) textCtrl->SetTextRaw(Label());
  if (input) input->SetText(ValueString().empty() ? std::to_string(Value()) : ValueString());
}

void UIPropertyInputItem::OnReset() {
  UIPropertyItem::OnReset();
  // Back to the full int range, so the limits of one use don't hold for the next.
  min_ = INT32_MIN;
  max_ = INT32_MAX;
  cb = {};
}

// ---- a lock ----

bool UIPropertyLockItem::Lock() const {
  // The picture's colour is the state: whatever differs from a default Color counts as closed.
  // Without a picture the lock reads as open and SetLock does nothing.
  return imageLock && imageLock->GetColor() != engine::Color();
}

void UIPropertyLockItem::SetLock(bool on) {
  if (!imageLock) return;
  imageLock->SetColor(on ? engine::Color{0, 255, 0} : engine::Color());
  imageLock->SetIcon(on ? "padlock" : "padlock-open");
}

void UIPropertyLockItem::OnReset() {
  UIPropertyItem::OnReset();
  SetLock(false);
}
