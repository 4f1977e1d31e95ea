// Level, stars, age and life. Experience turns into levels by itself.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class JsonObject;
class Role;
class Thing;

class RoleGrowth : public Part {
 public:
  explicit RoleGrowth(Role& role) : role_(role) {}

  int32_t Level() const { return level_; }
  void SetLevel(int32_t level);
  static int32_t MaxLevel();
  const JsonObject& LevelRow() const;  // what its level gives

  // The experience that it takes to leave a level; 1 at the last one.
  int32_t ExpNeed(int32_t level) const;
  int32_t ExpToNext() const { return ExpNeed(level_); }
  int32_t ExpTwoLevels() const;
  // Spends experience on levels, as far as it goes. 0: all that there is.
  void LevelUpByExp(int32_t amount = 0);
  void OnExpChanged(const Thing& thing);  // of other things it takes no notice

  int32_t Star() const { return star_; }
  void SetStar(int32_t star);
  static int32_t MaxStar() { return 0; }
  int32_t StarPower() const;  // what the next star asks for
  int32_t StarSkillMax() const;

  // The player dies when his age reaches his life.
  int32_t Age() const { return age_; }
  bool IsChild() const { return age_ < 14; }  // too young to be sent anywhere, or fought with
  static constexpr int32_t kAdult = 18;       // nobody below that loves, or is loved
  bool IsAdult() const { return age_ >= kAdult; }
  void SetAge(int32_t age);
  int32_t Life() const { return life_; }
  void SetLife(int32_t life);

  void Fields(Saved& saved) override;

 private:
  int32_t StarValue(const char* column) const;
  void DieOfAge();

  int32_t level_ = 1, star_ = 0;
  int32_t age_ = 0, life_ = 0;

  // not saved
  Role& role_;
};
