// The running game: one life in the simulated world. It counts the rounds, gives each system its
// turn (round_cycle.cpp), and keeps the save (game_save.cpp).
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/data/json.h"
#include "framework/data/var_access.h"
#include "game/core/game_base.h"
#include "game/core/game_system.h"

class Place;
class Role;

enum class PlayerRecKind { Single, Team };

class GameSmall : public GameBase, public IVarAccess {
 public:
  static constexpr std::string_view eUpdateRoundEnd = "eUpdateRoundEnd";

  int32_t errorBonusMoney = 10'000;  // makes up for a save that can't be read

  // ---- the calendar ----
  int32_t Round() const { return round_; }  // -1 before the first
  static bool IsEasyMode();
  int32_t YearRound() const;  // rounds that a year has
  int32_t Year() const;
  bool IsNewYear() const;
  float RoundProg() const;  // how much of the year is over, for display

  // Plays a round at a place; at a random one for "" and "-1".
  void NextRoundAsync(const std::string& placeId, VoidCallback done = {});
  bool IsInRound() const { return inRound_; }

  // ---- the player and where he is ----
  Role* FindPlayer() const;  // null before the game has begun
  const std::string& PlaceId() const { return placeId_; }
  void SetPlaceId(const std::string& id);
  Place* FindPlace() const;              // null before the first round
  void FlyPlace(const std::string& id);  // goes there at once, with his team
  std::string PlayerName() const;
  void SetPlayerName(const std::string& name);
  int32_t PlayerSex() const;
  void SetPlayerSex(int32_t sex);
  std::string PlayerIcon() const;
  void SetPlayerIcon(const std::string& icon);

  // ---- statistics of this life ----
  int32_t Stat(std::string_view name) const { return stats_.Get(name); }
  void SetStat(std::string_view name, int32_t value) { stats_.Set(name, value); }
  void AddStat(std::string_view name, int32_t n = 1) { SetStat(name, Stat(name) + n); }

  // ---- game_words.cpp: what event scripts read and write of the game ----
  std::string GetVar(std::string_view key) const override;
  void SetVar(std::string_view key, const std::string& value) override;

  // ---- the save; slot 0 is the running game's ----
  std::string Save(int32_t slot, bool store);
  bool Load(int32_t slot);  // false: a new life has begun
  void SaveCurrent();
  void SaveByTheWay();  // soon, when nothing else is at work
  bool Loaded() const { return loaded_; }
  static bool HasRecord();  // of a life that goes on, be it in the last good copy
  static std::string GetRecord(int32_t slot);
  static std::string GetRecord(const std::string& key);
  static void SetRecord(const std::string& key, const std::string& text);
  static void ClearRecord(int32_t slot = 0);
  // The player as others can meet him in the arena.
  std::string GetPlayerRec(PlayerRecKind kind) const;

  const std::vector<Weak<GameSystem>>& Systems() const { return systems_; }
  void AddSystem(GameSystem& system) { systems_.push_back(&system); }  // the last one
  void PlayMusic();

  void Init() override;

 protected:
  void OnGameInit() override;
  void OnGameStart() override;
  void OnGameOver(const std::string& reason) override;
  void OnGameStop() override;
  void OnGameReset() override;
  void OnPaused(bool paused) override;
  void OnFocused(bool focused) override { SetAway(!focused); }
  void OnQuitting() override { SaveCurrent(); }

 private:
  void UpdateLogic() override;
  void SetAway(bool away);
  void FillHooks();
  void StopSystems();

  Task<> PlayRound();
  void BeginTurn(GameSystem& system);
  void AbortRound();
  void EndRound(bool lived);

  Task<> SaveInSteps();

  enum class Reading { Good, TooOld, Broken };
  Reading Read(const std::string& text);
  void ReadAll(const JsonObject& record);
  void KeepPace(const JsonObject& record);
  void ForgetWorld();
  void NewPlayer();
  void MakeUpForLoss();
  static void KeepCopies(const std::string& text);
  static void SetLastGood(const std::string& text);  // empty: there is none
  static void ImportMoney(Role& player, int32_t source, int32_t money);

  static constexpr int32_t kEasyMode = 1;

  int32_t round_ = -1;
  std::string placeId_;
  engine::TextMap<int32_t> stats_;
  std::vector<Weak<GameSystem>> systems_;
  bool loaded_ = false;
  bool isAway_ = false;  // the program is in the background
  int savesByTheWay_ = 0;

  bool inRound_ = false;
  VoidCallback roundCallback_;
  Weak<GameSystem> turn_;  // whose turn it is in this round
  Task<> turnTask_;
};

GameSmall& Game();  // throws when there is none
GameSmall* FindGame();
