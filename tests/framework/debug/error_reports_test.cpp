/*
 * Logs errors and checks the reports that reach a local HTTP server. ErrorReports takes an error
 * from the log, asks the game hooks for their records and sends a form while frames run. The
 * server's handler stores each body under a lock, and the tests read the list through Reports.
 */
#include "framework/debug/error_reports.h"

#include <mutex>
#include <thread>

#include "framework/storage/data_system.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/eventually.h"
#include "tests/support/http_server.h"
#include "tests/support/test_app.h"

namespace {

using engine::MainLoop;

class ErrorReportsTest : public engine::SceneTest {
 protected:
  ErrorReportsTest() {
    PlayerHooks& hooks = DataSystem::hooks;
    hooks.game.savedRecord = [] { return std::string("saved"); };
    hooks.game.runningRecord = [] { return std::string("running"); };
    hooks.server.host = [] { return std::string("127.0.0.1"); };
    // Reports go to the port after the one this hook names, so it names one less.
    hooks.server.port = [this] { return server_.Port() - 1; };
    ErrorReports::Setup(true);
  }
  ~ErrorReportsTest() override { ErrorReports::Setup(false); }

  // The reports that have come, once there are so many.
  std::vector<std::string> Reports(size_t count) {
    // The frame runs outside the lock, since the handler needs it to store a report. A count of 0
    // is met at once; then only the 20 frames below, 10 seconds in all, could bring a report.
    EXPECT_TRUE(Eventually([&] {
      MainLoop::RunFrame(0.5f);
      const std::lock_guard guard(lock_);
      return reports_.size() >= count;
    }));
    MainLoop::RunFrames(20, 0.5f);  // more than the pause between two reports
    const std::lock_guard guard(lock_);
    return reports_;
  }

 private:
  TestApp app_{{.systems = "DataSystem"}};
  std::mutex lock_;
  std::vector<std::string> reports_;
  // Declared last so that it is destroyed first: its handler uses the lock and the list above.
  HttpServer server_{[this](const HttpServer::Call& call) {
    const std::lock_guard guard(lock_);
    reports_.push_back(call.body);
    return HttpServer::Reply{.status = 500};  // nobody minds
  }};
};

TEST_F(ErrorReportsTest, AnErrorIsReportedOnceWithTheGame) {
  Log::Warning("a warning");
  // The same text three times, from another thread, makes one report, and the warning makes none.
  std::thread([] {
    for (int i = 0; i < 3; ++i) Log::Error("an unheard-of fault");
  }).join();
  const std::vector<std::string> reports = Reports(1);
  ASSERT_EQ(reports.size(), 1u);
  for (const char* part : {"_id=101", "cond=an%20unheard-of%20fault", "rec=saved", "data=running",
                           "app_id=", "device_id="}) {
    EXPECT_NE(reports[0].find(part), std::string::npos) << part << " in " << reports[0];
  }
}

TEST_F(ErrorReportsTest, FaultsWhileAReportIsBuiltDoNotBreedMore) {
  int built = 0;
  // Each call would log a new text, so leaving out repeated errors would not be enough to stop a
  // chain of reports.
  DataSystem::hooks.game.savedRecord = [&built] {
    Log::Error("row " + std::to_string(++built) + " is missing");
    return std::string("saved");
  };
  // The message of the exception takes the place of the record in the report.
  DataSystem::hooks.game.runningRecord = []() -> std::string {
    throw std::runtime_error("no game runs");
  };
  Log::Error("the first fault");
  const std::vector<std::string> reports = Reports(1);
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_NE(reports[0].find("data=no%20game%20runs"), std::string::npos);
  EXPECT_EQ(built, 1);
}

TEST_F(ErrorReportsTest, NothingIsSentAfterSwitchingOff) {
  ErrorReports::Setup(true);  // a second time changes nothing
  ErrorReports::Setup(false);
  Log::Error("nobody hears this");
  EXPECT_TRUE(Reports(0).empty());
}

}  // namespace
