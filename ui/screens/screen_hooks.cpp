// What the rooms below ask of the screens: pictures of things, and faces.
#include "framework/data/config_text.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/online/net_api.h"
#include "game/things/thing_factory.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_thing_info.h"

// The lambda runs while static objects are initialized, which fills the hooks without anyone
// calling a setup function; the bool just gives it something to initialize.
static const bool filled = [] {
  ConfigText::SetIconSource([](const std::string& name) { return GameHelper::GetIcon(name); });
  NetApi::requireLogin = &GameHelper::RequireLogin;
  // Wrapped because this hook passes no argument, while RequireLogin takes one.
  DataSystem::hooks.windows.requireLogin = [] { GameHelper::RequireLogin({}); };
  Screen::hooks.face = [](const Role& role) { return GameHelper::Face(role); };
  Trade::onCoinShort = &GameHelper::OnMoneyShort;
  IconCtrl::createThing = [](const std::string& id) {
    return Ref<Object>(ThingFactory::Create(id));
  };
  IconCtrl::showThing = [](IIconSubject& subject) {
    // A subject that is not a Thing gives null here, and no window opens.
    if (Thing* thing = dynamic_cast<Thing*>(&subject)) UIThingInfo::ShowThing(*thing);
  };
  return true;
}();
