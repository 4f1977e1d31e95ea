/*
 * Switches on the engine's simulated services by the names in a setting, and draws the adverts for
 * them. SimulateVendors installs ShowAdvert, which creates an object with an Advert for each
 * request. Its OnFrame draws over the whole screen until the time is over or X is pressed, then
 * reports the result through closed.
 */
#include "platform/simulation.h"

#include <cmath>

#include "engine/core/register.h"
#include "engine/core/time.h"
#include "engine/platform/vendor.h"
#include "engine/render/window.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/debug_gui.h"
#include "framework/core/app.h"
#include "framework/data/json.h"
#include "framework/data/settings.h"

using engine::DebugGui;
using engine::VendorSimulation;
using Ads = VendorSimulation::Ads;

namespace {

// Stands before everything else until its time is over or the player has enough.
class Advert : public engine::Script {
 public:
  VendorSimulation::Closed closed;

 protected:
  void OnFrame() override {
    const double left = end_ - engine::Time::RealNow();
    // Rounded up: 4.2 seconds left read as 5, and 0 doesn't appear before the time is over.
    const std::string seconds = std::to_string(static_cast<int>(std::ceil(left)));
    const engine::Vec2 screen = engine::Window::DesignSize;
    DebugGui::Button({{0, 0}, screen}, "An advert would be here. " + seconds);
    const bool leaves = DebugGui::Button({{screen.x - 140, 20}, {screen.x - 20, 60}}, "X");
    if (!leaves && left > 0) return;
    Owner()->Destroy();
    // The callback is emptied before it runs, so it is called once. It gets true when the time ran
    // out and false when X was pressed.
    std::exchange(closed, {})(!leaves);
  }

 private:
  const double end_ = engine::Time::RealNow() + engine::Vendors::Simulation().watchSeconds;
};

void ShowAdvert(engine::AdNetwork::Format, VendorSimulation::Closed closed) {
  engine::SceneObject* object = engine::SceneObject::Create("Advert", App::Instance()->Owner());
  object->Add<Advert>()->closed = std::move(closed);
}

}  // namespace

void SimulateVendors() {
  const std::string names = Settings::Text("simulate");
  if (names.empty()) return;
  Log::Info("services of others are simulated: " + names);
  VendorSimulation& simulation = engine::Vendors::Simulation();
  simulation.showAd = &ShowAdvert;
  const Ref<JsonArray> list = JsonParser::ParseAs<JsonArray>(names);
  for (const Value& name : list->items) {
    // Unknown names are ignored, and the last of several advert names wins: "ads" followed by
    // "ads-failing" gives Fails.
    if (name == Value("ads")) simulation.ads = Ads::Works;
    if (name == Value("ads-silent")) simulation.ads = Ads::NeverLoads;
    if (name == Value("ads-failing")) simulation.ads = Ads::Fails;
    if (name == Value("sharing")) simulation.sharing = true;
    if (name == Value("statistics")) simulation.analytics = true;
  }
}
