/*
 * Steps the main loop by fixed times and checks when a source is heard to play. Each test gets an
 * inactive object with a clip of half a second and activates it when it needs to.
 */
#include "engine/audio/audio_source.h"

#include <gtest/gtest.h>

#include "engine/core/type_info.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/scene_object.h"
#include "tests/support/tone.h"

using engine::AudioClip;
using engine::AudioSource;
using engine::MainLoop;
using engine::SceneObject;

class AudioSourceTest : public testing::Test {
 protected:
  AudioSourceTest() {
    engine::Audio::SetSilent(true);
    object = SceneObject::Create("bgm", nullptr, false);
    source = object->Add<AudioSource>();
    source->SetClip(AudioClip::Read(Tone(0.5), "tone"));
  }
  ~AudioSourceTest() override { engine::SceneManager::Clear(); }

  SceneObject* object;
  AudioSource* source;
};

TEST_F(AudioSourceTest, StartsWheneverItsObjectBecomesActiveAndStopsWithIt) {
  source->playWhenActive = true;
  source->Play();
  EXPECT_FALSE(source->IsPlaying()) << "an inactive object makes no sound";
  // The second round shows that the source starts again after it was stopped.
  for (int i = 0; i < 2; ++i) {
    object->SetActive(true);
    MainLoop::RunFrame(0.1f);
    EXPECT_TRUE(source->IsPlaying());
    object->SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
  }
}

TEST_F(AudioSourceTest, EndsWithItsClip) {
  object->SetActive(true);
  MainLoop::RunFrame(0.1f);
  EXPECT_FALSE(source->IsPlaying()) << "it was not asked to start by itself";
  source->Play();
  // 0.4 of the clip's 0.5 seconds have passed here; the next frame makes it 0.6, past the end. The
  // frame before Play doesn't count.
  MainLoop::RunFrame(0.4f);
  EXPECT_TRUE(source->IsPlaying());
  MainLoop::RunFrame(0.2f);
  EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, TemplatesFillItByName) {
  const engine::TypeInfo& type = *engine::TypeInfo::ByName("AudioSource");
  type.Find("loop")->Set(source, true);
  type.Find("volume")->Set(source, 0.25);
  type.Find("playWhenActive")->Set(source, true);
  EXPECT_TRUE(source->Loop());
  // 0.25 is exact in binary, so the double survives as a float and can be compared for equality.
  EXPECT_EQ(source->Volume(), 0.25f);
  EXPECT_TRUE(source->playWhenActive);
  SceneObject* copy = object->Copy();
  // The same pointer is expected: a copied source shares the clip.
  EXPECT_EQ(copy->Get<AudioSource>()->Clip().get(), source->Clip().get());
}
