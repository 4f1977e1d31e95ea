/*
 * Brings the wishes of the game's rules to the windows. Tips, questions and the showing and hiding
 * of windows go to a hook if one is set, otherwise to the UISystem, and without either they are
 * logged or dropped. Choices and adverts take two steps: the callback waits in a variable here
 * while a window is open, and Answer or EndAdvert takes it out and calls it. There is one such
 * place for each, so a new choice or advert replaces one that still waits.
 */
#include "game/core/screen.h"

#include <algorithm>
#include <typeinfo>

#include "engine/scene/main_loop.h"
#include "engine/ui/label.h"
#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/sound/sound_system.h"
#include "game/core/screen_windows.h"
#include "game/log/news.h"
#include "ui/framework/windows/input_dialogs.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_tip.h"

namespace {
Screen::Choice openChoice;
engine::Delegate<void(bool watched)> advertEnd;

// A window takes a single value: {7} arrives as 7, {7, 8} as a list, and {} as an empty Value.
Value ParamOf(const Args& args) {
  if (args.size() > 1) return Make<engine::List>(args);
  return args.empty() ? Value() : args[0];
}

// Null once the app has stopped, so callers have to test it each time and late calls do no harm to
// windows that are going away.
UISystem* Windows() { return App::Stopped() ? nullptr : App::UI(); }
}  // namespace

void Screen::Tip(const std::string& text) {
  if (hooks.tip) return hooks.tip(text);
  if (Windows()) return UITip::ShowTip(text);
  Log::Info("tip: " + text);
}

void Screen::Tip(int32_t textId, const Args& args) { Tip(News::Line(textId).Text(args)); }

void Screen::AchieveTip(int32_t textId, const Args& args) {
  const std::string text = GameConfig::Format(textId, args);
  // Tip looks at the hook and the windows again, and ends in the hook or the log.
  if (hooks.tip || !Windows()) return Tip(text);
  UITipAchieve::ShowTip(text);
}

static void AskIn(UILayer layer, const Screen::Question& question) {
  // The hook isn't told the layer, so Ask and AskAbove look the same to it.
  if (Screen::hooks.ask) return Screen::hooks.ask(question);
  if (!Windows()) return Log::Info("nobody can be asked: " + question.text);
  // ShowDialog2 takes the refusal before the agreement, the other way round than Question lists
  // them.
  UIDialog* dialog = question.no
                         ? UIDialog::ShowDialog2(question.text, question.title, question.no,
                                                 question.onNo, question.yes, question.onYes, layer)
                         : UIDialog::ShowDialog1(question.text, question.title, question.yes,
                                                 question.onYes, layer);
  if (!dialog) return;
  if (question.other) {
    constexpr float kWidth = 872;  // for three buttons
    dialog->SetBackgroundSize({kWidth, 0})->SetNeutralButton(*question.other, question.onOther);
  }
  // GoBack reads this flag too, so it rules Escape as well as a touch outside.
  dialog->touchHide = !question.mustAnswer;
  dialog->SetHideCallback(question.onLeave ? question.onLeave : question.onNo);
  engine::Label* label = dialog->textContent ? dialog->textContent->Label() : nullptr;
  if (question.isList && label) {
    label->SetAlignment(engine::Align::Left, engine::VerticalAlign::Middle);
  }
}

void Screen::Ask(const Question& question) { AskIn(UILayer::Default, question); }

void Screen::AskAbove(Above what, const Question& question) {
  AskIn(what == Above::Windows ? UILayer::Front2 : UILayer::TopMost, question);
}

void Screen::AskText(const TextQuestion& question) {
  if (hooks.askText) return hooks.askText(question);
  if (!Windows()) return Log::Info("nobody can be asked: " + question.text);
  // Copies onText, because the question is only a reference and may be gone by the time the player
  // has typed. The input is read at that moment, not now.
  const VoidCallback done([onText = question.onText] { onText(UIDialogInput::input); });
  UIDialogInput* dialog =
      UIDialogInput::ShowInput(question.title, question.text, question.initial, done);
  if (!dialog) return;
  if (!question.button.empty()) dialog->SetNeutralButton(question.button, done);
  dialog->SetLongest(question.maxLength);
  dialog->SetNegativeButton("", question.onLeave);
  dialog->SetHideCallback(question.onLeave);
}

void Screen::Choose(const Choice& choice) {
  // Stored before the hook is called, so a hook may call Answer at once.
  openChoice = choice;
  if (hooks.choose) return hooks.choose(choice);
  Show("UIEventChoice");
}

// Refers to the one variable, which Answer empties and the next Choose fills anew, so a caller
// shouldn't hold on to it.
const Screen::Choice& Screen::OpenChoice() { return openChoice; }

void Screen::Answer(int32_t option) {
  const Choice choice = std::exchange(openChoice, {});  // the answer may bring the next question
  choice.onChosen(option);
}

void Screen::OfferAdvert(int32_t textId, const engine::Delegate<void(bool watched)>& onEnd) {
  // Has to be set before the window is asked for, since a hook may end the advert within TryShow.
  advertEnd = onEnd;
  if (!TryShow("UIShowAds", {textId})) EndAdvert(false);  // there is none to be seen
}

// Emptied before the call, so that onEnd may offer another advert without losing its callback.
void Screen::EndAdvert(bool watched) { std::exchange(advertEnd, {})(watched); }

void Screen::Show(const std::string& window, const Args& args) {
  if (hooks.show) return hooks.show(window, args);
  if (Windows()) Windows()->Show(window, ParamOf(args));
}

bool Screen::TryShow(const std::string& window, const Args& args) {
  if (!hooks.show) return Windows() && Windows()->Show(window, ParamOf(args));
  // A hook has no way to refuse, so this counts as shown, and OfferAdvert then waits for
  // EndAdvert.
  hooks.show(window, args);
  return true;
}

// Other dialogs are places and people, with which the player is busy.
bool Screen::HasNotice() {
  if (!Windows()) return false;
  return std::ranges::any_of(Windows()->ShowingWindows(), [](const UIWindow* window) {
    // Compares the exact type: a class derived from UIDialog doesn't count, as it would with
    // dynamic_cast.
    return typeid(*window) == typeid(UIDialog);
  });
}

void Screen::ShowInFront(const std::string& window, const Args& args) {
  if (hooks.show) return hooks.show(window, args);
  if (!Windows()) return;
  engine::SceneObject* front = Windows()->GetContainer(UILayer::Front1)->Owner();
  Windows()->Show(window, front, {}, ParamOf(args));
}

void Screen::Hide(const std::string& window) {
  if (hooks.hide) return hooks.hide(window);
  if (Windows()) Windows()->Hide(window);
}

void Screen::HideDialogs() {
  if (!Windows()) return;
  // Only the default layer is searched, so questions from AskAbove stay open.
  for (UIDialog* dialog : Windows()->GetContainer(UILayer::Default)->Owner()->GetAll<UIDialog>()) {
    dialog->Hide();
  }
}

void Screen::HideLife() {
  if (Windows()) Windows()->HideLevel("UIGame", UILayer::Default);
}

namespace {
// Weak, so a dialog that has been destroyed reads as null and the question can be asked anew.
Weak<UIDialog> quitQuestion;
}

void Screen::AskToQuit() {
  if (!Windows()) return;
  if (quitQuestion && quitQuestion->IsShowing()) return quitQuestion->Hide();
  quitQuestion = UIDialog::ShowDialog2(4, -1, 0, {}, 0, VoidCallback(&engine::MainLoop::Quit),
                                       UILayer::TopMost);
}

// Tips and the ground aren't left, nor what can't be seen, and a question that must be answered
// stays.
void Screen::GoBack() {
  if (!Windows()) return;
  // AskToQuit hides the question while it shows, so a second Escape takes back the first.
  if (quitQuestion && quitQuestion->IsShowing()) return AskToQuit();
  UIWindow* top = nullptr;
  for (UIWindow* window : Windows()->ShowingWindows()) {
    const bool counts = window->IsRendered() && !dynamic_cast<TipWindow*>(window) &&
                        !dynamic_cast<UIBackground*>(window);
    // On a tie the later window wins: with orders 10, 20 and 20 it is the third.
    if (counts && (!top || window->SortingOrder() >= top->SortingOrder())) top = window;
  }
  if (!top) return AskToQuit();
  auto* dialog = dynamic_cast<UIDialog*>(top);
  if (!dialog) return top->OnCancel();
  const auto shows = [](const Weak<engine::SceneObject>& button) {
    return button && button->IsActive();
  };
  // The order decides what Escape means: a dialog that a touch may close is hidden, and only
  // otherwise is its cancel button used.
  if (dialog->touchHide) return dialog->OnBtnHide();
  if (dialog->HasCancel()) return dialog->OnBtnNegative();
  // A lone neutral button leaves nothing to decide, so Escape presses it. If another button shows,
  // the dialog stays as it is.
  const bool isNotice = !shows(dialog->btnNegative) && !shows(dialog->btnPositive);
  if (isNotice && shows(dialog->btnNeutral)) dialog->OnBtnNeutral();
}

void Screen::PlaySound(int32_t id) {
  if (App::Sound()) App::Sound()->PlayEffect(id);
}
