// Rows that show a value by its name: of an attribute, whose description a button explains while it
// is held, or of anything that a screen names itself. Four of them also let the player do
// something.
//
//   list->AddItem(0, -1, [](ListCtrlItem& item) {
//     auto& row = static_cast<UIPropertyItem&>(item);
//     row.SetIsRate(true);  // first
//     row.SetKey("crit");
//     row.SetValue(12);
//   });
#pragma once

#include <string>
#include <vector>

#include "ui/framework/lists/list_ctrl_item.h"

namespace engine {
class Dropdown;
class Image;
class InputField;
}  // namespace engine

class ButtonCtrl;
class DropdownCtrl;
class TextCtrl;

class UIPropertyItem : public ListCtrlItem {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textCtrl;                 // name and value
  Weak<TextCtrl> textValue;                // the value by itself; none: it follows the name
  Weak<ButtonCtrl> btnPop;                 // explains an attribute; tells of press and release
  Weak<engine::SceneObject> tipContainer;  // holds the explanation; none: the window does

  // ---- what it shows, from the next frame on ----
  const std::string& Key() const { return key_; }  // an attribute
  void SetKey(const std::string& key);
  const std::string& KeyString() const { return keyString_; }  // goes before its name
  void SetKeyString(const std::string& text);
  int Value() const { return value_; }
  void SetValue(int value);
  const std::string& ValueString() const { return valueString_; }  // goes before the number
  void SetValueString(const std::string& text);
  bool IsRate() const { return rate_; }  // in percent; counts from the next change on
  void SetIsRate(bool on) { rate_ = on; }

  bool ShowDesc() const;
  void SetShowDesc(bool on);

  void Active() override;
  void OnReset() override;
  void OnChangeLanguage(const Args& args) override;

 protected:
  virtual void RefreshText();
  std::string Label() const;
  void MarkDirty() { dirty_ = true; }

 private:
  void UpdateLogic() override;
  void Change(std::string& text, const std::string& to);
  void OnPopDown() { SetShowDesc(true); }
  void OnPopUp();

  std::string key_, keyString_, valueString_;
  int value_ = 0;
  bool rate_ = false;
  bool dirty_ = false;
};

// With a button.
class UIPropertyBtnItem : public UIPropertyItem {
 public:
  VoidCallback cb;

  void OnEvent();  // the button was pressed
  using ListCtrlItem::OnEvent;
  void OnReset() override;
};

// With a choice of texts: the value is the index of the chosen one.
class UIPropertyDropdownItem : public UIPropertyItem {
 public:
  Weak<DropdownCtrl> dropdown;
  VoidCallback cb;  // another one was chosen

  void Setup(const std::vector<std::string>& options, int index);
  static bool CheckOptions(const engine::Dropdown& dropdown,
                           const std::vector<std::string>& options);
  void OnEndEdit(int index);
  void OnReset() override;

 protected:
  void RefreshText() override;
};

// With a number to type, which keeps to its bounds.
class UIPropertyInputItem : public UIPropertyItem {
 public:
  Weak<engine::InputField> input;
  VoidCallback cb;  // the edit has ended

  int MinValue() const { return min_; }
  void SetMinValue(int min) { min_ = min; }
  int MaxValue() const { return max_; }
  void SetMaxValue(int max) { max_ = max; }

  int InputValue() const;  // what is typed now, within the bounds
  std::string InputString() const;
  std::string ClampText(const std::string& text) const;
  void OnEndEdit(const std::string& text);
  void OnReset() override;

 protected:
  void RefreshText() override;

 private:
  int Clamp(const std::string& text) const;

  int min_ = INT32_MIN;
  int max_ = INT32_MAX;
};

// With a lock, which is green when it is closed.
class UIPropertyLockItem : public UIPropertyItem {
 public:
  Weak<engine::Image> imageLock;

  bool Lock() const;
  void SetLock(bool on);
  void ToggleLock() { SetLock(!Lock()); }
  void OnReset() override;
};
