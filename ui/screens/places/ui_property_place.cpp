// The figures of a place.
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "framework/data/config_text.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/places/place_rules.h"
#include "game/places/place_visitors.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/place_view.h"

namespace {

// Its parameter is the place's id.
class UIPropertyPlace : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TextCtrl> textTitle, textDesc;
  Weak<engine::Image> land, house;

  // Most changes only set a mark, which UpdateLogic turns into one refresh. The loss of the place
  // closes the window directly.
  void Init() override {
    UIWindow::Init();
    for (const char* event : {"place_m_add", "place_m_remove", "place_soldier", "place_people",
                              "place_durable", "place_name", "force_p_add"}) {
      // These events aren't compared with the place shown, so a change elsewhere refreshes the
      // window too, which costs time but shows the same figures.
      Handle(event, Hears(this, [this] { isDirty_ = IsShowing(); }));
    }
    Handle("place_remove", Hears(this, [this](const Place& place) {
             // Here the place does matter: the fall of another one must not close this window.
             if (&place == place_.get()) Hide();
           }));
  }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    // An id that no longer leads to a place closes the window before anything is read from it.
    place_ = Place::Find(ParamString());
    if (!place_) return Hide();
    Refresh();
  }
  void OnChangeLanguage(const Args&) override { isDirty_ = IsShowing(); }

 private:
  void UpdateLogic() override {
    // The place is held weakly and may have gone since the mark was set; Refresh dereferences it
    // without asking.
    if (isDirty_ && place_) Refresh();
  }

  // Writes everything anew instead of looking for what has changed. The caller has to make sure
  // that the place exists.
  void Refresh() {
    isDirty_ = false;
    const Place& place = *place_;
    const PlaceLand& fields = *place.land;
    const PlacePeople& people = *place.people;
    textTitle->SetTextRaw(place.ConfigName());
    textDesc->SetTextRaw(ConfigText::Desc(place.Row()));
    PlaceView::Show(place, *land, *house);

    // Empties the list first, otherwise each refresh would add a second set of rows below the old
    // one.
    list->Remove(-1);
    AddOutOf("durable", fields.Durable(), fields.DurableMax());
    Add(5083, "", place.members->Count());
    Add(5084, "prison", static_cast<int32_t>(place.prison->RoleIds().size()));
    Add(5085, "", static_cast<int32_t>(place.visitors->FreeIds().size()));
    AddOutOf("support", fields.Support(), PlaceRules::SupportMax());
    Add(5086, "", people.RecruitLimit());
    AddOutOf("moneyS", fields.MoneyS(), fields.MoneySpeedMax());
    Add(5087, "", fields.MoneyYield());
    AddOutOf("foodS", fields.FoodS(), fields.FoodSpeedMax());
    Add(5088, "", fields.FoodYield());
    Add(5089, "people", people.Count());
    Add(5090, "", people.Soldier());
    Add(5091, "server", people.Server());
  }

  // A name of the window's own, explained as that attribute.
  void Add(int32_t name, const char* explained, int32_t value) {
    // The callback captures the parameters by reference, so it must run before AddItem returns.
    // The cast throws if the template's row is not a UIPropertyItem.
    list->AddItem(0, -1, [&](ListCtrlItem& item) {
      auto& row = dynamic_cast<UIPropertyItem&>(item);
      row.SetKeyString(S(name));
      row.SetKey(explained);
      row.SetValue(value);
    });
  }
  void AddOutOf(const char* attribute, int32_t value, int32_t most) {
    // Unlike Add, this takes the row's name from the attribute itself. The text shows the value
    // with its limit, so 300 of 1000 passes both numbers to text 3359.
    list->AddItem(0, -1, [&](ListCtrlItem& item) {
      auto& row = dynamic_cast<UIPropertyItem&>(item);
      row.SetKey(attribute);
      row.SetValueString(F(3359, {value, most}));
      row.SetValue(value);
    });
  }

  // Stays set after the window has closed; the next OnShow replaces it.
  Weak<Place> place_;
  bool isDirty_ = false;  // something of it has changed in this frame
};
// The parts are bound by these names, so a member that is renamed here has to be renamed in the
// template too.
const auto type =
    engine::Register<UIPropertyPlace, UIWindow>("UIPropertyPlace")
        .Fields<&UIPropertyPlace::list, &UIPropertyPlace::textTitle, &UIPropertyPlace::textDesc,
                &UIPropertyPlace::land, &UIPropertyPlace::house>();

}  // namespace
