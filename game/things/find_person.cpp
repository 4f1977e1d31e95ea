/*
 * Looks up a person by a typed name and, for a fee, brings him as a visitor to the place where the
 * player is. Ask reads the name, the first Seek turns it into an id with the player as payer, and
 * the second checks Refusal, names the fee and waits for a yes. onFound runs last, after payment
 * and arrival, so a caller can use up an item there without losing it on a failed search.
 */
#include "game/things/find_person.h"

#include <algorithm>

#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_visitors.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"

// Somebody who hasn't been made yet is never refused. For the others the first reason that fits is
// told: being near, being locked in, then being known already.
std::string FindPerson::Refusal(std::string_view id) {
  const Role* role = Role::FindMade(id);
  if (!role) return {};
  const Place* place = Game().FindPlace();
  const bool isHere = Player::InTeam(*role) || (place && place->visitors->Has(*role));
  if (isHere) return GameConfig::Format(4190, {role->Name()});
  if (role->location->IsInPrison()) return GameConfig::Text(Acts::WhyLockedIn(*role));
  const bool isKnown =
      role->HasFought() || Player::Get().appoints->Find(*role, AppointRecord::kStanding);
  return isKnown ? GameConfig::Format(4191, {role->Name()}) : std::string();
}

void FindPerson::Ask(std::string title, std::string_view id, const VoidCallback& onFound) {
  if (title.empty()) title = GameConfig::Text(3818);
  Screen::AskText(
      {.title = title,
       .text = GameConfig::Text(3819),
       .button = GameConfig::Text(3818),
       .onText = [title, onFound](const std::string& name) { Seek(name, title, onFound); },
       .initial = ConfigText::Name(Role::RowOf(id))});
}

void FindPerson::Seek(const std::string& name, const std::string& title,
                      const VoidCallback& onFound) {
  if (name.empty()) return News::Bad(3820, {}, title);
  const std::vector<JsonObject*> people = AllRoles().rows->Humans();
  // If several people share a name, the first row wins.
  const auto found = std::ranges::find_if(
      people, [&name](const JsonObject* row) { return ConfigText::Name(row) == name; });
  if (found == people.end()) return News::Bad(3821, {}, title);
  Seek(Player::Get(), (*found)->Text("id"), title, onFound);
}

void FindPerson::Seek(Role& payer, const std::string& id, const std::string& title,
                      const VoidCallback& onFound) {
  if (const std::string refusal = Refusal(id); !refusal.empty())
    return News::Bad(refusal, {}, title);
  constexpr int32_t kGrave = 5525;
  const Ref<Role> sought(Role::Find(id));
  if (!sought) return News::Bad(kGrave, {payer.Name(), ConfigText::Name(Role::RowOf(id))}, title);
  // Whole division: of 95 he asks 9, and of a debt nothing. The fee is fixed here, so what the
  // question names is what is paid.
  const int32_t fee = std::max(sought->money->Count() / 10, 0);
  // Time passes before the answer, so payer, place and life are checked again. Paying comes after
  // these checks: nothing is taken when he can't come.
  const auto seek = [payer = Weak(&payer), sought, fee, title, onFound] {
    Place* place = Game().FindPlace();
    if (!payer || !place || !AllRoles().IsAlive(sought->tid)) return;
    if (!Trade::Pay(*payer, fee)) return;
    place->visitors->Add(*sought);
    News::Good(3822, {sought->Name(), GameText::Amount(kMoneyId, fee)}, title);
    onFound();
  };
  Screen::Ask({.text = GameConfig::Format(4063, {GameText::BigNumber(fee), sought->Name()}),
               .title = title,
               .no = "",
               .onYes = seek});
}
