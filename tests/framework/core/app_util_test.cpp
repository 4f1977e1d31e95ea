/*
 * Checks AppUtil against a small running program: texts and their formatting, the choice of
 * language, facts of the device, pooled objects, screenshots, dates and stopwatches. Texts come
 * from the "lang" table that the fixture gives to its TestApp. The language, LC_ALL, the
 * preferences, the vendors and the program facts are shared by the whole process, so what a test
 * changes there is put back at the end, or it would reach the tests after it.
 */
#include "framework/core/app_util.h"

#include <cstdlib>

#include "engine/core/register.h"
#include "engine/core/stopwatch.h"
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "engine/platform/vendor.h"
#include "engine/render/window.h"
#include "framework/data/json.h"
#include "framework/storage/secure_prefs.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/test_app.h"

namespace {

using engine::MainLoop;
using engine::SceneObject;

class AppUtilTest : public engine::SceneTest {
 protected:
  ~AppUtilTest() override { AppUtil::SetLanguage(LanguageCode::English); }

  // The outer key is the name of a text, the inner ones are languages: 10 is English, 40
  // simplified Chinese. An empty entry counts as missing.
  TestApp app_{{.tables = {{"lang", R"({"7001": {"10": "Bell {0}", "40": "钟{0}"},
                               "two": {"10": "one\\ntwo", "40": ""}})"}}}};
};

TEST_F(AppUtilTest, TextsComeInTheChosenLanguage) {
  EXPECT_EQ(AppUtil::Text(7001), "Bell {0}");
  AppUtil::SetLanguage(LanguageCode::ChineseSimplified);
  EXPECT_EQ(AppUtil::Format(7001, {3}), "钟3");
  // The table holds a backslash and an n as two characters once the JSON is read; Text turns them
  // into a line break.
  EXPECT_EQ(AppUtil::Text("two"), "one\ntwo") << "English stands in for a missing text";
  AppUtil::SetLanguage(LanguageCode::English);
  // TextZh takes the Chinese entry although English is chosen, and leaves the placeholder
  // unfilled.
  EXPECT_EQ(AppUtil::TextZh("7001"), "钟{0}");
  EXPECT_EQ(AppUtil::Text("nothing"), "Missing Stringnothing");
}

TEST_F(AppUtilTest, AFormatWithoutItsArgumentShowsAndSaysSo) {
  errors.clear();
  EXPECT_EQ(AppUtil::Format("{0} of {1}", {2}), "2 of {1}");
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(AppUtilTest, PartsThatSayNothingAreLeftOut) {
  // Double brackets mark a part that goes when its argument is empty or zero, also when written as
  // "+0", while "-5" keeps it. In the last case 0 drops the health, and the brackets that come in
  // with the name stay plain text.
  const std::string format = "{0} won.[[ Health {1}.]][[ Taken: {2}.]]";
  EXPECT_EQ(AppUtil::Format(format, {"Ann", "-5", "eels"}), "Ann won. Health -5. Taken: eels.");
  EXPECT_EQ(AppUtil::Format(format, {"Ann", "+0", ""}), "Ann won.");
  EXPECT_EQ(AppUtil::Format(format, {"[[Ann", 0, "eels"}), "[[Ann won. Taken: eels.");
}

TEST_F(AppUtilTest, TheLanguageIsTheSavedOneOrTheSystems) {
  const std::vector<LanguageCode> both{LanguageCode::English, LanguageCode::ChineseSimplified};
  const auto choose = [](const char* system, const std::vector<LanguageCode>& supported) {
    // Stands in for the language of the system.
    setenv("LC_ALL", system, 1);
    AppUtil::ChooseLanguage(supported);
    return AppUtil::Language();
  };
  EXPECT_EQ(choose("zh_CN.UTF-8", both), LanguageCode::ChineseSimplified);
  EXPECT_EQ(choose("fr_FR.UTF-8", both), LanguageCode::English);
  // Chinese isn't among the supported languages here, so English takes its place.
  EXPECT_EQ(choose("zh_CN.UTF-8", {LanguageCode::English}), LanguageCode::English);

  // A saved choice wins over the system, which says English here.
  SecurePrefs::SetInt("lang", 40);
  EXPECT_EQ(choose("en_GB.UTF-8", both), LanguageCode::ChineseSimplified);
  const std::string key = "7572559ca86e781ba8fe8073a0b725c6";  // MD5 of "lang"
  // Written directly under the hashed key that SecurePrefs uses for "lang". A value it can't read
  // counts as none, and the system decides again.
  engine::Preferences::Shared().Set(key, "damaged");
  EXPECT_EQ(choose("en_GB.UTF-8", both), LanguageCode::English);
  engine::Preferences::Shared().Remove(key);
  unsetenv("LC_ALL");
}

// Answers requests of the program as the device does: some during the send, some never.
class Plugin : public engine::DevicePlugin {
 public:
  void Start(Listener) override {}
  void Send(const std::string& message) override {
    if (message == "version_code") {
      // The answer comes before Send returns, so AppCode gets it only if it listens before it
      // sends.
      App::Instance()->GetSystem("SDKSystem")->EmitEvent("version_code_ret", {"15"});
    }
    if (message == "device_id" && fails) throw std::runtime_error("no bridge");
  }
  std::string CallStatic(const std::string&, const std::string&,
                         const std::vector<std::string>&) override {
    return {};
  }
  static inline bool fails = false;
};
class Sdk : public SystemBase {};
const auto sdkType = engine::Register<Sdk, SystemBase>("SdkOfAppUtilTest");

TEST_F(AppUtilTest, FactsOfTheDeviceComeFromItsPluginOrNotAtAll) {
  engine::Device::SetProgram({.version = "1.2.0"});
  EXPECT_EQ(AppUtil::VersionLabel(), "v1.2.0") << "without a plug-in";

  SystemBase* sdk = App::Instance()->AddSystem<Sdk>("SDKSystem");
  engine::Vendors::Get().plugin = std::make_unique<Plugin>();
  EXPECT_EQ(AppUtil::AppCode(), 15);
  App::Instance()->testVersion = true;
  EXPECT_EQ(AppUtil::VersionLabel(), "v1.2.0.test.15");

  // Plugin leaves this request unanswered. DeviceUid then gives an empty text and must take its
  // listener off again, which the next check shows.
  EXPECT_EQ(AppUtil::DeviceUid(), "") << "no answer";
  EXPECT_FALSE(sdk->IsOnEvent("device_id_ret")) << "nobody waits for a late one";
  Plugin::fails = true;
  EXPECT_EQ(AppUtil::DeviceUid(), "") << "no bridge";

  std::string keys;
  const Ref<JsonObject> info = AppUtil::DeviceInfo();
  // Joined into one text, so that the order of the keys is checked as well as their names.
  for (const auto& [key, value] : *info) keys += std::string(key.View()) + " ";
  EXPECT_EQ(
      keys,
      "app_id app_version app_code platform device_id device_uid device_model device_name os ");
  engine::Vendors::Reset();
  engine::Device::SetProgram({});
}

TEST_F(AppUtilTest, PooledObjectsAreUsedAgain) {
  // The template is inactive, yet the copies made from it come out active.
  SceneObject* original = SceneObject::Create("rock", nullptr, false);
  AppUtil::PoolRegisterTemplate("map/rock", original);
  SceneObject* first = AppUtil::PoolSpawn("map/rock");
  ASSERT_TRUE(first);
  EXPECT_EQ(first->Name(), "map/rock");
  EXPECT_TRUE(first->IsActive());
  // The first copy is still in use, so a second one has to be made. Once returned, the first is
  // handed out again.
  EXPECT_NE(AppUtil::PoolSpawn("map/rock"), first);
  AppUtil::PoolDespawn(first);
  EXPECT_FALSE(first->IsActive());
  EXPECT_EQ(AppUtil::PoolSpawn("map/rock"), first);
  EXPECT_EQ(AppUtil::PoolSpawn("map/nothing"), nullptr);
}

TEST_F(AppUtilTest, AScreenshotIsThereWhenTheCallbackComes) {
  engine::Window::Open({.width = 64, .height = 36, .offscreen = true});
  bool done = false;
  AppUtil::CaptureScreenshot(
      "shot.png", VoidCallback([&] {
        // Looks for the file itself, so done becomes true only if the image is written before the
        // callback. The check after the call shows that this takes at least a frame.
        done = engine::Files::Exists(engine::Files::PersistentFolder() + "shot.png");
      }));
  EXPECT_FALSE(done);
  MainLoop::RunFrames(3);
  EXPECT_TRUE(done);
  engine::Window::Close();
}

TEST(Time, SecondsAndDates) {
  EXPECT_EQ(AppUtil::ToDateTime(0), DateTime());
  // 86399 is one second less than a day, so it is the last second of 1 January 1970. Spaces around
  // the number don't matter.
  EXPECT_EQ(AppUtil::ToDateTime(" 86399 "), (DateTime{1970, 1, 1, 23, 59, 59, 1}));
  // The last field is the day of the year, counted from 1: 31 days of January and 29 of February
  // make 60.
  EXPECT_EQ(AppUtil::ToDateTime(1709210096), (DateTime{2024, 2, 29, 12, 34, 56, 60}));
  EXPECT_THROW(AppUtil::ToDateTime("soon"), std::invalid_argument);
  EXPECT_NEAR(AppUtil::SinceEpoch(), static_cast<double>(AppUtil::NowSeconds()), 1.5);
}

TEST(Time, StopwatchesAreDumpedByName) {
  const std::vector<std::string> names{"a", "b"};
  AppUtil::StartWatch("a");
  AppUtil::StopWatch("a", true);
  // The list of names decides which lines appear: "b" was never started and still shows as 0ms.
  EXPECT_EQ(AppUtil::DumpWatches(&names, true, false), "a=0ms\nb=0ms");
}

}  // namespace
