// A sound on a scene object. The object's name tells the channel, by which whole groups are
// stopped.
#pragma once

#include "engine/audio/audio.h"
#include "engine/scene/script.h"

namespace engine {

class AudioSource : public Script {
 public:
  const Ref<AudioClip>& Clip() const { return voice_.Clip(); }
  void SetClip(Ref<AudioClip> clip) { voice_.SetClip(std::move(clip)); }
  float ClipLength() const { return Clip() ? Clip()->Length() : 0; }
  bool Loop() const { return voice_.Loop(); }
  void SetLoop(bool loop) { voice_.SetLoop(loop); }
  float Volume() const { return voice_.Volume(); }
  void SetVolume(float volume) { voice_.SetVolume(volume); }

  // The sound starts by itself whenever the object becomes active.
  bool playWhenActive = false;

  // An inactive object makes no sound: deactivating stops it for good.
  void Play();
  void Stop() { voice_.Stop(); }
  void Pause() { voice_.Pause(); }
  void Resume() { voice_.Resume(); }
  bool IsPlaying() const { return voice_.IsPlaying(); }

 protected:
  void OnEnabled() override;
  void OnDisabled() override { Stop(); }

 private:
  AudioVoice voice_;
};

}  // namespace engine
