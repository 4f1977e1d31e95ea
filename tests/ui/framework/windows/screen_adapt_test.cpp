/*
 * Checks the arithmetic that fits a design to a screen of another shape: how much the camera
 * shows, where anchored objects hang and how far a finger moves before a drag begins. The expected
 * values follow from 100 pixels to a world unit and a camera size of half the visible height.
 */
#include "ui/framework/windows/screen_adapt.h"

#include "engine/platform/device.h"
#include "engine/scene/camera.h"
#include "tests/ui/framework/windows/test_windows.h"

namespace {

class ScreenAdaptTest : public WindowTest {
 protected:
  // The density is global and would reach into later tests.
  ~ScreenAdaptTest() override { engine::Device::SetDpi(0); }
};

// The screen is 1280 x 720; what was designed for another shape has to fit in.
TEST_F(ScreenAdaptTest, EachPolicyShowsItsPartOfTheDesign) {
  struct Case {
    ResolutionPolicy policy;
    engine::Vec2 design;
    float size;
  };
  const engine::Vec2 wide{1600, 720}, high{1024, 768};
  // The screen is 16:9, so a design 1600 wide needs a height of 900, which gives 900 / 200 = 4.5;
  // one 1024 wide needs 576, which gives 2.88. ShowAll takes the larger of this and the design's
  // own height, NoBorder the smaller.
  for (const Case& one :
       {Case{ResolutionPolicy::ShowAll, wide, 4.5f}, Case{ResolutionPolicy::ShowAll, high, 3.84f},
        Case{ResolutionPolicy::NoBorder, wide, 3.6f}, Case{ResolutionPolicy::NoBorder, high, 2.88f},
        Case{ResolutionPolicy::FixedWidth, high, 2.88f},
        Case{ResolutionPolicy::FixedHeight, wide, 3.6f}}) {
    App::Instance()->designSize = one.design;
    EXPECT_FLOAT_EQ(ScreenAdapt::OrthographicSize(one.policy), one.size)
        << static_cast<int>(one.policy) << " of " << one.design.x;
  }
}

TEST_F(ScreenAdaptTest, AnchoredObjectsHangAtTheEdgesThatTheCameraSees) {
  engine::SceneObject* eye = engine::SceneObject::Create("eye");
  const engine::Camera* camera = eye->Add<engine::Camera>();
  eye->Add<CameraResolutionPolicy>();
  EXPECT_FLOAT_EQ(camera->Size(), 3.6f);
  TransformAdapted2d* corner = engine::SceneObject::Create("corner")->Add<TransformAdapted2d>();
  corner->anchor = {1, 1};
  corner->SetPosition({-50, -50});
  // The corner lies at 640, 360 from the centre; 50 less on both axes leaves 590 and 310 pixels.
  EXPECT_FLOAT_EQ(corner->Owner()->WorldPosition().x, 5.9f);
  EXPECT_FLOAT_EQ(corner->Owner()->WorldPosition().y, 3.1f);
}

TEST_F(ScreenAdaptTest, ADragIsTheSameLengthOnEveryScreen) {
  for (const auto& [dpi, pixels] : {std::pair{320.f, 14}, {20.f, 1}}) {
    engine::Device::SetDpi(dpi);
    // Created inactive, so that both components are in place before they are switched on.
    engine::SceneObject* events = engine::SceneObject::Create("events", nullptr, false);
    const engine::EventSystem* system = events->Add<engine::EventSystem>();
    events->Add<EventSystemAdapter>();
    events->SetActive(true);
    EXPECT_EQ(system->DragThreshold(), pixels);
  }
}

}  // namespace
