/*
 * Brings up the application on a temporary folder, starts a game in it and plays rounds frame by
 * frame without windows. The screen hooks don't answer at once: they put a chosen answer into
 * waiting_, and Frame calls these after the frame has run. Frame also measures the processor time
 * of each frame, for the round and for the longest so far. Errors of the log are gathered from the
 * first line of the constructor until the hook is removed in the destructor.
 */
#include "tests/support/shipped_game.h"

#include <algorithm>
#include <ctime>

#include "engine/core/log.h"
#include "engine/platform/files.h"
#include "engine/platform/preferences.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"
#include "framework/assets/asset_system.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/log/guide_step.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"

ShippedGame::ShippedGame(uint32_t seed, const std::function<void()>& furnish) : whim_(seed) {
  logHook_ = engine::Log::AddHook([this](const engine::LogLine& line) {
    if (line.level >= engine::LogLevel::Error) errors.push_back(line.text + "\n" + line.stack);
  });
  engine::Log::SetConsoleLevel(engine::LogLevel::Warning);
  engine::Preferences::CloseShared();  // of another game
  engine::Files::SetFolders({.persistent = saves_.Path(), .cache = saves_ / "cache/"});
  Screen::hooks = {
      .tip = [](const std::string&) {},
      .ask =
          [this](const Screen::Question& question) {
            // A question without a no gets its yes, and draws no number from whim_.
            const bool isNo = question.no && whim_.Range(0, 2) == 1;
            waiting_.push_back(isNo ? question.onNo : question.onYes);
          },
      .askText = [](const Screen::TextQuestion& question) { question.onLeave(); },
      .choose =
          [this](const Screen::Choice& choice) {
            const int32_t option = whim_.Range(0, static_cast<int32_t>(choice.options.size()));
            // The callback and the drawn option are copied, since the choice itself may be gone
            // when the answer is called.
            waiting_.emplace_back([onChosen = choice.onChosen, option] { onChosen(option); });
          },
      .show = [](const std::string&, const Args&) {},
      .hide = [](const std::string&) {}};

  // Made inactive, so that the components are all there and set before SetActive wakes them.
  engine::SceneObject* root = engine::SceneObject::Create("App", nullptr, false);
  root->Add<App>()->testOpenScene = true;
  root->Add<AssetSystem>()->useFileCache = false;
  root->Add<ConfigSystem>();
  root->Add<GuideSystem>();
  root->Add<DataSystem>();
  root->SetActive(true);
  App::Launch(*root);
  while (!App::Started()) engine::MainLoop::RunFrame();
  AppUtil::SetLanguage(LanguageCode::English);
  App::Data()->SetGuideStep(601);  // past its end
  App::Data()->SetShowBattle(false);

  // Seeded after the launch, so that numbers drawn while starting don't shift those of the game;
  // furnish already draws from the repeated row.
  engine::Random::Repeat(seed);
  if (furnish) furnish();
  game_ = engine::SceneObject::Create("game")->Add<GameSmall>();
  game_->StartGame();
  while (game_->IsInRound()) Frame();
}

ShippedGame::~ShippedGame() {
  // The game goes while the application still runs, and one more frame follows the shutdown. The
  // hooks are cleared only then, as until that point they may still be called and refer to this
  // object.
  game_->Owner()->Destroy();
  App::Shutdown();
  engine::MainLoop::RunFrame();
  engine::Preferences::CloseShared();
  Screen::hooks = {};
  engine::Log::RemoveHook(logHook_);
  engine::Log::SetConsoleLevel(engine::LogLevel::Info);
}

void ShippedGame::SparePlayer() {
  Role* player = game_->FindPlayer();
  if (!player) return;
  // Goes through a copy of the list, because Cancel may change the one it came from.
  for (const Ref<AppointRecord>& duel : AppointList(player->appoints->All())) {
    player->appoints->Cancel(duel->RoleId(), duel->Round());
  }
  player->body->SetHp(player->body->HpMax());
}

void ShippedGame::PlayRound(const std::string& placeId) {
  // Counts anew for each round, whereas longestFrame, errors and answers go on over all of them.
  work = 0;
  // The player is spared before the round begins, so that no duel of his is left to be fought in
  // it.
  if (placeId == "-1") SparePlayer();
  game_->NextRoundAsync(placeId);
  while (game_->IsInRound()) Frame();
  engine::MainLoop::RunFrame();  // he looks at what has come of it
}

// Of this thread: what others do on the machine doesn't count.
static double WorkSoFar() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  // 2 seconds and 500000 nanoseconds give 2000.5 ms.
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

void ShippedGame::Frame() {
  const double begin = WorkSoFar();
  engine::MainLoop::RunFrame();
  const double time = WorkSoFar() - begin;
  work += time;
  longestFrame = std::max(longestFrame, time);
  // Outside the measured stretch, so work done directly by an answer isn't counted as time of the
  // frame.
  AnswerAll();
}

void ShippedGame::AnswerAll() {
  // The list is emptied before the first answer is called. An answer that asks something new adds
  // to the fresh list, which waits for the next frame, and doesn't disturb this loop.
  for (const VoidCallback& answer : std::exchange(waiting_, {})) {
    ++answers;
    answer();
  }
}
