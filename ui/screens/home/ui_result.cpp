// The end of a life: its story, whether it was the best so far, and the way into the next one. It
// also tells the life of another player, out of his record.
#include "engine/audio/audio_source.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/theme.h"
#include "engine/render/window.h"
#include "engine/scene/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/data/settings.h"
#include "framework/sound/sound_system.h"
#include "framework/storage/data_system.h"
#include "game/core/game_base.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "game/goals/life_story.h"
#include "game/online/net_api.h"
#include "game/roles/role.h"
#include "platform/sdk_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/start_windows.h"

namespace {

// Its parameter is the story as a text; or, for another player's life, a list of an empty text, his
// record, his name and his face, which may also come as one text parted by ";".
class UIResult : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textScore, version, mode;
  Weak<engine::SceneObject> newRecord, btnShare;
  std::vector<Weak<engine::Image>> stars;
  std::vector<Ref<engine::Sprite>> sprStars;  // an empty and a full one
  Weak<engine::Image> icon;
  std::vector<Weak<engine::SceneObject>> goUI, goResult;  // for one's own life, and for another's

  // ---- what it shows ----
  void SetScore(const std::string& text) { textScore->SetTextFormat({text}); }
  void SetStar(int32_t count) {
    for (size_t i = 0; i < stars.size(); ++i) {
      stars[i]->Owner()->SetActive(count > 0);
      stars[i]->SetSprite(sprStars.at(static_cast<int32_t>(i) < count ? 1 : 0));
    }
  }
  void SetNewRecord(bool isNew) {
    engine::Tween::StopAll(*newRecord);
    newRecord->SetActive(isNew);
    if (!isNew) return;
    newRecord->SetLocalScale({1, 1, 1});
    engine::Tween::Start(engine::InSequence({engine::ScaleTo(newRecord.get(), 1.2f, 0.3f),
                                             engine::ScaleTo(newRecord.get(), 1, 0.5f)})
                             .Forever());
  }

  // ---- buttons ----
  // The next life begins with its pace. What was saved up for it is better spent before.
  void OnBtnReplay() {
    const VoidCallback goOn([] { GameHelper::ShowWindow("UIGameMode", kNextLife); });
    if (!Heirs().CanBuySoul()) return goOn();
    Screen::Ask({.text = GameConfig::Format(84020, {Heirs().SoulValue()}),
                 .yes = GameConfig::Text(84021),
                 .no = GameConfig::Text(84022),
                 .onYes = {this, &UIResult::OnBtnSoul},
                 .onNo = goOn,
                 .onLeave = [] {}});  // he stays, and thinks about it
  }
  void OnBtnNext() { OnBtnReplay(); }
  void OnBtnHome() {
    Hide();
    App::UI()->Hide("UIGame");
    if (!App::UI()->IsShowing("UILevel")) GameHelper::ShowWindow("UIStart");
  }
  void OnBtnSoul() { GameHelper::ShowWindow("UISoul"); }
  void OnBtnRank() { GameHelper::ShowRank(); }
  void OnBtnScore() { SDKSystem::ShowComment(); }
  void OnBtnNoAds() { UIStart::AskNoAds(); }
  // Where nothing can be shared, the story can at least be taken along.
  void OnBtnShare() {
    const std::string story = engine::text::WithoutTags(textScore->Label()->Text());
    GameHelper::ShowShare(story, [story](int result) {
      if (result == 0) return NetApi::ReportDayShare();
      engine::Window::SetClipboard(story);
      Screen::Ask({.text = GameConfig::Text(3592)});
    });
  }

  void Active() override {
    UIWindow::Active();
    Handle("net_day_share", Hears(this, &UIResult::OnShared));
    version->SetTextRaw(AppUtil::VersionLabel());
    version->SetColor(engine::Theme::Current().ColorOf("life"));
  }
  void OnShow() override {
    const std::vector<std::string> life = OthersLife();
    for (const auto& object : goUI) object->SetActive(life.empty());
    for (const auto& object : goResult) object->SetActive(!life.empty());
    Offer("BtnScore", !Settings::Text("site").empty());
    Offer("BtnNoAds", UIStart::HasAds());
    if (life.empty()) {
      ShowOwnLife();
    } else {
      ShowLife(life.at(1), life.at(2), life.at(3));
    }
  }
  // The next life has music of its own.
  void OnHide() override { App::Sound()->Stop(music_.get()); }
  void OnCancel() override {
    if (OthersLife().empty()) return Screen::AskToQuit();
    Hide();
  }

 private:
  void Offer(const char* button, bool on) { Get<engine::Button>(button)->Owner()->SetActive(on); }

  // Empty: it is the player's own.
  std::vector<std::string> OthersLife() const {
    std::vector<std::string> fields;
    if (const auto* list = Param().As<engine::List>()) {
      for (const Value& field : list->items) fields.push_back(engine::ToText(field));
      return fields;
    }
    const std::string text = ParamString();
    if (!text.starts_with(';')) return {};
    const size_t face = text.rfind(';'), name = text.rfind(';', face - 1);
    return {"", text.substr(1, name - 1), text.substr(name + 1, face - name - 1),
            text.substr(face + 1)};
  }

  void ShowLife(const std::string& record, const std::string& name, const std::string& face) {
    const Ref<JsonObject> life = JsonParser::ParseAs<JsonObject>(record);
    if (life) SetScore(LifeStory::MakeShortStoryFromRec(*life, name));
    icon->SetSprite(GameHelper::Face(name, face, 18, Portrait::Crop::Bust));
    mode->Owner()->Parent()->SetActive(false);
    SetNewRecord(false);
  }

  void ShowOwnLife() {
    const DataSystem& data = *App::Data();
    HideLife();
    SetScore(ParamString());
    const Role* player = Player::Find();
    icon->SetSprite(player ? GameHelper::Face(*player, Portrait::Crop::Bust)
                           : GameHelper::Face(data.UserName(), data.UserIcon()));
    if (AppUtil::ChanceInt(50, 100)) App::Data()->ShowInterAd();
    SetNewRecord(KeepBest());
    music_ = App::Sound()->PlayEffect(data.UserSex() == 0 ? 107 : 108);
    GameHelper::PopIn(*Owner());

    ShowHeir();
    btnShare->Get<engine::Button>()->SetInteractable(true);
    mode->Owner()->Parent()->SetActive(true);
    mode->SetTextRaw(GameHelper::GetModeName());
  }

  // Whose life the button begins, and that he comes alone.
  void ShowHeir() {
    constexpr int kComeBack = 78574, kGoOnAs = 84801, kLantern = 78572, kAlone = 84815;
    TextCtrl &label = *Get<TextCtrl>("replay"), &note = *Get<TextCtrl>("lanternNote");
    const Role* heir = Heirs().FindHeir();
    if (!heir) {
      label.SetText(kComeBack);
      return note.SetText(kLantern);
    }
    label.SetTextFormatId(kGoOnAs, {heir->ConfigName()});
    note.SetTextFormatId(kAlone, {heir->ConfigName()});
  }

  // Only the page that it was played from stays, and the round until its end.
  void HideLife() {
    App::UI()->Hide("UIGuide");
    for (UIWindow* window : App::UI()->ShowingWindows()) {
      const std::string& name = window->Name();
      const bool stays = window == this || name == "UIGame" || name == "UIUpdateRound";
      if (!stays && window->Owner()->Parent() == Owner()->Parent()) window->Hide();
    }
  }

  // Whether this life was better than all before it.
  static bool KeepBest() {
    const GameBase& game = *GameBase::Running();
    if (GameBase::GetScore(game.Mode()) >= game.Score()) return false;
    GameBase::SetScore(game.Score(), game.Mode());
    if (!GameSmall::IsEasyMode()) {
      Story().NewRecord();
      Log::Info("log new rec");
    }
    return true;
  }

  void OnShared() { btnShare->Get<engine::Button>()->SetInteractable(false); }

  Weak<engine::AudioSource> music_;
};
const auto type =
    engine::Register<UIResult, UIWindow>("UIResult")
        .Fields<&UIResult::textScore, &UIResult::version, &UIResult::mode, &UIResult::newRecord,
                &UIResult::btnShare, &UIResult::stars, &UIResult::sprStars, &UIResult::icon,
                &UIResult::goUI, &UIResult::goResult>()
        .Methods<&UIResult::OnBtnReplay, &UIResult::OnBtnNext, &UIResult::OnBtnHome,
                 &UIResult::OnBtnSoul, &UIResult::OnBtnRank, &UIResult::OnBtnScore,
                 &UIResult::OnBtnNoAds, &UIResult::OnBtnShare, &UIResult::SetStar>();

}  // namespace
