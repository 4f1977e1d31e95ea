// Steps of walk-throughs that lead through a dungeon as a player would go: he touches the ground
// where he wants to be, and fights whoever stands in his way.
#include <algorithm>
#include <optional>

#include "app/walk_steps.h"
#include "engine/render/window.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/debug/walk_through.h"
#include "game/core/player.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_object.h"
#include "game/maps/map_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/world/path_finders.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/maps/dungeon_view.h"
#include "ui/screens/maps/map_figure.h"
#include "ui/screens/maps/tile_map.h"

using Words = WalkThrough::Words;

namespace {

// Asked for anew at each use, since a step may lead out of the dungeon. Outside one it throws, so
// code that may have left checks FindCurrent first.
Dungeon& Level() {
  Dungeon* dungeon = Maps().FindCurrent();
  if (!dungeon) throw WalkThrough::Failure("a dungeon", "daylight");
  return *dungeon;
}

// The level as it is for somebody who fights his way through, and doesn't leave before the end.
class Passable : public IMapStep {
 public:
  explicit Passable(Cell to) : to_(to) {}
  Cell MapSize() const override { return Level().MapSize(); }
  // The target counts as walkable whatever it is, so a Prev or Next cell can be reached, while
  // others of these kinds are walked around. Cells with people aren't shut: the path leads through
  // them, and PathTo cuts it there.
  void AddWalkable(Cell from, std::vector<Cell>& neighbours) const override {
    for (const auto [x, y] : AppUtil::Directions) {
      const Cell cell{from.x + x, from.y + y};
      if (cell == to_ || !IsShut(Level().KindOf(cell))) neighbours.push_back(cell);
    }
  }

 private:
  static bool IsShut(Dungeon::CellKind kind) {
    return kind == Dungeon::CellKind::Block || kind == Dungeon::CellKind::Prev ||
           kind == Dungeon::CellKind::Next;
  }
  Cell to_;
};

// On the way to something in the dungeon that the player is in.
class Explorer {
 public:
  explicit Explorer(WalkThrough& walk, bool byKeys = false) : walk_(walk), byKeys_(byKeys) {}

  // Until he stands there, or has taken what lay there. What comes up on the way is read.
  void Seek(const std::string& what) {
    // The target is looked up again after each step, because it may be taken or may have moved. If
    // nothing fits from the start, the loop ends at once without a failure.
    for (std::optional<Cell> target = Find(what); target && *target != Here();
         target = Find(what)) {
      if (IsMeeting()) {
        Fight();
      } else {
        Approach(*target);
      }
      if (!Maps().FindCurrent()) return;
    }
  }

  // Up to whoever is nearest, who then stands before him.
  void Meet() {
    // PathTo cuts a path at the first person in it, so the last cell of nearest is where somebody
    // stands, perhaps another than the one sought.
    std::vector<Cell> nearest;
    for (const auto& [id, object] : Level().Objects()) {
      if (object->ObjectType() != MapObject::Type::Role) continue;
      const std::vector<Cell> path = PathTo(object->Pos());
      if (nearest.empty() || path.size() < nearest.size()) nearest = path;
    }
    while (!IsMeeting()) Approach(nearest.at(nearest.size() - 1));
  }

 private:
  static Cell Here() { return Level().FindPlayer()->Pos(); }
  static bool IsMeeting() { return App::UI()->IsShowing("UIDialogAppoint"); }
  static bool IsWalking() {
    const UIWindow* top = App::UI()->TopWindow();
    return top && top->Name() == "UIMap";
  }

  // None: it is gone.
  static std::optional<Cell> Find(const std::string& what) {
    // The word exit means the up stairs tile; without one it is looked for among the objects like
    // other names. The word event takes the first event found, whatever its id.
    Cell cell;
    if (what == "exit" && Level().FindTile(DungeonGenerator::UpStairs, cell)) return cell;
    for (const auto& [id, object] : Level().Objects()) {
      const bool isEvent = object->ObjectType() == MapObject::Type::Event && what == "event";
      if (isEvent || object->Tid() == what) return object->Pos();
    }
    return {};
  }

  // As far as nobody stands in it.
  static std::vector<Cell> PathTo(Cell target) {
    std::vector<Cell> path = GridPathFinder(Passable(target)).FindPath(Here(), target);
    // Cells a, b, c, d with somebody in c become a, b, c: his cell stays in, since Meet walks
    // towards it until the meeting comes up.
    const auto blocked = std::ranges::find_if(
        path, [](Cell cell) { return Level().KindOf(cell) == Dungeon::CellKind::Role; });
    if (blocked != path.end()) path.erase(blocked + 1, path.end());
    if (path.empty()) throw WalkThrough::Failure("a way", "none");
    return path;
  }

  void Approach(Cell target) {
    // Counted over the Explorer's whole life, so that a target that can't be reached ends in a
    // failure instead of an endless loop.
    constexpr int kMostSteps = 300;
    if (++steps_ > kMostSteps) throw WalkThrough::Failure("to get there", "no end of steps");
    if (!IsWalking()) walk_.Play("read");
    if (!Maps().FindCurrent()) return;  // the last step had led out
    const std::vector<Cell> path = PathTo(target);
    if (byKeys_) {
      // One cell per key. From (4, 7) to (4, 8) x is 0 and y is 1, so Up is pressed.
      const int32_t x = path.front().x - Here().x, y = path.front().y - Here().y;
      walk_.Play(x > 0 ? "key Right" : x < 0 ? "key Left" : y > 0 ? "key Up" : "key Down");
    } else {
      Touch(FarthestSeen(path));
    }
    // Ends when the figure stands still, when something covers the map or when the dungeon is
    // left. FindCurrent is asked before Level(), which would throw. The callers' loops look at the
    // new state themselves.
    walk_.WaitUntil([] {
      if (!IsWalking() || !Maps().FindCurrent()) return true;
      const MapFigure* figure = DungeonView::Find(*Level().FindPlayer());
      return !figure || !figure->IsMoving();
    });
  }

  void Fight() {
    for (const char* step :
         {"tap UIDialogAppoint/BtnPositive", "tap BtnSkip", "gone UIBattle", "read"}) {
      walk_.Play(step);
    }
  }

  static engine::Vec2 FarthestSeen(const std::vector<Cell>& path) {
    const engine::Camera& eye = *engine::Camera::Main();
    // Runs backwards from the target. A cell can be touched when BtnMap is the foremost thing at
    // its centre, so cells under another control are passed over. Of ten cells with the first six
    // free, index 5 is taken, and the next Approach goes on from there.
    for (size_t i = path.size(); i-- > 0;) {
      const engine::Cell cell{path[i].x, path[i].y};
      const engine::Vec3 at =
          eye.WorldToScreen(TilemapMgr::Instance()->GetGrid()->CellCenterWorld(cell));
      const std::vector<engine::SceneObject*> hits = engine::Canvas::HitTest({at.x, at.y});
      if (!hits.empty() && hits.front()->Name() == "BtnMap") return {at.x, at.y};
    }
    throw WalkThrough::Failure("the next step to be in reach", "that it isn't");
  }

  void Touch(engine::Vec2 point) {
    using Kind = engine::InputEvent::Kind;
    for (const Kind kind : {Kind::PointerMove, Kind::PointerDown, Kind::PointerUp}) {
      engine::Window::Inject({.kind = kind, .position = point});
      walk_.Wait(0.01);
    }
  }

  WalkThrough& walk_;
  bool byKeys_;
  int steps_ = 0;
};

}  // namespace

void AddDungeonSteps() {
  WalkThrough::AddStep("strong", [](WalkThrough&, const Words& words) {
    Player::Get().growth->SetLevel(std::stoi(words.at(1)));
    Player::Get().body->Refill();
  });
  WalkThrough::AddStep("away", [](WalkThrough& walk, const Words&) {
    using Kind = engine::InputEvent::Kind;
    for (const Kind kind : {Kind::Unfocused, Kind::Focused}) {
      engine::Window::Inject({.kind = kind});
      walk.Wait(0.1);
    }
  });
  // A third word of whatever text switches to keys. Each step makes its own Explorer, so the count
  // of steps begins at 0 again.
  WalkThrough::AddStep("seek", [](WalkThrough& walk, const Words& words) {
    Explorer(walk, words.size() > 2).Seek(words.at(1));
  });
  WalkThrough::AddStep("meet", [](WalkThrough& walk, const Words&) { Explorer(walk).Meet(); });
}
