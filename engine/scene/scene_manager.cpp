/*
 * Holds the open scene as a tree below one root and runs its scripts frame by frame. A change of
 * scene destroys the old children, runs their last hooks and then wakes the new ones, either at
 * once through Open or in steps through AdvanceLoad. What is destroyed waits in the lost lists for
 * RunLastHooks, then in the gone lists until RemoveDestroyed lets it go. RemoveDestroyed also
 * shortens the script list that Run walks by a fixed count, so neither it nor Clear may be called
 * from a frame hook.
 */
#include "engine/scene/scene_manager.h"

#include <algorithm>
#include <map>

#include "engine/core/log.h"
#include "engine/platform/files.h"
#include "engine/scene/template.h"
#include "engine/scene/template_maker.h"

namespace engine {
namespace {

constexpr float kFixedStep = 0.02f;   // seconds
constexpr float kLongestStep = 0.2f;  // is made up for: a stall must not cause the next one

struct State {
  Ref<SceneObject> root;
  std::string current;
  std::map<std::string, Ref<Template>, std::less<>> bundled;
  Ref<SceneLoad> loading;
  bool paused = false;
  bool focused = true;
  // Time not yet used up by fixed steps.
  float fixedTime = 0;

  std::vector<Ref<Script>> scripts;   // those that want frames, in the order of being enabled
  std::vector<Ref<Script>> starting;  // whose OnStarted is due

  // What was destroyed in this frame: first the last hooks run, then the memory goes.
  std::vector<Ref<SceneObject>> lostObjects, goneObjects;
  std::vector<Ref<Script>> lostScripts, goneScripts;
};

State& Scene() {
  static State* state = new State;  // never destroyed: scripts may outlive every static object
  return *state;
}

std::string FileOf(std::string_view name) {
  return Files::ShippedFolder() + "scenes/" + std::string(name) + ".xml";
}

Ref<Template> FindScene(std::string_view name) {
  const auto bundled = Scene().bundled.find(name);
  if (bundled != Scene().bundled.end()) return bundled->second;
  const Ref<Template> scene = Template::Load(FileOf(name));
  if (!scene) Log::Error("there is no scene named " + std::string(name));
  return scene;
}

}  // namespace

SceneLoad::SceneLoad(std::string name) : name_(std::move(name)) {}
SceneLoad::~SceneLoad() = default;

SceneObject& SceneManager::Root() {
  if (!Scene().root) {
    // Made at the first use. Its flag is set by hand, because it has no parent to take it from;
    // for the same reason SetActive and Destroy do nothing on it.
    Scene().root = Ref<SceneObject>::Adopt(new SceneObject);
    Scene().root->name_ = "Root";
    Scene().root->activeInScene_ = true;
  }
  return *Scene().root;
}

// ---- opening ----

const std::string& SceneManager::Current() { return Scene().current; }

bool SceneManager::Exists(std::string_view name) {
  return Scene().bundled.contains(name) || Files::Exists(FileOf(name));
}

bool SceneManager::Open(std::string_view name) {
  // Looked up before anything is touched, so a wrong name leaves the open scene and a load on its
  // way as they are.
  const Ref<Template> scene = FindScene(name);
  if (!scene) return false;
  DropLoad();
  // Set before Leave, so the last hooks of the old scene already read the new name.
  Scene().current = name;
  Leave(nullptr);
  scene->Make();
  return true;
}

void SceneManager::Leave(const SceneObject* next) {
  // Children returns a copy, which this loop needs because Destroy takes the object out of the
  // root's own list. The lost list keeps the destroyed ones in memory meanwhile.
  for (SceneObject* object : Root().Children()) {
    if (!object->kept_ && object != next) object->Destroy();
  }
  RunLastHooks();  // the old scene says goodbye before the new one wakes
}

Ref<SceneLoad> SceneManager::OpenOverFrames(std::string_view name) {
  DropLoad();
  Scene().loading = Make<SceneLoad>(std::string(name));
  return Scene().loading;
}

void SceneManager::DropLoad() {
  // Taken out of the state first, so that code run by Destroy finds no load on its way and may
  // begin another.
  const Ref<SceneLoad> load = std::exchange(Scene().loading, nullptr);
  if (!load) return;
  if (load->maker_) load->maker_->Top().Destroy();
  // Failed loads count as done too, so whoever waits for IsDone doesn't wait forever.
  load->failed_ = load->done_ = true;
}

// One step: reads the file, makes one child of the scene, or changes over.
void SceneManager::AdvanceLoad() {
  const Ref<SceneLoad> load = Scene().loading;
  if (!load) return;
  if (!load->scene_) {
    load->scene_ = FindScene(load->name_);
    if (!load->scene_) return DropLoad();
    load->maker_ = std::make_unique<TemplateMaker>(load->scene_->Root(), nullptr);
  } else if (load->made_ < load->maker_->ChildCount()) {
    load->maker_->MakeChild(load->made_++);
    // The children share the first 0.9: after three of four, progress is 0.9 * 0.75 = 0.675. The
    // count can't be zero in this branch.
    const auto share = static_cast<double>(load->made_) / load->maker_->ChildCount();
    load->progress_ = static_cast<float>(0.9 * share);
  } else if (load->held_) {
    load->progress_ = 0.9f;
  } else {
    // Cleared before any hook runs: one that opens another scene would otherwise make DropLoad
    // destroy the scene that is just coming in.
    Scene().loading = nullptr;
    Scene().current = load->name_;
    // The top of the new scene is handed over so that Leave spares it.
    Leave(&load->maker_->Top());
    load->maker_->Finish(true);
    load->progress_ = 1;
    load->done_ = true;
  }
}

void SceneManager::AddScene(std::string name, Ref<Template> scene) {
  Scene().bundled[std::move(name)] = std::move(scene);
}

void SceneManager::RemoveScene(std::string_view name) {
  // Searched first, because a map's erase doesn't take a string_view before C++23.
  const auto found = Scene().bundled.find(name);
  if (found != Scene().bundled.end()) Scene().bundled.erase(found);
}

// ---- the whole program ----

void SceneManager::Tell(std::string_view hook, const std::function<void(Script&)>& call) {
  // The list is a copy made beforehand, so hooks may change the tree. A script that an earlier
  // hook destroyed is skipped; inactive ones are told as well.
  for (const Ref<Script>& script : Root().AllScripts()) {
    if (script->created_ && script->IsAlive()) Guarded(hook, [&] { call(*script); });
  }
}

void SceneManager::SetPaused(bool paused) {
  // The new value is stored before the hooks run, and setting the same value again tells nobody.
  if (std::exchange(Scene().paused, paused) == paused) return;
  Tell("OnPaused", [paused](Script& script) { script.OnPaused(paused); });
}

void SceneManager::SetFocused(bool focused) {
  if (std::exchange(Scene().focused, focused) == focused) return;
  Tell("OnFocused", [focused](Script& script) { script.OnFocused(focused); });
}

void SceneManager::TellQuitting() {
  Tell("OnQuitting", [](Script& script) { script.OnQuitting(); });
}

// ---- frames ----

void SceneManager::AddToFrames(Script& script) {
  // A script that is enabled twice before its start is listed here twice; RunStarted passes over
  // the second entry.
  if (!script.started_) Scene().starting.push_back(&script);
  // Without this flag a script enabled again would be listed twice and get each hook twice a
  // frame.
  if (std::exchange(script.listed_, true)) return;
  Scene().scripts.push_back(&script);
}

void SceneManager::RunFixedSteps(float realSeconds) {
  // A stall of 1 s adds just 0.2 s, about ten steps. A rest shorter than a step is carried over:
  // 0.05 s gives two steps and leaves about 0.01 s.
  Scene().fixedTime += std::min(realSeconds, kLongestStep);
  while (Scene().fixedTime >= kFixedStep) {
    Scene().fixedTime -= kFixedStep;
    // A load advances once per fixed step. Ten children take twelve steps: one to read the scene,
    // ten to make them, one to change over.
    AdvanceLoad();
    // Run passes over scripts that haven't started, so their first fixed step comes after a
    // RunStarted.
    Run(&Script::OnFixedStep, "OnFixedStep", &Script::fixedSteps_);
  }
}

void SceneManager::RunStarted() {
  // Scripts that others bring along when they start are started right away too.
  std::vector<Ref<Script>>& starting = Scene().starting;
  for (size_t i = 0; i < starting.size(); ++i) {
    // Copied, because OnStarted may add to the list and so move its storage.
    const Ref<Script> script = starting[i];
    // An inactive script loses its place here and has to come through AddToFrames again.
    if (script->started_ || !script->IsActiveAndEnabled()) continue;
    // Set before the hook, so that disabling and enabling the script inside it doesn't start it
    // again.
    script->started_ = true;
    script->RunHook(&Script::OnStarted, "OnStarted");
  }
  starting.clear();
}

void SceneManager::RunFrame() {
  RunStarted();
  Run(&Script::OnFrame, "OnFrame", &Script::frames_);
  // Starts what the hooks above brought along. Their first OnFrame comes with the next frame, but
  // OnAfterFrame can still reach them in this one.
  RunStarted();
}

void SceneManager::RunAfterFrame() {
  RunStarted();
  Run(&Script::OnAfterFrame, "OnAfterFrame", &Script::afterFrames_);
}

void SceneManager::Run(void (Script::*hook)(), std::string_view name, bool Script::*wanted) {
  std::vector<Ref<Script>>& scripts = Scene().scripts;
  const size_t count = scripts.size();  // those that come meanwhile wait for the next frame
  for (size_t i = 0; i < count; ++i) {
    const Ref<Script> script = scripts[i];
    // A disabled script may still be in the list until RemoveDestroyed, and a hook earlier in this
    // loop may have disabled one, so the state is asked right before the call.
    if (script->started_ && script.get()->*wanted && script->IsActiveAndEnabled()) {
      script->RunHook(hook, name);
    }
  }
}

bool SceneManager::WantsFrames() {
  const auto wants = [](const Ref<Script>& script) {
    return script->frames_ || script->fixedSteps_ || script->afterFrames_;
  };
  return std::any_of(Scene().scripts.begin(), Scene().scripts.end(), wants);
}

bool SceneManager::IsLoading() { return Scene().loading; }

// ---- removal ----

void SceneManager::RemoveLater(SceneObject& object) { Scene().lostObjects.push_back(&object); }
void SceneManager::RemoveLater(Script& script) { Scene().lostScripts.push_back(&script); }

void SceneManager::RunLastHooks() {
  State& scene = Scene();
  // Last hooks may destroy more, so this goes on until both lists stay empty. Each list is swapped
  // out before it is walked, as it can grow meanwhile.
  while (!scene.lostObjects.empty() || !scene.lostScripts.empty()) {
    for (const Ref<Script>& script : std::exchange(scene.lostScripts, {})) {
      scene.goneScripts.push_back(script);
      script->RunLastHooks();
    }
    for (const Ref<SceneObject>& object : std::exchange(scene.lostObjects, {})) {
      scene.goneObjects.push_back(object);
      object->RunLastHooks();
    }
  }
}

void SceneManager::RemoveDestroyed() {
  RunLastHooks();
  std::erase_if(Scene().scripts, [](const Ref<Script>& script) {
    const bool wanted = script->frames_ || script->fixedSteps_ || script->afterFrames_;
    // An enabled script stays while it wants a frame hook or is yet to start; one without frame
    // hooks leaves after its start. Clearing listed_ lets AddToFrames take it in again.
    if (script->wasEnabled_ && (wanted || !script->started_)) return false;
    script->listed_ = false;
    return true;
  });
  // Others may still hold references to these scripts and objects, so the ties are cut before the
  // lists let go.
  for (const Ref<Script>& script : Scene().goneScripts) script->owner_ = nullptr;
  for (const Ref<SceneObject>& object : Scene().goneObjects) object->CutTies();
  Scene().goneScripts.clear();
  Scene().goneObjects.clear();
}

void SceneManager::Clear() {
  DropLoad();
  // Goes over every child of the root without asking for kept_.
  Root().DestroyChildren();
  RemoveDestroyed();
  Scene().starting.clear();
  Scene().current.clear();
  Scene().bundled.clear();
  // Set directly instead of through SetPaused, as no script is left to be told.
  Scene().paused = false;
  Scene().focused = true;
}

}  // namespace engine
