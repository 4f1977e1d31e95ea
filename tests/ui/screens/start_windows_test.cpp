#include "ui/screens/home/start_windows.h"

#include "engine/audio/audio_source.h"
#include "engine/scene/scene_manager.h"
#include "framework/core/app_util.h"
#include "framework/storage/data_system.h"
#include "tests/support/eventually.h"
#include "tests/support/game_windows.h"

namespace {

class StartWindows : public GameWindows {
 protected:
  static void PrepareSound() {
    ASSERT_TRUE(Eventually([] {
      engine::MainLoop::RunFrame();
      return App::Sound()->Prepared();
    }));
  }
  static bool Plays() { return !engine::SceneManager::FindAll<engine::AudioSource>().empty(); }
};

// As on a device that has lost its store, or got the game from another one.
TEST_F(StartWindows, ALifeIsNeverAskedForItsPace) {
  App::Data()->SetUserMode(-1);
  dynamic_cast<UIStart&>(Open("UIStart")).OnBtnStart();
  EXPECT_TRUE(Shows("UIGame"));
  EXPECT_FALSE(Shows("UIGameMode"));
}

TEST_F(StartWindows, TheStoryLeavesAsMuchTimeInBothLanguages) {
  const auto seconds = [this](LanguageCode language) {
    AppUtil::SetLanguage(language);
    const UIWindow& story = Open("UIStory");
    int frames = 0;
    while (story.IsShowing()) engine::MainLoop::RunFrame(0.05f), ++frames;
    return static_cast<float>(frames) * 0.05f;
  };
  const float chinese = seconds(LanguageCode::ChineseSimplified);
  EXPECT_NEAR(chinese, seconds(LanguageCode::English), 3);
}

// Else two pieces play at once in the first minute of the next life.
TEST_F(StartWindows, TheMusicOfALifesEndEndsWithItsPage) {
  PrepareSound();
  UIWindow& page = Open("UIResult", "A life.");
  EXPECT_TRUE(Plays());
  page.Hide();
  engine::MainLoop::RunFrames(30);
  EXPECT_FALSE(Plays());
}

// Who comes back to the title from his life hears its music there.
TEST_F(StartWindows, SoundThatIsSwitchedOnBringsTheMusicBack) {
  PrepareSound();
  UIStart& title = dynamic_cast<UIStart&>(Open("UIStart"));
  title.OnBtnSound();
  title.OnBtnSound();
  EXPECT_TRUE(Plays());
}

}  // namespace
