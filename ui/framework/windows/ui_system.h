// The window manager: keeps templates and windows by name, shows and hides them in a fixed order of
// steps, and decides what is drawn above what.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/text_map.h"
#include "engine/scene/template.h"
#include "framework/assets/asset_based_system.h"
#include "ui/framework/windows/ui_layer.h"

class UIContainer;
class UIWindow;

class UISystem : public AssetBasedSystem<engine::Template> {
 public:
  static constexpr std::string_view ITEM_TAG = "UIItem";  // the tag of list items

  UISystem() { templateDir = "res://ui/"; }

  // ---- settings, from the root template ----
  Ref<engine::Template> containerTemplate;
  Ref<engine::Template> eventSystemTemplate;
  std::vector<Ref<engine::Template>> windowTemplates;  // known from the start
  int windowOrderSpan = 10;   // orders between windows of a layer; 0: windows have no canvas
  int windowOrderDivide = 5;  // a window inside a window gets this share of the span

  // ---- showing and hiding ----

  // By the name of the template. With an instance name there can be several of one template.
  UIWindow* Show(std::string_view name, const Value& param = {});
  UIWindow* Show(std::string_view templateName, engine::SceneObject* parent,
                 std::string_view instanceName, const Value& param);
  void Show(UIWindow& window, const Value& param);
  // Loads the template over frames first.
  void ShowAsync(std::string name, Value param = {});
  void ShowAsync(std::string templateName, engine::SceneObject* parent, std::string instanceName,
                 Value param);
  Task<Weak<UIWindow>> ShowAsyncCo(std::string templateName, Weak<engine::SceneObject> parent,
                                   std::string instanceName, Value param);

  void Hide(std::string_view name);
  void Hide(UIWindow* window);
  void HideAll(std::string_view except = {});  // the last shown first
  void HideAll(UILayer layer);
  void HideLevel(std::string_view except, UILayer layer);

  UIWindow* CreateWindow(std::string_view templateName, engine::SceneObject* parent,
                         std::string_view instanceName);
  Task<Weak<UIWindow>> CreateWindowAsync(std::string templateName, Weak<engine::SceneObject> parent,
                                         std::string instanceName);

  // ---- finding ----

  bool IsShowing(std::string_view name) const;
  bool IsShowing(const UIWindow* window) const;
  UIWindow* GetWindow(std::string_view name, bool showingOnly = false) const;
  template <class T>
  T* GetWindow(bool showingOnly = false) const {
    for (UIWindow* window : showingOnly ? ShowingWindows() : Windows()) {
      if (T* found = dynamic_cast<T*>(window)) return found;
    }
    return nullptr;
  }
  UIWindow* GetTopWindow() const;                 // the last shown, of any layer
  UIWindow* TopWindow() const;                    // on top of the Default layer
  std::vector<UIWindow*> ShowingWindows() const;  // in the order in which they were first shown
  std::vector<UIWindow*> Windows() const;         // all that exist, in order of registration
  static engine::SceneObject* CurrentSelectedSceneObject();

  void RegisterWindow(UIWindow* window, std::string_view name = {});
  void RemoveWindow(UIWindow* window);

  // ---- layers, made when first asked for ----

  UIContainer* GetContainer(int level);
  UIContainer* GetContainer(UILayer layer) { return GetContainer(static_cast<int>(layer)); }
  UIContainer* GetContainer(std::string_view name) const;
  void AddContainer(UIContainer* container, int level);
  UIContainer* AddContainer(int level);
  void RemoveContainer(UIContainer* container);
  void ChangeContainerLevel(UIContainer& container, int level);
  const std::map<int, Weak<UIContainer>>& Containers() const { return containers_; }
  void AddEventSystem();

  void UpdateOrder();
  bool WindowWithCanvas() const { return windowOrderSpan > 0; }

  void Init() override;
  Task<> Prepare() override;

 private:
  void OfferWindows();
  engine::SceneObject* MakeWindow(std::string_view name, engine::SceneObject* parent);
  void HideFinish(Weak<UIWindow> window);
  void UpdateCover(UIWindow& window, bool shown);
  void UpdateTopWindow();
  void NotifyMoveFront(UIWindow* window);

  std::map<int, Weak<UIContainer>> containers_;
  engine::TextMap<Weak<UIWindow>> windows_;
  std::vector<Weak<UIWindow>> showingWindows_;
  Weak<UIWindow> topWindow_;
  Weak<UIWindow> topInnerWindow_;
};
