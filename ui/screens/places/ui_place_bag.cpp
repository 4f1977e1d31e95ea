// The store of a place. Its members take out of it what their position and their merits allow.
#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/things/thing.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_page_bag.h"
#include "ui/screens/roles/ui_thing_item.h"

namespace {

// Its parameter is the id of the role that stands for the place.
class UIPlaceBag : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<UIPageBag> page;
  // Visible only to somebody who belongs to the place; ShowContri switches it.
  Weak<TextCtrl> textContri;

  // A cell finds its place through the window around it. The result is null if that window is of
  // another type, or if OnHide or a failed lookup has left it without a place, so callers have to
  // check.
  static Place* PlaceOf(const BaseCtrl& item) {
    const auto* window = dynamic_cast<const UIPlaceBag*>(item.Window());
    return window ? window->place_.get() : nullptr;
  }

  void Init() override {
    UIWindow::Init();
    page->kinds = {ThingKind::Skill, ThingKind::Equipment,
                   ThingKind::Item | ThingKind::Special | ThingKind::Pet};
    // Lets through what is neither the hidden kind nor an equipable thing that is worn at the
    // moment.
    page->filter = [](const Thing& thing) {
      constexpr std::string_view kHidden = "5002";
      return thing.tid != kHidden && !(thing.IsEquipable() && thing.Equipped());
    };
    page->comesFirst = {[this](const Thing& a, const Thing& b) { return ComesFirst(a, b); }};
    // The event may concern another member; ShowContri ignores what it carries and reads the
    // player's own figure again.
    Handle("place_member_contri", Hears(this, &UIPlaceBag::ShowContri));
    for (const char* event : {"force_p_add", "force_p_remove", "place_remove"}) {
      // These events aren't compared with the place shown. Each one just asks again whether the
      // player still has it, and closes the window if not.
      Handle(event, Hears(this, [this] {
               if (IsShowing() && place_ && !Player::Has(*place_)) Hide();
             }));
    }
  }
  void OnShowBefore() override {
    Owner()->SetActive(false);  // it may still be open for another place: the page has to hear
    GameHelper::PopIn(*Owner());
    // If the role isn't found, the page gets null as well, and OnShow closes the window.
    Role* self = Role::Find(ParamString());
    place_ = self ? Place::OfSelf(*self) : nullptr;
    page->SetRole(self);
  }
  void OnShow() override {
    if (!place_) return Hide();
    ShowContri();
  }
  // From here on PlaceOf gives null and the handlers do nothing until the window is shown for a
  // place again.
  void OnHide() override { place_ = nullptr; }

 private:
  void ShowContri() {
    if (!place_) return;
    const PlaceMember* member = place_->members->Find(Player::Get());
    textContri->SetVisible(member);
    if (member) textContri->SetTextFormat({GameText::BigNumber(member->Contri())});
  }

  // What is kept for the highest stands in front, then what is dear.
  bool ComesFirst(const Thing& a, const Thing& b) const {
    // Compares position, then merits, then price: a thing for position 3 stands before one for
    // position 1, and at equal positions one that needs 500 merits before one that needs 200.
    // Equal things give false both ways, as a sorting order must; without a place all things count
    // as equal.
    if (!place_) return false;
    const PlaceRequirement first = place_->self->ThingRequirement(a.tid);
    const PlaceRequirement second = place_->self->ThingRequirement(b.tid);
    if (first.minPosition != second.minPosition) return first.minPosition > second.minPosition;
    if (first.contri != second.contri) return first.contri > second.contri;
    return a.Price() > b.Price();
  }

  Weak<Place> place_;
};
const auto type = engine::Register<UIPlaceBag, UIWindow>("UIPlaceBag")
                      .Fields<&UIPlaceBag::page, &UIPlaceBag::textContri>();

// A cell of the store. It shows what position and merits its thing asks for, and its "use" button
// starts the taking: checks first, then perhaps a dialog for the number, then Take.
class UIPlaceThingBuyItem : public UIThingItem {
 public:
  void OnInit() override {
    UIThingItem::OnInit();
    const Place* place = UIPlaceBag::PlaceOf(*this);
    if (!place || !FindThing()) return;
    ShowUseButton(true);
    UpdateThing();
    const PlaceRequirement requirement = place->self->ThingRequirement(FindThing()->tid);
    desc->SetTextFormatId(3667, {place->positions->Name(requirement.minPosition),
                                 GameText::BigNumber(static_cast<int64_t>(requirement.contri))});
  }

  void OnSelect(const std::string& button) override {
    // Every button but "use" is treated as a click on the icon.
    if (button != "use") return UIThingItem::OnSelect("icon");
    Place* place = UIPlaceBag::PlaceOf(*this);
    const Ref<Thing> thing = FindThing();  // taking the last one takes the cell away
    if (!place || !thing) return;
    const PlaceMember* member = place->members->Find(Player::Get());
    // Somebody who belongs to another place gets a different answer from somebody who belongs to
    // none.
    if (!member) return Screen::Tip(Place::Of(Player::Get()) ? 76350 : 3669);
    // Zero means that nothing stands against it; any other number is the id of the text that says
    // why.
    const int32_t refusal = place->self->ThingRequirement(thing->tid).Refusal(*member);
    if (refusal != 0) return Screen::Tip(refusal);

    const int32_t most = place->self->MostToTake(*member, *thing);
    // The dialog can outlast the place, so the callback holds it weakly and Take looks whether it
    // is still there. The thing is held by a Ref and stays valid until the answer comes.
    const Weak<Place> store(place);
    const IntCallback take = [store, thing](int32_t count) { Take(store, *thing, count); };
    // With one to take there is nothing to choose, so the dialog is skipped.
    if (most <= 1) return take(most);
    UIDialogGive* dialog =
        UIDialogGive::ShowNum(thing->Key() + ";" + place->self->RoleId(), most, S(3668), take);
    if (dialog) dialog->textMoney->SetTextFormatId(3843, {most});
  }

 private:
  // Much may have changed while the player counted.
  static void Take(const Weak<Place>& place, Thing& thing, int32_t count) {
    // The member is looked up again instead of being kept from the click, because the player may
    // have left the place meanwhile. The tip appears only if the store really gave the thing out.
    PlaceMember* member = place ? place->members->Find(Player::Get()) : nullptr;
    if (member && place->self->Take(*member, thing, count)) Screen::Tip(3671, {thing.Name()});
  }
};
const auto itemType = engine::Register<UIPlaceThingBuyItem, UIThingItem>("UIPlaceThingBuyItem");

}  // namespace
