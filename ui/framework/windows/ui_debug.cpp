/*
 * Shows the log, runs typed commands and displays frame rate and memory. Log lines reach a hook,
 * are posted to the main queue, and end up in DebugConsole::logString, which is shared and goes on
 * filling while the console is folded away; RefreshLog copies it to the label when that can be
 * seen. The static active_ points at the living window, so that SetFlag and the posted lines can
 * find it. The statistics are renewed with each update, using the labels' first texts as formats.
 */
#include "ui/framework/windows/ui_debug.h"

#include "engine/core/main_queue.h"
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/rect.h"
#include "engine/ui/scroll_view.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"

static const auto type =
    engine::Register<UIDebug, UIWindow>("UIDebug")
        .Fields<&UIDebug::textLog, &UIDebug::scrollRect, &UIDebug::content, &UIDebug::console,
                &UIDebug::inputCmd, &UIDebug::textFlags, &UIDebug::textFps, &UIDebug::textMem,
                &UIDebug::showStat, &UIDebug::infoColor>()
        .Methods<&UIDebug::ToggleConsole, &UIDebug::OnBtnStat, &UIDebug::OnBtnCmd>();

void UIDebug::ShowDebug(bool show) {
  UISystem& ui = *App::UI();
  if (!show) return ui.Hide("UIDebug");
  UIContainer& layer = *ui.GetContainer(UILayer::Debug);
  layer.Owner()->KeepAcrossScenes();
  ui.Show("UIDebug", layer.Owner(), "", {});
}

void UIDebug::SetFlag(const std::string& text, int index) {
  // Showing creates the window, whose Init sets active_; hence the second test, for when that
  // failed. With three lines in textFlags, indices 0 to 2 are written and others ignored.
  if (!active_) ShowDebug(true);
  if (!active_ || index < 0 || index >= static_cast<int>(active_->textFlags.size())) return;
  TextCtrl& line = *active_->textFlags[static_cast<size_t>(index)];
  line.SetVisible(true);
  line.SetTextRaw(text);
}

void UIDebug::Init() {
  UIWindow::Init();
  active_ = this;
  levelColors_ = DebugConsole::LevelColors(DebugConsole::DefaultLogTypes());
  // After the defaults, so that the template's colour wins for plain lines.
  levelColors_[engine::LogLevel::Info] = infoColor;
  if (inputCmd) inputCmd->SetText(DebugConsole::LastCommand());
  ResetStat();

  // Lines come from any thread, and some while the console itself is being drawn.
  hook_ = Log::AddHook([](const engine::LogLine& line) {
    // The line is captured by value, because the hook's reference needn't outlive the call.
    engine::MainQueue::Post([line] {
      // The window may have gone between posting and running, so the job asks active_ instead of
      // holding a pointer.
      if (active_) active_->OnLog(line);
    });
  });
}

void UIDebug::Remove() {
  Log::RemoveHook(hook_);
  UIWindow::Remove();
}

void UIDebug::OnShow() {
  UIWindow::OnShow();
  // Catches up with what was logged while the window was hidden.
  RefreshLog();
}

// ---- the log ----

void UIDebug::OnLog(const engine::LogLine& line) {
  constexpr int kMost = 20000, kKept = 15000;  // characters
  std::string& log = DebugConsole::logString;
  log += DebugConsole::FormatLog(line.text, levelColors_[line.level]);
  // Cutting well below the limit keeps this rare: a log of 20,100 is cut to 15,000, and some 5,000
  // more fit before the next cut.
  if (log.size() > kMost) log = AppUtil::TrimToTail(log, kKept);
  RefreshLog();
}

void UIDebug::RefreshLog() {
  if (!console || !console->IsActive() || !textLog || !content || !scrollRect) return;
  engine::Label* label = textLog->Label();
  // Measuring and scrolling are left out when the label already has this text.
  if (!label || label->Text() == DebugConsole::logString) return;
  textLog->SetTextRaw(DebugConsole::logString);
  const float width = CommonUtil::RectSize(content.get()).x;
  // The height depends on the new text and the width, so the text is set first; scrolling comes
  // last, once the content has its new size.
  CommonUtil::FitRectSize(*content, {width, label->PreferredHeight(width)});
  CommonUtil::ScrollToStart(*scrollRect);  // its bottom
}

void UIDebug::ToggleConsole() {
  if (!console) return;
  console->SetActive(!console->IsActive());
  RefreshLog();
}

void UIDebug::OnBtnCmd() {
  if (inputCmd) DebugConsole::RunCommand(inputCmd->Text());
}

// ---- frame rate and memory ----

void UIDebug::ShowStat(bool show) {
  showStat = show;
  for (const Weak<TextCtrl>& text : {textFps, textMem}) {
    if (text) text->SetVisible(show);
  }
}

void UIDebug::ResetStat() {
  const auto takeFormat = [](const Weak<TextCtrl>& text, std::string& format) {
    if (!text) return;
    text->UpdateText();
    // The text is kept as the format before the label is emptied; UpdateStat fills it in from then
    // on.
    format = text->Owner()->Get<engine::Label>()->Text();
    text->SetTextRaw("");
  };
  takeFormat(textFps, fpsFormat_);
  takeFormat(textMem, memFormat_);
  rate_.Reset();
}

void UIDebug::UpdateLogic() { UpdateStat(); }

void UIDebug::UpdateStat() {
  // Counted even while the figures are hidden, so that the rate is current when they are switched
  // on.
  const float framesPerSecond = rate_.Update();
  if (!showStat || !textFps || !textMem) return;
  textFps->SetTextRaw(AppUtil::Format(fpsFormat_, {engine::FixedText(framesPerSecond, 2)}));
  textMem->SetTextRaw(
      AppUtil::Format(memFormat_, {AppUtil::FormatSize(AppUtil::AllocatedMemory(), "0.000")}));
}
