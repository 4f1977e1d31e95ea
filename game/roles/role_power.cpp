/*
 * Adds up attributes from the role itself, its abilities, passes and things, and keeps one score
 * until it is flagged as changed. SetScoreChanged() sets the flag, for the team leader too, and
 * the next Score() does the sum. SetChanged() is for changes in things, whose summed attributes
 * must be dropped as well. The variation is rolled from the totals and kept beside them, not
 * inside TotalAttr().
 */
#include "game/roles/role_power.h"

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/saved.h"
#include "game/relations/feelings.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_passes.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"

// ---- the score ----

int32_t RolePower::Score() const {
  if (!changed_) return score_;
  // Cleared before the work, so a call that comes back here meanwhile gets the old score instead
  // of recursing, and a change flagged meanwhile is not lost.
  changed_ = false;
  const float perFp = GameConfig::GlobalFloat("fp");
  score_ = engine::Saturate(int64_t{role_.VarObject::CombatPower()} +
                            engine::Truncate(perFp * static_cast<float>(role_.body->Fp())));
  role_.body->SetHpMax(role_.body->LevelHp());  // a new level's health arrives here
  return score_;
}

void RolePower::SetChanged() {
  // Not left to SetScoreChanged(), which returns early when the flag is already set; the things'
  // sums have to go regardless.
  role_.things->ForgetAttrs();
  SetScoreChanged();
}

void RolePower::SetScoreChanged() {
  if (changed_) return;
  // Set before the leader is told, so a leader who is a member of his own team stops at the check
  // above.
  changed_ = true;
  AppUtil::EmitEvent("role_set_power", {&role_});
  if (role_.team->IsMember()) role_.team->GetLeader().power->SetScoreChanged();
}

int32_t RolePower::Scaled() const {
  return engine::Truncate(static_cast<float>(Score()) * GameConfig::GlobalFloat(323));
}

std::string RolePower::Word() const { return Feelings::WordOf(Score(), 5000000); }

int32_t RolePower::Initial() const {
  if (initial_ == -1) initial_ = Score();
  return initial_;
}

void RolePower::SetInit(int32_t score) {
  if (score == initial_) return;
  initial_ = score;
  RollVariation();
}

void RolePower::RollVariation() {
  const int32_t percent = AppUtil::RandomFrom(60, -40);
  for (const std::string& key : VarObject::MainAttrs()) {
    if (key == "hp") continue;
    // One percentage serves for each attribute: -20 turns a total of 500 into a variation of -100.
    variation_.Set(key, engine::Saturate(int64_t{percent} * TotalAttr(key) / 100));
  }
  SetScoreChanged();
}

// ---- what it is made of ----

int32_t RolePower::TotalAttr(std::string_view key) const {
  const int64_t sum = int64_t{role_.GetAttrOr(key, 0)} + AbilityAttr(key) +
                      role_.passes->Attr(key) + role_.things->Attr(key);
  return engine::Saturate(WithRate(key, sum));
}

int64_t RolePower::WithRate(std::string_view key, int64_t amount) const {
  const auto& main = VarObject::MainAttrs();
  if (std::ranges::find(main, key) == main.end()) return amount;
  // This goes through TotalAttr() and back here, and ends as long as the "_p" name is not itself a
  // main attribute. A total of 200 permille turns 500 into 600.
  const int32_t permille = TotalAttr(std::string(key) + "_p");
  return permille > 0 ? amount * (int64_t{permille} + 1000) / 1000 : amount;
}

int32_t RolePower::AbilityAttr(std::string_view key) const {
  if (key == "asp") {
    return engine::Truncate(static_cast<float>(role_.traits->Speed()) / 100 * 15000);
  }
  const bool magic = key.ends_with("_m");
  const std::string_view kind = magic ? key.substr(0, key.size() - 2) : key;
  if (kind != "atk" && kind != "def") return 0;
  const bool attack = kind == "atk";
  const float ability =
      static_cast<float>(magic ? role_.traits->Wisdom() : role_.traits->Strength());
  const float perHealth = GameConfig::GlobalFloat(attack ? 301 : 302);
  const float perAbility = GameConfig::GlobalFloat(attack ? 303 : 304);
  return engine::Truncate(perHealth * static_cast<float>(role_.body->Hp()) *
                              (magic ? CmdRatio() : ForceCmdRatio()) +
                          perAbility * ability / 100);
}

namespace {
float Lead(const Role& role, int32_t ability) {
  // Command 80 at morale 50 gives 24, and an ability of 60 gives 24 more, so the ratio is 0.48.
  return (static_cast<float>(role.traits->Cmd()) * 0.6f * static_cast<float>(role.body->Morale()) /
              100 +
          static_cast<float>(ability) * 0.4f) /
         100;
}
}  // namespace

float RolePower::CmdRatio() const { return Lead(role_, role_.traits->Wisdom()); }
float RolePower::ForceCmdRatio() const { return Lead(role_, role_.traits->Strength()); }

void RolePower::Fields(Saved& saved) {
  saved("initPower", initial_, -1);
  saved("prop_d", variation_);
}
