// Sound: clips read from files, and voices that play them, any number at once. Without a sound card
// everything goes on in silence: a voice then plays for as long as its clip is.
#pragma once

#include <string>

#include "engine/core/bytes.h"
#include "engine/core/object.h"

struct Mix_Chunk;

namespace engine {

class Audio {
 public:
  // Plays to nobody, for tests and runs without a display. Ends all voices.
  static void SetSilent(bool silent);

  // Ends all voices and lets go of the sound card; the next clip opens it again.
  static void Close();
};

// A sound as read from a file (WAV, OGG, FLAC, MP3).
class AudioClip : public Object {
 public:
  // Null, with a log line, when the file is missing or no sound.
  static Ref<AudioClip> Load(const std::string& path);
  static Ref<AudioClip> Read(BytesView file, const std::string& name);
  ~AudioClip() override;

  const std::string& Name() const { return name_; }
  float Length() const { return seconds_; }

 private:
  friend class AudioVoice;
  AudioClip(std::string name, Mix_Chunk* sound);

  std::string name_;
  Mix_Chunk* sound_;
  float seconds_;
};

// Plays one clip at a time.
class AudioVoice {
 public:
  AudioVoice() = default;
  ~AudioVoice() { Stop(); }
  AudioVoice(const AudioVoice&) = delete;
  AudioVoice& operator=(const AudioVoice&) = delete;

  // Another clip or loop flag counts from the next Play, another volume at once.
  const Ref<AudioClip>& Clip() const { return clip_; }
  void SetClip(Ref<AudioClip> clip) { clip_ = std::move(clip); }
  bool Loop() const { return loop_; }
  void SetLoop(bool loop) { loop_ = loop; }
  float Volume() const { return volume_; }
  void SetVolume(float volume);  // 0 to 1

  void Play();  // from the start; nothing happens without a clip
  void Stop();
  void Pause();
  void Resume();

  bool IsPlaying() const;  // false once the clip has ended, and while paused

 private:
  bool HoldsChannel() const;

  Ref<AudioClip> clip_;
  bool loop_ = false;
  bool paused_ = false;
  float volume_ = 1;

  Ref<AudioClip> sounding_;  // may differ from the clip that is set by now
  int channel_ = -1;         // of the sound card; without one the clock tells when the clip ends
  double end_ = 0;
  double left_ = 0;  // of a paused clip
};

}  // namespace engine
