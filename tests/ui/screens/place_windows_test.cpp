// Windows about a place that lose what they are about.
#include "framework/core/app.h"
#include "framework/sound/sound_system.h"
#include "game/core/player.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/world/force_places.h"
#include "tests/engine/ui/test_screen.h"
#include "tests/support/test_game.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

namespace {

class PlaceWindows : public engine::UiTest {
 protected:
  PlaceWindows() {
    App::Instance()->AddSystem<SoundSystem>();
    App::Instance()->AddSystem<UISystem>();
    force_.places->Join(home_);
    force_.places->Join(colony_);
    home_.members->Join(game_.Player());
  }

  bool Shows(const std::string& window) {
    engine::MainLoop::RunFrame(0.01f);
    return App::UI()->IsShowing(window);
  }

  TestGame game_;
  Place &home_ = game_.AddPlace(), &colony_ = game_.AddPlace();
  Force& force_ = game_.AddForce(game_.Player());
};

TEST_F(PlaceWindows, CloseWhenThePlaceIsLost) {
  App::UI()->Show("UIPlaceMgr", colony_.tid + ";1");
  App::UI()->Show("UIPlaceBag", colony_.self->RoleId());
  EXPECT_TRUE(Shows("UIPlaceMgr"));
  EXPECT_TRUE(Shows("UIPlaceBag"));

  force_.places->Leave(colony_);

  EXPECT_FALSE(Shows("UIPlaceMgr"));
  EXPECT_FALSE(Shows("UIPlaceBag"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(PlaceWindows, CloseWhenTheMemberHasLeft) {
  Role& member = game_.AddRole();
  home_.members->Join(member);
  App::UI()->Show("UIPlaceRole", member.tid);
  EXPECT_TRUE(Shows("UIPlaceRole"));

  home_.members->Leave(member);

  EXPECT_FALSE(Shows("UIPlaceRole"));
  App::UI()->Show("UIPlaceRole", member.tid);
  EXPECT_FALSE(Shows("UIPlaceRole"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(PlaceWindows, CloseWhenTheForceIsNoMore) {
  Role& lord = game_.AddRole();
  Force& other = game_.AddForce(lord);
  Place& seat = game_.AddPlace();
  other.places->Join(seat);
  App::UI()->Show("UIForce", other.tid);
  EXPECT_TRUE(Shows("UIForce"));

  force_.places->Join(seat);

  EXPECT_FALSE(Shows("UIForce"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

}  // namespace
