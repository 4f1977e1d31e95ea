// The asset system on folders of its own, and a web server that hands out what the test puts there.
#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "engine/scene/bundle.h"
#include "engine/scene/resources.h"
#include "framework/assets/asset_system.h"
#include "framework/assets/path_util.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/eventually.h"
#include "tests/support/http_server.h"
#include "tests/support/test_app.h"

class AssetsTest : public engine::SceneTest {
 protected:
  AssetsTest() {
    engine::Resources::ReleaseUnused();  // those of the last test
    engine::Files::SetFolders({.cache = app_ / "temporary/"});
    assets.remoteUrl = server.Url("/app/");
  }

  // Runs frames until the task is over.
  template <class T>
  static T Await(Task<T> task) {
    const Task<T> running = App::Instance()->StartTask(std::move(task));
    // Each try runs one frame, which is what moves the task on. EXPECT is used because ASSERT
    // cannot stand in a function that returns a value.
    EXPECT_TRUE(Eventually([&running] {
      engine::MainLoop::RunFrame();
      return running.IsDone();
    }));
    if constexpr (!std::is_void_v<T>) return running.Result();
  }

  void Write(const std::string& file, std::string_view content) {
    PathUtil::WriteFile(app_ / file, engine::AsBytes(content));
  }
  // A bundle of one text.
  static std::string BundleOf(const std::string& name, const std::string& text) {
    // The bundle stores the name with .txt, while assets are asked for without it.
    const engine::Bytes bytes = engine::Bundle::Pack({{name + ".txt", engine::CopyBytes(text)}});
    return std::string(engine::AsText(bytes));
  }
  // Gives "no text" for null and for other kinds of assets, so a failed load shows as an unequal
  // text and nothing is dereferenced.
  static std::string TextOf(const Ref<Object>& asset) {
    const auto* text = dynamic_cast<const engine::TextAsset*>(asset.get());
    return text ? text->text : "no text";
  }

  void Serve(const std::string& path, HttpServer::Reply reply) {
    const std::lock_guard guard(lock_);
    replies_["/app/" + path] = std::move(reply);
  }
  // Empties the list as well, so the next check sees only the calls made since this one.
  std::vector<std::string> TakeCalls() {
    const std::lock_guard guard(lock_);
    return std::exchange(calls_, {});
  }

 private:
  // These three are declared before the server, whose handler uses them: members are destroyed in
  // reverse order, so the server goes first.
  std::mutex lock_;
  std::map<std::string, HttpServer::Reply> replies_;
  std::vector<std::string> calls_;

 protected:
  TestApp app_;
  AssetSystem& assets = *App::Asset();
  HttpServer server{[this](const HttpServer::Call& call) {
    const std::lock_guard guard(lock_);
    // Noted before the lookup, so calls that end in a 404 are counted too.
    calls_.push_back(call.path);
    const auto found = replies_.find(call.path);
    return found == replies_.end() ? HttpServer::Reply{.status = 404} : found->second;
  }};
};
