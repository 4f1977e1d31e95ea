/*
 * Decodes whole sound files into clips and plays them through SDL_mixer, each voice on a channel
 * of its own. The mixer is opened when first needed, and the outcome is kept until Close. The list
 * `players` links voices and channels: a voice touches its channel only while it is still entered
 * there, since a finished channel may have gone to another. Without a sound card voices run by the
 * clock instead, so playing, pausing and ending look the same to callers.
 */
#include "engine/audio/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <exception>
#include <limits>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/time.h"
#include "engine/platform/files.h"
#include "engine/scene/resources.h"

namespace engine {
namespace {

constexpr int kRate = 44100;
constexpr int kChannels = 2;
// The last 2 is the bytes of a 16-bit sample: 44100 * 2 * 2 = 176400.
constexpr int kBytesPerSecond = kRate * kChannels * 2;
constexpr int kBufferFrames = 1024;  // a click is heard within 25 ms

bool silent = false;
bool isTried = false;  // whether there is a sound card
bool hasCard = false;
// The pointers are only compared, never followed. The list is as long as the mixer has channels,
// so an index is a channel number.
std::vector<const AudioVoice*> players;  // who played last on each channel of the mixer

bool OpenMixer(const char* driver, int bufferFrames) {
  if (driver) {
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, driver, SDL_HINT_OVERRIDE);
  } else {
    // Hints outlast the mixer, so a driver chosen for an earlier opening has to be taken back
    // here.
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
  }
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
  // The 0 allows no deviation from the format asked for; SDL converts for the device if need be.
  // The lengths of clips rely on that.
  if (Mix_OpenAudioDevice(kRate, AUDIO_S16SYS, kChannels, bufferFrames, nullptr, 0) == 0) {
    return true;
  }
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
  return false;
}

void CloseMixer() {
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool HasCard() {
  if (isTried) return hasCard;
  // Set before trying, so a failure is remembered too and isn't repeated at each sound. Close
  // clears it.
  isTried = true;
  hasCard = !silent && OpenMixer(nullptr, kBufferFrames);
  // SDL_mixer opens with some channels of its own; with none, its count starts level with the
  // empty `players`.
  if (hasCard) Mix_AllocateChannels(0);
  if (!hasCard && !silent) Log::Info("audio: no sound card, going on in silence");
  return hasCard;
}

// The mixer reads files only while it is open. Without a sound card it is so just for that, with a
// driver that plays to nobody and a buffer so short that closing takes no time.
class ReadyToRead {
 public:
  ReadyToRead() : isBorrowed_(!HasCard() && OpenMixer("dummy", 64)) {}
  ~ReadyToRead() {
    if (isBorrowed_) CloseMixer();
  }
  ReadyToRead(const ReadyToRead&) = delete;
  ReadyToRead& operator=(const ReadyToRead&) = delete;

 private:
  bool isBorrowed_;
};

// A channel that nobody plays on; another one is made when all are busy.
int FreeChannel() {
  const int count = static_cast<int>(players.size());
  for (int channel = 0; channel < count; ++channel) {
    // A paused channel counts as playing for SDL_mixer, so it isn't given away.
    if (!Mix_Playing(channel)) return channel;
  }
  players.push_back(nullptr);
  Mix_AllocateChannels(count + 1);
  return count;
}

}  // namespace

void Audio::SetSilent(bool wanted) {
  // Closing first also forgets the earlier attempt, so the next sound decides anew by the new
  // setting.
  Close();
  silent = wanted;
}

void Audio::Close() {
  if (hasCard) CloseMixer();
  // With the list empty, voices that still remember a channel number no longer hold it, and leave
  // the closed mixer alone.
  players.clear();
  isTried = hasCard = false;
}

// ---- AudioClip ----

static const bool added = [] {
  Resources::Register({".ogg", ".wav", ".flac", ".mp3"},
                      {.decode = [](const std::string& name, Bytes content) {
                        return Ref<Object>(AudioClip::Read(content, name));
                      }});
  return true;
}();

Ref<AudioClip> AudioClip::Load(const std::string& path) {
  try {
    return Read(Files::ReadBytes(path), path);
  } catch (const std::exception& error) {
    Log::Error("audio: " + std::string(error.what()));
    return nullptr;
  }
}

Ref<AudioClip> AudioClip::Read(BytesView file, const std::string& name) {
  // Has to live until the sound is loaded, since it may be what keeps the mixer open.
  const ReadyToRead ready;
  SDL_RWops* source = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
  // The 1 lets SDL_mixer free the source, even if loading fails.
  Mix_Chunk* sound = source ? Mix_LoadWAV_RW(source, 1) : nullptr;
  if (!sound) {
    Log::Error("audio: " + name + " can't be read: " + SDL_GetError());
    return nullptr;
  }
  return Ref<AudioClip>::Adopt(new AudioClip(name, sound));
}

// The chunk is already in the format of the mixer, so its bytes give the time: 352800 / 176400 = 2
// seconds. The clip owns the chunk and frees it.
AudioClip::AudioClip(std::string name, Mix_Chunk* sound)
    : name_(std::move(name)),
      sound_(sound),
      seconds_(static_cast<float>(sound->alen) / static_cast<float>(kBytesPerSecond)) {}

AudioClip::~AudioClip() { Mix_FreeChunk(sound_); }

// ---- AudioVoice ----

bool AudioVoice::HoldsChannel() const {
  return channel_ >= 0 && channel_ < static_cast<int>(players.size()) &&
         players[static_cast<std::size_t>(channel_)] == this;
}

void AudioVoice::SetVolume(float volume) {
  // Written so that NaN becomes 0 as well. With MIX_MAX_VOLUME at 128, a volume of 0.5 gives 64.
  volume_ = volume > 0 ? std::min(volume, 1.0f) : 0;
  if (HoldsChannel()) Mix_Volume(channel_, static_cast<int>(volume_ * MIX_MAX_VOLUME));
}

void AudioVoice::Play() {
  // Gives back the old channel first, so one voice doesn't sound twice.
  Stop();
  if (!clip_) return;
  sounding_ = clip_;
  if (!HasCard()) {
    // A loop ends at infinity, which also survives pausing: infinity less the time now is still
    // infinity.
    const double length = loop_ ? std::numeric_limits<double>::infinity() : clip_->Length();
    end_ = Time::RealNow() + length;
    return;
  }
  channel_ = FreeChannel();
  players[static_cast<std::size_t>(channel_)] = this;
  Mix_Volume(channel_, static_cast<int>(volume_ * MIX_MAX_VOLUME));
  Mix_PlayChannel(channel_, clip_->sound_, loop_ ? -1 : 0);
}

void AudioVoice::Stop() {
  if (HoldsChannel()) {
    Mix_HaltChannel(channel_);
    players[static_cast<std::size_t>(channel_)] = nullptr;
  }
  channel_ = -1;
  end_ = 0;
  paused_ = false;
  sounding_ = nullptr;
}

void AudioVoice::Pause() {
  // A second Pause stops here, so the time left from the first is kept.
  if (!IsPlaying()) return;
  paused_ = true;
  // Counts only without a card; on a channel the mixer itself keeps the position, and IsPlaying
  // doesn't look at end_.
  left_ = end_ - Time::RealNow();
  if (HoldsChannel()) Mix_Pause(channel_);
}

void AudioVoice::Resume() {
  if (!paused_) return;
  paused_ = false;
  end_ = Time::RealNow() + left_;
  if (HoldsChannel()) Mix_Resume(channel_);
}

bool AudioVoice::IsPlaying() const {
  if (paused_ || !sounding_) return false;
  // No channel means the voice runs by the clock. With one, it must still be ours: the mixer may
  // be playing someone else's sound there.
  return channel_ < 0 ? Time::RealNow() < end_ : HoldsChannel() && Mix_Playing(channel_);
}

}  // namespace engine
