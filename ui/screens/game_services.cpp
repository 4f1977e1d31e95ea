// The services of GameHelper that several screens offer: healing, selling, seeking people, and
// fights against players out of records.
#include <algorithm>

#include "framework/core/app.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/healing.h"
#include "game/deeds/trade.h"
#include "game/online/record_fight.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/things/equip_thing.h"
#include "game/things/find_person.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/thing_actions.h"

// ---- sorting things ----

int32_t GameHelper::CompareThings(const Thing& a, const Thing& b) {
  // Below 0 when the first value is the smaller one. Passing b before a therefore sorts by that
  // value downwards, which is how the strongest and dearest come first.
  const auto sign = [](auto less, auto more) { return less < more ? -1 : less > more ? 1 : 0; };
  const auto kind = [](const Thing& thing) {  // what is special comes first
    return thing.Kind() == ThingKind::Special ? -1 : static_cast<int32_t>(thing.Kind());
  };
  const auto rowPower = [](const Thing& thing) { return thing.RowInt("power"); };
  // The first criterion that differs decides, and later ones are not looked at. For two things of
  // one kind and sub-kind with combat powers 50 and 80, sign(80, 50) gives 1, so the one with 80
  // goes first.
  for (const int32_t order :
       {sign(kind(a), kind(b)), sign(a.SubKind(), b.SubKind()),
        sign(b.CombatPower(), a.CombatPower()), sign(rowPower(b), rowPower(a))}) {
    if (order != 0) return order;
  }
  // Price is only the last resort. Things that are equal here too give 0 and count as equivalent.
  return sign(b.Price(), a.Price());
}

void GameHelper::SortThings(std::vector<Ref<Thing>>& things) {
  // Stable, so that things which compare as equal keep the order they came in and don't jump about
  // when a list is sorted again.
  std::ranges::stable_sort(
      things, [](const Ref<Thing>& a, const Ref<Thing>& b) { return CompareThings(*a, *b) < 0; });
}

// ---- healing ----

namespace {

// Picks the question from two facts: whether the medicine is bought, and whether the patient is
// the player. An empty carrier means that nobody has it, so the price is named; otherwise the
// soups are.
std::string QuestionFor(const Role& patient, const Healing::Medicine& medicine) {
  constexpr int32_t kBuy = 3841, kDrink = 85003, kBuyFor = 86160, kLetDrink = 86161, kGive = 85604;
  const std::string& carrier = medicine.carrierId;
  const bool isBought = carrier.empty();
  const std::string what =
      isBought ? GameText::BigNumber(medicine.price) : GameText::Things(medicine.soups);
  if (patient.IsPlayer()) return GameConfig::Format(isBought ? kBuy : kDrink, {what});
  // For somebody else there are three cases: it is bought for him, he carries it himself, or
  // another one has it. The last two differ only in whether the carrier's id is the patient's.
  const int32_t text = isBought ? kBuyFor : carrier == patient.tid ? kLetDrink : kGive;
  return GameConfig::Format(text, {what, patient.Name()});
}

}  // namespace

// Without a role the player is the patient. The medicine is looked up once and captured, so the
// treatment uses just what the question named.
void GameHelper::TryCure(bool ask, Role* role, const VoidCallback& done) {
  const Ref<Role> patient(role ? role : &Player::Get());
  const Healing::Medicine medicine = Healing::MedicineFor(*patient);
  // Holds its own reference to the patient and copies of the medicine and the callback, because
  // the answer may come long after this call has returned.
  const VoidCallback cure([patient, medicine, done] {
    Healing::Treat(*patient, medicine);
    done();
  });
  if (!ask) return cure();
  const VoidCallback shop([patient] { ShowShopFor(*patient); });
  // With no soup there is nothing to ask about, so the shop opens instead; `done` is not called on
  // this way.
  if (medicine.soups.Empty()) return shop();
  // Yes treats the patient and then calls `done`; the other button leads to the shop for the same
  // patient.
  Screen::Ask({.text = QuestionFor(*patient, medicine),
               .no = "",
               .onYes = cure,
               .other = GameConfig::Text(2060),
               .onOther = shop});
}

// ---- selling what is worn ----

void GameHelper::SellEquip(EquipThing& equip) {
  ThingActions::AskToSell({Ref<EquipThing>(&equip)});
}

void GameHelper::SellEquips(const std::vector<Ref<EquipThing>>& equips) {
  // The tip names the money got, and stays away when the sale brought none.
  if (const int32_t money = Trade::Sell(equips); money > 0) Screen::Tip(3078, {money});
}

// ---- seeking people ----

std::string GameHelper::CheckFindRole(std::string_view roleId) {
  return FindPerson::Refusal(roleId);
}

void GameHelper::TryFindRole(Role& payer, const std::string& roleId) {
  FindPerson::Seek(payer, roleId, GameConfig::Text(3181));
}

void GameHelper::FindRole(const std::string& roleId, const std::string& title) {
  FindPerson::Ask(title, roleId);
}

// Gives the rows of the holders, the weakest first: powers of 300, 100 and 200 come out as 100,
// 200, 300. Ids without a row and people in special places are left out.
std::vector<const JsonObject*> GameHelper::FindThing(std::string_view thingId) {
  const RoleRows& people = *AllRoles().rows;
  std::vector<std::pair<int32_t, const JsonObject*>> holders;  // with their power
  for (const std::string& id : people.HoldersOf(thingId)) {
    const JsonObject* row = people.Find(id);
    if (row && !ConfigText::IsSpecialPlace(row)) holders.emplace_back(people.PowerOf(id), row);
  }
  // Compares the power alone, so the pointers beside it have no say and holders of equal power
  // stay in the order in which they were found.
  std::ranges::stable_sort(holders, {}, &std::pair<int32_t, const JsonObject*>::first);
  std::vector<const JsonObject*> rows;
  for (const auto& [power, row] : holders) rows.push_back(row);
  return rows;
}

// ---- players out of records ----

void GameHelper::FightRec(const std::string& recordA, const std::string& recordB,
                          const std::string& nameB, const std::string& iconB,
                          const IntCallback& done, PlayerRecKind kind) {
  // The player's record is made for the same kind that the fight is started with.
  const std::string own = recordA.empty() ? GetGame()->GetPlayerRec(kind) : recordA;
  const DataSystem& data = *App::Data();
  // The first side goes by the name and icon of the account, also when its record was handed in.
  RecordFight::Start({own, data.UserName(), data.UserIcon()}, {recordB, nameB, iconB}, kind, done);
}
