/*
 * Plays a short tone through SoundSystem and counts the AudioSource components in the scene, which
 * shows when a sound gets its own source and when that source goes. Sounds are chosen by their id
 * in the table: 1 ends by itself, 2 loops and 3 has no file. The system needs some frames to be
 * prepared, and sources that are done disappear only as frames run.
 */
#include "framework/sound/sound_system.h"

#include "engine/audio/audio_source.h"
#include "framework/sound/sound_player.h"
#include "framework/storage/secure_prefs.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/eventually.h"
#include "tests/support/test_app.h"
#include "tests/support/tone.h"

namespace {

using engine::AudioSource;
using engine::MainLoop;
using engine::SceneManager;
using engine::SceneObject;

class SoundSystemTest : public engine::SceneTest {
 protected:
  SoundSystemTest() {
    engine::Files::MakeFolder(app_ / "sound");
    engine::Files::MakeFolder(app_ / "scenes");
    // The tone lasts 0.2 seconds, so the waits of 0.3 below outlast it.
    engine::Files::Write(app_ / "sound/ping.wav", Tone(0.2));
    engine::Files::Write(app_ / "scenes/Sound.xml", "<AudioSource name=\"Sound\"/>");
    sounds_ = Add("SoundSystem");
  }

  // A prepared system.
  static SoundSystem* Add(const std::string& name) {
    // The name lets a test add a second system, which reads the switches that the first one kept.
    SoundSystem* sounds = App::Instance()->AddSystem<SoundSystem>(name);
    EXPECT_TRUE(Eventually([sounds] {
      MainLoop::RunFrame();
      return sounds->Prepared();
    }));
    return sounds;
  }

  size_t Sources() { return SceneManager::FindAll<AudioSource>().size(); }
  // Counts 30 frames to a second: 0.3 gives 9, and 0.05 gives 1 because the fraction is cut off.
  static void Pass(double seconds) { MainLoop::RunFrames(static_cast<int>(seconds * 30)); }

  TestApp app_{{.tables = {{"sound", R"({"1": {"path": "sound/ping", "volume": 0.5},
                                "2": {"path": "sound/ping", "volume": 1, "loop": 1},
                                "3": {"path": "sound/missing", "volume": 1}})"}}}};
  SoundSystem* sounds_;
};

TEST_F(SoundSystemTest, AnEffectHasItsOwnSourceAndGoesWithIt) {
  AudioSource* first = sounds_->Click();
  ASSERT_TRUE(first);
  EXPECT_EQ(first->Volume(), 0.5f);
  // The owner's name ends in e for an effect and in m for music.
  EXPECT_TRUE(first->Owner()->Name().ends_with("e"));
  EXPECT_NE(sounds_->PlayEffect(1), first);
  EXPECT_EQ(Sources(), 2u);
  Pass(0.3);
  EXPECT_EQ(Sources(), 0u);
}

TEST_F(SoundSystemTest, APausedSoundWaitsAndALoopGoesOn) {
  sounds_->PlayEffect(1);
  AudioSource* loop = sounds_->PlayMusic(2);
  sounds_->Pause();
  Pass(0.3);
  // Without the pause the effect would have ended by now.
  EXPECT_EQ(Sources(), 2u);
  sounds_->Resume();
  Pass(0.3);
  EXPECT_EQ(SceneManager::FindAll<AudioSource>(), std::vector<AudioSource*>{loop});
  EXPECT_TRUE(loop->IsPlaying());
}

TEST_F(SoundSystemTest, TheScenesOwnSourceIsUsedByNameAndOnlyStopped) {
  AudioSource* bgm = SceneObject::Create("bgm_hall")->Add<AudioSource>();
  // The start of the name is enough to find it. Unlike the sources made for a sound, this one
  // keeps its component when it is stopped.
  EXPECT_EQ(sounds_->Bgm(), bgm);
  EXPECT_EQ(sounds_->PlayMusic(2, "bgm"), bgm);
  EXPECT_EQ(bgm->Owner()->Name(), "bgm_hallm");
  sounds_->Stop(bgm);
  Pass(0.05);
  EXPECT_FALSE(bgm->IsPlaying());
  EXPECT_EQ(Sources(), 1u);
}

TEST_F(SoundSystemTest, SwitchesAreKeptAndSilenceTheirChannel) {
  sounds_->PlayMusic(2);
  sounds_->PlayEffect(2);
  sounds_->SetMusicEnabled(false);
  MainLoop::RunFrame();
  EXPECT_EQ(Sources(), 1u) << "the effect goes on";
  EXPECT_EQ(sounds_->PlayMusic(2), nullptr);
  // The default is 1, so the 0 must come from the store. Effects are still on, hence Enabled stays
  // true.
  EXPECT_EQ(SecurePrefs::GetInt("music_en", 1), 0);
  EXPECT_TRUE(sounds_->Enabled());

  sounds_->SetEnabled(false);
  MainLoop::RunFrame();
  EXPECT_EQ(Sources(), 0u);
  EXPECT_EQ(SecurePrefs::GetInt("effect_en", 1), 0);

  EXPECT_FALSE(Add("next run")->Enabled());
}

TEST_F(SoundSystemTest, WhatDoesNotExistPlaysNothing) {
  EXPECT_EQ(sounds_->PlayEffect("77"), nullptr);
  // The id is known but its file is missing; no source stays behind.
  EXPECT_EQ(sounds_->PlayEffect(3), nullptr);
  EXPECT_EQ(Sources(), 0u);
}

}  // namespace
