/*
 * Fills a list cell with one thing and turns presses on it into actions. OnInit draws what
 * everybody may see, then adds the button and the live updates for things of the player or his
 * pupils. Each update is an event that the cell follows until OnReset, which also brings back the
 * template's texts so that the cell can take another thing. OnSelect sorts out who owns the thing
 * and hands the deed to ThingActions. Most parts are optional, so one class serves several
 * templates.
 */
#include "ui/screens/roles/ui_thing_item.h"

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/label.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/roles/role.h"
#include "game/things/bond_state.h"
#include "game/things/equip_thing.h"
#include "game/things/item_thing.h"
#include "game/things/small_things.h"
#include "game/things/thing_system.h"
#include "game/things/upgradable_thing.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/screens/roles/thing_actions.h"

static const auto type = engine::Register<UIThingItem, ListCtrlItem>("UIThingItem")
                             .Fields<&UIThingItem::icon, &UIThingItem::nameText, &UIThingItem::desc,
                                     &UIThingItem::num, &UIThingItem::btnName, &UIThingItem::use,
                                     &UIThingItem::on, &UIThingItem::showsProperty>();

Thing* UIThingItem::FindThing() const { return Entry<Thing>(); }

bool UIThingItem::IsPlayers() const {
  const Thing* thing = FindThing();
  return thing && thing->FindOwner() && thing->FindOwner()->IsPlayer();
}

void UIThingItem::OnInit() {
  Thing* thing = FindThing();
  if (!thing) return;
  // The template's text ids are taken once, while the fields are empty. A cell that is filled
  // again would otherwise store a text that the last thing left there.
  if (numFormat_.empty() && num) numFormat_ = num->textId;
  if (btnText_.empty() && btnName) btnText_ = btnName->textId;
  nameText->SetTextRaw(thing->Name());
  if (desc) desc->SetTextRaw(thing->ConfigDesc());
  UpdateThing();
  // This is the first word on the button and not the last: ShowPlayers may switch it on again for
  // kinds that have a deed of their own.
  ShowUseButton(IsPlayers() && thing->IsUsable());
  icon->SetSprite(thing->Icon());
  if (on) on->SetActive(!thing->CanEquip() || (thing->IsEquipable() && thing->Equipped()));
  ShowRank(*thing);
  ShowValue(*thing);
  if (IsPlayers() || ThingActions::IsPupils(*thing)) return ShowPlayers(*thing);
  if (thing->Kind() == ThingKind::Role) ShowPower(*thing);
}

void UIThingItem::ShowRank(const Thing& thing) {
  icon->SetQuality(thing.Quality());
  // Other kinds have neither level nor star and leave the icon as it is, which is why OnReset sets
  // both to 0.
  const auto* upgradable = dynamic_cast<const UpgradableThing*>(&thing);
  if (!upgradable) return;
  icon->SetLevel(upgradable->Level());
  icon->SetStar(upgradable->Star());
}

void UIThingItem::ShowPower(const Thing& thing) {
  num->SetTextFormatId(2015, {GameText::BigNumber(thing.Power())});
}

// In place of a count, of which there is only one. Most tell what they are worth above.
void UIThingItem::ShowValue(const Thing& thing) {
  // A talent or state with a count of 1 or less shows no number, while one with a count of 3 keeps
  // it. A baby's ratio or a bond's bonus then takes the place of whatever stood there.
  const bool isCounted = thing.Kind() != ThingKind::Talent && thing.Kind() != ThingKind::RoleState;
  if (!isCounted && thing.Count() <= 1) num->SetTextRaw("");
  if (const auto* baby = dynamic_cast<const NamedRatioThing*>(&thing)) {
    num->SetTextFormatId(3554, {engine::FixedText(baby->Ratio(), 3)});
  } else if (const auto* bond = dynamic_cast<const BondState*>(&thing)) {
    num->SetTextRaw(bond->Bonus());
  }
}

void UIThingItem::ShowPlayers(Thing& thing) {
  const auto button = [this](int32_t text) {
    if (btnName) btnName->SetText(text);
    ShowUseButton(true);
  };
  // Kinds that break out of the switch go on to follow "equip" and "equip_up". Those that return
  // have no use for either.
  switch (thing.Kind()) {
    case ThingKind::Skill:
      ShowPower(thing);
      button(2020);
      break;
    case ThingKind::Equipment:
      // Slots 0 to 7 show their power, and from slot 8 on the count stays.
      if (static_cast<int32_t>(static_cast<EquipThing&>(thing).Slot()) < 8) ShowPower(thing);
      button(3066);
      break;
    case ThingKind::Item:
      if (thing.SubKind() == 2) {
        // The progress is drawn once by hand, since the event tells only of later changes.
        OnItemProg();
        Follow("item_prog", &UIThingItem::OnItemProg);
      }
      if (thing.UseMax() > 0) {
        UpdateUseButton();
        Follow("thing_use", &UIThingItem::UpdateUseButton);
      }
      return;
    case ThingKind::RoleState: {
      const auto& state = static_cast<RoleStateThing&>(thing);
      if (!state.Cures().empty()) button(4061);
      return;
    }
    case ThingKind::Baby:
      button(3557);
      Follow("thing_name", &UIThingItem::OnThingName);
      break;
    default:
      return;
  }
  Follow("equip", &UIThingItem::OnEquip);
  Follow("equip_up", &UIThingItem::OnEquipUp);
}

// Hears an event about this very thing until the cell is emptied.
void UIThingItem::Follow(std::string_view event, void (UIThingItem::*handler)()) {
  // The things are compared by address and not by id, so news of a second piece with the same id
  // doesn't touch this cell. It also means that a handler can count on FindThing() being there.
  const EventCallback callback = Hears(this, [this, handler](const Thing& thing) {
    if (&thing == FindThing()) (this->*handler)();
  });
  AppUtil::OnEvent(event, callback);
  // The callback is kept beside its event because OffEvent needs both to end the subscription.
  followed_.emplace_back(event, callback);
}

void UIThingItem::StopFollowing() {
  for (const auto& [event, callback] : followed_) AppUtil::OffEvent(event, callback);
  followed_.clear();
}

void UIThingItem::OnReset() {
  // The events go first, so that none can reach a cell that is being emptied. The rest undoes what
  // OnInit may have set, for a next thing that doesn't set it.
  StopFollowing();
  icon->SetLevel(0);
  icon->SetStar(0);
  ShowUseButton(true);
  if (on) on->SetActive(false);
  if (!numFormat_.empty()) num->SetText(numFormat_);
  if (btnName && !btnText_.empty()) btnName->SetText(btnText_);
}

void UIThingItem::UpdateThing() {
  if (num && FindThing()) num->SetTextFormat({GameText::BigNumber(FindThing()->Count())});
}

void UIThingItem::ShowUseButton(bool show) {
  if (use) use->SetActive(show);
}

void UIThingItem::UpdateUseButton() {
  const Thing& thing = *FindThing();
  // With a maximum of 3 and 1 use counted, 2 are left and the button says so. At 0 or below it
  // shows a fixed text with no number.
  const int32_t left = thing.UseMax() - Uses().Count(thing.tid);
  if (btnName) btnName->SetTextRaw(left < 1 ? S(4114) : F(4115, {left}));
}

// What is worn on the body leaves the bag.
void UIThingItem::OnEquip() {
  const Thing& thing = *FindThing();
  // Other gear and other kinds keep their cell, and just the mark follows whether they are worn.
  if (thing.Kind() == ThingKind::Equipment && ThingActions::IsWornOnBody(thing)) {
    if (list) list->RemoveItem(this);
  } else if (on) {
    on->SetActive(thing.Equipped());
  }
}
void UIThingItem::OnEquipUp() {
  // Power is drawn again together with quality, level and star, so that the number and the icon
  // tell of the same state.
  ShowPower(*FindThing());
  ShowRank(*FindThing());
}
void UIThingItem::OnItemProg() {
  const float progress = static_cast<ItemThing*>(FindThing())->Progress();
  // Progress is a fraction: 0.25 goes on as 25.
  num->SetTextFormatId(3084, {GameText::Tenths(progress * 100)});
}
void UIThingItem::OnThingName() { nameText->SetTextRaw(FindThing()->Name()); }

void UIThingItem::OnSelect(const std::string& button) {
  const Ref<Thing> thing = FindThing();  // using it may take it away, and the cell with it
  if (!thing) return;
  if (button == "icon") return ThingActions::ShowInfo(*thing, showsProperty);
  // A thing that belongs to nobody can be looked at through its icon, but no other press does
  // anything.
  if (!thing->FindOwner()) return;
  // This comes before the test for the player, since a pupil's thing isn't his. Whichever button
  // it is, the icon aside, the thing is used.
  if (ThingActions::IsPupils(*thing)) {
    ThingActions::Use(*thing);
  } else if (!IsPlayers()) {
    // From anybody else a skill can be learned, and that is all: other kinds and other buttons are
    // passed over.
    if (button == "use" && thing->Kind() == ThingKind::Skill) ThingActions::Learn(*thing);
  } else if (button == "use") {
    ThingActions::Use(*thing);
  } else {
    // What is left is a press on a thing of the player beside the icon and the button, which puts
    // it on or takes it off.
    ThingActions::Toggle(*thing);
  }
}
