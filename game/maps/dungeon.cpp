/*
 * Makes one level of a map, lets the player walk and fight on it, and ends it. Create reads a
 * prepared level or has the generator dig one, whose noted tiles TakeObjects turns into
 * MapObjects. From then on objects_ lies over the tiles of ground_, and KindOf judges a cell by
 * both. CheckMove decides on a step and hands back what is to happen on arrival. A role's removal
 * or the use of keys leads to Over, which calls Finish if the level's row allows that end; Finish
 * then opens the next level or closes this one, and gives the loot.
 */
#include "game/maps/dungeon.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/battle/duel.h"
#include "game/battle/loot.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/maps/map_object.h"
#include "game/maps/map_system.h"
#include "game/places/place.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/world/force.h"
#include "platform/sdk_system.h"

using Area = DungeonGenerator::Area;

namespace {

constexpr int32_t kPlayerTemplate = 1;
constexpr int32_t kAttempts = 20;  // to dig a level that has room for everything

struct Placed {
  int32_t requested = 0, failed = 0;
  bool hasAll = true;  // that must be there
};

// Of "7-2-4" two to four.
int32_t CountOf(const Ids& fields) {
  const auto number = [&fields](size_t i) { return ValueConvert::ToInt(fields[i]); };
  // The first field is the id, so "7" alone means one and "7-3" means three.
  if (fields.size() < 2) return 1;
  if (fields.size() == 2) return number(1);
  // "7-2-4" has 4 - 2 + 1 = 3 numbers to choose from, beginning with 2. The max keeps at least one
  // choice when the bounds are reversed.
  return AppUtil::RandomFrom(std::max(number(2) - number(1) + 1, 1), number(1));
}

// Stairs don't pass, nor does a tile that already holds an object, since its value is then Object
// plus an id; so nothing is laid over them.
bool IsOpen(int32_t tile) {
  return tile == DungeonGenerator::Floor || tile == DungeonGenerator::Corridor ||
         tile == DungeonGenerator::ClosedDoor;
}

// Entries are parted by spaces, their fields by "-". Each object is noted in the ground as Object
// + id, which TakeObjects reads back.
Placed PlaceObjects(DungeonGenerator& ground, const std::string& entries,
                    const std::vector<Area>& areas) {
  Placed placed;
  for (const std::string& entry : engine::text::Split(entries, ' ')) {
    if (entry.empty()) continue;
    const Ids fields = engine::text::Split(entry, '-');
    const int32_t id = ValueConvert::ToInt(fields[0]), count = CountOf(fields);
    const JsonObject* row = App::Config()->GetJson("map_obj", id);
    for (int32_t i = 0; i < count; ++i) {
      ++placed.requested;
      if (ground.PlaceObject(DungeonGenerator::Object + id, areas, IsOpen)) continue;
      ++placed.failed;
      // One missing object of this kind is enough to have the level refused, however many others
      // found room. An id without a row doesn't count as such.
      if (row && row->Int("must_place") == 1) placed.hasAll = false;
    }
  }
  return placed;
}

void LogFailed(const std::string& what, const Placed& placed) {
  if (placed.failed == 0) return;
  Log::Info("place " + what + " failed: " + std::to_string(placed.failed) + "/" +
            std::to_string(placed.requested));
}

}  // namespace

Dungeon::Dungeon() : ground_(Make<DungeonGenerator>()) {}
Dungeon::~Dungeon() = default;

// ---- making it ----

void Dungeon::Create(const std::string& mapId, const engine::Delegate<void(bool)>& done) {
  mapId_ = mapId;
  if (!Row()) return done(false);
  const std::string prepared = Row()->Text("map");
  if (prepared.empty()) return done(Generate());
  App::Config()->GetJson("en_" + prepared, {this, [this, mapId, done](const Args& args) {
                                              // Without a level in the answer this is null,
                                              // nothing is read, and done gets false.
                                              const auto* level =
                                                  args.empty() ? nullptr : args[0].As<JsonObject>();
                                              if (level) Saved::Read(*this, *level);
                                              // Fields has just read mapId_ from the level's own
                                              // data; the id that was asked for must win, as Row
                                              // goes by it.
                                              mapId_ = mapId;
                                              done(level && FindPlayer());
                                            }});
}

bool Dungeon::Generate() {
  const JsonObject& row = *Row();
  // The check refers to row and is meant for this call alone, so it is taken away again below,
  // before ground_ lives on with the level.
  ground_->isComplete = [&row](DungeonGenerator& ground) { return PlaceContent(ground, row); };
  bool isMade = false;
  for (int32_t i = 0; i < kAttempts && !isMade; ++i) {
    isMade = ground_->Generate(row.Int("x"), row.Int("y"), row.Int("n"));
  }
  ground_->isComplete = {};
  // Only for a level that was accepted: the tiles of a failed attempt must not become objects.
  if (isMade) TakeObjects();
  return isMade;
}

bool Dungeon::PlaceContent(DungeonGenerator& ground, const JsonObject& row) {
  // The stairs come first, while nothing else takes up the rooms; without both of them the level
  // is refused.
  if (!ground.PlaceObject(DungeonGenerator::UpStairs, {Area::Room})) {
    Log::Info("Unable to place up stairs.");
    return false;
  }
  if (!ground.PlaceObject(DungeonGenerator::DownStairs, {Area::Room})) {
    Log::Info("Unable to place down stairs.");
    return false;
  }
  const Placed things = PlaceObjects(ground, row.Text("thing"), {Area::Room, Area::Corridor});
  LogFailed("thing", things);
  // Refused when at least three failed and they make up half: 3 of 6 is too many, 3 of 10 is not,
  // and 2 of 2 still passes if none of them had to be there.
  if (!things.hasAll || (things.failed >= 3 && things.failed >= things.requested / 2)) return false;
  const Placed roles =
      PlaceObjects(ground, row.Text("role"), {Area::Door, Area::Corridor, Area::Room});
  LogFailed("role", roles);
  // The same rule told from the other side: 3 of 8 passes as 3 < 4, while 4 of 9 fails, 9 / 2
  // being 4 in integers.
  return roles.hasAll && (roles.failed < roles.requested / 2 || roles.failed < 3);
}

// The generator notes what lies where; from now on it stands there by itself.
void Dungeon::TakeObjects() {
  for (int y = 0; y < ground_->Height(); ++y) {
    for (int x = 0; x < ground_->Width(); ++x) {
      const int32_t tile = ground_->Get({x, y});
      // The player enters here. The tile stays what it is, so Show can find the entrance again
      // later.
      if (tile == DungeonGenerator::DownStairs) {
        if (const MapObject* player = AddObject(kPlayerTemplate, {x, y})) playerId_ = player->Id();
      }
      if (tile < DungeonGenerator::Object) continue;
      // The cell must be plain ground once the object has gone. What was a corridor or a door
      // under it becomes floor as well.
      ground_->Set({x, y}, DungeonGenerator::Floor);
      AddObject(tile - DungeonGenerator::Object, {x, y});
    }
  }
}

MapObject* Dungeon::AddObject(int32_t templateId, Cell cell) {
  const Ref<MapObject> object = MapObject::Create(templateId);
  if (!object) return nullptr;
  // The number goes on counting after removals, so an id isn't given to a second object. Id and
  // cell are set before Init, which may then use them.
  object->id_ = std::to_string(nextObjectId_++);
  object->pos_ = cell;
  object->Init();
  objects_.Set(object->id_, object);
  return object.get();
}

// ---- its row ----

const JsonObject* Dungeon::Row() const {
  return App::Config()->HasRow("map", mapId_) ? App::Config()->GetJson("map", mapId_) : nullptr;
}
std::string Dungeon::Name() const { return ConfigText::Name(Row()); }
// This and the next two need a row for mapId_; Create gives up at once when there is none.
int32_t Dungeon::StepSp() const { return Row()->Int("step_sp"); }
int32_t Dungeon::StepMind() const { return Row()->Int("step_mind"); }
int32_t Dungeon::KeyNeed() const { return Row()->Int("key_need"); }

// ---- its cells ----

int32_t Dungeon::CellValue(Cell cell) const {
  const MapObject* object = FindObjectAt(cell);
  // Either an object's id as a number or the bare tile.
  return object ? ValueConvert::ToInt(object->Id()) : ground_->Get(cell);
}

Dungeon::CellKind Dungeon::KindOf(Cell cell) const {
  // An object hides the tile below it: stairs with a thing on them count as Thing. FindObjectAt
  // passes over the player, so his own cell is judged by what he stands on.
  if (const MapObject* object = FindObjectAt(cell)) {
    switch (object->ObjectType()) {
      case MapObject::Type::Role:
        return CellKind::Role;
      case MapObject::Type::Thing:
        return CellKind::Thing;
      case MapObject::Type::Event:
        return CellKind::Event;
      default:
        return CellKind::Block;
    }
  }
  switch (ground_->Get(cell)) {
    case DungeonGenerator::Wall:
      return CellKind::Block;
    // Up leads on and down leads back, for TakeObjects sets the player on the down stairs.
    case DungeonGenerator::UpStairs:
      return CellKind::Next;
    case DungeonGenerator::DownStairs:
      return CellKind::Prev;
    default:
      return CellKind::None;
  }
}

// Searches row by row and takes the first match; cell stays untouched when there is none.
bool Dungeon::FindTile(int32_t value, Cell& cell) const {
  for (int y = 0; y < ground_->Height(); ++y) {
    for (int x = 0; x < ground_->Width(); ++x) {
      if (ground_->Get({x, y}) != value) continue;
      cell = {x, y};
      return true;
    }
  }
  return false;
}

Cell Dungeon::MapSize() const { return {ground_->Width(), ground_->Height()}; }

void Dungeon::AddWalkable(Cell from, std::vector<Cell>& neighbours) const {
  for (const auto [x, y] : AppUtil::Directions) {
    const Cell cell{from.x + x, from.y + y};
    const CellKind kind = KindOf(cell);
    // Roles bar the way in a search, though CheckMove lets the player walk up to one to meet him.
    // Things, events and stairs can be crossed.
    if (kind != CellKind::Block && kind != CellKind::Role) neighbours.push_back(cell);
  }
}

namespace {
// Round the stairs, where whoever only passes by would be asked whether he wants to leave.
class Detour : public IMapStep {
 public:
  Detour(const Dungeon& dungeon, Cell to) : dungeon_(dungeon), to_(to) {}
  Cell MapSize() const override { return dungeon_.MapSize(); }
  void AddWalkable(Cell from, std::vector<Cell>& neighbours) const override {
    dungeon_.AddWalkable(from, neighbours);
    std::erase_if(neighbours, [this](Cell cell) {
      const Dungeon::CellKind kind = dungeon_.KindOf(cell);
      // The goal itself is spared, or nobody could walk to the stairs on purpose.
      return cell != to_ && (kind == Dungeon::CellKind::Prev || kind == Dungeon::CellKind::Next);
    });
  }

 private:
  const Dungeon& dungeon_;
  Cell to_;
};
}  // namespace

std::vector<Cell> Dungeon::FindPath(Cell from, Cell to) const {
  std::vector<Cell> path = GridPathFinder(Detour(*this, to)).FindPath(from, to);
  // When the detour finds nothing, for instance because stairs fill the only passage, the way may
  // lead across them after all.
  return path.empty() ? GridPathFinder(*this).FindPath(from, to) : path;
}

// ---- what stands on it ----

MapObject* Dungeon::FindObject(std::string_view id) const {
  const Ref<MapObject>* object = objects_.Find(id);
  return object ? object->get() : nullptr;
}

MapObject* Dungeon::FindObjectByTid(std::string_view tid) const {
  for (const auto& [id, object] : objects_) {
    if (object->Tid() == tid) return object.get();
  }
  return nullptr;
}

MapObject* Dungeon::FindObjectAt(Cell cell) const {
  for (const auto& [id, object] : objects_) {
    if (object->Pos() == cell && !object->IsPlayer()) return object.get();
  }
  return nullptr;
}

int32_t Dungeon::CountGroupOneRoles() const {
  return static_cast<int32_t>(std::ranges::count_if(objects_, [](const auto& entry) {
    return entry.value->ObjectType() == MapObject::Type::Role && entry.value->Group() == 1;
  }));
}

void Dungeon::RemoveObject(const std::string& id) {
  // Keeps the object alive after it has left objects_, for the event and the test below. An id
  // that isn't found ends the call, so CheckMove can call this without asking whether there is
  // anything to remove.
  const Ref<MapObject> object(FindObject(id));
  if (!object) return;
  objects_.Remove(id);
  AppUtil::EmitEvent("map_obj_remove", {object});
  // Counted after the removal, so the last role of group one brings the end. Things that are
  // picked up don't.
  if (object->ObjectType() == MapObject::Type::Role && CountGroupOneRoles() == 0) Over(End::Kill);
}

// ---- walking ----

bool Dungeon::CheckMove(const MapObject& mover, Cell to, VoidCallback& onArrive) {
  // Emptied first, so that a refused step leaves the caller no action from an earlier one.
  onArrive = {};
  // KindOf answers Role, Thing or Event only where this finds an object, so those branches use it
  // without a test.
  const Ref<MapObject> object(FindObjectAt(to));
  switch (KindOf(to)) {
    case CellKind::Block:
      return false;
    case CellKind::Role:
      Meet(*object);
      return false;
    case CellKind::Prev:
      onArrive = [] { AppUtil::EmitEvent("map_trigger_down"); };
      return true;
    case CellKind::Next:
      // Others may step on these stairs without a question being asked.
      if (mover.IsPlayer()) onArrive = VoidCallback(this, [this] { AskToLeaveByKey(); });
      return true;
    case CellKind::Thing:
    case CellKind::Event:
      break;
    default:
      return true;
  }
  const MapObject::Hit hit = object->OnHit(mover);
  const std::string removed = hit.isRemoved ? object->Id() : "";
  // Whoever can't enter the cell won't arrive there, so the removal is done now; otherwise it
  // waits until he has. The callback holds the object until then.
  if (!hit.canMove) {
    RemoveObject(removed);
  } else if (hit.onArrive || hit.isRemoved) {
    onArrive = VoidCallback(this, [this, object, removed, arrive = hit.onArrive] {
      arrive();
      RemoveObject(removed);
    });
  }
  return hit.canMove;
}

void Dungeon::AskToLeaveByKey() {
  constexpr int32_t kLeave = 86002, kTitle = 3531;
  // A level that asks for no key can't be left this way and gives a tip, as do too few keys. With
  // enough, nothing is taken before he says yes.
  const int32_t needed = KeyNeed();
  if (needed < 1) return Screen::Tip(3537);
  if (Player::Get().things->Count(kKeyId) < needed) return Screen::Tip(3536, {needed});
  Screen::Ask({.text = GameText::Several(kLeave, needed),
               .title = GameConfig::Text(kTitle),
               .no = "",
               .onYes = {this, &Dungeon::LeaveByKey}});
}

void Dungeon::LeaveByKey() {
  // Paid before Over, which may already open another level.
  Player::Get().things->Remove(kKeyId, KeyNeed());
  Over(End::Key);
}

// ---- fighting ----

// While a round is played, nothing else happens: it would be cut short by the next one.
void Dungeon::Meet(const MapObject& enemy) {
  if (Game().IsInRound()) return;
  // Takes the id and not the enemy, who may be gone when the dialog is answered; Fight looks for
  // him again.
  const EventCallback fight(this, [this, id = enemy.Tid()](const Args&) { Fight(id); });
  Screen::Show("UIDialogAppoint", {enemy.Tid(), fight, Role::Get(enemy.Tid()).Power()});
}

void Dungeon::Fight(const std::string& roleId) {
  Role* enemy = FindObjectByTid(roleId) ? Role::Find(roleId) : nullptr;
  if (!enemy || Game().IsInRound()) return;
  Role& player = Player::Get();
  const int64_t mind = player.team->MindTotal();
  // Mind must exceed the enemy's power: 100 against 100 only brings the offer of a new round, 101
  // leaves 1. It is spent before the fight, whatever the outcome.
  if (mind <= enemy->Power()) return OfferRound(enemy->Power());
  player.team->SetMindTotal(mind - enemy->Power());
  Duel::Fight(player, *enemy, {.type = BattleType::Map}, [](int32_t) {});
}

void Dungeon::OfferRound(int64_t mindNeeded) {
  if (Game().IsInRound()) return;
  const int64_t left = Player::Get().team->MindTotal();
  Screen::Ask({.text = GameConfig::Format(
                   3545, {GameText::BigNumber(mindNeeded), GameText::BigNumber(left)}),
               .title = GameConfig::Text(3531),
               .no = "",
               .onYes = [] {
                 // Asked again, since a round may have begun while the question stood open.
                 if (!Game().IsInRound()) Game().NextRoundAsync(Game().PlaceId());
               }});
}

void Dungeon::OnFightResult(int32_t winGroup, const Role& role) {
  if (winGroup != 0) return;
  // RemoveObject may finish the level and so let go of it, while Dismiss is still to come.
  const Ref<Dungeon> self(this);
  const std::string id = role.tid;
  if (const MapObject* object = FindObjectByTid(id)) RemoveObject(object->Id());
  Dismiss(id);
}

void Dungeon::OnWonOver(const Role& role) {
  const Ref<Dungeon> self(this);
  const MapObject* figure = FindObjectByTid(role.tid);
  if (!figure) return;
  Dismiss(role.tid);
  // Being won over clears the level like a defeat: if he was the last role of group one, this ends
  // it too.
  RemoveObject(figure->Id());
}

// Whoever was made up for a level is nobody outside, unless he has found a lord or a friend.
void Dungeon::Dismiss(const std::string& roleId) {
  if (!RoleRows::IsRandom(roleId)) return;
  const Role* role = Role::FindMade(roleId);
  const auto isKnown = [](const Role& person) {
    return Force::Of(person) || Player::InTeam(person) ||
           RelationKindText::IsGood(Relations().KindOf(Player::Get(), person));
  };
  // Also when he isn't found among those made up. Whoever is known stays and gets a place in his
  // row: his home, or else the game's present place.
  if (!role || !isKnown(*role)) return AllRoles().Remove(roleId);
  const Place* home = Place::Of(*role);
  role->Row()->SetItem("place", home ? home->tid : Game().PlaceId());
}

// ---- the end ----

void Dungeon::Over(End end) {
  // over_type is a set of bits: with 3, the ends whose values are 1 and 2 both finish the level,
  // others don't.
  if ((Row()->Int("over_type") & static_cast<int32_t>(end)) != 0) Finish();
}

void Dungeon::Finish() {
  // Close or Show may drop the last other hold on this level, whose name is still needed for the
  // news.
  const Ref<Dungeon> self(this);
  const std::string next = Row()->Text("next"), drop = Row()->Text("drop_id");
  SDKSystem::Stat(StatKind::FinishLevel, {"map_practise" + mapId_});
  Maps().Finish(*this);
  if (next.empty() || next == "0") {
    Maps().Close(*this);
  } else {
    Maps().Show(next);
  }
  const Loot loot(drop, Player::Get());
  loot.GivePieces();
  const std::string things = loot.Text();
  // Lives until the method returns, so whatever Give tells stands on the same page as the news of
  // the finished level.
  const News::Page page;
  News::Good(3538, {Name(), things.empty() ? "" : GameConfig::Format(4085, {things})}, 3531);
  loot.Give();
}

// Who isn't there any more begins again at the entrance.
void Dungeon::Show() {
  visible_ = true;
  Cell stairs;
  if (FindPlayer() || !FindTile(DungeonGenerator::DownStairs, stairs)) return;
  if (const MapObject* player = AddObject(kPlayerTemplate, stairs)) playerId_ = player->Id();
}

void Dungeon::Leave() {
  Drop();
  // Things and events are passed in as well; Dismiss leaves alone whatever IsRandom doesn't
  // accept. It changes the roles and not objects_, so the loop may go on.
  for (const auto& [id, object] : objects_) Dismiss(object->Tid());
}

// Serves saved games and, through Saved::Read, prepared levels, so a changed key here affects
// both.
void Dungeon::Fields(Saved& saved) {
  saved("id", mapId_);
  saved("visible", visible_);
  saved("dungeon", ground_);
  saved("objectId", nextObjectId_, 100);
  saved("playerId", playerId_);
  saved("objects", objects_);
  saved("param", param_);
  // The other methods use ground_ without a test, so it must exist even if the data held none.
  if (!ground_) ground_ = Make<DungeonGenerator>();
  // An object's id is kept as its key in objects_; here it is given back to the object after
  // reading.
  for (const auto& [id, object] : objects_) object->id_ = id;
}
