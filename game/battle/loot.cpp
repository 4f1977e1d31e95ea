#include "game/battle/loot.h"

#include <optional>

#include "framework/core/app_util.h"
#include "framework/data/value_convert.h"
#include "game/core/player.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/things/thing_id.h"

float Loot::Ratio(const Role& loser, std::string_view id, bool old) {
  if (Relations().IsParent(Player::Get(), loser)) return 0;
  const char* key = old ? "drop_old" : "drop";
  std::optional<float> own;  // the last one counts
  if (const JsonObject* row = loser.Row()) {
    AppUtil::SplitEntries(row->Text(key), [&](const std::vector<std::string>& fields) {
      if (fields.size() > 1 && fields[0] == id) own = ValueConvert::ToFloat(fields[1]);
    });
  }
  if (own) return *own;
  const JsonObject* thing = ThingId::Row(id);
  return thing ? thing->Float(key) : 0;
}
