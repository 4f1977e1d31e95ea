// Where levels are chosen: all dungeons by their depth, those of one place, and a picker over all
// places.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/dropdown.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_rows.h"
#include "game/places/place_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/maps/ui_fight_level_item.h"

namespace {

// Its parameter is the tab, or nothing for the last one.
class UIMapLevel : public UIWindow {
 public:
  Weak<ListCtrl> list;
  Weak<TabCtrl> tab;

  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
    if (const auto chosen = engine::ParseLong(ParamString())) tab_ = static_cast<int>(*chosen);
    tab->SetCurSel(tab_);
    ShowType();
  }
  void OnTab(int index) {
    tab_ = std::clamp(index, 0, 3);
    ShowType();
  }
  void OnBtnFight() { GameHelper::ShowWindow("UIFight"); }

 private:
  void ShowType() {
    constexpr int kLevels[] = {174, 196, 197, 198};  // rows of the table "global"
    list->UpdateData(engine::text::Split(GameConfig::GlobalText(kLevels[tab_]), ';'));
  }
  int tab_ = 0;
};
const auto mapType = engine::Register<UIMapLevel, UIWindow>("UIMapLevel")
                         .Fields<&UIMapLevel::list, &UIMapLevel::tab>()
                         .Methods<&UIMapLevel::OnTab, &UIMapLevel::OnBtnFight>();

// Its parameter is the place's id.
class UIPlaceLevel : public UIWindow {
 public:
  Weak<ListCtrl> list;

  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
    const Place* place = Place::Find(ParamString());
    if (!place) return Hide();
    Get<TextCtrl>("placeName")->SetTextRaw(place->ConfigName());
    const Ids levels = place->Levels();
    Get<TextCtrl>("nothing")->SetVisible(levels.empty());
    list->UpdateData(levels);
  }
};
const auto placeType =
    engine::Register<UIPlaceLevel, UIWindow>("UIPlaceLevel").Fields<&UIPlaceLevel::list>();

// Its parameter is the level that is chosen already, or nothing. OK tells of the choice as
// "place_level_sel".
class UIPlaceLevelSel : public UIWindow {
 public:
  Weak<ListCtrl> list;
  Weak<engine::Dropdown> dropPlace;

  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
    UIFightLevelSelItem::currentTid = ParamString();
    levels_ = AllPlaces().rows->ClassLevels();
    dropPlace->options.clear();
    for (const JsonObject* row : AllPlaces().rows->Classes()) {
      dropPlace->options.push_back({ConfigText::Name(row), nullptr});
    }
    dropPlace->SetValueSilently(FirstPlace(ParamString()));
    dropPlace->RefreshShownValue();
    OnPlaceChanged(dropPlace->Value());
  }
  void OnPlaceChanged(int index) {
    const auto i = static_cast<size_t>(index);
    const Ids levels = i < levels_.size() ? levels_[i] : Ids();
    Get<TextCtrl>("nothing")->SetVisible(levels.empty());
    list->UpdateData(levels);
  }
  void OnBtnOK() {
    Hide();
    EMIT("place_level_sel", {UIFightLevelSelItem::currentTid});
  }

 private:
  // That of the level, else the player's own, else the first of all.
  int FirstPlace(const std::string& level) const {
    const std::string home = Player::Get().location->ClassId();
    const std::vector<JsonObject*> places = AllPlaces().rows->Classes();
    for (size_t i = 0; i < places.size(); ++i) {
      const bool isIt = level.empty() ? places[i]->Text("id") == home
                                      : std::ranges::find(levels_[i], level) != levels_[i].end();
      if (isIt) return static_cast<int>(i);
    }
    return 0;
  }

  std::vector<Ids> levels_;  // of each place that has some
};
const auto pickerType = engine::Register<UIPlaceLevelSel, UIWindow>("UIPlaceLevelSel")
                            .Fields<&UIPlaceLevelSel::list, &UIPlaceLevelSel::dropPlace>()
                            .Methods<&UIPlaceLevelSel::OnPlaceChanged, &UIPlaceLevelSel::OnBtnOK>();

}  // namespace
