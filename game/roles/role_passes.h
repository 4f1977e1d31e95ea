// Graded tracks on which somebody advances. Each adds to its attributes as far as it has got.
#pragma once

#include "engine/core/text_map.h"
#include "game/core/kinds.h"
#include "game/core/record.h"

class Role;

class RolePass : public Record {
 public:
  int32_t Level() const { return level_; }
  void SetLevel(int32_t level);
  int32_t MaxLevel() const;
  // Towards the next level. From 1 on it raises the level and keeps the rest.
  float Progress() const { return progress_; }
  void SetProgress(float progress);

  int32_t GetAttrOr(std::string_view key, int32_t missing) const override;
  void Fields(Saved& saved) override;

 protected:
  std::string TableName() const override { return "role_pass"; }

 private:
  friend class RolePasses;

  int32_t Share(std::string_view key) const;

  int32_t level_ = 0;
  float progress_ = 0;

  // not saved
  Role* owner_ = nullptr;
};

class RolePasses : public Part {
 public:
  explicit RolePasses(Role& role) : role_(role) {}

  const engine::TextMap<Ref<RolePass>>& All() const { return passes_; }
  RolePass& Get(std::string_view id);  // begun when first asked for
  int32_t Attr(std::string_view key) const;

  void Fields(Saved& saved) override;

 private:
  engine::TextMap<Ref<RolePass>> passes_;

  // not saved
  Role& role_;
};
