// What is known about the player beyond one game: the account, the profile, options, statistics,
// the step of the guide, and how many adverts are left. `App::Data()` is the way to it.
//
// Nearly all of it lies in the protected preferences and is read from there each time. Nothing here
// flushes them: a written value is safe after SecurePrefs::Save() or the end of the program.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/ref_counter.h"
#include "framework/storage/ad_kind.h"
#include "framework/storage/base_data_system.h"

class JsonObject;

// Statistics of the player's lives, kept as texts.
enum class UserStat {
  Age,
  Lover,
  Relative,
  Hatred,
  MapPractise,
  Week,
  Baby,
  RecordShort,
  ClassPower,
  TeamPower,
  Grade,
  Author,
  Min = Age,
  Max = Author + 1
};

class DataSystem : public BaseDataSystem {
 public:
  static constexpr std::string_view EVENT_CONNECT = "connect";          // its own events
  static constexpr std::string_view EVENT_START_CHECK = "start.check";  // with true

  // ---- settings ----
  int32_t version = 1;         // older data of the player, and older saved games, don't count
  int32_t achieveVersion = 1;  // the same for achievements
  std::string rankVersion = ".1.1.1";
  int32_t moneyBuy = 1'000'000;  // a VIP's character gains it in every life; texts name it
  int32_t maxAdsScore = 10'000;  // no advert between levels below this score

  // ---- the account ----

  static int32_t Money();
  static void SetMoney(int32_t money);

  // Things of the account, as "id-count;id-count". What is added to the list is given to the
  // character of the running game at once; what is taken out of it stays with the character.
  std::string UserItem() const;
  void SetUserItem(const std::string& items);
  int32_t GetItem(std::string_view id) const;
  void SetItem(std::string_view id, int32_t count);  // below 1 removes it
  void AddItem(std::string_view id, int32_t count);
  int32_t Diamond() const { return GetItem(DiamondId); }
  void SetDiamond(int32_t count) { SetItem(DiamondId, count); }
  // Gives a list to the character; an empty one stands for the stored list.
  void UserAddItem(const std::string& items = {}) const;
  // What `items` has more of than `old`.
  static std::string SubItem(const std::string& items, const std::string& old);

  bool UserVip() const;
  void SetUserVip(bool vip);

  std::string Rid() const;  // the account's id on the server
  void SetRid(const std::string& rid);
  std::string Pwd() const;  // only ever a digest
  void SetPwd(const std::string& pwd);
  bool AutoLogin() const;
  void SetAutoLogin(bool on);
  int32_t UserRecTimes() const;  // how often saved games may still go to the server or come back
  void SetUserRecTimes(int32_t times);
  int64_t LoginTime() const;
  void SetLoginTime(int64_t seconds);  // the first login of a day brings the day's adverts

  std::string token;      // of the present login; empty without one
  bool HasLogin() const;  // with a living connection

  // Another account plays from now on: money, VIP, things and statistics go.
  void ClearUser();

  // ---- the profile and the options ----

  std::string UserName() const;
  void SetUserName(const std::string& name);
  int32_t UserSex() const;
  void SetUserSex(int32_t sex);
  std::string UserIcon() const;
  void SetUserIcon(const std::string& icon);
  int32_t UserMode() const;  // the game's mode; -1 until the player has chosen one
  void SetUserMode(int32_t mode);

  bool HidesNews() const;  // the page shows only what happened to the player
  void SetHidesNews(bool on);
  bool AutoBattle() const;
  void SetAutoBattle(bool on);
  float BattleSpeed() const;
  void SetBattleSpeed(float speed);
  bool ShowBattle() const;
  void SetShowBattle(bool on);
  float AutoCureHpRatio() const;  // characters below this part of their health are healed
  void SetAutoCureHpRatio(float ratio);

  std::string GetUserStat(UserStat stat, std::string_view fallback = {}) const;
  void SetUserStat(UserStat stat, std::string_view text);

  // ---- versions ----

  int32_t UserVersion() const;  // of the stored data
  void SetUserVersion(int32_t version);
  void CheckUserVersion(int32_t version);  // clears statistics and high score when they are older
  bool CheckVersion(int32_t saved) const { return saved >= UserVersion(); }
  bool CheckAchieveVersion(int32_t saved) const { return saved >= achieveVersion; }
  int32_t UserAchieveVersion() const { return achieveVersion; }

  // Given by the server at each start, and that of the game saved or loaded last.
  int64_t SaveVersion() const { return saveVersion_; }
  void SetSaveVersion(int64_t version);  // emits "start.check"
  int64_t LastVersion = 0;

  std::string GetNetApiVersion(std::string_view name) const;  // ".1.1.1" + name

  // ---- the new player's guide ----

  int32_t GuideStep() const;
  void SetGuideStep(int32_t step);
  bool GuideStart(int32_t step);                        // when it is this step's turn
  void GuideStarts(const std::vector<int32_t>& steps);  // the first of them whose turn it is
  void GuideEnd(int32_t step);
  bool Guided(int32_t step) const { return step < GuideStep(); }

  // ---- adverts and payment ----

  bool AdsEnabled = false;  // both until the preparation; then the server may switch them off
  bool PayEnabled = false;

  int32_t GetAdsTimes(AdKind kind) const;  // left in this game
  void SetAdsTimes(AdKind kind, int32_t times);
  int64_t GetAdsTime(AdKind kind) const;  // when the last one was watched
  void SetAdsTime(AdKind kind, int64_t seconds);

  // The offers of a day, by their ids "0" (short), "1" and "2" (films).
  int32_t GetAdsTimesDay(std::string_view id, int32_t fallback) const;
  void SetAdsTimesDay(std::string_view id, int32_t times);
  bool HasAdsDay(std::string_view id, int32_t fallback) const {
    return GetAdsTimesDay(id, fallback) > 0;
  }
  static int32_t GetAdsDayMax(std::string_view id);
  std::string IsAdsDayReady(std::string_view id) const;  // why not; empty when it is

  void ShowInterAd() override;

  // ---- the connection ----

  // Exchanges in flight: the waiting window shows while there are any.
  const RefCounter& NetMsgRef() const { return netMsgRef_; }
  void SetNetMsgRef(RefCounter counter);

  // ---- for error reports: throw when no game runs ----

  std::string GetErrorRec() const;
  std::string GetErrorData() const;

  Task<> Prepare() override;
  void Active() override;

 private:
  static constexpr std::string_view DiamondId = "5006";

  void CheckStore();
  void ClearRecords();
  void InitAdsCounts();
  void ResetAdsDay();
  Task<> LoadCommonConfig();
  void ApplyCommonConfig(const JsonObject* config);
  void Announce(const Args&);

  void OnNetSending();
  void OnNetMessage();
  void OnNetConnected();
  void OnNetClosed(const std::string& reason);
  void OnAccountLogout();
  void OnAccountSwitch();

  int64_t saveVersion_ = 0;
  int32_t interTimes_ = 0;
  int32_t videoTimes_ = 0;
  RefCounter netMsgRef_;
  bool wasConnected_ = false;  // until the player has heard that the connection is lost
  std::string announcement_;   // of the server, with the page that it is about
  std::string announcementUrl_;
};
