/*
 * Shows the valley as a grid of free cells and place points, and lets the player found a place on
 * a free cell. The first OnShow builds the cells; each one then brings the points up to date,
 * marks where the player is and sorts what overlaps. In between, events about single places change
 * single points, but only once the grid is built. Table rows count from the top and grid rows from
 * the bottom, so every cell is turned on its way in and on its way back.
 */
#include "ui/screens/maps/ui_world_map_tiles.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"

// A place on the map.
class UIWorldMapTilePoint : public BaseCtrl {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textName;
  std::vector<Ref<engine::Sprite>> flagSprites;  // by the place's attitude
  Weak<engine::Image> imagFlag;
  Weak<engine::SceneObject> sel, die;

  std::string tid;

  void OnObj() { GameHelper::ShowPlace(tid); }

  void Show(const Place* place) {
    textName->SetTextRaw(place ? place->ConfigName() : ConfigText::Name(Place::RowOf(tid)));
    const JsonObject* row = Place::RowOf(tid);
    // A place that has been made tells its own attitude; otherwise the table's "good" counts, or 0
    // without a row. A negative value becomes a huge index in the cast, so the one test below
    // covers both ends and leaves the sprite as it was.
    const auto flag = static_cast<size_t>(place ? static_cast<int32_t>(place->Attitude())
                                          : row ? row->Int("good")
                                                : 0);
    if (flag < flagSprites.size()) imagFlag->SetSprite(flagSprites[flag]);
  }
  // The point is hidden rather than destroyed, so ShowPlaces can bring it back with
  // SetGone(false).
  void SetGone(bool gone) {
    die->SetActive(gone);
    Owner()->SetActive(!gone);
  }
};

static const auto pointType =
    engine::Register<UIWorldMapTilePoint, BaseCtrl>("UIWorldMapTilePoint")
        .Fields<&UIWorldMapTilePoint::textName, &UIWorldMapTilePoint::flagSprites,
                &UIWorldMapTilePoint::imagFlag, &UIWorldMapTilePoint::sel,
                &UIWorldMapTilePoint::die>()
        .Methods<&UIWorldMapTilePoint::OnObj>();
static const auto type = engine::Register<UIWorldMapTiles, UIWindow>("UIWorldMapTiles")
                             .Fields<&UIWorldMapTiles::mapMgr>()
                             .Methods<&UIWorldMapTiles::OnTile>();

namespace {

constexpr size_t kTile = 0, kPoint = 1;

// The table counts from the top, the grid from the bottom.
engine::Cell Turned(engine::Cell cell) { return {cell.x, UIWorldMapTiles::kSize.y - 1 - cell.y}; }

}  // namespace

void UIWorldMapTiles::Init() {
  UIWindow::Init();
  // The handlers capture nothing, so they fit a plain function pointer and get the map handed in.
  // Events before the first showing can be dropped, as OnShow then reads the places as they are.
  const auto on = [this](const char* event, void (*show)(UIWorldMapTiles&, const Place&)) {
    Handle(event, Hears(this, [this, show](const Place& place) {
             if (isBuilt_) show(*this, place);
           }));
  };
  on("place_set", [](UIWorldMapTiles& map, const Place& place) { map.Select(place.tid); });
  on("place_remove", [](UIWorldMapTiles& map, const Place& place) {
    if (UIWorldMapTilePoint* point = map.FindPoint(place.tid)) point->SetGone(true);
  });
  on("place_name", [](UIWorldMapTiles& map, const Place& place) {
    if (UIWorldMapTilePoint* point = map.FindPoint(place.tid)) point->Show(&place);
  });
  on("place_add", [](UIWorldMapTiles& map, const Place& place) {
    // A place added while the window is hidden gets its point from ShowPlaces at the next OnShow.
    if (map.IsShowing()) map.AddPlacePoint(place.tid);
  });
}

void UIWorldMapTiles::OnShow() {
  UIWindow::OnShow();
  GameHelper::PopIn(*Owner());
  // The cells are added once only; a second run would lay another set over the first. Select and
  // UpdateOrder come last because they need the points that ShowPlaces makes.
  if (!std::exchange(isBuilt_, true)) BuildMap();
  ShowPlaces();
  Select(Game().PlaceId());
  UpdateOrder();
}

void UIWorldMapTiles::OnChangeLanguage(const Args& args) {
  UIWindow::OnChangeLanguage(args);
  if (IsShowing()) ShowPlaces();
}

void UIWorldMapTiles::BuildMap() {
  mapMgr->mapSize = kSize;
  // With 36 rows, table row 0 becomes grid row 35, and row 35 becomes 0. Turning twice gives the
  // first cell again, which OnTile relies on.
  for (const engine::Cell cell : freeCells) mapMgr->AddObj(Turned(cell), kTile);
}

void UIWorldMapTiles::ShowPlaces() {
  for (const auto& [id, point] : points_) point->SetGone(AllPlaces().IsGone(id));
  for (const std::string& id : AllPlaces().PlaceIds()) {
    if (!AllPlaces().IsGone(id)) AddPlacePoint(id);
  }
}

void UIWorldMapTiles::AddPlacePoint(const std::string& id) {
  const JsonObject* row = Place::RowOf(id);
  if (!row) return;
  const engine::Cell cell = Turned({row->Int("x"), row->Int("y")});
  Weak<UIWorldMapTilePoint>& point = points_[id];
  if (point) {
    // A point that exists is moved to its cell, not made twice, so this can be called for the same
    // id again and again.
    mapMgr->SetObjPos(*point->Owner(), cell);
  } else if (const engine::SceneObject* object = mapMgr->AddObj(cell, kPoint)) {
    point = object->Get<UIWorldMapTilePoint>();
    // Must be set before Show below, which looks up the row by tid.
    point->tid = id;
  }
  if (point) point->Show(Place::FindMade(id));
}

UIWorldMapTilePoint* UIWorldMapTiles::FindPoint(const std::string& id) const {
  const auto found = points_.find(id);
  return found == points_.end() ? nullptr : found->second.get();
}

void UIWorldMapTiles::Select(const std::string& id) {
  // The old mark goes off before the new one comes on, so selecting the same place again leaves it
  // marked.
  const std::string last = std::exchange(selected_, id);
  if (UIWorldMapTilePoint* point = FindPoint(last)) point->sel->SetActive(false);
  if (UIWorldMapTilePoint* point = FindPoint(id)) point->sel->SetActive(true);
}

// What lies further down lies nearer, and in front.
void UIWorldMapTiles::UpdateOrder() {
  std::vector<std::pair<int64_t, engine::SceneObject*>> order;
  for (const auto& [id, point] : points_) {
    order.emplace_back(engine::ParseLong(point->Owner()->Name()).value_or(0), point->Owner());
  }
  // Highest number first, and each is moved to the front in turn, so the lowest ends up foremost:
  // 130, 70, 5 leaves 5 on top. This needs object names that are numbers growing towards the top
  // of the map; any other name counts as 0.
  std::ranges::stable_sort(order, std::greater(), &std::pair<int64_t, engine::SceneObject*>::first);
  for (const auto& [cell, object] : order) object->MoveToFront();
}

void UIWorldMapTiles::OnTile() {
  const engine::SceneObject* pressed = UISystem::CurrentSelectedSceneObject();
  if (!pressed) return;
  // Turned back into the table's count, in which freeCells is kept and TryFound is given the cell.
  const engine::Cell cell = Turned(mapMgr->ObjPos(*pressed));
  if (std::ranges::find(freeCells, cell) == freeCells.end()) return;
  AllPlaces().TryFound(Player::Get(), cell.x, cell.y);
}
