// The scenes. One is open at a time; it is a tree of objects below the root, read from a file in
// assets/scenes or from a bundle. Objects that were marked to be kept survive the change.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/scene_object.h"

namespace engine {

class Template;
class TemplateMaker;

// A scene on its way.
class SceneLoad : public Object {
 public:
  explicit SceneLoad(std::string name);
  ~SceneLoad() override;

  // 0 to 1. It stays at 0.9 while the activation is held back.
  float Progress() const { return progress_; }
  bool IsDone() const { return done_; }
  bool Failed() const { return failed_; }  // there is no such scene: the open one stays
  void HoldActivation(bool hold) { held_ = hold; }

 private:
  friend class SceneManager;
  std::string name_;
  Ref<Template> scene_;
  std::unique_ptr<TemplateMaker> maker_;
  size_t made_ = 0;  // children of the scene
  float progress_ = 0;
  bool held_ = false;
  bool done_ = false;
  bool failed_ = false;
};

class SceneManager {
 public:
  static const std::string& Current();  // empty before the first
  static bool Exists(std::string_view name);

  // At once: what belongs to the present scene is destroyed, then the new one is there. False, with
  // a log line, when there is no such scene.
  static bool Open(std::string_view name);
  // Over frames. A later call replaces one that is still on its way.
  static Ref<SceneLoad> OpenOverFrames(std::string_view name);

  // Above all others; it is always there and has no scripts.
  static SceneObject& Root();

  // Scripts in the whole scene, in hierarchy order.
  template <class T>
  static T* Find(bool withInactive = false) {
    return Root().GetBelow<T>(withInactive);
  }
  template <class T>
  static std::vector<T*> FindAll(bool withInactive = false) {
    return Root().GetAll<T>(withInactive);
  }

  // Scenes that a bundle brings, by name. They go before files.
  static void AddScene(std::string name, Ref<Template> scene);
  static void RemoveScene(std::string_view name);

  // What happens to the whole program, told to all scripts.
  static void SetPaused(bool paused);
  static void SetFocused(bool focused);
  static void TellQuitting();

  // ---- the frame loop's part ----
  static void RunFixedSteps(float realSeconds);
  static void RunStarted();  // the scripts whose Started is due
  static void RunFrame();
  static void RunAfterFrame();
  static void RemoveDestroyed();
  static bool WantsFrames();  // one of the scripts does
  static bool IsLoading();
  static void Clear();  // destroys everything, kept objects too

 private:
  friend class Script;
  friend class SceneObject;
  static void Leave(const SceneObject* next);  // destroys what belongs to the present scene
  static void AdvanceLoad();
  static void DropLoad();
  static void Tell(std::string_view hook, const std::function<void(Script&)>& call);
  static void AddToFrames(Script& script);
  static void Run(void (Script::*hook)(), std::string_view name, bool Script::*wanted);
  static void RemoveLater(SceneObject& object);
  static void RemoveLater(Script& script);
  static void RunLastHooks();
};

}  // namespace engine
