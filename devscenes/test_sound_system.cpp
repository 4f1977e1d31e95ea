// Plays, stops and pauses sounds by the number keys, or by the buttons that name them.
#include "devscenes/gui_scopes.h"
#include "engine/audio/audio_source.h"
#include "engine/core/register.h"
#include "engine/ui/input.h"
#include "framework/core/app.h"
#include "framework/sound/sound_system.h"

namespace {

class TestSoundSystem : public BaseScript {
 private:
  // The keys 1 to 6.
  static constexpr const char* kActions[] = {"play effect 1", "stop it",   "play music 2",
                                             "stop it",       "pause all", "resume"};

  void UpdateLogic() override {
    if (!App::Started()) return;
    const VerticalScope column;
    for (int i = 0; i < 6; ++i) {
      // The digits follow each other in the character codes, so i = 2 gives '3' and Act(3), which
      // plays the music. This relies on Key using those codes for its digits.
      const auto key = static_cast<engine::Key>('1' + i);
      // The button is drawn on each pass, whatever the keys do, and a click together with its key
      // still counts as one action.
      const bool pressed = engine::DebugGui::Button(std::to_string(i + 1) + "  " + kActions[i]);
      if (pressed || engine::Input::KeyWentDown(key)) Act(i + 1);
    }
  }

  void Act(int number) {
    SoundSystem& sound = *App::Sound();
    switch (number) {
      case 1:
        effect_ = sound.PlayEffect("1");
        break;
      case 2:
        if (effect_) sound.Stop(effect_.get());
        break;
      case 3:
        music_ = sound.PlayMusic("2");
        break;
      case 4:
        if (music_) sound.Stop(music_.get());
        break;
      case 5:
        sound.Pause();
        break;
      case 6:
        sound.Resume();
        break;
    }
  }

  // Each holds the source of the latest play, so a second effect puts the first out of reach of
  // "stop it". Before the first play they are empty, and stopping does nothing.
  Weak<engine::AudioSource> effect_, music_;
};
const auto type = engine::Register<TestSoundSystem, BaseScript>("Framework.TestSoundSystem");

}  // namespace
