// Music and effects by their ids in the table "sound".
//
//   App::Sound()->PlayEffect("9");
//
// The last letter of a source's object name tells its channel: "m" for music, "e" for effects.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/audio.h"
#include "framework/assets/asset_based_system.h"

namespace engine {
class AudioSource;
class Template;
}  // namespace engine

class SoundSystem : public AssetBasedSystem<engine::AudioClip> {
 public:
  // ---- settings ----
  std::string sourceTemplateName = "scenes/Sound";  // an object with an audio source
  std::string clickEffectId = "1";

  SoundSystem();
  ~SoundSystem() override;
  Task<> Prepare() override;

  // The player's switches, kept between runs. Switching off stops what plays.
  bool MusicEnabled() const { return music_.on; }
  void SetMusicEnabled(bool on);
  bool EffectEnabled() const { return effects_.on; }
  void SetEffectEnabled(bool on);
  bool Enabled() const { return MusicEnabled() || EffectEnabled(); }
  void SetEnabled(bool on);

  // Play on the scene's source whose name begins so, else on a new one that goes when its sound
  // ends. Null when the channel is switched off or there is no such sound.
  engine::AudioSource* PlayMusic(std::string_view id, std::string_view sourceName = {});
  engine::AudioSource* PlayMusic(int id, std::string_view sourceName = {});
  engine::AudioSource* PlayEffect(std::string_view id, std::string_view sourceName = {});
  engine::AudioSource* PlayEffect(int id, std::string_view sourceName = {});
  engine::AudioSource* Click() { return PlayEffect(clickEffectId); }
  engine::AudioSource* Play(std::string_view id, std::string_view sourceName,
                            std::string_view channel);

  virtual engine::AudioSource* GetAudioSource(std::string_view name) const;
  engine::AudioSource* Bgm() const { return GetAudioSource("bgm"); }

  // Sources that the system made go with their sound.
  void Stop(engine::AudioSource* source);
  void Stop(std::string_view channel);
  void Stop();
  void StopMusic() { Stop(MusicChannel); }
  void StopEffect() { Stop(EffectChannel); }
  void Pause();
  void Resume();

  // A source's object is gone.
  void OnAudioSourceDestroy(const engine::SceneObject* object);

 private:
  static constexpr std::string_view MusicChannel = "m";
  static constexpr std::string_view EffectChannel = "e";

  struct Switch {
    std::string_view key;
    bool on = true;
    void Load();
    bool Set(bool value);  // false when it was so already
  };

  Switch music_{"music_en"};
  Switch effects_{"effect_en"};
  Ref<engine::Template> sourceTemplate_;
  std::vector<Weak<engine::SceneObject>> ownSources_;
};
