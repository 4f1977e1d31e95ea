// Plays a row of the table "sound" on the audio source of its object.
#pragma once

#include <string>

#include "framework/core/base_script.h"

namespace engine {
class AudioSource;
}

class SoundPlayer : public BaseScript {
 public:
  std::string id;  // the sound that was played last

  // Takes loop and volume from the row; the clip is the one that the source holds.
  void Play(const std::string& soundId);
  void Play() { Play(id); }
  void Stop();
  void Pause();
  void Resume();
  bool IsPlaying() const;

  engine::AudioSource* Source() const;

  // The object goes when the sound has ended by itself or was stopped.
  bool AutoDestroy() const { return autoDestroy_; }
  void SetAutoDestroy(bool on) { autoDestroy_ = on; }

  void Remove() override;

 private:
  void UpdateLogic() override;

  mutable Weak<engine::AudioSource> source_;
  bool wasPlaying_ = false;
  bool paused_ = false;
  bool autoDestroy_ = false;
};
