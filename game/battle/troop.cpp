/*
 * Turns a role and a head count into one fighter: hit points are multiplied once on creation,
 * while strength and power are worked out from the role whenever they are asked for.
 */
#include "game/battle/troop.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/roles/role_body.h"

Ref<Troop> Troop::Create(const Role& like, int32_t count) {
  const Ref<Troop> troop = Make<Troop>();
  troop->tid = like.tid;
  troop->SetRow(like.Row());
  // The link is weak, so strength and power drop to 0 once that role is gone.
  troop->like_ = &const_cast<Role&>(like);
  troop->SetCount(count);
  const int32_t hp = engine::Saturate(int64_t{like.body->LevelHp()} * count);
  troop->body->SetHpMax(hp);
  troop->body->SetHp(hp);
  return troop;
}

// Their strength adds up, their skill doesn't.
int32_t Troop::GetAttr(std::string_view key) const {
  if (!like_) return 0;
  const int64_t each = like_->GetAttr(key);
  const bool addsUp = std::ranges::find(MainAttrs(), key) != MainAttrs().end();
  return engine::Saturate(addsUp ? each * Count() : each);
}

int32_t Troop::CombatPower() const {
  return like_ ? engine::Saturate(int64_t{like_->Power()} * Count()) : 0;
}
