// How fast life is to pass: two modes side by side, and what the chosen one means.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/core/game_base.h"
#include "game/core/screen.h"
#include "ui/framework/binding/bound.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/observable_list.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/start_windows.h"

namespace {

// A line of the comparison: what it is about, and how the mode has it.
class ModeLine : public DataContext {
 public:
  Bound<std::string> Name0{*this, "Name0"};
  Bound<std::string> Name1{*this, "Name1"};
};
const auto lineType = engine::Register<ModeLine, DataContext>("VMGameMode.VMItem")
                          .Fields<&ModeLine::Name0, &ModeLine::Name1>();

// ShowTypes makes one of these for each entry of kModes and in the same order, so its place in the
// list is also the index that Type holds.
class ModeName : public DataContext {
 public:
  Bound<std::string> Name{*this, "Name"};
  void CmdClick() {}
};
const auto nameType = engine::Register<ModeName, DataContext>("VMGameMode.VMItemName")
                          .Fields<&ModeName::Name>()
                          .Methods<&ModeName::CmdClick>();

// Nothing is decided while the window is open. CmdOK only notes the mode and hides the view;
// OnViewHide then calls CheckMode, which stores it, begins a life or asks first.
class VMGameMode : public ViewModelBase {
 public:
  Bound<int32_t> Type{*this, "Type"};  // the selected tab
  Bound<std::string> Desc{*this, "Desc"};
  Bound<std::string> Name{*this, "Name"};
  Ref<IObservableList> Items() const { return items_; }
  Ref<IObservableList> ItemsType() const { return names_; }

  void CmdTab() { ShowType(); }
  void CmdOK() {
    // Noted before hiding, because CheckMode reads it when the view goes.
    confirmed_ = Mode();
    View()->Hide();
  }

  void OnViewShow(const Value& param) override {
    GameHelper::PopIn(*View()->Owner());
    // An OK from an earlier showing must not count again, or closing without one would apply the
    // old choice.
    confirmed_ = kNone;
    // The tabs never change, so they are made at the first showing only; a second pass would
    // double them.
    if (names_->Count() == 0) ShowTypes();
    // From the stored mode to its tab: mode 1 is found at index 0, mode 0 at index 1. With nothing
    // stored, -1 is not found and the first tab is taken.
    const auto* stored = std::ranges::find(kModes, App::Data()->UserMode());
    Type = stored == std::end(kModes) ? 0 : static_cast<int32_t>(stored - std::begin(kModes));
    ShowType();
    const bool isFirst = App::Data()->UserMode() == kNone;  // which has to be made
    CommonUtil::GetChild(View()->Owner(), "BtnClose", true)->SetActive(!isFirst);
  }
  void OnViewHide() override { CheckMode(); }

 private:
  static constexpr int32_t kNone = -1;
  static constexpr int32_t kModes[] = {1, 0};  // in the order of the tabs

  // Type is a tab index, not a mode: tab 0 gives mode 1, tab 1 gives mode 0. The clamp keeps an
  // odd index inside kModes, and its upper bound has to grow with that list.
  int32_t Mode() const { return kModes[std::clamp(Type(), 0, 1)]; }
  static const JsonObject* RowOf(int32_t mode) {
    return App::Config()->GetJson("mode", std::to_string(mode));
  }

  void ShowTypes() {
    for (const int32_t mode : kModes) {
      const Ref<ModeName> name = Make<ModeName>();
      name->Name = ConfigText::Name(RowOf(mode));
      names_->Add(name);
    }
  }

  void ShowType() {
    constexpr int kLines = 6;
    const JsonObject* row = RowOf(Mode());
    Desc = ConfigText::Desc(row);
    items_->Clear();
    for (int i = 0; i < kLines; ++i) {
      const std::string text = GameConfig::TextByKey(row->Text("param" + std::to_string(i)));
      std::vector<std::string> parts = engine::text::Split(text, ';');  // the topic, then each mode
      // Missing parts become empty and surplus ones are dropped, so both reads below stay in range
      // even for an empty text.
      parts.resize(std::size(kModes) + 1);
      const Ref<ModeLine> line = Make<ModeLine>();
      line->Name0 = parts[0];
      // The parts follow the mode's number, not the order of the tabs. From "a;b;c" mode 0 takes
      // "b", and mode 1, though it is the first tab, takes "c".
      line->Name1 = parts[static_cast<size_t>(Mode()) + 1];
      items_->Add(line);
    }
  }

  // A first choice is made by closing the window, too.
  void CheckMode() {
    const int32_t stored = App::Data()->UserMode();
    // With nothing stored and no OK, the open tab counts. With mode 1 stored and no OK, chosen
    // stays -1 and nothing happens.
    const int32_t chosen = stored == kNone && confirmed_ == kNone ? Mode() : confirmed_;
    // Asked before the comparison with the stored mode, as a next life begins even when its pace
    // stays the same.
    if (chosen != kNone && View()->ParamString() == kNextLife) return BeginNextLife(chosen);
    if (chosen == stored || chosen == kNone) return;
    if (!GameBase::GameStarted()) {
      App::Data()->SetUserMode(chosen);
      return GameHelper::ShowGame();
    }
    // The mode is stored inside the callback, so the old one stays until he agrees. It is captured
    // by value, since the dialog may answer after this method has returned.
    const VoidCallback beginAnew([chosen] {
      App::Data()->SetUserMode(chosen);
      GameBase::Running()->SetStartParam("", std::to_string(chosen));
      GameBase::Running()->RestartGame();
    });
    UIDialog::ShowDialog2(5497, -1, 0, {}, 0, beginAnew, UILayer::Default);
  }

  // From the end of the last one, or from the title. Who it is stands in the envelope already, and
  // may be changed.
  static void BeginNextLife(int32_t mode) {
    // Stored first, for both ways in. From the title the game is only shown; otherwise the running
    // game gets the mode as its start parameter before the replay is announced.
    App::Data()->SetUserMode(mode);
    if (App::UI()->IsShowing("UIStart")) {
      Screen::Hide("UIStart");
      GameHelper::ShowGame();
    } else {
      GameBase::Running()->SetStartParam("", std::to_string(mode));
      Screen::Hide("UIResult");
      EMIT("game_replay");
    }
    Screen::ShowInFront("UIDialogUserEdit");
  }

  int32_t confirmed_ = kNone;  // with OK, since it was shown
  // The lists are refilled and never replaced, so what Items and ItemsType hand out stays the same
  // object.
  const Ref<ObservableList<Ref<ModeLine>>> items_ = Make<ObservableList<Ref<ModeLine>>>();
  const Ref<ObservableList<Ref<ModeName>>> names_ = Make<ObservableList<Ref<ModeName>>>();
};
const auto type = engine::Register<VMGameMode, ViewModelBase>("VMGameMode")
                      .Fields<&VMGameMode::Type, &VMGameMode::Desc, &VMGameMode::Name>()
                      .Properties<&VMGameMode::Items, &VMGameMode::ItemsType>()
                      .Methods<&VMGameMode::CmdTab, &VMGameMode::CmdOK>();

}  // namespace
