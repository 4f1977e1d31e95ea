/*
 * Plays music and effects by the id of a table row, behind two switches that are stored across
 * runs. A sound uses a source of the scene if one is named and found; otherwise an object is made
 * from the template that Prepare loads, listed in ownSources_ and destroyed when its sound ends.
 * The channel of a sound is kept in the ending of its object's name, and stopping a channel goes
 * by that ending.
 */
#include "framework/sound/sound_system.h"

#include <algorithm>

#include "engine/audio/audio_source.h"
#include "engine/core/register.h"
#include "engine/scene/resources.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/template.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/sound/sound_player.h"
#include "framework/storage/secure_prefs.h"

using engine::AudioSource;
using engine::SceneManager;
using engine::SceneObject;

namespace {

const auto type = engine::Register<SoundSystem, SystemBase>("SoundSystem")
                      .Fields<&SoundSystem::templateDir, &SoundSystem::sourceTemplateName,
                              &SoundSystem::clickEffectId>();

}  // namespace

SoundSystem* App::Sound() { return System<SoundSystem>(); }

SoundSystem::SoundSystem() = default;
SoundSystem::~SoundSystem() = default;

// ---- the switches ----

void SoundSystem::Switch::Load() {
  // A missing entry reads as 1, so sound is on until it is switched off.
  engine::Guarded("reading a sound switch", [this] { on = SecurePrefs::GetInt(key, 1) == 1; });
}

// Tells whether the value changed, so that setting it to what it was neither writes nor stops
// anything.
bool SoundSystem::Switch::Set(bool value) {
  if (on == value) return false;
  on = value;
  SecurePrefs::SetInt(key, value);
  return true;
}

Task<> SoundSystem::Prepare() {
  music_.Load();
  effects_.Load();
  Task<Ref<Object>> load = LoadTemplateAssetAsync({templateDir + sourceTemplateName, {}});
  const Ref<Object> loaded = co_await load;
  sourceTemplate_ = dynamic_cast<engine::Template*>(loaded.get());
  Task<> pending = LoadPendingRoutine();
  co_await pending;
  SetPrepared();
}

void SoundSystem::SetMusicEnabled(bool on) {
  if (music_.Set(on) && !on) StopMusic();
}

void SoundSystem::SetEffectEnabled(bool on) {
  if (effects_.Set(on) && !on) StopEffect();
}

void SoundSystem::SetEnabled(bool on) {
  SetMusicEnabled(on);
  SetEffectEnabled(on);
}

// ---- playing ----

AudioSource* SoundSystem::PlayMusic(std::string_view id, std::string_view sourceName) {
  return MusicEnabled() ? Play(id, sourceName, MusicChannel) : nullptr;
}

AudioSource* SoundSystem::PlayMusic(int id, std::string_view sourceName) {
  return PlayMusic(std::to_string(id), sourceName);
}

AudioSource* SoundSystem::PlayEffect(std::string_view id, std::string_view sourceName) {
  return EffectEnabled() ? Play(id, sourceName, EffectChannel) : nullptr;
}

AudioSource* SoundSystem::PlayEffect(int id, std::string_view sourceName) {
  return PlayEffect(std::to_string(id), sourceName);
}

AudioSource* SoundSystem::Play(std::string_view id, std::string_view sourceName,
                               std::string_view channel) {
  const JsonObject* row = App::Config()->GetJson("sound", id);
  const Ref<engine::AudioClip> clip = row ? GetTemplate(row->Text("path"), true) : nullptr;
  // Leaves before a source is touched, so an id without a row or clip doesn't disturb what is
  // playing.
  if (!clip) return nullptr;

  AudioSource* source = GetAudioSource(sourceName);
  const bool isOwn = !source;
  if (isOwn) {
    SceneObject* object = sourceTemplate_ ? sourceTemplate_->Make() : nullptr;
    source = object ? object->Get<AudioSource>() : nullptr;
    if (!source) return nullptr;
    ownSources_.push_back(object);
  }
  SceneObject& object = *source->Owner();
  // Added once, however often the source plays on this channel.
  if (!object.Name().ends_with(channel)) object.SetName(object.Name() + std::string(channel));

  source->SetClip(clip);
  SoundPlayer& player = *object.GetOrAdd<SoundPlayer>();
  // An object made here goes with its sound; a source that belongs to the scene stays for the next
  // one.
  player.SetAutoDestroy(isOwn);
  // Must be set before Play, which takes the row from it.
  player.id = id;
  player.Play();
  return source;
}

AudioSource* SoundSystem::GetAudioSource(std::string_view name) const {
  // Every name starts with an empty one, so without this the first source found would be taken.
  if (name.empty()) return nullptr;
  for (AudioSource* source : SceneManager::FindAll<AudioSource>()) {
    // Compares the beginning because Play adds the channel at the end: a source has to be found by
    // its first name afterwards too.
    if (source->Owner()->Name().starts_with(name)) return source;
  }
  return nullptr;
}

// ---- stopping ----

void SoundSystem::Stop(AudioSource* source) {
  if (!source) return;
  source->Stop();
  SceneObject* object = source->Owner();
  // Being in the list marks an object as made here; others are just stopped. It leaves the list
  // before it is destroyed, as its SoundPlayer then calls OnAudioSourceDestroy, which edits the
  // same list.
  if (std::erase(ownSources_, Weak<SceneObject>(object)) > 0) object->Destroy();
}

void SoundSystem::Stop(std::string_view channel) {
  for (AudioSource* source : SceneManager::FindAll<AudioSource>()) {
    if (source->Owner()->Name().ends_with(channel)) Stop(source);
  }
}

void SoundSystem::Stop() {
  StopMusic();
  StopEffect();
}

void SoundSystem::Pause() {
  // Reaches sources through their SoundPlayer; one that plays without it goes on.
  for (SoundPlayer* player : SceneManager::FindAll<SoundPlayer>()) player->Pause();
}

void SoundSystem::Resume() {
  for (SoundPlayer* player : SceneManager::FindAll<SoundPlayer>()) player->Resume();
}

void SoundSystem::OnAudioSourceDestroy(const SceneObject* object) {
  // By then the handle reads as null: whatever is gone leaves the list.
  std::erase_if(ownSources_,
                [object](const Weak<SceneObject>& own) { return !own || own == object; });
}
