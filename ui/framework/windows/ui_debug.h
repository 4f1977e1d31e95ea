// The developer's console: the log, a command line, the frame rate, and lines that a scene under
// test writes into from anywhere.
//
//   UIDebug::Flag0("left");
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/debug/debug_console.h"
#include "ui/framework/windows/ui_window.h"

namespace engine {
class InputField;
class Rect;
class ScrollView;
}  // namespace engine

class TextCtrl;

class UIDebug : public UIWindow {
 public:
  static void ShowDebug(bool show);

  // Writes one of the numbered lines, and opens the console for it.
  static void SetFlag(const std::string& text, int index);
  static void Flag0(const std::string& text) { SetFlag(text, 0); }
  static void Flag1(const std::string& text) { SetFlag(text, 1); }

  // ---- parts and settings, from the template ----
  Weak<TextCtrl> textLog;
  Weak<engine::ScrollView> scrollRect;
  Weak<engine::Rect> content;  // what is scrolled
  Weak<engine::SceneObject> console;
  Weak<engine::InputField> inputCmd;
  std::vector<Weak<TextCtrl>> textFlags;
  Weak<TextCtrl> textFps, textMem;  // their texts are formats
  bool showStat = false;
  std::string infoColor = "#000000";  // of plain lines

  void ToggleConsole();
  void ShowStat(bool show);
  void OnBtnCmd();  // runs what is typed
  void OnBtnStat() { ShowStat(!showStat); }

  void Init() override;
  void Remove() override;
  void OnShow() override;

 private:
  void UpdateLogic() override;
  void OnLog(const engine::LogLine& line);
  void RefreshLog();
  void ResetStat();
  void UpdateStat();

  static inline Weak<UIDebug> active_;
  std::map<engine::LogLevel, std::string> levelColors_;
  int hook_ = 0;
  FrameRate rate_;
  std::string fpsFormat_, memFormat_;
};
