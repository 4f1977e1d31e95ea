/*
 * Each test fills the fixture's list with areas, meshes or sprites and then reads single pixels of
 * the painted frame with At. Clips, alphas and transforms are stacks: what is pushed later works
 * inside what was pushed before. A push may stay open at the end of a test, because gtest makes a
 * new fixture, and with it a new list, for every test.
 */
#include "engine/render/draw_list.h"

#include "tests/engine/render/painting_test.h"

namespace engine {

using DrawListTest = PaintingTest;

// An area holds its lowest corner but not its highest: from x 10 to 30 the last red column is 29,
// so areas that touch never overlap.
TEST_F(DrawListTest, PositionsCountFromTheBottomLeftCorner) {
  list.Fill({{10, 20}, {30, 40}}, kRed);
  EXPECT_EQ(At(10, 20), kRed);
  EXPECT_EQ(At(29, 39), kRed);
  EXPECT_EQ(At(30, 39), kBlack);
  EXPECT_EQ(At(10, 19), kBlack);
}

// The two clips leave x 25 to 50 and y 0 to 50 for red. After one pop the first clip still cuts
// green off at y 50, and after the second pop blue shows at y 60.
TEST_F(DrawListTest, NothingShowsOutsideTheClips) {
  list.PushClip({{0, 0}, {50, 50}});
  list.PushClip({{25, 0}, {100, 100}});
  list.Fill({{0, 0}, {200, 200}}, kRed);
  list.PopClip();
  list.Fill({{0, 0}, {10, 200}}, kGreen);
  list.PopClip();
  list.Fill({{0, 60}, {10, 70}}, kBlue);
  EXPECT_EQ(At(30, 30), kRed);
  EXPECT_EQ(At(24, 30), kBlack);
  EXPECT_EQ(At(5, 30), kGreen);
  EXPECT_EQ(At(30, 51), kBlack);
  EXPECT_EQ(At(5, 65), kBlue);
}

// 200 * 0.5 * 0.5 is 50 over the black ground; the margin of 2 allows for rounding to bytes.
TEST_F(DrawListTest, AlphasOfGroupsMultiply) {
  list.PushAlpha(0.5f);
  list.PushAlpha(0.5f);
  list.Fill({{0, 0}, {10, 10}}, {200, 200, 200});
  EXPECT_NEAR(At(5, 5).r, 50, 2);
}

TEST_F(DrawListTest, TransformsNestAndTurn) {
  // The inner transform works first: (20, 0) turns to (0, 20), moves to (10, 20), and the outer
  // one doubles and shifts it to (120, 140).
  list.PushTransform(Transform::Of({100, 100}, 0, {2, 2}));
  list.PushTransform(Transform::Of({10, 0}, 90));
  list.Fill({{0, 0}, {20, 5}}, kRed);  // now 40 high and 10 wide, to the left of (120, 100)
  EXPECT_EQ(At(115, 138), kRed);
  EXPECT_EQ(At(122, 105), kBlack);
  EXPECT_EQ(At(108, 105), kBlack);
  const Vec2 back = list.Current().Inverse()(list.Current()({3, 4}));
  EXPECT_NEAR(back.x, 3, 1e-4);
  EXPECT_NEAR(back.y, 4, 1e-4);
}

TEST_F(DrawListTest, SharedEdgesOfTrianglesAreDrawnOnce) {
  // Half-clear white gives 128 where it is drawn once. A pixel drawn by both triangles would come
  // to about 192, and one drawn by neither would stay 0.
  const Color half{255, 255, 255, 128};
  const Vertex corners[] = {{{10, 10}, half}, {{60, 20}, half}, {{50, 70}, half}, {{0, 60}, half}};
  const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
  list.Mesh(nullptr, corners, indices);
  for (int x = 15; x < 45; ++x) {
    const int y = 10 + (x - 10) * 60 / 40;  // along the shared edge
    EXPECT_NEAR(At(x, y).r, 128, 2) << x;
  }
}

// A panel's corners are never stretched, whatever the scale of the screen.
TEST_F(DrawListTest, SlicesKeepTheirSize) {
  // The slices keep 10 units at each side, so blue fills x 10 to 190 and y 10 to 90 of the area.
  // Stretched as a whole, it would only begin at x 66.
  const Ref<Sprite> frame = Svg(30, 30, R"(<rect width="30" height="30" fill="#f00"/>
                                           <rect x="10" y="10" width="10" height="10" fill="#00f"/>)");
  frame->slice = {10, 10, 10, 10};
  for (const int scale : {1, 2}) {
    SetScreen(1280 * scale, 720 * scale);
    const float s = static_cast<float>(scale);
    list.PushTransform(Transform::Of({0, 0}, 0, {s, s}));
    list.Draw(*frame, {{0, 0}, {200, 100}});
    EXPECT_EQ(At(9 * scale, 50 * scale), kRed);
    EXPECT_EQ(At(11 * scale, 50 * scale), kBlue);
    EXPECT_EQ(At(188 * scale, 88 * scale), kBlue);
    EXPECT_EQ(At(191 * scale, 88 * scale), kRed);
    EXPECT_EQ(At(188 * scale, 91 * scale), kRed);
  }
}

// The area from 50 to 60 grows by 5 on each side and is painted from 45 to 65.
TEST_F(DrawListTest, BleedReachesOutsideTheArea) {
  const Ref<Sprite> glow = Svg(20, 20, R"(<rect width="20" height="20" fill="#0f0"/>)");
  glow->bleed = {5, 5, 5, 5};
  list.Draw(*glow, {{50, 50}, {60, 60}});
  EXPECT_EQ(At(46, 46), kGreen);
  EXPECT_EQ(At(64, 64), kGreen);
  EXPECT_EQ(At(44, 50), kBlack);
}

// Here x becomes 100 - x, so red lands on 90 to 100 and blue on 80 to 90. Mirroring also reverses
// the winding of the triangles, which must not make them vanish.
TEST_F(DrawListTest, ANegativeScaleMirrors) {
  const Ref<Sprite> sprite = Svg(20, 10, R"(<rect width="10" height="10" fill="#f00"/>
                                            <rect x="10" width="10" height="10" fill="#00f"/>)");
  list.PushTransform(Transform::Of({100, 100}, 0, {-1, 1}));
  list.Draw(*sprite, {{0, 0}, {20, 10}});
  EXPECT_EQ(At(96, 105), kRed);
  EXPECT_EQ(At(84, 105), kBlue);
}

TEST_F(DrawListTest, AThinPictureCanBeTurned) {
  const Ref<Sprite> line = Svg(600, 1, R"(<rect width="600" height="1" fill="#f00"/>)");
  list.PushTransform(Transform::Of({640, 360}, 90));
  // The turn takes (x, y) to (640 - y, 360 + x), so the line covers just the column 639, from y 60
  // to 660.
  list.Draw(*line, {{-300, 0}, {300, 1}});
  EXPECT_EQ(At(639, 200), kRed);
  EXPECT_EQ(At(640, 200), kBlack);
}

TEST_F(DrawListTest, APartOfAPictureIsNotSqueezed) {
  const Ref<Sprite> bar = Svg(20, 10, R"(<rect width="10" height="10" fill="#f00"/>
                                         <rect x="10" width="10" height="10" fill="#00f"/>)");
  // The part ends at 0.75 of the width, so the picture is cut off at x 150 and its colours still
  // meet at 100. Squeezed into 150 they would meet at 75, and x 90 would be blue.
  list.DrawPart(*bar, {{0, 0}, {200, 10}}, {{0, 0}, {0.75f, 1}});
  EXPECT_EQ(At(90, 5), kRed);
  EXPECT_EQ(At(120, 5), kBlue);
  EXPECT_EQ(At(151, 5), kBlack);
}

TEST_F(DrawListTest, PicturesAreMadeForTheScaleOfTheScreen) {
  const Ref<Sprite> stripes = Svg(8, 8, R"(<rect width="8" height="8" fill="#f00"/>
                                           <rect width="0.5" height="8" fill="#00f"/>)");
  SetScreen(2560, 1440);
  list.PushTransform(Transform::Of({0, 0}, 0, {2, 2}));
  list.Draw(*stripes, {{10, 10}, {18, 18}});
  EXPECT_EQ(At(20, 25), kBlue);  // half a unit is one clear pixel
  EXPECT_EQ(At(21, 25), kRed);
}

TEST_F(DrawListTest, WhatSharesAPageIsDrawnInOneBatch) {
  const Ref<Sprite> a = Svg(8, 8, R"(<rect width="8" height="8" fill="#f00"/>)");
  const Ref<Sprite> b = Svg(9, 9, R"(<rect width="9" height="9" fill="#00f"/>)");
  list.PushClip({{0, 0}, {1000, 700}});
  for (int i = 0; i < 100; ++i) {
    const float x = static_cast<float>(i * 8);
    list.Draw(i % 2 ? *a : *b, {{x, 0}, {x + 8, 8}});
  }
  // The two pictures take turns, so if each had a texture of its own, every draw would need a new
  // batch.
  EXPECT_EQ(list.Batches().size(), 1u);
}

TEST_F(DrawListTest, MissingAndBrokenPicturesAreNamedAndShowAPlaceholder) {
  // The length of 24 is given for the last case because its bytes hold zeros, at which a plain C
  // string would end.
  const struct {
    Ref<Sprite> sprite;
    std::string name;
  } cases[] = {
      {Sprite::Load("skin/no-such.svg"), "no-such.svg"},
      {Sprite::FromBytes("cut.svg", CopyBytes("<svg width='9'\n height='9'>\n<rect")),
       "cut.svg, line 3"},
      {Sprite::FromBytes("text.png", CopyBytes("Hello")), "text.png"},
      {Sprite::FromBytes("half.png",
                         CopyBytes({"\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x10\0\0\0\x10", 24})),
       "half.png"},
  };
  for (const auto& [sprite, name] : cases) {
    list.Clear();
    list.Draw(*sprite, {{0, 0}, {40, 40}});
    EXPECT_NE(At(0, 20), kBlack) << name;
    const auto names = [&name](const std::string& line) { return line.find(name) != line.npos; };
    // The log gathers over all cases, so each name must turn up in exactly one line, however often
    // its sprite is used.
    EXPECT_EQ(std::count_if(log.begin(), log.end(), names), 1) << name;
  }
}

}  // namespace engine
