// Tells the player's life when it is over, and keeps what was best in all lives. The story can be
// told again from the record of a life, also of another player's.
#pragma once

#include <map>
#include <string>

#include "framework/data/json.h"
#include "game/core/game_system.h"

enum class MoneyLogKind : int32_t { MoneyImport, MoneyMake };

class LifeStory : public GameSystem {
 public:
  LifeStory();
  ~LifeStory() override;

  const std::string& ShortStory() const { return story_; }  // of the life that ended last
  void NewRecord() const;  // that life was the best so far: keeps its record
  static std::string MakeShortStoryFromRec(const JsonObject& record, const std::string& name);

  // The round's ledger: where money came from, and how much.
  struct MoneyLogEntry {
    std::string ids, amounts, marks;  // joined by ";"

    void Merge(const MoneyLogEntry& other);
  };
  void Log(MoneyLogKind kind, int64_t id, int64_t amount, int64_t mark);
  void Log(MoneyLogKind kind, const std::string& id, const std::string& amount,
           const std::string& mark);
  const MoneyLogEntry* FindMoney(MoneyLogKind kind) const;

  float PlayTime() const { return time_; }  // seconds of this life

  void Update() override;
  void Over(const std::string& reason) override;
  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;

 private:
  void MeasurePower();
  void KeepBest() const;

  float time_ = 0;
  int64_t power_ = 0, teamPower_ = 0;  // the highest of this life: age takes much of it again

  // not saved
  std::string story_;
  Ref<JsonObject> record_;
  std::map<MoneyLogKind, MoneyLogEntry> money_;
};

inline LifeStory& Story() { return GameSystem::Of<LifeStory>(); }
