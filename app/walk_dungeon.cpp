// Steps of walk-throughs that lead through a dungeon as a player would go: he touches the ground
// where he wants to be, and fights whoever stands in his way.
#include <algorithm>
#include <optional>

#include "app/walk_steps.h"
#include "engine/render/window.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "framework/core/app.h"
#include "framework/debug/walk_through.h"
#include "game/core/player.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_object.h"
#include "game/maps/map_system.h"
#include "game/maps/tile_map.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

using Words = WalkThrough::Words;

namespace {

// On the way to something in the dungeon that the player is in.
class Explorer {
 public:
  explicit Explorer(WalkThrough& walk, bool byKeys = false) : walk_(walk), byKeys_(byKeys) {
    if (!Maps().FindCurrent()) throw WalkThrough::Failure("a dungeon", "daylight");
  }

  // Until he stands there, or has taken what lay there. What comes up on the way is read.
  void Seek(const std::string& what) {
    constexpr int kMostTouches = 200;
    for (int i = 0; i < kMostTouches && Maps().FindCurrent(); ++i) {
      const std::optional<Cell> target = Find(what);
      if (!target || *target == Here()) return;
      if (!IsWalking()) walk_.Play("read");
      const std::vector<Cell> path = PathTo(*target);
      if (path.empty()) {
        Meet();
        Fight();
      } else {
        Go(path);
      }
    }
  }

  void Meet() {
    std::vector<Cell> nearest;
    for (const auto& [id, object] : Level().Objects()) {
      if (object->ObjectType() != MapObject::Type::Role) continue;
      const std::vector<Cell> path = PathTo(object->Pos());
      if (!path.empty() && (nearest.empty() || path.size() < nearest.size())) nearest = path;
    }
    if (nearest.empty()) throw WalkThrough::Failure("a way, or somebody in it", "neither");
    const Cell target = nearest.back();
    while (!App::UI()->IsShowing("UIDialogAppoint")) {
      if (!IsWalking()) walk_.Play("read");
      Go(PathTo(target));
    }
  }

 private:
  static Dungeon& Level() { return *Maps().FindCurrent(); }
  static Cell Here() { return Level().FindPlayer()->Pos(); }

  static bool IsWalking() {
    const UIWindow* top = App::UI()->TopWindow();
    return Maps().FindCurrent() && top && top->Name() == "UIMap";
  }

  // None: it is gone.
  static std::optional<Cell> Find(const std::string& what) {
    Cell cell;
    if (what == "exit" && Level().FindTile(DungeonGenerator::UpStairs, cell)) return cell;
    if (what == "entrance" && Level().FindTile(DungeonGenerator::DownStairs, cell)) return cell;
    for (const auto& [id, object] : Level().Objects()) {
      const bool isEvent = object->ObjectType() == MapObject::Type::Event && what == "event";
      if (isEvent || object->Tid() == what) return object->Pos();
    }
    return {};
  }

  // Its last cell may be one that only can be walked up to.
  static std::vector<Cell> PathTo(Cell target) {
    std::vector<Cell> path = Level().FindPath(Here(), target);
    if (!path.empty()) return path;
    std::vector<Cell> beside;
    Level().AddWalkable(target, beside);
    for (const Cell& cell : beside) {
      path = cell == Here() ? std::vector<Cell>() : Level().FindPath(Here(), cell);
      if (path.empty() && cell != Here()) continue;
      path.push_back(target);
      return path;
    }
    return {};
  }

  static engine::Vec2 OnScreen(Cell cell) {
    const engine::Vec3 place = TilemapMgr::Instance()->GetGrid()->CellCenterWorld({cell.x, cell.y});
    const engine::Vec3 point = engine::Camera::Main()->WorldToScreen(place);
    return {point.x, point.y};
  }

  static Cell FarthestSeen(const std::vector<Cell>& path) {
    const auto isInReach = [](Cell cell) {
      const std::vector<engine::SceneObject*> hits = engine::Canvas::HitTest(OnScreen(cell));
      return !hits.empty() && hits.front()->Name() == "BtnMap";
    };
    const auto seen = std::find_if(path.rbegin(), path.rend(), isInReach);
    return seen == path.rend() ? path.front() : *seen;
  }

  void Fight() {
    for (const char* step :
         {"tap UIDialogAppoint/BtnPositive", "tap BtnSkip", "gone UIBattle", "read"}) {
      walk_.Play(step);
    }
  }

  void Go(const std::vector<Cell>& path) {
    if (byKeys_) {
      const int32_t x = path.front().x - Here().x, y = path.front().y - Here().y;
      walk_.Play(x > 0 ? "key Right" : x < 0 ? "key Left" : y > 0 ? "key Up" : "key Down");
    } else {
      Touch(OnScreen(FarthestSeen(path)));
    }
    walk_.WaitUntil([] { return !IsWalking() || !Level().FindPlayer()->IsMoving(); });
    walk_.Wait(0.1);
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
};

}  // namespace

void AddDungeonSteps() {
  // "strong 40": the player is at that level, and in good health.
  WalkThrough::AddStep("strong", [](WalkThrough&, const Words& words) {
    Player::Get().growth->SetLevel(std::stoi(words.at(1)));
    Player::Get().body->Refill();
  });
  // The player looks at something else for a moment, which saves the game.
  WalkThrough::AddStep("away", [](WalkThrough& walk, const Words&) {
    using Kind = engine::InputEvent::Kind;
    for (const Kind kind : {Kind::Unfocused, Kind::Focused}) {
      engine::Window::Inject({.kind = kind});
      walk.Wait(0.1);
    }
  });
  // "seek exit", "seek event", "seek 3413 keys": goes there, by touch or with the arrow keys.
  WalkThrough::AddStep("seek", [](WalkThrough& walk, const Words& words) {
    Explorer(walk, words.size() > 2).Seek(words.at(1));
  });
  // Up to whoever is nearest, who then stands before the player.
  WalkThrough::AddStep("meet", [](WalkThrough& walk, const Words&) { Explorer(walk).Meet(); });
}
