// The root of the running program: it prepares the framework's systems one after another, opens the
// scenes and gives every frame to the rest. One object that survives all scene changes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "framework/core/base_script.h"
#include "framework/core/language.h"

class AssetSystem;
class ConfigSystem;
class DataSystem;
class NetSystem;
class PluginSystem;
class SDKSystem;
class SoundSystem;
class UISystem;

// How the design size is fitted to the screen.
enum class ResolutionPolicy { None, ShowAll, NoBorder, FixedWidth, FixedHeight };

class App : public BaseScript {
 public:
  // ---- settings, from the template of the root ----
  engine::Vec2 designSize{1280, 720};
  ResolutionPolicy resolutionPolicy = ResolutionPolicy::ShowAll;
  int frameRate = 30;
  std::vector<LanguageCode> supportedLanguages{LanguageCode::English,
                                               LanguageCode::ChineseSimplified};
  std::string updateSceneName;  // opened first, to fetch updates; empty for none
  std::string startSceneName;   // opened when everything is prepared
  float waitStartSec = 0;       // but not before this time has passed
  bool testOpenScene = false;   // opens no scene by itself
  bool testVersion = false;     // says so in the version label

  // ---- the running program ----

  // Builds the root from its template. The first use of Instance or of a system does it too.
  static App* Launch();
  static App* Instance();     // null while the systems' Init runs, and once the program ends
  static bool Started();      // all systems are prepared
  static bool StartFailed();  // one of them can't be: the screen says why
  static bool Stopped();      // there is no root: not yet or no longer
  static Task<> WaitStart();

  // ---- the systems ----

  static UISystem* UI();
  static AssetSystem* Asset();
  static ConfigSystem* Config();
  static DataSystem* Data();
  static NetSystem* Net();
  static SDKSystem* SDK();
  static PluginSystem* Plugin();
  static SoundSystem* Sound();

  // The one behind each name above: the room that defines a system defines its accessor, as
  //   SoundSystem* App::Sound() { return System<SoundSystem>(); }
  template <class T>
  static T* System() {
    static Weak<T> system;
    if (!system) {
      const App* app = Instance();
      system = app ? app->Owner()->Get<T>() : nullptr;
    }
    return system;
  }

  // Systems by name; without one, a system is named after its class. One that is added after the
  // start is prepared at once.
  SystemBase* AddSystem(SystemBase& system, std::string name = {});
  template <class T>
  T* AddSystem(std::string name = {}) {
    T* system = Owner()->Add<T>();
    AddSystem(*system, std::move(name));
    return system;
  }
  SystemBase* GetSystem(std::string_view name) const;
  void RemoveSystem(SystemBase& system);

  // ---- scenes ----

  // The start scene opens at the second count: the delay is over, and everything is prepared (or
  // the update scene has done its work).
  static void AddStartSceneCount();
  static void StartScene();

  // Replaces the scene; with `loading` over the loading scene and its progress bar.
  static void ChangeScene(const std::string& name, bool loading = false);
  static Task<> ChangeSceneAsync(std::string name, bool loading = false);

  // ---- for tests ----

  // Launches with a root that the caller has furnished with the systems it needs.
  static App* Launch(engine::SceneObject& root);
  // Destroys the root and forgets it, so that the next use launches again.
  static void Shutdown();

 private:
  void UpdateLogic() override;       // emits "update"
  void FixedUpdateLogic() override;  // emits "fixedUpdate"
  void OnQuitting() override;

  void Begin();
  Task<> Start();
  Task<> CountAfterDelay();
  Task<bool> PrepareSystems();  // false when one fails: the rest rely on it
  bool BeginChange(const std::string& name);
  struct PendingScene;
  Task<> LoadSceneAsync(std::string name);

  static inline Weak<App> instance_;
  static inline bool launched_ = false;

  std::vector<Weak<SystemBase>> systems_;
  bool started_ = false;
  bool startFailed_ = false;
  std::string pendingScene_;
  int startSceneCount_ = 0;
};
