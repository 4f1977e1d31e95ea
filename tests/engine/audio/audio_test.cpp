/*
 * Plays clips through voices in the two modes that Audio has for the whole process. In silent mode
 * a voice ends by the game time that Time::BeginFrame adds; with the sound on, SDL's mixer ends it
 * in real time. The fixture goes back to silence after each test, so that one which opened the
 * mixer doesn't hand it on to the next.
 */
#include "engine/audio/audio.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/core/time.h"
#include "tests/support/eventually.h"
#include "tests/support/tone.h"

using engine::Audio;
using engine::AudioClip;
using engine::AudioVoice;
using engine::Bytes;
using engine::Time;

class AudioTest : public testing::Test {
 protected:
  AudioTest() {
    Audio::SetSilent(true);
    clip = AudioClip::Read(Tone(0.5), "tone");
  }
  ~AudioTest() override { Audio::SetSilent(true); }

  engine::Ref<AudioClip> clip;
};

TEST_F(AudioTest, WithoutASoundCardAVoicePlaysForAsLongAsItsClip) {
  ASSERT_TRUE(clip);
  EXPECT_NEAR(clip->Length(), 0.5, 0.001);
  AudioVoice voice;
  voice.Play();
  EXPECT_FALSE(voice.IsPlaying()) << "there is no clip yet";
  voice.SetClip(clip);
  voice.Play();
  // This leaves 0.1 of the clip's 0.5 seconds. The pause has to keep that rest through the 10
  // seconds that follow, so that the 0.2 seconds after Resume are enough to end the voice.
  Time::BeginFrame(0.4f);
  EXPECT_TRUE(voice.IsPlaying());

  voice.Pause();
  Time::BeginFrame(10);
  EXPECT_FALSE(voice.IsPlaying());
  voice.Resume();
  EXPECT_TRUE(voice.IsPlaying());
  Time::BeginFrame(0.2f);
  EXPECT_FALSE(voice.IsPlaying());
  // Resume only undoes a pause: a voice that has run out stays ended until Play.
  voice.Resume();
  EXPECT_FALSE(voice.IsPlaying());

  voice.SetLoop(true);
  voice.Play();
  Time::BeginFrame(1000);
  EXPECT_TRUE(voice.IsPlaying());
  voice.Stop();
  EXPECT_FALSE(voice.IsPlaying());
}

TEST_F(AudioTest, WhatIsNoSoundGivesNoClip) {
  EXPECT_FALSE(AudioClip::Load("/missing.wav"));
  EXPECT_FALSE(AudioClip::Read({}, "empty"));
  Bytes cut = Tone(0.1);
  cut.resize(20);
  EXPECT_FALSE(AudioClip::Read(cut, "cut off"));
}

// The library's own mixer, with a driver that takes the sound in real time and drops it.
TEST_F(AudioTest, VoicesMixAndEndEachByItself) {
  // SDL looks for the driver's name when its audio starts, so this has to come before the silence
  // is lifted.
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Audio::SetSilent(false);
  {
    AudioVoice music, click, bell;
    const auto clickClip = AudioClip::Read(Tone(0.05), "click");
    music.SetClip(clip);
    music.SetLoop(true);
    click.SetClip(clickClip);
    bell.SetClip(clip);
    for (AudioVoice* voice : {&music, &click, &bell}) voice->Play();
    bell.Pause();
    EXPECT_TRUE(click.IsPlaying());
    // The click lasts 0.05 real seconds, so the test has to poll for its end. The looping music
    // must still play afterwards.
    EXPECT_TRUE(Eventually([&] { return !click.IsPlaying(); }));
    EXPECT_TRUE(music.IsPlaying());
    click.Play();  // takes a free place, not the paused one's
    bell.Resume();
    EXPECT_TRUE(bell.IsPlaying());
    music.Stop();
    EXPECT_TRUE(bell.IsPlaying());
    // The voices outlive the mixer here: they must read as ended now and are destroyed only at the
    // end of the block.
    Audio::Close();
    EXPECT_FALSE(bell.IsPlaying());
  }
  unsetenv("SDL_AUDIODRIVER");
}
