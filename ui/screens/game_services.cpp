// The services of GameHelper that several screens offer: healing, selling, seeking people, and
// fights against players out of records.
#include <algorithm>
#include <functional>

#include "framework/core/app.h"
#include "framework/data/config_text.h"
#include "framework/data/count_list.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_group.h"
#include "game/battle/battle_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/healing.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/online/others_text.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/find_person.h"
#include "game/things/item_thing.h"
#include "game/things/shop_system.h"
#include "game/things/thing_id.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/thing_actions.h"

// ---- sorting things ----

int32_t GameHelper::CompareThings(const Thing& a, const Thing& b) {
  const auto sign = [](auto less, auto more) { return less < more ? -1 : less > more ? 1 : 0; };
  const auto kind = [](const Thing& thing) {  // what is special comes first
    return thing.Kind() == ThingKind::Special ? -1 : static_cast<int32_t>(thing.Kind());
  };
  const auto rowPower = [](const Thing& thing) { return thing.RowInt("power"); };
  for (const int32_t order :
       {sign(kind(a), kind(b)), sign(a.SubKind(), b.SubKind()),
        sign(b.CombatPower(), a.CombatPower()), sign(rowPower(b), rowPower(a))}) {
    if (order != 0) return order;
  }
  return sign(b.Price(), a.Price());
}

void GameHelper::SortThings(std::vector<Ref<Thing>>& things) {
  std::ranges::stable_sort(
      things, [](const Ref<Thing>& a, const Ref<Thing>& b) { return CompareThings(*a, *b) < 0; });
}

// ---- healing ----

namespace {

std::string QuestionFor(const Role& patient, const Healing::Medicine& medicine) {
  constexpr int32_t kBuy = 3841, kDrink = 85003, kBuyFor = 86160, kLetDrink = 86161;
  const bool isOwn = medicine.isOwn;
  const std::string what =
      isOwn ? GameText::Things(medicine.soups) : GameText::BigNumber(medicine.price);
  if (patient.IsPlayer()) return GameConfig::Format(isOwn ? kDrink : kBuy, {what});
  return GameConfig::Format(isOwn ? kLetDrink : kBuyFor, {what, patient.Name()});
}

}  // namespace

void GameHelper::TryCure(bool ask, Role* role, const VoidCallback& done) {
  const Ref<Role> patient(role ? role : &Player::Get());
  const Healing::Medicine medicine = Healing::MedicineFor(*patient);
  const VoidCallback cure([patient, medicine, done] {
    Healing::Treat(*patient, medicine);
    done();
  });
  if (!ask) return cure();
  if (medicine.soups.Empty()) return ShowShop();
  Screen::Ask({.text = QuestionFor(*patient, medicine),
               .no = "",
               .onYes = cure,
               .other = GameConfig::Text(2060),
               .onOther = &GameHelper::ShowShop});
}

// ---- selling what is worn ----

void GameHelper::SellEquip(EquipThing& equip) {
  ThingActions::AskToSell({Ref<EquipThing>(&equip)});
}

void GameHelper::SellEquips(const std::vector<Ref<EquipThing>>& equips) {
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

std::vector<const JsonObject*> GameHelper::FindThing(std::string_view thingId) {
  const RoleRows& people = *AllRoles().rows;
  std::vector<std::pair<int32_t, const JsonObject*>> holders;  // with their power
  for (const std::string& id : people.HoldersOf(thingId)) {
    const JsonObject* row = people.Find(id);
    if (row && !ConfigText::IsSpecialPlace(row)) holders.emplace_back(people.PowerOf(id), row);
  }
  std::ranges::stable_sort(holders, {}, &std::pair<int32_t, const JsonObject*>::first);
  std::vector<const JsonObject*> rows;
  for (const auto& [power, row] : holders) rows.push_back(row);
  return rows;
}

// ---- players out of records ----

namespace {

// Records come from anywhere. Somebody among the things would be a real person of this world, who
// would have to fight for the stranger.
void KeepOnlyThings(const JsonObject& record) {
  JsonObject* things = record.Child("things");
  if (!things) return;
  Ids people;
  for (const auto& [key, value] : *things) {
    const auto* thing = value.As<JsonObject>();
    const std::string id = thing ? thing->Text("tid") : "";
    if (id.empty() || ThingId::Kind(id) == ThingKind::Role) people.emplace_back(key.View());
  }
  for (const std::string& key : people) things->Remove(key);
}

// Somebody like the one of a record, for one fight: what befalls him there is nobody's loss.
Role& MakeFighter(const JsonObject& row, JsonObject& record,
                  const std::function<void(JsonObject& row)>& change) {
  for (const char* key : {"pos", "prison", "cmded", "pass", "appoints", "fighted"}) {
    record.Remove(key);  // his life at home
  }
  KeepOnlyThings(record);
  Role& role = AllRoles().AddGuest(row, change);
  const std::string id = role.tid;
  record.SetItem("tid", id);
  role.Read(record);
  role.tid = id;
  role.body->SetHp(role.body->HpMax());
  role.body->SetSp(role.body->HpMax());
  return role;
}

// Where the record has put somebody, when that seat is there and free.
void Sit(Role& leader, const Role& fighter, const JsonObject* seats, std::string_view id) {
  const int32_t seat = seats ? seats->Int(id, -1) : -1;
  const bool isTaken = std::ranges::any_of(leader.formation->Seats(), [&](const auto& entry) {
    return entry.value == seat && entry.key != fighter.tid;
  });
  if (seat < 0 || seat >= BattleGroup::kSeats || isTaken) return;
  leader.formation->SetSeat(fighter, seat);
}

// The companions of a record as this world knows them. Both sides may have the same ones.
void AddTeam(Role& leader, const JsonArray& team, const JsonObject* seats) {
  constexpr size_t kMost = BattleGroup::kSeats - 1;
  Ids known;
  for (const Value& value : team.items) {
    const std::string id = ValueConvert::ToString(value);
    const bool isNew = id != kPlayerId && std::ranges::find(known, id) == known.end();
    const Role* member = isNew && known.size() < kMost ? Role::Find(id) : nullptr;
    if (!member) continue;
    known.push_back(id);
    const Ref<JsonObject> record = Make<JsonObject>();
    member->Write(*record);
    for (const char* key : {"team", "seat"}) record->Remove(key);
    Role& fighter = MakeFighter(*member->Row(), *record, [&id](JsonObject& row) {
      row.SetItem("face", id);
      row.SetItem("place", 0);
    });
    leader.team->Add(fighter);
    Sit(leader, fighter, seats, id);
  }
}

Role& MakeRecordRole(const std::string& text, const std::string& name, const std::string& icon,
                     PlayerRecKind kind) {
  const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(text);
  if (!record) throw std::invalid_argument("a player's record is no object");
  const Ref<JsonArray> team(record->Array("team"));
  const Ref<JsonObject> seats(record->Child("seat"));
  for (const char* key : {"team", "seat", "name", "icon"}) record->Remove(key);
  OthersText::CleanRecord(*record);
  Role& role = MakeFighter(*Role::RowOf(kPlayerId), *record, [&](JsonObject& row) {
    row.SetItem("name", name);
    row.SetItem("icon", icon);
    row.SetItem("face", std::string(kPlayerId));
  });
  if (!team || kind == PlayerRecKind::Single) return role;
  Sit(role, role, seats.get(), kPlayerId);
  AddTeam(role, *team, seats.get());
  return role;
}

}  // namespace

void GameHelper::FightRec(const std::string& recordA, const std::string& recordB,
                          const std::string& nameB, const std::string& iconB,
                          const IntCallback& done, PlayerRecKind kind) {
  bool begun = false;
  engine::Guarded("a fight against a record", [&] {
    const std::string own = recordA.empty() ? GetGame()->GetPlayerRec(kind) : recordA;
    const DataSystem& data = *App::Data();
    Role& a = MakeRecordRole(own, data.UserName(), data.UserIcon(), kind);
    Role& b = MakeRecordRole(recordB, nameB, iconB, kind);
    const BattleTexts texts{.type = BattleType::NetPvp};
    begun = true;
    Battles().Start(Make<BattleRecord>(texts, a, b), BattleCallback([done](int32_t winGroup) {
                      AllRoles().RemoveGuests();
                      done(winGroup);
                    }));
  });
  if (begun) return;
  AllRoles().RemoveGuests();
  Screen::Tip(3904);
}
