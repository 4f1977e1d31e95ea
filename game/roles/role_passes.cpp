/*
 * Keeps the tracks on which somebody advances and works out what each adds to its attributes.
 * SetProgress() turns full steps into levels, and Share() gives the part of the row's value that
 * level and progress have earned. Both setters flag the owner's score through owner_, which Get()
 * and Fields() of RolePasses fill in.
 */
#include "game/roles/role_passes.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_power.h"

// ---- one of them ----

int32_t RolePass::MaxLevel() const { return RowInt("max_level"); }

void RolePass::SetLevel(int32_t level) {
  level = std::min(level, MaxLevel());
  if (level == level_) return;
  level_ = level;
  if (owner_) owner_->power->SetScoreChanged();
  AppUtil::EmitEvent("pass_lv", {this, level_});
}

void RolePass::SetProgress(float progress) {
  if (progress == progress_) return;
  progress_ = progress;
  // Progress of 2.25 at level 1 of 5 ends at level 3 with 0.25 left. Each step goes through
  // SetLevel(), so each level sends its own event.
  while (progress_ >= 1 && level_ < MaxLevel()) {
    progress_ -= 1;
    SetLevel(level_ + 1);
  }
  if (level_ >= MaxLevel()) progress_ = 0;
  // Also needed without a new level, because Share() counts progress.
  if (owner_) owner_->power->SetScoreChanged();
}

// At the last level it gives all that its row names.
int32_t RolePass::Share(std::string_view key) const {
  const JsonObject* row = Row();
  if (!row || MaxLevel() < 1) return 0;
  int32_t whole = 0;
  if (row->Text("prop") == key) {
    whole = row->Int("prop_value");
  } else if (key == "fplimit") {
    whole = row->Int("fplimit");
  } else if (key == "air") {
    whole = row->Int("air_make");
  }
  // Level 2 of 5 with half a step done makes 0.5, so a value of 30 gives 15.
  const float done = (static_cast<float>(level_) + progress_) / static_cast<float>(MaxLevel());
  return engine::Truncate(static_cast<float>(whole) * done);
}

int32_t RolePass::GetAttrOr(std::string_view key, int32_t missing) const {
  if (key == "lv") return level_;
  return engine::Saturate(int64_t{Record::GetAttrOr(key, missing)} + Share(key));
}

void RolePass::Fields(Saved& saved) {
  Record::Fields(saved);
  saved("level", level_);
  saved("prog", progress_);
}

// ---- all that somebody has ----

RolePass& RolePasses::Get(std::string_view id) {
  Ref<RolePass>& pass = passes_[id];
  if (!pass) {
    pass = ConfigObject::Create<RolePass>(id);
    pass->owner_ = &role_;
  }
  return *pass;
}

int32_t RolePasses::Attr(std::string_view key) const {
  int64_t sum = 0;
  // Asks with 0 for missing, as any other default would be added once per pass.
  for (const auto& [id, pass] : passes_) sum += pass->GetAttrOr(key, 0);
  return engine::Saturate(sum);
}

void RolePasses::Fields(Saved& saved) {
  saved("pass", passes_);
  for (const auto& [id, pass] : passes_) pass->owner_ = &role_;
}
