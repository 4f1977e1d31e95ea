/*
 * Works out which soups would heal a patient, and gives them to him. MedicineFor only plans: it
 * looks through the patient's stock, then the player's, then the shop's, and stops at the first
 * that has something useful. Treat carries the plan out, and buys first if no carrier is named.
 * The plan holds counts and not the soups themselves, so it should be used before the stocks
 * change.
 */
#include "game/deeds/healing.h"

#include <algorithm>
#include <functional>

#include "framework/data/json.h"
#include "game/core/player.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_things.h"
#include "game/things/item_thing.h"
#include "game/things/shop_system.h"
#include "game/things/thing_id.h"

namespace {

// What brings back the missing health, the strongest first. The weakest may heal a little too much.
CountList SoupsFor(const Role& patient, const std::function<int32_t(const std::string&)>& stock) {
  constexpr const char* kWeakest = "3001";
  int32_t missing = patient.body->HpMax() - patient.body->Hp();
  CountList needed;
  for (const std::string id : {"3003", "3002", kWeakest}) {
    const int32_t heals = ThingId::Row(id)->Int("param2"), left = stock(id);
    // With 250 missing and a soup that heals 100, two are taken and 50 are left for the weaker
    // ones. A soup that heals nothing is kept out of the division.
    int32_t count = heals < 1 || missing < 1 ? 0 : std::min(missing / heals, left);
    missing -= count * heals;
    if (id == kWeakest && missing > 0 && count < left) {
      ++count;
      missing -= heals;
    }
    if (count > 0) needed.Set(id, count);
  }
  return needed;
}

bool Buy(const Healing::Medicine& medicine) {
  Role& payer = Player::Get();
  // The whole price is checked before the first soup is bought.
  if (!Trade::CanPay(payer, medicine.price)) return false;
  return std::ranges::all_of(medicine.soups, [&payer](const auto& entry) {
    const Ref<Thing> soup = Shop().Goods(entry.key);
    return soup && Trade::Buy(payer, *soup, entry.value);
  });
}

}  // namespace

Healing::Medicine Healing::MedicineFor(const Role& patient) {
  Medicine medicine;
  const Role& player = Player::Get();
  for (const Role* carrier : {&patient, &player}) {
    medicine.soups =
        SoupsFor(patient, [&](const std::string& id) { return carrier->things->Count(id); });
    if (medicine.soups.Empty()) continue;
    medicine.carrierId = carrier->tid;
    return medicine;
  }
  medicine.soups = SoupsFor(patient, [](const std::string& id) { return Shop().Count(id); });
  for (const auto& [id, count] : medicine.soups) {
    medicine.price += int64_t{count} * ThingId::PriceOf(*ThingId::Row(id));
  }
  return medicine;
}

bool Healing::Treat(Role& patient, const Medicine& medicine) {
  if (medicine.carrierId.empty() && !Buy(medicine)) return false;
  // Bought soups have no carrier id and lie with the player, who paid for them.
  const Role& carrier = medicine.carrierId == patient.tid ? patient : Player::Get();
  const News::Page page;
  const ItemThing::Sum sum;
  for (const auto& [id, count] : medicine.soups) {
    for (int32_t i = 0; i < count; ++i) {
      // Looked up anew for each use, since the last one may have used up the stack.
      if (const Ref<Thing> soup = carrier.things->Find(id)) soup->Use(patient);
    }
  }
  return true;
}
