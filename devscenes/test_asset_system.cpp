// Loads assets in all the ways there are: resources and files, at once and over frames, by
// themselves and out of a bundle, alone and side by side. What was loaded stands in the scene under
// the name of the way.
#include "engine/core/register.h"
#include "engine/scene/bundle.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "framework/assets/asset_system.h"
#include "framework/core/app.h"

namespace {

class TestAssetSystem : public engine::Script {
 public:
  std::string server = "http://127.0.0.1:8000";  // for tests, on this machine

 protected:
  void OnStarted() override { StartTask(Run()); }

 private:
  Task<> Run() {
    Task<> loaders = TestLoader();
    co_await loaders;
    Task<> system = TestSystem();
    co_await system;
  }

  void Instantiate(const Object* asset, const std::string& name) {
    const Ref<const engine::Template> original(dynamic_cast<const engine::Template*>(asset));
    if (!original) return Log::Error("nothing was loaded for " + name);
    original->Make(Owner())->SetName(name);
  }

  static void Print(const std::string& what, const LoadWWW& request) {
    Log::Info(what + std::string(request.Text()));
  }

  Task<> TestLoader() {
    Instantiate(ResourceAssetRequest::LoadSync("test/cube").get(), "LoadRes.LoadSync");
    const Ref<ResourceAssetRequest> cube = Make<ResourceAssetRequest>("test/cube");
    Task<> load = cube->Load();
    co_await load;
    Instantiate(cube->Asset().get(), "LoadRes.Load");

    const LoadWWW::Form login{{"user", "guest"}, {"pwd", "123"}};
    Print("test:", *LoadWWW::LoadSync("s://Test/test.txt"));
    Print("get:", *LoadWWW::LoadSync(server + "/server/get.php?user=guest&pwd=123"));
    Print("post:", *LoadWWW::LoadSync(server + "/server/post.php", login));
    const Ref<LoadWWW> text = Make<LoadWWW>("s://Test/test.txt");
    Task<> read = text->Load();
    co_await read;
    Print("LoadWWW.Load:", *text);

    const Ref<AssetLoader> loader = Make<AssetLoader>();
    Instantiate(loader->Load("res://Test/cube").get(), "AssetLoader.Load");
    const AssetLoader::AssetLoadedCallback print = [](AssetRequest& request) {
      Print("AssetLoader.LoadAsync:", static_cast<LoadWWW&>(request));
    };
    Task<Ref<AssetRequest>> request = loader->LoadAsync("s://Test/test.txt", print);
    co_await request;
  }

  Task<> TestSystem() {
    AssetSystem& assets = *App::Asset();
    Instantiate(assets.Load("res://Test/cube").get(), "App.Asset.Load");
    Task<> cube = assets.LoadAsync("res://Test/cube");
    co_await cube;
    Instantiate(assets.LoadedObject().get(), "App.Asset.LoadAsync");

    std::vector<Task<>> loads;
    for (int i = 0; i < 5; ++i) {
      loads.push_back(StartTask(LoadPart("p" + std::to_string(i % 4 + 1), i)));
    }
    for (const Task<>& load : loads) co_await load;
    Task<> last = assets.LoadAsync(kBundle, "p1");
    co_await last;
    Instantiate(assets.LoadedObject().get(), "App.Asset.LoadAsync test12/b");
  }

  // Each takes the oldest load that has ended, so the names tell the order in which they ended.
  Task<> LoadPart(std::string part, int number) {
    Task<> load = App::Asset()->LoadAsync(kBundle, part);
    co_await load;
    Instantiate(App::Asset()->LoadedObject().get(), "_AssetSystemLoad " + std::string(kBundle) +
                                                        "/" + part + " " + std::to_string(number));
  }

  static constexpr const char* kBundle = "s://AB/Windows/test12.ab";
};
const auto type = engine::Register<TestAssetSystem, engine::Script>("TestAssetSystem")
                      .Fields<&TestAssetSystem::server>();

}  // namespace
