/*
 * Creates, shows, hides and orders windows, and keeps the layers they lie in. Show finds or makes
 * a window, puts it into showingWindows_ and runs its hooks; Hide takes it out of that list at
 * once, while HideFinish does the rest when the effect is over. Two records must agree: windows_
 * knows windows by name, hidden ones too, and showingWindows_ holds the showing ones in the order
 * they were shown. Covering, sorting and the search for the top window all work from the second.
 * Layers are made when first asked for.
 */
#include "ui/framework/windows/ui_system.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointer.h"
#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/framework/windows/ui_window.h"

static const auto type = engine::Register<UISystem, SystemBase>("UISystem")
                             .Fields<&UISystem::templateDir, &UISystem::templateInitPreload,
                                     &UISystem::containerTemplate, &UISystem::eventSystemTemplate,
                                     &UISystem::windowTemplates, &UISystem::windowOrderSpan,
                                     &UISystem::windowOrderDivide>();

UISystem* App::UI() { return System<UISystem>(); }

UIWindow* BaseScript::V(std::string_view windowName) {
  // Null while there is no UISystem, so that callers needn't ask for it first.
  return App::UI() ? App::UI()->GetWindow(windowName) : nullptr;
}

ViewModelBase* BaseScript::VM(std::string_view windowName) {
  const UIWindow* window = V(windowName);
  return window ? window->ViewModel() : nullptr;
}

namespace {

constexpr int kGameName = 1001;  // a text: the title of dialogs that have none of their own

std::string Filled(std::string_view format, const Args& args) {
  return engine::text::Format(format, args);
}

engine::Canvas* CanvasAbove(const engine::SceneObject* object) {
  // Starts at the parent, so that an object's own canvas isn't taken for the one above it.
  const engine::SceneObject* parent = object ? object->Parent() : nullptr;
  return parent ? parent->GetAbove<engine::Canvas>() : nullptr;
}

// Passes over handles whose window has gone, but leaves them in the source. The result is a
// separate list, so callers can show and hide while they walk it.
std::vector<UIWindow*> Living(const auto& handles) {
  std::vector<UIWindow*> windows;
  for (const Weak<UIWindow>& window : handles) {
    if (window) windows.push_back(window.get());
  }
  return windows;
}

}  // namespace

// ---- start ----

void UISystem::Init() {
  SystemBase::Init();
  // Known templates are entered before the preloads start. Those are only started here, and Init
  // doesn't wait for them.
  for (const Ref<engine::Template>& known : windowTemplates) {
    if (known) AddTemplate(known->Name(), known);
  }
  for (const std::string& name : templateInitPreload) StartTask(PreloadTemplateAsync(name));
  OfferWindows();
}

// What the player's data asks of windows, which it can't know.
void UISystem::OfferWindows() {
  PlayerHooks::Windows& windows = DataSystem::hooks.windows;
  windows.showTip = [](const std::string& text) { UITip::ShowTip(text); };
  // Bound to this system, since the function uses it; the other hooks capture nothing.
  windows.showLoading = {this, [this](bool show) {
                           if (!show) return Hide("UILoading");
                           Show("UILoading", GetContainer(UILayer::Front5)->Owner(), "", {});
                         }};
  windows.tell = [](const std::string& text) {
    UIDialog::ShowDialog1(text, GameConfig::Text(kGameName), "", {}, UILayer::TopMost);
  };
  windows.ask = [](const std::string& text, const VoidCallback& onOk) {
    UIDialog::ShowDialog2(text, GameConfig::Text(kGameName), "", {}, "", onOk, UILayer::TopMost)
        ->SetTouchHide(false);
  };
}

Task<> UISystem::Prepare() {
  Task<> pending = LoadPendingRoutine();
  co_await pending;
  SetPrepared();
}

// ---- creating ----

UIWindow* UISystem::CreateWindow(std::string_view templateName, engine::SceneObject* parent,
                                 std::string_view instanceName) {
  // The key is the name a window is found by: the instance name if there is one, else the
  // template's. A known key returns the window that exists, moved to the given parent if it lies
  // elsewhere.
  const std::string key(instanceName.empty() ? templateName : instanceName);
  if (UIWindow* known = GetWindow(key)) {
    if (parent && known->Owner()->Parent() != parent) known->Owner()->SetParent(parent);
    return known;
  }

  engine::SceneObject* object = MakeWindow(templateName, parent);
  if (!object) {
    Log::Error(Filled("ui prefab of [ {0} ] not found.", {templateName}));
    return nullptr;
  }
  UIWindow* window = object->GetBelow<UIWindow>(true);
  if (!window) {
    Log::Error(Filled("window object [ {0} ] need UIWindow component.", {templateName}));
    return nullptr;
  }
  // Template \"UIDialog\" with instance \"UIDialog0\" names the object \"UIDialog_UIDialog0\",
  // while the window is registered as \"UIDialog0\".
  object->SetName(instanceName.empty() ? key : std::string(templateName) + "_" + key);
  RegisterWindow(window, key);
  return window;
}

// From its template, or as a copy of the window of that name that stands in the scene. What belongs
// nowhere goes into the Default layer, unless it brings a canvas of its own.
engine::SceneObject* UISystem::MakeWindow(std::string_view name, engine::SceneObject* parent) {
  engine::SceneObject* place = parent ? parent : GetContainer(UILayer::Default)->Owner();
  // A template wins over a window in the scene; the window is looked for only when no template is
  // at hand.
  const UIWindow* placed = GetTemplate(name, false) ? nullptr : GetWindow(name);
  if (placed) return placed->Owner()->Copy(place);
  const Ref<engine::Template> source = GetTemplate(name, true);
  if (!source) return nullptr;
  // Entered under this name, so that the next window of the kind finds it through the first
  // GetTemplate above.
  AddTemplate(name, source);
  engine::SceneObject* object = source->Make(place, false);
  if (!parent && object->Get<engine::Canvas>()) object->SetParent(nullptr);
  return object;
}

Task<Weak<UIWindow>> UISystem::CreateWindowAsync(std::string templateName,
                                                 Weak<engine::SceneObject> parent,
                                                 std::string instanceName) {
  // Nothing is loaded when CreateWindow will return an existing window, or when MakeWindow has one
  // of the template's name to copy.
  if (!GetWindow(instanceName.empty() ? templateName : instanceName) && !GetWindow(templateName)) {
    // Noted before the wait, because afterwards an empty handle could mean either that no parent
    // was given or that it was destroyed. Without this the window would land in the Default layer.
    const bool belongsSomewhere = static_cast<bool>(parent);
    Task<Ref<engine::Template>> load = GetTemplateAsync(templateName);
    co_await load;
    if (belongsSomewhere && !parent) co_return Weak<UIWindow>();  // its place went meanwhile
  }
  co_return Weak<UIWindow>(CreateWindow(templateName, parent.get(), instanceName));
}

// ---- showing ----

UIWindow* UISystem::Show(std::string_view name, const Value& param) {
  return Show(name, nullptr, {}, param);
}

UIWindow* UISystem::Show(std::string_view templateName, engine::SceneObject* parent,
                         std::string_view instanceName, const Value& param) {
  UIWindow* window = CreateWindow(templateName, parent, instanceName);
  if (window) Show(*window, param);
  return window;
}

void UISystem::ShowAsync(std::string name, Value param) {
  ShowAsync(std::move(name), nullptr, {}, std::move(param));
}

void UISystem::ShowAsync(std::string templateName, engine::SceneObject* parent,
                         std::string instanceName, Value param) {
  StartTask(
      ShowAsyncCo(std::move(templateName), parent, std::move(instanceName), std::move(param)));
}

Task<Weak<UIWindow>> UISystem::ShowAsyncCo(std::string templateName,
                                           Weak<engine::SceneObject> parent,
                                           std::string instanceName, Value param) {
  Task<Weak<UIWindow>> create =
      CreateWindowAsync(std::move(templateName), parent, std::move(instanceName));
  const Weak<UIWindow> window = co_await create;
  // Empty if creation failed or the parent went during the loading; nothing is shown then.
  if (window) Show(*window, param);
  co_return window;
}

// The order of these steps is what windows rely on.
void UISystem::Show(UIWindow& window, const Value& param) {
  const Ref<UIWindow> keep(&window);  // a hook may close it
  // Listed before the hooks run, so that a hook can hide the window again and IsShowing tells it
  // below. A window that is already showing isn't listed twice.
  if (!IsShowing(&window)) showingWindows_.push_back(&window);
  window.SetParam(param);
  window.OnShowBefore();
  // OnShowBefore may have hidden or destroyed the window; then it isn't activated.
  if (!window.Owner() || !IsShowing(&window)) return;
  window.Owner()->SetActive(true);
  window.MoveToFront();
  UpdateCover(window, true);
  window.WindowEffect(true, {});
  window.DoActive(true);
  window.OnShow();
  // If OnShow hid the window, nobody is told that it was shown. HideFinish relies on hasToldOfShow
  // to leave out the matching hide event too.
  if (!IsShowing(&window)) return;
  window.hasToldOfShow = true;
  window.EmitEvent(UIWindow::EVENT_SHOW, {param});
  EmitEvent(UIWindow::EVENT_SHOW, {&window, param});
}

// ---- hiding ----

void UISystem::Hide(std::string_view name) {
  for (UIWindow* window : ShowingWindows()) {
    if (window->Name() == name) return Hide(window);
  }
}

void UISystem::Hide(UIWindow* window) {
  if (!window || !IsShowing(window)) return;
  const Ref<UIWindow> keep(window);
  // Taken out first: UpdateTopWindow and UpdateCover look for what remains, and must not find this
  // window among it.
  std::erase(showingWindows_, Weak<UIWindow>(window));
  UpdateTopWindow();
  UpdateCover(*window, false);
  // The effect may end later than this call, so it gets a weak handle and doesn't keep the window
  // alive.
  window->WindowEffect(false, [this, handle = Weak<UIWindow>(window)] { HideFinish(handle); });
}

void UISystem::HideFinish(Weak<UIWindow> window) {
  if (!window || IsShowing(window.get())) return;  // closed or shown again meanwhile
  // OnHide and the listeners may close the window; this keeps the object until the method ends.
  const Ref<UIWindow> keep(window.get());
  window->Owner()->SetActive(false);
  window->OnHide();
  // Reset while it is read, so one announced show gives at most one hide event.
  if (std::exchange(keep->hasToldOfShow, false)) {
    keep->EmitEvent(UIWindow::EVENT_HIDE);
    EmitEvent(UIWindow::EVENT_HIDE, {keep});
  }
  // The handle is tested again, since a listener may have closed the window.
  if (!window || !window->closeWhenHide) return;
  RemoveWindow(window.get());   // its name is free at once,
  window->Owner()->Destroy(0);  // but what its button set off still comes to its end
}

void UISystem::HideAll(std::string_view except) {
  // Last shown goes first. An empty exception hides everything.
  const std::vector<UIWindow*> showing = ShowingWindows();
  for (auto window = showing.rbegin(); window != showing.rend(); ++window) {
    if (except.empty() || (*window)->Name() != except) Hide(*window);
  }
}

void UISystem::HideAll(UILayer layer) { GetContainer(layer)->HideAll(); }

void UISystem::HideLevel(std::string_view except, UILayer layer) {
  for (engine::SceneObject* child : GetContainer(layer)->Owner()->Children()) {
    UIWindow* window = child->Get<UIWindow>();
    if (window && window->Name() != except) window->Hide();
  }
}

// ---- finding ----

bool UISystem::IsShowing(std::string_view name) const { return GetWindow(name, true) != nullptr; }

bool UISystem::IsShowing(const UIWindow* window) const {
  return window && std::any_of(showingWindows_.begin(), showingWindows_.end(),
                               [window](const auto& one) { return one.get() == window; });
}

UIWindow* UISystem::GetWindow(std::string_view name, bool showingOnly) const {
  // The register also holds hidden windows; with showingOnly the showing list is searched instead.
  if (!showingOnly) return windows_.Get(name).get();
  for (UIWindow* window : ShowingWindows()) {
    if (window->Name() == name) return window;
  }
  return nullptr;
}

UIWindow* UISystem::GetTopWindow() const {
  // The window shown last, in whatever layer; TopWindow gives the one that UpdateTopWindow settled
  // on.
  const std::vector<UIWindow*> showing = ShowingWindows();
  return showing.empty() ? nullptr : showing.back();
}

UIWindow* UISystem::TopWindow() const { return topWindow_.get(); }

std::vector<UIWindow*> UISystem::ShowingWindows() const { return Living(showingWindows_); }

std::vector<UIWindow*> UISystem::Windows() const {
  std::vector<UIWindow*> windows;
  for (const auto& entry : windows_) {
    if (entry.value) windows.push_back(entry.value.get());
  }
  return windows;
}

engine::SceneObject* UISystem::CurrentSelectedSceneObject() {
  const engine::EventSystem* events = engine::EventSystem::Current();
  return events ? events->Selected() : nullptr;
}

void UISystem::RegisterWindow(UIWindow* window, std::string_view name) {
  if (!window) return;
  // Without a name the window goes by that of its object, as with those that a container finds
  // lying in it.
  window->SetName(name.empty() ? window->Owner()->Name() : std::string(name));
  windows_.Set(window->Name(), window);
}

void UISystem::RemoveWindow(UIWindow* window) {
  if (!window) return;
  const Weak<UIWindow> handle(window);  // the window may be on its way out: compare handles
  const Weak<UIWindow>* registered = windows_.Find(window->Name());
  // Another window may have been registered under this name since; its entry stays.
  if (registered && *registered == handle) windows_.Remove(window->Name());
  // A window removed while still showing must uncover the others here, as it didn't pass through
  // Hide.
  if (std::erase(showingWindows_, handle) > 0) UpdateCover(*window, false);
}

// ---- what is drawn above what ----

// Whether one of them is the other, or lies inside it.
static bool AreNested(const UIWindow& a, const UIWindow& b) {
  return a.Owner()->IsBelow(*b.Owner()) || b.Owner()->IsBelow(*a.Owner());
}

// A top window makes the others of its layer invisible, but not what it holds. When it goes, those
// come back that were shown since the top window before it.
void UISystem::UpdateCover(UIWindow& window, bool shown) {
  if (shown) {
    if (window.isTopWindow) {
      for (UIWindow* other : ShowingWindows()) {
        if (!AreNested(*other, window) && other->ShowLevel() == window.ShowLevel()) {
          other->Render(false);
        }
      }
    }
    // It may have been made invisible itself by an earlier top window.
    window.Render(true);
    return;
  }
  if (!window.isTopWindow) return;
  const std::vector<UIWindow*> showing = ShowingWindows();
  // Say A, top window T1, B and top window T2 were shown in this order in one layer. When T2 goes,
  // B and T1 become visible and the walk stops; A stays covered by T1.
  for (auto other = showing.rbegin(); other != showing.rend(); ++other) {
    if (*other == &window || (*other)->ShowLevel() != window.ShowLevel()) continue;
    (*other)->Render(true);
    if ((*other)->isTopWindow) return;
  }
}

namespace {

// Windows inside a window share the span that it has among its own neighbours.
int SpanOf(const engine::Canvas& canvas, int span, int divide) {
  // With a span of 100 and a divisor of 10, windows directly in a container get 100, those inside
  // such a window's canvas 10, and those one canvas deeper 1. A divisor below 1 counts as 1, which
  // avoids dividing by zero.
  if (canvas.Owner()->Get<UIContainer>()) return span;
  const engine::Canvas* above = CanvasAbove(canvas.Owner());
  return above ? SpanOf(*above, span, divide) / std::max(divide, 1) : span;
}

}  // namespace

void UISystem::UpdateOrder() {
  if (!WindowWithCanvas()) return;
  std::map<const engine::Canvas*, std::vector<UIWindow*>> nested;  // found once for each canvas
  for (UIWindow* window : ShowingWindows()) {
    const engine::Canvas* canvas = CanvasAbove(window->Owner());
    if (!canvas || !window->Owner()->IsActiveInScene()) continue;
    if (canvas->Owner()->Get<UIContainer>()) {
      // Directly in a layer, the place among the siblings decides. In layer 2 the base is 2000,
      // the sorting order of the container's canvas.
      window->UpdateSortingOrder(canvas->SortingOrder(), window->Owner()->SiblingIndex(),
                                 windowOrderSpan);
      continue;
    }
    std::vector<UIWindow*>& below = nested[canvas];
    if (below.empty()) below = canvas->Owner()->GetAll<UIWindow>();
    const auto found = std::find(below.begin(), below.end(), window);
    // Inside another window, the place among all windows below that canvas counts instead; one
    // that isn't found there counts as first.
    const int index = found == below.end() ? 0 : static_cast<int>(found - below.begin());
    window->UpdateSortingOrder(canvas->SortingOrder(), index,
                               SpanOf(*canvas, windowOrderSpan, windowOrderDivide));
  }
  UpdateTopWindow();
}

void UISystem::UpdateTopWindow() {
  const std::vector<UIWindow*> showing = ShowingWindows();
  // Searched from the last shown backwards, passing over windows outside any container and those
  // whose ShowLevel isn't 0. If none is left, the previous top window stays noted.
  const auto found = std::find_if(showing.rbegin(), showing.rend(), [](const UIWindow* window) {
    return window->Owner()->GetAbove<UIContainer>() && window->ShowLevel() == 0;
  });
  if (found == showing.rend()) return;

  const engine::Canvas* canvas = CanvasAbove((*found)->Owner());
  // If the canvas above belongs to a window, that outer window is the top one and the window found
  // is its inner one.
  UIWindow* outer = canvas ? canvas->Owner()->Get<UIWindow>() : nullptr;
  UIWindow* top = outer ? outer : *found;
  UIWindow* inner = outer ? *found : nullptr;
  // Controls are told only of a change, so calling this repeatedly costs no extra notices. One
  // call tells at most one of the two windows.
  if (top != topWindow_.get()) {
    topWindow_ = top;
    NotifyMoveFront(top);
  } else if (inner != topInnerWindow_.get()) {
    topInnerWindow_ = inner;
    NotifyMoveFront(inner);
  }
}

void UISystem::NotifyMoveFront(UIWindow* window) {
  if (!window) return;
  for (BaseCtrl* control : CommonUtil::ComponentsInChildren<BaseCtrl>(window->Owner(), true)) {
    control->OnMoveFront();
  }
}

// ---- layers ----

void UISystem::AddContainer(UIContainer* container, int level) {
  if (!container) return;
  // The level is read from the canvas. The lookup may leave an empty entry behind, which
  // GetContainer treats like a missing one.
  if (!containers_[container->Level()]) {
    container->SetLevel(level);
    container->Owner()->SetName("UIContainer" + std::to_string(level));
    containers_[level] = container;
  } else if (container->Level() != level) {
    ChangeContainerLevel(*container, level);
  }
  if (!engine::EventSystem::Current()) AddEventSystem();
}

void UISystem::ChangeContainerLevel(UIContainer& container, int level) {
  // Two containers can't share a level: the one that asks stays where it is.
  if (containers_[level]) {
    Log::Warning(Filled("ChangeContainerLevel: Container[{0}] existed.", {level}));
    return;
  }
  // Must come before SetLevel, after which Level() would give the new level and the old entry
  // would remain.
  containers_.erase(container.Level());
  container.SetLevel(level);
  container.Owner()->SetName("UIContainer" + std::to_string(level));
  containers_[level] = &container;
}

namespace {

// Without its template a layer still has to be there: every window lies in one.
engine::SceneObject* PlainContainer() {
  engine::SceneObject* object = engine::SceneObject::Create("UIContainer", nullptr, false);
  // Canvas and scaler are added before the container, whose Init looks for both on its own object.
  object->Add<engine::Canvas>();
  object->Add<engine::CanvasScaler>();
  object->Add<UIContainer>();
  object->SetActive(true);
  return object;
}

}  // namespace

UIContainer* UISystem::AddContainer(int level) {
  // UIContainer::Init takes no arguments, so the level reaches it through the static field. The
  // destructor sets it back to 0 on leaving, so that containers made by a scene don't inherit it.
  struct Level {  // the new container registers itself at this level while it is made
    explicit Level(int level) { UIContainer::currentContainerLevel = level; }
    ~Level() { UIContainer::currentContainerLevel = 0; }
  } current(level);
  if (!containerTemplate) containerTemplate = GetTemplate("UIContainer", true);
  engine::SceneObject* object = containerTemplate ? containerTemplate->Make() : PlainContainer();
  object->MoveToFront();
  return object->Get<UIContainer>();
}

UIContainer* UISystem::GetContainer(int level) {
  const auto found = containers_.find(level);
  // An entry whose container was destroyed counts as missing, and a new one is made for that
  // level.
  return found != containers_.end() && found->second ? found->second.get() : AddContainer(level);
}

UIContainer* UISystem::GetContainer(std::string_view name) const {
  for (const auto& [level, container] : containers_) {
    if (container && container->Owner()->Name() == name) return container.get();
  }
  return nullptr;
}

void UISystem::RemoveContainer(UIContainer* container) {
  if (!container) return;
  std::erase_if(containers_, [handle = Weak<UIContainer>(container)](const auto& entry) {
    // Handles that have become empty are cleared out on the same occasion.
    return entry.second == handle || !entry.second;
  });
}

void UISystem::AddEventSystem() {
  if (!eventSystemTemplate) {
    engine::SceneObject::Create("EventSystem")->Add<engine::EventSystem>();
  } else {
    eventSystemTemplate->Make();
  }
  if (engine::EventSystem* events = engine::EventSystem::Current()) {
    // AddContainer makes an event system only when there is none; kept across scenes, this one
    // serves the next scene too.
    events->Owner()->KeepAcrossScenes();
  }
}
