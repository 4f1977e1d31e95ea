// The opening: a story that writes itself, and leads into the game.
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/label.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/sound/sound_system.h"
#include "framework/storage/data_system.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

class UIStory : public UIWindow {
 public:
  // ---- parts and settings, from the template ----
  Weak<engine::Label> textStory;
  float storyInterval = 0.05f;  // seconds between two letters
  Weak<engine::SceneObject> btnSkip;
  Weak<engine::SceneObject> sound;  // with the story's music

  void OnShow() override {
    ended_ = false;
    fullText_.clear();
    textStory->SetText("");
    constexpr float kSilence = 2;
    CallLater("StartStory", kSilence);
    btnSkip->SetActive(App::Data()->GuideStep() > 0);
    sound->SetActive(App::Sound()->MusicEnabled());
  }

  void StartStory() {
    fullText_ = S(3061);
    shown_ = 0;
    CancelCalls("ShowNextChar");
    // A Chinese character says as much as three letters, and takes as long to read.
    const bool isChinese = AppUtil::Language() == LanguageCode::ChineseSimplified;
    CallRepeatedly("ShowNextChar", 0, isChinese ? 3 * storyInterval : storyInterval);
  }

  // What is still to come is there already, unseen: so no word jumps to the next line.
  void ShowNextChar() {
    engine::text::Next(fullText_, shown_);
    textStory->SetText(fullText_.substr(0, shown_) + "<color=#00000000>" +
                       fullText_.substr(shown_) + "</color>");
    if (shown_ < fullText_.size()) return;
    CancelCalls("ShowNextChar");
    constexpr float kTimeToThink = 6;
    CallLater("ShowEnd", kTimeToThink);
  }

  void ShowEnd() {
    if (std::exchange(ended_, true)) return;
    textStory->SetText(fullText_);
    CancelCalls();
    Hide();
  }

  void OnHide() override {
    if (GameHelper::GetUserMode() == UserModeKind::None) {
      GameHelper::ShowWindow("UIGameMode");
    } else {
      GameHelper::ShowGame();
    }
  }

  void OnCancel() override {
    if (btnSkip->IsActive()) ShowEnd();
  }

 private:
  std::string fullText_;
  size_t shown_ = 0;  // bytes of it
  bool ended_ = false;
};
const auto storyType =
    engine::Register<UIStory, UIWindow>("UIStory")
        .Fields<&UIStory::textStory, &UIStory::storyInterval, &UIStory::btnSkip, &UIStory::sound>()
        .Methods<&UIStory::StartStory, &UIStory::ShowNextChar, &UIStory::ShowEnd>();

}  // namespace
