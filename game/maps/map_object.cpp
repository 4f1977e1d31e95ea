/*
 * Objects of a dungeon get their class and their values from a row of the table "map_obj". Create
 * picks the class; Init then completes a new object, while a saved one gets its state through
 * Fields instead. When somebody walks into an object, OnHit answers whether he may enter the cell,
 * whether the object goes, and what happens on arrival. Things and events react to the player
 * alone.
 */
#include "game/maps/map_object.h"

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/render/sprite.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/events/game_event.h"
#include "game/events/game_event_system.h"
#include "game/log/news.h"
#include "game/roles/random_roles.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

namespace {
bool IsNone(const std::string& text) { return text.empty() || text == "0"; }
}  // namespace

// ---- what it is ----

Ref<MapObject> MapObject::Create(int32_t templateId) {
  const JsonObject* row = App::Config()->GetJson("map_obj", templateId);
  if (!row) return nullptr;
  const std::string kind = row->Text("obj");
  const Ref<MapObject> object = kind == "MapRole"    ? Ref<MapObject>(Make<MapRole>())
                                : kind == "MapThing" ? Ref<MapObject>(Make<MapThing>())
                                : kind == "MapEvent" ? Ref<MapObject>(Make<MapEvent>())
                                                     : Make<MapObject>();
  object->template_ = templateId;
  object->row_ = row;
  return object;
}

// Init is left out on purpose: for a random enemy it would make up another stranger in place of
// the saved one.
Ref<MapObject> MapObject::MakeSaved(const JsonObject& saved) {
  return Create(saved.Int("templateType"));
}

void MapObject::Init() { tid_ = RowText("tid"); }

int32_t MapObject::RowInt(std::string_view column) const { return row_ ? row_->Int(column) : 0; }
std::string MapObject::RowText(std::string_view column) const {
  return row_ ? row_->Text(column) : "";
}

// A tid that names no thing falls back to the template's row, so name and icon can come from
// there.
const JsonObject* MapObject::ObjectData() const {
  const JsonObject* thing = tid_.empty() ? nullptr : ThingId::Row(tid_);
  return thing ? thing : row_;
}

std::string MapObject::Name() const { return ConfigText::Name(ObjectData()); }

Ref<engine::Sprite> MapObject::Icon() const {
  const JsonObject* data = ObjectData();
  return data && !IsNone(data->Text("icon")) ? ConfigText::Icon(data) : nullptr;
}

void MapObject::Fields(Saved& saved) {
  saved("templateType", template_);
  saved("tid", tid_);
  // The position takes the way through a map in both directions: filled before the call, read back
  // after it. When saving, this changes nothing.
  engine::TextMap<int32_t> pos;
  pos.Set("x", pos_.x);
  pos.Set("y", pos_.y);
  saved("pos", pos);
  pos_ = {pos.Get("x"), pos.Get("y")};
  saved("face", face_, 1);
}

// ---- an enemy ----

const JsonObject* MapRole::ObjectData() const { return Role::RowOf(tid_); }

void MapRole::Init() {
  MapObject::Init();
  // Past this line row_ can't be null, since RowInt gives 0 without a row.
  if (RowInt("random") != 1) return;
  const Role* like = Role::Find(tid_);
  int64_t power = RowInt("power");
  // A "power" of 1 or more counts as it stands. Otherwise it follows the model: ratio 1.5 and a
  // power of 200 make 300.
  if (power < 1 && like)
    power = engine::TruncateLong(row_->Float("ratio") * static_cast<float>(like->Power()));
  RandomRoles& strangers = *AllRoles().random;
  JsonObject* row = like ? &strangers.Make(power, *like) : &strangers.Make(power);
  // From here on he is the made-up person; the model had to be looked up by the old tid before
  // this.
  tid_ = row->Text("id");
  row->SetItem("place", -4);  // only here
  // Adds to what the stranger already has: "a" from the template after "b" gives "b;a". "drop_id"
  // below replaces instead.
  const auto append = [this, row](const char* column) {
    const std::string own = RowText(column), before = row->Text(column);
    if (!own.empty()) row->SetItem(column, before.empty() ? own : before + ";" + own);
  };
  append("thing");
  append("drop");
  if (const std::string drop = RowText("drop_id"); !IsNone(drop)) row->SetItem("drop_id", drop);
}

// ---- something to pick up ----

MapObject::Hit MapThing::OnHit(const MapObject& mover) {
  if (!mover.IsPlayer()) return {};
  return {
      .canMove = true, .isRemoved = true, .onArrive = VoidCallback(this, [this] { Collect(); })};
}

void MapThing::Collect() {
  // "2 5" means 2 to 5, both included: RandomFrom gets 4 values starting at 2. A single "3" is
  // both bounds and gives exactly 3; "5 2" gives 5.
  const Ids bounds = engine::text::Split(RowText("count"), ' ');
  const int32_t least = ValueConvert::ToInt(bounds.front());
  const int32_t most = std::max(ValueConvert::ToInt(bounds.back()), least);
  const int32_t count = AppUtil::RandomFrom(most - least + 1, least);
  const int32_t text = RowInt("sid") == 0 ? 3534 : RowInt("sid");
  const EventLogKind kind = RowInt("bad") != 0 ? EventLogKind::Bad : EventLogKind::Good;
  // The same drawn count is told and added, so the two must not be drawn separately.
  News::Tell(kind, text, {GameText::Amount(Tid(), count)}, 3241);
  const Ref<Thing> thing = Player::Get().things->Add(Tid(), count);
  if (thing && !RowText("param1").empty()) thing->SetParam1(RowText("param1"));
}

// ---- a place where something happens ----

MapObject::Hit MapEvent::OnHit(const MapObject& mover) {
  if (!mover.IsPlayer()) return {};
  const std::string id = RowText("eid");
  const bool isReady = Events().FindReady(id, RowInt("check") == 1) != nullptr;
  const int32_t move = RowInt("move"), remove = RowInt("remove");
  // With "move" at -1 he can pass only while the event isn't ready and nothing is to be seen; 1
  // lets him pass at all times, other values never. "remove" at 2 takes it away only if the event
  // was ready.
  Hit hit{.canMove = move == -1 ? !isReady && !Icon() : move == 1,
          .isRemoved = remove == 1 || (remove == 2 && isReady)};
  const VoidCallback run(this, [id] { Events().Run(id); });
  // An event on a cell he can enter waits until he stands there. One that blocks him, such as a
  // ready one with "move" at -1, runs at once, before the caller has the answer.
  if (isReady && hit.canMove) hit.onArrive = run;
  if (isReady && !hit.canMove) run();
  return hit;
}
