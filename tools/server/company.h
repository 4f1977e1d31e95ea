// All that the game's server knows: accounts, their saved games and letters, leaderboards and the
// arena. It forgets everything when it ends.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "framework/data/count_list.h"
#include "framework/data/json.h"
#include "game/online/net_data.h"

class Company {
 public:
  // The folder holds tools/server/company.json, which says how it all begins, and the game's
  // tables.
  explicit Company(const std::string& folder);

  std::string Answer(const std::string& message);

 private:
  struct Account {
    std::string rid, pwd, name, icon, token, device;
    Ref<const JsonObject> neighbour;  // his row, when nobody plays him
    CountList items;
    int32_t recordUses = 0;
    std::map<std::string, std::string> records;  // saved games by name
    std::vector<Ref<JsonObject>> letters;
    std::set<std::string> codes, bonuses;  // used ones
  };
  struct Entry {
    std::string rid;
    int64_t score = 0;
    std::string record;
  };

  using Reply = NetErrorCode (Company::*)(const JsonObject& request, JsonObject& reply);
  struct Service {
    std::string_view id;
    Reply reply;
    bool needsLogin = true;
  };
  static const Service services[];

  NetErrorCode Login(const JsonObject& request, JsonObject& reply);
  NetErrorCode SetInfo(const JsonObject& request, JsonObject& reply);
  NetErrorCode Check(const JsonObject& request, JsonObject& reply);
  NetErrorCode GetRecord(const JsonObject& request, JsonObject& reply);
  NetErrorCode SetRecord(const JsonObject& request, JsonObject& reply);
  NetErrorCode LoginPlatform(const JsonObject& request, JsonObject& reply);
  NetErrorCode GetRankRecord(const JsonObject& request, JsonObject& reply);
  NetErrorCode Rank(const JsonObject& request, JsonObject& reply);
  NetErrorCode Exchange(const JsonObject& request, JsonObject& reply);
  NetErrorCode DayShare(const JsonObject& request, JsonObject& reply);
  NetErrorCode DayLogin(const JsonObject& request, JsonObject& reply);
  NetErrorCode DayAds(const JsonObject& request, JsonObject& reply);
  NetErrorCode GetLetters(const JsonObject& request, JsonObject& reply);
  NetErrorCode SendLetter(const JsonObject& request, JsonObject& reply);
  NetErrorCode ReadLetter(const JsonObject& request, JsonObject& reply);
  NetErrorCode RemoveLetter(const JsonObject& request, JsonObject& reply);
  NetErrorCode StartCheck(const JsonObject& request, JsonObject& reply);
  NetErrorCode StartCheckAck(const JsonObject& request, JsonObject& reply);
  NetErrorCode GetOpponents(const JsonObject& request, JsonObject& reply);
  NetErrorCode StartFight(const JsonObject& request, JsonObject& reply);
  NetErrorCode EndFight(const JsonObject& request, JsonObject& reply);
  NetErrorCode Buy(const JsonObject& request, JsonObject& reply);
  NetErrorCode GetBonuses(const JsonObject& request, JsonObject& reply);
  NetErrorCode TakeBonus(const JsonObject& request, JsonObject& reply);

  Account& Open(const std::string& name, const std::string& icon);
  Account* Find(const std::string& rid);
  Account& Me() { return *Find(me_); }
  void Post(Account& to, const JsonObject& letter);
  bool TakeTurn(const std::string& what, int32_t most);  // once more today, if he still may
  int32_t TurnsLeft(const std::string& what, int32_t most) const;
  std::vector<Entry>& Board(const std::string& type);
  std::vector<Entry>& Arena(const std::string& type);  // the best first
  void AddDiamonds(int32_t count);
  Ref<JsonObject> Table(const std::string& name) const;

  const std::string folder_;
  const Ref<JsonObject> world_;
  std::map<std::string, Account> accounts_;
  std::map<std::string, std::vector<Entry>> boards_, arenas_;
  std::map<std::string, int32_t> turns_;       // of a day, by who did what
  std::map<std::string, std::string> fights_;  // under way: against whom
  std::map<std::string, int64_t> starts_;      // of the program, by device
  int32_t lastLetter_ = 0;
  std::string me_;  // who is being answered
};
