/*
 * Checks the scene and name helpers of CommonUtil. A fixture builds the same small tree of scene
 * objects for each scene test, and the tests add scripts, canvas and rectangles to it as they need
 * them. The expected values pin down search order, what counts as a match, when inactive objects
 * are included, and what null arguments give. Number parsing needs no scene and is tested without
 * the fixture.
 */
#include "framework/core/common_util.h"

#include "engine/ui/canvas.h"
#include "engine/ui/rect.h"
#include "tests/engine/scene/test_scene.h"

namespace {

using engine::Rect;
using engine::SceneObject;
using engine::Vec2;

// Two objects share the name "chair", one below an active parent and one below an inactive one, so
// a result shows both the order of a search and whether it enters inactive branches.
class CommonUtilTest : public engine::SceneTest {
 protected:
  // home / (room / chair, attic (inactive) / chair)
  SceneObject* home = SceneObject::Create("home");
  // Members are initialised in the order of declaration, so a parent must stay declared above its
  // children.
  SceneObject* room = SceneObject::Create("room", home);
  SceneObject* chair = SceneObject::Create("chair", room);
  SceneObject* attic = SceneObject::Create("attic", home, false);
  SceneObject* oldChair = SceneObject::Create("chair", attic);
};

TEST_F(CommonUtilTest, ChildrenAreFoundByName) {
  EXPECT_EQ(CommonUtil::GetChild(home, "room"), room);
  // Without the third argument only direct children are looked at, and the chair is one level
  // further down.
  EXPECT_EQ(CommonUtil::GetChild(home, "chair"), nullptr);
  EXPECT_EQ(CommonUtil::GetChild(home, "chair", true), chair) << "the first in order";
  EXPECT_EQ(CommonUtil::GetChild(home, "home", true), home) << "itself too";
  EXPECT_EQ(CommonUtil::GetChild(home, "home"), nullptr);
  EXPECT_EQ(CommonUtil::GetChild(nullptr, "home", true), nullptr);

  // Only the second chair gets the script. The typed search must therefore pass over the first
  // object of that name and go on, even into the inactive attic.
  const auto* script = oldChair->Add<engine::Teller>();
  EXPECT_EQ(CommonUtil::GetChild<engine::Teller>(home, "chair", true), script);
  EXPECT_EQ(CommonUtil::GetChild<engine::Teller>(room, "chair"), nullptr)
      << "it has no such script";
}

TEST_F(CommonUtilTest, ScriptsBelowTheChildren) {
  // This script is missing from both expected lists: the object the search starts from is not
  // counted.
  home->Add<engine::Teller>();
  auto* near = room->Add<engine::Teller>();
  auto* far = chair->Add<engine::Teller>();
  auto* hidden = oldChair->Add<engine::Teller>();
  using Tellers = std::vector<engine::Teller*>;
  EXPECT_EQ(CommonUtil::ComponentsInChildren<engine::Teller>(home), (Tellers{near, far}));
  // The flag adds what lies below inactive objects; the order stays that of the tree.
  EXPECT_EQ(CommonUtil::ComponentsInChildren<engine::Teller>(home, true),
            (Tellers{near, far, hidden}));
  EXPECT_TRUE(CommonUtil::Children(chair).empty());
}

TEST_F(CommonUtilTest, AWalkEndsWhereTheVisitorSaysSo) {
  std::string names;
  // The visitor notes the name before it refuses, so "attic" is still in the list, but the chair
  // below it is not. A walk that was stopped returns false.
  const auto visitor = [&names](SceneObject& node) {
    names += node.Name() + " ";
    return node.Name() != "attic";
  };
  EXPECT_FALSE(CommonUtil::Walk(*home, visitor));
  EXPECT_EQ(names, "home room chair attic ");
  // Without a visitor nothing can stop the walk, so it counts as finished.
  EXPECT_TRUE(CommonUtil::Walk(*home, nullptr));
}

TEST_F(CommonUtilTest, PathsAndAncestors) {
  EXPECT_EQ(CommonUtil::PathOf(chair), "home/room/chair");
  EXPECT_EQ(CommonUtil::PathOf(home), "home");
  EXPECT_TRUE(CommonUtil::IsAncestor(home, chair));
  // An object counts as its own ancestor.
  EXPECT_TRUE(CommonUtil::IsAncestor(chair, chair));
  EXPECT_FALSE(CommonUtil::IsAncestor(chair, home));
}

TEST_F(CommonUtilTest, RectanglesAreMeasuredAndFittedInTheSameFrame) {
  home->Add<engine::Canvas>();
  home->Add<engine::CanvasScaler>();
  Rect& outer = Rect::Of(*room);
  Rect& inner = Rect::Of(*chair);
  // Anchors at the parent's corners and no offsets: the rectangle is as large as its parent.
  outer.Place({0, 0}, {1, 1}, {0, 0}, {0, 0});
  EXPECT_EQ(CommonUtil::RectSize(&outer), CommonUtil::RectSize(home->GetRect()));

  // The anchors span half the width and the full height, and the offsets take 10 and 20 off each
  // side. A parent of 800 by 600 would give 380 by 560.
  inner.Place({0.5f, 0}, {1, 1}, {10, 20}, {-10, -20});
  const Vec2 size = CommonUtil::RectSize(&outer);
  EXPECT_EQ(CommonUtil::RectSize(&inner), (Vec2{size.x / 2 - 20, size.y - 40}));
  // The size asked for is the final one, although the anchors still stretch with the parent. It is
  // read back at once, with no frame in between.
  CommonUtil::FitRectSize(inner, {300, 50});
  EXPECT_EQ(CommonUtil::RectSize(&inner), (Vec2{300, 50}));
  EXPECT_EQ(CommonUtil::RectSize(nullptr), Vec2());
}

TEST(Names, EndInNumbers) {
  EXPECT_EQ(CommonUtil::ParseSuffixInt("cell12", "cell"), 12);
  // With no prefix given only the last digit is read, so 12 gives 2.
  EXPECT_EQ(CommonUtil::ParseSuffixInt("cell12"), 2);
  EXPECT_THROW(CommonUtil::ParseSuffixInt("cell", "cell"), std::invalid_argument);
  EXPECT_THROW(CommonUtil::ParseSuffixInt(""), std::invalid_argument);
}

}  // namespace
