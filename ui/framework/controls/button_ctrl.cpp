/*
 * Turns pointer and submit events into press, release and cancel, and these into an activation.
 * Init hooks the object's PointerEvent to the OnPointer methods; they drive the virtual OnBtnDown,
 * OnBtnUp and OnBtnCancel, which share the flag down_ and call Activate on the press or on the
 * release. Activate plays the sound, tells the window, and then reaches either the template's
 * listeners or the bound command and the handler method. ButtonCtrlEx wraps the same three steps
 * and adds a look to each.
 */
#include "ui/framework/controls/button_ctrl.h"

#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/register_ui.h"
#include "engine/ui/virtual_input.h"
#include "framework/core/app.h"
#include "framework/core/reflection.h"
#include "framework/sound/sound_system.h"
#include "ui/framework/binding/describe.h"
#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/ui_window.h"

using engine::PointerData;

// Activate and OnBtnDown are registered because the timed calls below name them by string;
// renaming either means changing those strings too.
static const auto type =
    engine::Register<ButtonCtrl, BaseCtrl>("ButtonCtrl")
        .Fields<&ButtonCtrl::activateInterval, &ButtonCtrl::checkClickTime,
                &ButtonCtrl::activateWhenUp, &ButtonCtrl::isOK, &ButtonCtrl::isCancel,
                &ButtonCtrl::virtualButton, &ButtonCtrl::notifyUpDown, &ButtonCtrl::soundId,
                &ButtonCtrl::onClick, &ButtonCtrl::staticClickParam>()
        .Property<&ButtonCtrl::Interactable, &ButtonCtrl::SetInteractable>()
        .Properties<&ButtonCtrl::Click>()
        .Property<&ButtonCtrl::ClickParam, &ButtonCtrl::SetClickParam>()
        .Static("InteractableProperty", &ButtonCtrl::InteractableProperty)
        .Static("EnabledProperty", &ButtonCtrl::InteractableProperty)
        .Static("ClickProperty", &ButtonCtrl::ClickProperty)
        .Static("ClickParamProperty", &ButtonCtrl::ClickParamProperty)
        .Methods<&ButtonCtrl::Activate, &ButtonCtrl::OnBtnDown>();
static const auto typeEx =
    engine::Register<ButtonCtrlEx, ButtonCtrl>("ButtonCtrlEx")
        .Fields<&ButtonCtrlEx::onDown, &ButtonCtrlEx::onUp, &ButtonCtrlEx::onCancel,
                &ButtonCtrlEx::pressColor, &ButtonCtrlEx::colorEffect>();

static const bool extended = [] {
  engine::template_rules::Extend("Button", {"ButtonCtrl"});
  return true;
}();

const Ref<DependencyProperty> ButtonCtrl::InteractableProperty =
    Describe<bool>("Interactable", {.initial = true});
// Void makes ModeOf in the template bindings choose the mode Command for a click binding that has
// no extra word.
const Ref<DependencyProperty> ButtonCtrl::ClickProperty = Describe<void>("Click");
const Ref<DependencyProperty> ButtonCtrl::ClickParamProperty = Describe<Value>("ClickParam");

void ButtonCtrl::Init() {
  BaseCtrl::Init();
  PointerEvent& pointer = *Owner()->GetOrAdd<PointerEvent>();
  // The lambdas go through virtual methods, so a subclass changes a reaction by overriding and
  // need not touch PointerEvent.
  pointer.onPointerDown = [this](PointerData& data) { OnPointerDown(data); };
  pointer.onPointerUp = [this](PointerData& data) { OnPointerUp(data); };
  pointer.onPointerEnter = [this](PointerData& data) { OnPointerEnter(data); };
  pointer.onPointerExit = [this](PointerData& data) { OnPointerExit(data); };
  pointer.onPointerClick = [this](PointerData& data) { OnPointerClick(data); };
}

// ---- what counts as a press ----

void ButtonCtrl::OnPointerDown(PointerData& data) {
  letGo_ = false;
  if (checkClickTime > 0) {
    // down_ stays false until the delay has run. With checkClickTime 0.5, a click after 0.3
    // cancels the waiting call, finds down_ false and does nothing.
    CallLater("OnBtnDown", checkClickTime);
  } else {
    OnBtnDown();
  }
}

// A press that ends elsewhere, or in a drag of something else, is never followed by a click.
void ButtonCtrl::OnPointerUp(PointerData& data) {
  letGo_ = data.dragging && data.dragObject.get() != Owner();
  // After a drag of something else down_ stays set, so that a later OnBtnCancel still gets past
  // its check and tells of the end.
  if (!letGo_ && !(data.hovered && data.hovered->IsBelow(*Owner()))) down_ = false;
}

void ButtonCtrl::OnPointerClick(PointerData& data) {
  if (checkClickTime > 0) CancelCalls("OnBtnDown");
  if (down_) OnBtnUp();
}

void ButtonCtrl::OnSubmit(engine::EventData& data) {
  // Press and release in one go, without the wait of checkClickTime. A repetition started here is
  // stopped at once by OnBtnUp.
  OnBtnDown();
  OnBtnUp();
}

void ButtonCtrl::OnBtnDown() {
  down_ = true;
  if (!activateWhenUp) {
    // Scheduled before the first Activate, so a cancel which that call brings about stops the
    // repetition too. An interval of 0.2 activates at 0, 0.2, 0.4 and so on while held.
    if (Multiple()) CallRepeatedly("Activate", activateInterval, activateInterval);
    Activate();
  }
  if (!virtualButton.empty()) engine::VirtualInput::SetButtonDown(virtualButton);
  Notify("Down", "down");
}

void ButtonCtrl::OnBtnUp() {
  const Ref<ButtonCtrl> keep(this);
  // Cleared before Activate: if that leads to Exit, OnBtnCancel finds nothing pressed and sends no
  // "cancel" besides the "up".
  down_ = false;
  if (Multiple()) CancelCalls("Activate");
  if (activateWhenUp) Activate();
  if (!virtualButton.empty()) engine::VirtualInput::SetButtonUp(virtualButton);
  Notify("Up", "up");
}

void ButtonCtrl::OnBtnCancel() {
  // The timers go before the check of down_, since a press still waiting for checkClickTime has
  // not set it yet.
  if (checkClickTime > 0) CancelCalls("OnBtnDown");
  if (Multiple()) CancelCalls("Activate");
  if (!down_) return;
  if (letGo_) down_ = false;  // else the pointer may still come back and be released here
  if (!virtualButton.empty()) engine::VirtualInput::SetButtonUp(virtualButton);
  // The window's handler is the same as for a release; only the event name tells the two apart.
  Notify("Up", "cancel");
}

void ButtonCtrl::LetGo() {
  // Set first, so that OnBtnCancel clears down_ and a click that still arrives does nothing.
  letGo_ = true;
  OnBtnCancel();
}

// ---- what a press does ----

void ButtonCtrl::Activate() {
  const engine::Button* button = Owner()->Get<engine::Button>();
  // Stands before the sound, so a button that is off stays silent; OnBtnDown and OnBtnUp still
  // press virtualButton and notify.
  if (!Interactable() || (button && !button->IsInteractable())) return;
  const Ref<ButtonCtrl> keep(this);  // its window may close on the way: the rest still runs
  const Ref<UIWindow> window(Window());
  // An object named Buy gives OnBuy. Name and hearer are settled here, before OnOK or OnCancel can
  // change where the button stands.
  const std::string handler = "On" + Owner()->Name();
  const Ref<BaseCtrl> hearer(Hearer(handler));
  SoundSystem* sound = soundId == "0" || App::Stopped() ? nullptr : App::Sound();
  if (sound) {
    soundId.empty() ? sound->Click() : sound->PlayEffect(soundId);
  }
  if (window && isOK) window->OnOK();
  if (window && isCancel) window->OnCancel();
  if (onClick.HasCall()) {
    onClick.Invoke(Owner());
    return;
  }
  // Whoever reads Click on this notice gets the parameter from GetClickParam().
  PC(ClickProperty->propertyName);
  ReflectionUtil::GetMemberValue(hearer, handler);
}

BaseCtrl* ButtonCtrl::Hearer(const std::string& method) const {
  UIWindow* window = Window();
  // Climbs from the button towards the window, so the nearest page with the method wins and pages
  // without it are passed over.
  for (const engine::SceneObject* node = Owner(); node; node = node->Parent()) {
    PageBase* page = node->Get<PageBase>();
    if (page && TypeMemberCache::GetMember(*page, method)) return page;
    // Comes after the page check, so a page on the window's own object is still asked before the
    // window. Without a window only the button's own object is looked at.
    if (!window || node == window->Owner()) break;
  }
  return window && TypeMemberCache::GetMember(*window, method) ? window : nullptr;
}

void ButtonCtrl::Notify(std::string_view windowSuffix, std::string_view event) {
  if (!notifyUpDown || !Owner()) return;
  // For an object named Save, "Down" gives OnSaveDown.
  const std::string handler = "On" + Owner()->Name() + std::string(windowSuffix);
  ReflectionUtil::GetMemberValue(Hearer(handler), handler);
  EmitEvent(event, {this});
}

bool ButtonCtrl::Interactable() const { return engine::ToBool(GetProperty(*InteractableProperty)); }

void ButtonCtrl::SetInteractable(bool on) {
  // Without an object only the property is stored; Activate checks that as well as the engine
  // button.
  if (engine::Button* button = Owner() ? Owner()->Get<engine::Button>() : nullptr) {
    button->SetInteractable(on);
  }
  SetProperty(*InteractableProperty, on);
}

Value ButtonCtrl::GetClickParam() const {
  return staticClickParam.empty() ? ClickParam() : Value(staticClickParam);
}

// ---- the pressed look ----

void ButtonCtrlEx::Init() {
  ButtonCtrl::Init();
  if (const engine::Image* image = Owner()->Get<engine::Image>()) normalColor_ = image->GetColor();
  // The press changes only the colour: with a normal alpha of 100, the default pressColor becomes
  // 128, 128, 128, 100.
  pressColor.a = normalColor_.a;
}

void ButtonCtrlEx::Show(engine::TemplateEvent& event, bool pressed) {
  if (!Owner()) return;
  // Each event is replaced on its own: with a listener for onDown alone, the release still sets
  // scale and colour.
  if (event.HasCall()) {
    event.Invoke(Owner());
    return;
  }
  const float scale = pressed ? 1.2f : 1;
  Owner()->SetLocalScale({scale, scale, scale});
  engine::Image* image = colorEffect ? Owner()->Get<engine::Image>() : nullptr;
  if (image) image->SetColor(pressed ? pressColor : normalColor_);
}

void ButtonCtrlEx::OnBtnDown() {
  ButtonCtrl::OnBtnDown();
  Show(onDown, true);
}
void ButtonCtrlEx::OnBtnUp() {
  ButtonCtrl::OnBtnUp();
  Show(onUp, false);
}
void ButtonCtrlEx::OnBtnCancel() {
  ButtonCtrl::OnBtnCancel();
  // Runs even where the base returned early because nothing was pressed, as when a pointer merely
  // passes over.
  Show(onCancel, false);
}
