// What somebody feels for another, and what he is to him. The other one has a record of his own.
#pragma once

#include <string>

#include "engine/core/text_map.h"
#include "framework/core/types.h"
#include "game/core/kinds.h"

class Role;
class Saved;

// How somebody is disposed towards another, by what he feels.
enum class RelationAttitude : int32_t { Bad2 = -2, Bad, None, Good, Good2 };

// Where attitudes begin and feelings end; the relation system reads it from the table "global".
struct FeelBands {
  int32_t bad2 = -6000, bad = -2000, good = 2000, good2 = 6000, max = 10000;
};

class RelationRecord : public Object {
 public:
  RelationRecord() = default;
  RelationRecord(std::string owner, std::string other)
      : ownerId_(std::move(owner)), otherId_(std::move(other)) {}

  const std::string& OwnerId() const { return ownerId_; }
  const std::string& OtherId() const { return otherId_; }
  Role* FindOwner() const;
  Role* FindOther() const;

  // ---- feeling, up to Feelings::Max() ----
  int32_t Feel() const { return feel_; }
  // Who begins to like the player becomes his friend until half of that is lost; who begins to hate
  // him is hated.
  void SetFeel(int64_t feel);
  void AddFeel(int64_t amount) { SetFeel(feel_ + amount); }
  // A good feeling loses that much. It never turns into a bad one, and stops at what lasts.
  void Fade(int32_t amount, int32_t lasting = 0);
  RelationAttitude Attitude() const { return AttitudeOf(feel_); }
  static RelationAttitude AttitudeOf(int32_t feel);
  static float AttitudeProgress(int32_t feel);  // within that attitude, from 0 to 1

  // ---- kinds: RelationKind flags ----
  int32_t Kind() const { return kind_; }
  bool Has(int32_t kinds) const { return (kind_ & kinds) != 0; }  // any of them
  void SetKind(int32_t kinds);                                    // without news and bonuses
  // Tells the news, gives the bond's bonus, and lets the other feel that much more, or less. The
  // text is the usual one for 0.
  void AddKind(RelationKind kind, int32_t feel = 0, int32_t textId = 0);
  void RemoveKind(RelationKind kind, int32_t feel = 0, int32_t textId = 0);

  // He serves the other as a friend, and stays until that year.
  int32_t StaysUntil() const { return staysUntil_; }
  void SetStaysUntil(int32_t year) { staysUntil_ = year; }

  int32_t NextTalk() { return talks_++; }  // how often he has told the other something before

  static inline FeelBands bands;

  void Fields(Saved& saved);

 private:
  friend class RoleRelations;
  friend class RelationSystem;

  struct NewsText {
    int32_t id;
    std::string change;  // of the feeling
  };

  void SetPlayerKind(RelationKind kind, bool on) const;
  void ChangeKind(RelationKind kind, int32_t feel, int32_t textId, bool isNew);
  static void Tell(const Role& owner, const Role& other, RelationKind kind, const NewsText& text,
                   bool isNew);

  int32_t kind_ = kNoRelation;
  int32_t feel_ = 0;
  int32_t talks_ = 0;
  int32_t staysUntil_ = 0;

  // not saved
  std::string ownerId_, otherId_;
};

// All that one person feels, by whom it is about.
class RoleRelations : public Object {
 public:
  RoleRelations() = default;
  explicit RoleRelations(std::string ownerId) : ownerId_(std::move(ownerId)) {}

  const std::string& OwnerId() const { return ownerId_; }
  const engine::TextMap<Ref<RelationRecord>>& Records() const { return records_; }
  RelationRecord* Find(std::string_view otherId) const;
  // With one of these kinds, and a feeling within the bounds.
  Ids RoleIds(int32_t kinds, int32_t feelMin = INT32_MIN, int32_t feelMax = INT32_MAX) const;

  void Fields(Saved& saved);

 private:
  friend class RelationSystem;

  engine::TextMap<Ref<RelationRecord>> records_;

  // not saved
  std::string ownerId_;
};
