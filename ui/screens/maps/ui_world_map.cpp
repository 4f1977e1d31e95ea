// The valley: whose is what, who is on the way, and where to go next.
#include <map>

#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/core/text.h"
#include "engine/ui/image.h"
#include "engine/ui/toggle.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/world/force.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"
#include "game/world/mover.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/line_renderer.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

using engine::Color;
using engine::SceneObject;

constexpr Color kHere{0, 160, 255, 255}, kNeighbour{73, 212, 74, 255}, kHidden{0, 0, 0, 0};
// Land that belongs to nobody, and the starting value in ColorOf.
constexpr Color kNobody{115, 107, 92, 255};

// Starts from kNobody, so a text that sets no colour comes out like unowned land.
Color ColorOf(const std::string& text) {
  Color color = kNobody;
  engine::text::ParseColor(text, color);
  return color;
}

const char* IconOf(PlaceCmdType errand) {
  using enum PlaceCmdType;
  // Built once, at the first call. An errand that isn't listed gets the walking icon, so a new
  // type works before it has one of its own.
  static const std::map<PlaceCmdType, const char*> kIcons{{RoleInvite, "talk"},
                                                          {RoleExplore, "compass"},
                                                          {FightPlace, "crossed-swords"},
                                                          {FightTransport, "spears"},
                                                          {ForceGive, "present"},
                                                          {ForceHelp, "shaking-hands"},
                                                          {ForceReturn, "padlock-open"},
                                                          {ForceSurrender, "peace-dove"},
                                                          {SkillAlienate, "broken-heart"},
                                                          {SkillWords, "conversation"},
                                                          {SkillBurn, "candle-flame"},
                                                          {SkillRob, "swap-bag"},
                                                          {SkillLie, "envelope"}};
  const auto icon = kIcons.find(errand);
  return icon == kIcons.end() ? "walk" : icon->second;
}

// A place on the map. Its object is named after the place's id. While pressed it tells what the
// place is like; who reads on doesn't want to go there.
class UIWorldMapPoint : public BaseCtrl {
 public:
  // The object's name is the key for everything: the table row, the entry in points_ and the
  // region image. Renaming the object in the template cuts all three.
  const std::string& Id() const { return Owner()->Name(); }
  void OnCenter() { GameHelper::ShowPlace(Id()); }  // it was pressed
  void OnHeld() { SetHeld(true); }

  void Init() override {
    BaseCtrl::Init();
    button_ = Owner()->Get<ButtonCtrl>();
    // The three events come from this point's own button. Press and release run through OnDown and
    // OnRelease, which must stay paired: one shows the tip and starts the timer, the other undoes
    // both.
    Handle("down", Hears(this, &UIWorldMapPoint::OnDown), button_.get());
    Handle("up", Hears(this, [this] { OnRelease(); }), button_.get());
    Handle("cancel",
           Hears(this,
                 [this] {
                   // The pointer may come back, and its release would count as a click.
                   if (OnRelease()) button_->LetGo();
                 }),
           button_.get());
  }
  void LetGo() { button_->LetGo(); }

  void ShowName(const std::string& name) {
    name_ = name;
    Get<TextCtrl>("Text")->SetTextRaw(name);
  }
  void Mark(Color color) {
    engine::Image* mark = Get<engine::Image>("Image");
    // A colour with alpha 0, such as kHidden, switches the image off altogether instead of drawing
    // it invisibly.
    mark->Owner()->SetActive(color.a > 0);
    mark->SetColor(color);
  }
  void SetRegionColor(Color color) {
    // The coloured area isn't a child of the point. It lies in a branch named "region" two levels
    // up, under the same id; a place without one is skipped.
    SceneObject* region = Owner()->Parent()->Parent()->FindPath("region/" + Id());
    if (region) region->Get<engine::Image>()->SetColor(color);
  }

 private:
  void OnDown() {
    constexpr float kHeldFor = 0.75f;
    UIPopupTip* told = UIPopupTip::Show(
        F("<color=#F39C12FF>{0}</color>\n{1}", {name_, ConfigText::Desc(Place::RowOf(Id()))}),
        *Window()->Owner()->GetRect(), Owner()->GetRect());
    if (told) told->SetTakesHits(false);  // it may lie over the place, which is still held
    // After 0.75 seconds of pressing, OnHeld turns the press into reading. A release before that
    // cancels the call and counts as an ordinary click.
    CallLater("OnHeld", kHeldFor, true);
  }
  bool OnRelease() {  // whether it was held
    UIPopupTip::Hide();
    CancelCalls("OnHeld");
    // The button's own flag is the only record of a held press, so it has to be read before
    // SetHeld(false) restores it for the next one.
    const bool wasHeld = !button_->activateWhenUp;
    SetHeld(false);
    return wasHeld;
  }
  // With activateWhenUp off, letting go of the button no longer opens the place.
  void SetHeld(bool held) { button_->activateWhenUp = !held; }

  Weak<ButtonCtrl> button_;
  std::string name_;
};
// OnHeld is listed because CallLater and CancelCalls refer to it by name.
const auto pointType = engine::Register<UIWorldMapPoint, BaseCtrl>("UIWorldMapPoint")
                           .Methods<&UIWorldMapPoint::OnCenter, &UIWorldMapPoint::OnHeld>();

class UIWorldMap : public UIWindow {
 public:
  // ---- parts, from the template ----
  Ref<engine::Template> lineTemplate, travellerTemplate;
  Weak<SceneObject> pathContainer, travellers, goSel;
  std::vector<Color> pathColors;  // by the kind of road
  Weak<engine::Toggle> togPath, togTag;
  Weak<ListCtrl> listTag;
  Weak<TabCtrl> tab;

  void Init() override {
    UIWindow::Init();
    for (UIWorldMapPoint* point : Owner()->GetAll<UIWorldMapPoint>(true)) {
      points_[point->Id()] = point;
    }
    // Has to follow the loop above, since both ends of a road are looked up in points_.
    CreateLines();
    // Runs whether the window shows or not; OnShow selects again in any case.
    Handle("place_set", Hears(this, [this](const Place& place) { Select(place.tid); }));
    Handle("next_round", Hears(this, [this] {  // what came of it lies below
             if (IsShowing()) Hide();
           }));
    Handle("force_p_add", Hears(this, [this] {
             if (IsShowing()) UpdateAll();
           }));
  }

  void OnShow() override {
    UIWindow::OnShow();
    Select(Game().PlaceId());
    UpdateAll();
    FillLegend();
    // The flags are set only here. They needn't be moved later, because the window hides when a
    // round passes.
    ShowTravellers();
  }
  void OnHide() override {
    UIWindow::OnHide();
    // A point may still be pressed when the window closes, for instance because a round ended.
    // Letting go of all of them keeps that press from lasting into the next showing.
    for (const auto& [id, point] : points_) point->LetGo();
  }

  // Tab 0 colours by force, any other by kind of land. Map and legend are redone together, or the
  // legend would explain colours that aren't there.
  void OnTab(int mode) {
    isByForce_ = mode == 0;
    UpdateAll();
    FillLegend();
  }
  void UpdateShowPath() { pathContainer->SetActive(togPath->IsOn()); }
  void UpdateShowTag() { listTag->Owner()->Parent()->SetActive(togTag->IsOn()); }
  void OnChangeLanguage(const Args& args) override {
    UIWindow::OnChangeLanguage(args);
    if (!IsShowing()) return;
    UpdateAll();
    FillLegend();
  }

 private:
  UIWorldMapPoint* FindPoint(const std::string& id) const {
    const auto found = points_.find(id);
    return found == points_.end() ? nullptr : found->second.get();
  }

  void CreateLines() {
    for (const WorldLine& road : World().Lines()) {
      UIWorldMapPoint *a = FindPoint(road.a), *b = FindPoint(road.b);
      // A road with an end that has no point on this map is left out.
      if (!a || !b) continue;
      LineCtrl& line = *lineTemplate->Make(pathContainer.get())->Get<LineCtrl>();
      line.target = {a->Owner(), b->Owner()};
      line.UpdateLine();
      const auto kind = static_cast<size_t>(road.type);
      // A kind without an entry in pathColors keeps the colour of the template.
      if (kind < pathColors.size()) line.SetColor(pathColors[kind]);
    }
  }

  void Select(const std::string& placeId) {
    // All marks are cleared first, so nothing of the last selection remains. The place itself is
    // marked after its neighbours, so its own colour wins if the two should overlap.
    for (const auto& [id, point] : points_) point->Mark(kHidden);
    for (const std::string& id : World().NeighbourIds(placeId)) {
      if (UIWorldMapPoint* point = FindPoint(id)) point->Mark(kNeighbour);
    }
    UIWorldMapPoint* here = FindPoint(placeId);
    // An id without a point hides the selection sign instead of leaving it at the previous place.
    goSel->SetActive(here);
    if (!here) return;
    here->Mark(kHere);
    goSel->SetParent(here->Owner(), false);
    // Measured from the place it now hangs under, so this has to come after SetParent.
    goSel->SetLocalPosition({0, -15, 0});
  }

  void UpdateAll() {
    for (const auto& [id, point] : points_) {
      // A place may not have been made yet. Then its name comes from the table, and by force it
      // counts as nobody's; the colour by land needs only the id.
      const Place* place = Place::FindMade(id);
      point->ShowName(place ? place->ConfigName() : ConfigText::Name(Place::RowOf(id)));
      const Force* force = place ? Force::Of(*place) : nullptr;
      const std::string color = !isByForce_ ? Place::StateColorOf(id)
                                : force     ? Force::ColorOf(force->tid)
                                            : "";
      point->SetRegionColor(color.empty() ? kNobody : ColorOf(color));
    }
  }

  void FillLegend() {
    // Empties the list first, since every change of tab or language fills it again and the rows
    // would pile up.
    listTag->Remove(-1);
    const auto add = [this](const std::string& name, const std::string& color) {
      ListCtrlItem* row = listTag->AddItem();
      row->Get<TextCtrl>("TextCtrl")->SetTextRaw(name);
      row->Get<engine::Image>("Image")->SetColor(ColorOf(color));
    };
    if (isByForce_) {
      for (const std::string& id : AllForces().ForceIds()) {
        const Force* force = Force::FindMade(id);
        // Forces without a place are left out, since no region on the map bears their colour.
        if (force && !force->places->PlaceIds().empty())
          add(force->ConfigName(), Force::ColorOf(id));
      }
    } else {
      for (const auto& entry : *App::Config()->GetJson("place_state")) {
        const JsonObject* land = entry.value.As<JsonObject>();
        add(ConfigText::Name(land), land->Text("color"));
      }
    }
  }

  // Half the valley is always under way. Who marches counts for everybody, else only the player's
  // own people, and those who are coming to him.
  static bool IsWorthAFlag(const PlaceCmd& command, const Mover& mover) {
    // Attacks on places show whoever leads them, and so does everything under the player's
    // command. The rest must touch him, or be bound for a place that is his.
    if (command.type == PlaceCmdType::FightPlace || command.IsPlayers()) return true;
    const Place* target = Place::FindMade(mover.Target());
    return command.TouchesPlayer() || (target && Player::Has(*target));
  }

  // On the road that he takes: what for, and for how long.
  void ShowTravellers() {
    travellers->DestroyChildren();
    for (const auto& [id, mover] : World().Movers()) {
      const Role* role = Role::FindMade(id);
      const Force* force = role ? Force::Of(*role) : nullptr;
      UIWorldMapPoint* from = role ? FindPoint(role->location->PosId()) : nullptr;
      const PlaceCmd* command = mover->FindCmd();
      // A traveller needs a start on this map, a force for the flag's colour and a command for its
      // icon. If one is missing he is skipped, before any flag is made.
      if (!from || !force || !command || !IsWorthAFlag(*command, *mover)) continue;
      UIWorldMapPoint* to = FindPoint(mover->Next());
      const engine::Vec3 a = from->Owner()->LocalPosition();
      // If the next place has no point, both ends are the same and the flag stays at the start.
      const engine::Vec3 b = to ? to->Owner()->LocalPosition() : a;
      SceneObject* flag = travellerTemplate->Make(travellers.get());
      const float way = mover->Progress();
      // Progress() is the share of the road already covered: from (100, 40) to (200, 80) at 0.25
      // the flag stands at (125, 50). The points' local positions are used unchanged under
      // travellers, so both containers need the same origin and scale.
      flag->SetLocalPosition({a.x + (b.x - a.x) * way, a.y + (b.y - a.y) * way, 0});
      flag->FindChild("icon", true)->Get<engine::Image>()->SetIcon(IconOf(command->type));
      flag->FindChild("rounds", true)
          ->Get<TextCtrl>()
          ->SetTextRaw(std::to_string(mover->RoundsLeft()));
      flag->FindChild("flag", true)
          ->Get<engine::Image>()
          ->SetColor(ColorOf(Force::ColorOf(force->tid)));
    }
  }

  // Filled once in Init from the points in the template; all later lookups go through FindPoint,
  // which returns null for an unknown id.
  std::map<std::string, Weak<UIWorldMapPoint>> points_;
  bool isByForce_ = true;  // else by the lands
};
const auto mapType =
    engine::Register<UIWorldMap, UIWindow>("UIWorldMap")
        .Fields<&UIWorldMap::lineTemplate, &UIWorldMap::travellerTemplate,
                &UIWorldMap::pathContainer, &UIWorldMap::travellers, &UIWorldMap::goSel,
                &UIWorldMap::pathColors, &UIWorldMap::togPath, &UIWorldMap::togTag,
                &UIWorldMap::listTag, &UIWorldMap::tab>()
        .Methods<&UIWorldMap::OnTab, &UIWorldMap::UpdateShowPath, &UIWorldMap::UpdateShowTag>();

}  // namespace
