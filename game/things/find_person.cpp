#include "game/things/find_person.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/data/var_object.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_visitors.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"

std::string FindPerson::Refusal(std::string_view id) {
  const Role* role = Role::FindMade(id);
  if (!role) return {};
  const Place* place = Game().FindPlace();
  if (place && place->visitors->Has(*role)) return GameConfig::Format(4190, {role->Name()});
  const bool isKnown =
      role->HasFought() || Player::Get().appoints->Find(*role, AppointRecord::kStanding);
  return isKnown ? GameConfig::Format(4191, {role->Name()}) : std::string();
}

void FindPerson::Ask(std::string title, std::string_view id) {
  if (title.empty()) title = GameConfig::Text(3818);
  Screen::AskText({.title = title,
                   .text = GameConfig::Text(3819),
                   .button = GameConfig::Text(3818),
                   .onText = [title](const std::string& name) { Seek(name, title); },
                   .initial = ConfigText::Name(Role::RowOf(id))});
}

void FindPerson::Seek(const std::string& name, const std::string& title) {
  if (name.empty()) return News::Bad(3820, {}, title);
  const std::vector<JsonObject*> people = AllRoles().rows->Humans();
  const auto found = std::ranges::find_if(
      people, [&name](const JsonObject* row) { return ConfigText::Name(row) == name; });
  if (found == people.end()) return News::Bad(3821, {}, title);
  const std::string id = (*found)->Text("id");
  if (const std::string refusal = Refusal(id); !refusal.empty())
    return News::Bad(refusal, {}, title);

  Role& role = Role::Get(id);
  if (Place* place = Game().FindPlace()) place->visitors->Add(role);
  const int32_t fee = std::max(role.money->Count() / 10, 0);
  Player::Get().money->Spend(fee);
  News::Good(3822, {name, GameText::Amount(kMoneyId, fee)}, title);
}
