/*
 * Plays a sound on the audio source of its own object and notices when it ends. Play applies the
 * table row and sets wasPlaying_, which UpdateLogic compares with the source's real state to find
 * a change. A pause suspends that comparison, as its silence would otherwise count as the end and
 * could destroy the object.
 */
#include "framework/sound/sound_player.h"

#include "engine/audio/audio_source.h"
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/sound/sound_system.h"

using engine::AudioSource;

namespace {

const auto type =
    engine::Register<SoundPlayer, BaseScript>("SoundPlayer").Fields<&SoundPlayer::id>();

}  // namespace

void SoundPlayer::Play(const std::string& soundId) {
  AudioSource* source = Source();
  const JsonObject* row = App::Config()->GetJson("sound", soundId);
  if (!source || !row) return;
  paused_ = false;
  source->SetLoop(row->Int("loop") == 1);
  source->SetVolume(row->Float("volume"));
  source->Play();
  wasPlaying_ = true;  // so that a sound that ends within a frame, or never began, is noticed
}

void SoundPlayer::Stop() {
  if (AudioSource* source = Source()) source->Stop();
}

void SoundPlayer::Pause() {
  if (paused_) return;
  paused_ = true;
  if (AudioSource* source = Source()) source->Pause();
}

void SoundPlayer::Resume() {
  if (!paused_) return;
  paused_ = false;
  if (AudioSource* source = Source()) source->Resume();
}

bool SoundPlayer::IsPlaying() const {
  const AudioSource* source = Source();
  return source && source->IsPlaying();
}

AudioSource* SoundPlayer::Source() const {
  // Looked up when first needed, and again if the source that the weak handle held is gone.
  if (!source_ && Owner()) source_ = Owner()->Get<AudioSource>();
  return source_;
}

void SoundPlayer::UpdateLogic() {
  if (paused_ || IsPlaying() == wasPlaying_) return;
  wasPlaying_ = !wasPlaying_;
  // Playing has turned to silence, whether the sound ran out or Stop was called.
  if (!wasPlaying_ && autoDestroy_) Owner()->Destroy();
}

void SoundPlayer::Remove() {
  BaseScript::Remove();
  if (App::Stopped()) return;
  if (SoundSystem* sounds = App::Sound()) sounds->OnAudioSourceDestroy(Owner());
}
