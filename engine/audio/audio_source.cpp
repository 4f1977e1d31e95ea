/*
 * Connects a voice to a scene object: the registered properties go through to the voice, and a
 * sound starts only while the object is active, on request or upon activation.
 */
#include "engine/audio/audio_source.h"

#include "engine/core/register.h"

namespace engine {
namespace {

[[maybe_unused]] const auto type =
    Register<AudioSource, Script>("AudioSource")
        .Property("clip", &AudioSource::Clip, &AudioSource::SetClip)
        .Property("loop", &AudioSource::Loop, &AudioSource::SetLoop)
        .Property("volume", &AudioSource::Volume, &AudioSource::SetVolume)
        .Fields<&AudioSource::playWhenActive>();

}  // namespace

void AudioSource::Play() {
  if (IsActiveAndEnabled()) voice_.Play();
}

void AudioSource::OnEnabled() {
  if (playWhenActive) Play();
}

}  // namespace engine
