#include "game/online/record_fight.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "game/battle/battle_group.h"
#include "game/battle/battle_system.h"
#include "game/core/game_small.h"
#include "game/core/screen.h"
#include "game/online/others_text.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/things/thing_id.h"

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

Role& MakeLeader(const RecordFight::Fighter& player, PlayerRecKind kind) {
  const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(player.record);
  if (!record) throw std::invalid_argument("a player's record is no object");
  const Ref<JsonArray> team(record->Array("team"));
  const Ref<JsonObject> seats(record->Child("seat"));
  for (const char* key : {"team", "seat", "icon"}) record->Remove(key);
  OthersText::CleanRecord(*record);
  record->SetItem("name", player.name);  // not in the row, where a number would stand for a text
  Role& role = MakeFighter(*Role::RowOf(kPlayerId), *record, [&](JsonObject& row) {
    row.SetItem("icon", player.icon);
    row.SetItem("face", std::string(kPlayerId));
  });
  if (!team || kind == PlayerRecKind::Single) return role;
  Sit(role, role, seats.get(), kPlayerId);
  AddTeam(role, *team, seats.get());
  return role;
}

}  // namespace

void RecordFight::Start(const Fighter& a, const Fighter& b, PlayerRecKind kind,
                        const engine::Delegate<void(int32_t winGroup)>& done) {
  constexpr int32_t kUnreadable = 3904;
  bool begun = false;
  engine::Guarded("a fight against a record", [&] {
    Role &first = MakeLeader(a, kind), &second = MakeLeader(b, kind);
    const BattleTexts texts{.type = BattleType::NetPvp};
    begun = true;
    Battles().Start(Make<BattleRecord>(texts, first, second),
                    BattleCallback([done](int32_t winGroup) {
                      AllRoles().RemoveGuests();
                      done(winGroup);
                    }));
  });
  if (begun) return;
  AllRoles().RemoveGuests();
  Screen::Tip(kUnreadable);
}
