/*
 * Lists a thing's power and values in a dialog, and for equipment adds the slot, the price and the
 * reforging. OnShow takes the thing from the parameter, switches the buttons off and calls
 * Refresh, which the equipment window extends. ShowEquip therefore sets its buttons only after
 * ShowThing has returned the window. A successful reforging runs Refresh again, and locked_
 * carries the locked keys over to the new rows. The static text helpers tell the same facts
 * without a window.
 */
#include "ui/screens/roles/ui_property_thing.h"

#include <algorithm>

#include "engine/core/register.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/deeds/training.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/thing_values.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/thing_actions.h"

static const auto type = engine::Register<UIPropertyThing, UIDialog>("UIPropertyThing")
                             .Fields<&UIPropertyThing::list, &UIPropertyThing::textPower>();

static bool IsIn(const Ids& keys, const std::string& key) {
  return std::ranges::find(keys, key) != keys.end();
}

bool UIPropertyThing::IsRate(const std::string& key) { return IsIn(VarObject::SubAttrs(), key); }

// Places 0 to 3 give the texts 5045 to 5048, and place 4 goes on at 5249. The two slots with texts
// of their own are tested first, or the sums would claim them.
int UIPropertyThing::SlotName(EquipSlot slot) {
  constexpr int kThrown = 76902, kOdd = 76903;
  const int place = static_cast<int>(slot);
  return slot == EquipSlot::HideWeapon ? kThrown
         : slot == EquipSlot::Special  ? kOdd
         : place < 4                   ? 5045 + place
                                       : 5245 + place;
}

std::string UIPropertyThing::Summary(const EquipThing& equip) {
  constexpr int kSlotAndValues = 87004;
  Ids values;
  for (const auto& [key, value] : ThingValues::Of(equip)) {
    values.push_back(GameText::Change(key, value));
  }
  const std::string told = values.empty() ? equip.ConfigDesc() : GameText::List(values);
  return F(kSlotAndValues, {S(SlotName(equip.Slot())), told});
}

// Both a thing that isn't equipment, for which the cast gives null, and equipment that isn't worn
// on the body end in "".
std::string UIPropertyThing::WorthOfGear(const Thing& thing) {
  constexpr int kMadeToMeasure = 85101;
  const auto* equip = dynamic_cast<const EquipThing*>(&thing);
  if (!equip || !ThingActions::IsWornOnBody(*equip)) return "";
  return ThingValues::Of(*equip).Empty() ? F(kMadeToMeasure, {S(SlotName(equip->Slot()))})
                                         : Summary(*equip);
}

// Null also comes back for a person, although his window has opened, and when the window isn't of
// this type.
UIPropertyThing* UIPropertyThing::ShowThing(Thing& thing, const std::string& window) {
  if (thing.Kind() == ThingKind::Role) {
    GameHelper::ShowRole(thing.tid);
    return nullptr;
  }
  // Both must be missing: a thing of power 0 with a single value still gets its window.
  if (thing.ThingPower() == 0 && ThingValues::Of(thing).Empty()) return nullptr;
  return dynamic_cast<UIPropertyThing*>(GameHelper::ShowWindow(window, &thing));
}

static std::string SellText(EquipThing& equip) {
  constexpr int kSellFor = 86100;
  return GameConfig::Format(kSellFor, {GameText::BigNumber(Trade::WorthOf({&equip}))});
}

UIPropertyThing* UIPropertyThing::ShowEquip(EquipThing& equip, VoidCallback onNegative,
                                            VoidCallback onPositive) {
  constexpr int kReplace = 5052, kTakeOff = 5053, kLayAside = 84701, kUse = 2064, kPutOn = 87502;
  const EquipSlot slot = equip.Slot();
  // Relies on the order of the enum: whatever stands between Clothes and Shoes counts as a
  // garment.
  const bool isGarment = slot >= EquipSlot::Clothes && slot <= EquipSlot::Shoes;
  UIPropertyThing* dialog = ShowThing(equip, "UIPropertyEquip");
  // Without a window neither callback is kept or called.
  if (!dialog) return nullptr;
  // The first button sells only what isn't worn. For a worn piece it takes off a garment or lays
  // aside anything else.
  dialog->SetNegativeButton(
      !equip.Equipped() ? SellText(equip) : S(isGarment ? kTakeOff : kLayAside),
      std::move(onNegative));
  dialog->SetPositiveButton(equip.Equipped() ? kReplace
                            : isGarment      ? kPutOn
                                             : kUse,
                            std::move(onPositive));
  return dialog;
}

void UIPropertyThing::OnShow() {
  UIDialog::OnShow();
  // A template may lack some of the three. The others start hidden, and whoever opens the window
  // brings back those he needs.
  for (const auto& button : {btnNegative, btnNeutral, btnPositive}) {
    if (button) button->SetActive(false);
  }
  thing_ = Param().As<Thing>();
  // The window hides itself without a thing, and thing_ stays empty, which is why the derived
  // OnShow tests it again.
  if (!thing_) return Hide();
  Refresh();
}

void UIPropertyThing::Refresh() {
  textTitle->SetTextRaw(thing_->Name());
  textTitle->SetColor(GameHelper::QualityColor(thing_->Quality()));
  textPower->SetVisible(thing_->ThingPower() > 0);
  textPower->SetTextFormat({GameText::BigNumber(thing_->ThingPower())});
  // Refresh runs again after each reforging, so the old rows have to go before new ones are added.
  list->Remove(-1);
  for (const auto& [key, value] : ThingValues::Of(*thing_)) {
    // The key is captured by reference, so the callback has to be done with it before the loop
    // moves on.
    list->AddItem(0, -1, [&key, value](ListCtrlItem& item) {
      auto& row = static_cast<UIPropertyItem&>(item);
      row.SetIsRate(IsRate(key));
      row.SetKey(key);
      row.SetValue(value);
    });
  }
}

// ---- equipment ----

namespace {

constexpr int kAsItComes = 1002, kAsAFavour = 5481, kForge = 76900, kForgeFor = 86101;

// Locks are remembered by key and not by row, because each Refresh replaces the rows.
class UIPropertyEquip : public UIPropertyThing {
 public:
  Weak<IconCtrl> icon;
  Weak<TextCtrl> textType;

  void OnShow() override {
    UIPropertyThing::OnShow();
    if (thing_) textType->SetText(SlotName(Equip().Slot()));
  }

  // Only what can't be raised by other pieces any more is worth the smith's while.
  void OnBtnUp() {
    // An empty text means that nothing stands in the way; anything else is the reason to show.
    const std::string refusal = Training::WhyNotReforged(Equip());
    if (!refusal.empty()) return Screen::Tip(refusal);
    // Decides the meaning of the yes button: with a favour in hand it spends one, and the other
    // button reforges without it. With none, yes is the plain way and there is no third button.
    const bool hasFavour = Player::Get().things->Count(Trade::kFavourId) > 0;
    Screen::Question question{.text = F(5256, {GameText::BigNumber(Equip().ReforgeCost())}),
                              .yes = S(hasFavour ? kAsAFavour : kAsItComes),
                              .no = "",
                              .onYes = {this, [this, hasFavour] { Reforge(hasFavour); }}};
    if (hasFavour) {
      question.other = S(kAsItComes);
      question.onOther = {this, [this] { Reforge(false); }};
    }
    Screen::Ask(question);
  }

 private:
  EquipThing& Equip() const { return static_cast<EquipThing&>(*thing_); }

  void Refresh() override {
    // Taken out before the base makes new rows and set on them by key further down. It also leaves
    // locked_ empty, which Reforge needs, as it only appends.
    const Ids locked = std::exchange(locked_, {});
    UIPropertyThing::Refresh();
    icon->SetSprite(thing_->Icon());
    icon->SetQuality(thing_->Quality());
    icon->SetLevel(Equip().Level());
    icon->SetStar(Equip().Star());
    TextCtrl& price = *Get<TextCtrl>("textUp");
    price.SetText(kForge);
    // The price stands on the button only while the piece can be reforged; otherwise the plain
    // label remains.
    if (Training::WhyNotReforged(Equip()).empty()) {
      price.SetTextFormatId(kForgeFor, {GameText::BigNumber(Equip().ReforgeCost())});
    }
    for (UIPropertyLockItem* row : Rows()) {
      row->SetLock(IsIn(locked, row->Key()));
    }
    // While the window opens the button is still off and this is skipped. After a reforging the
    // piece may be worth something else, so the price is written anew; a worn piece keeps its
    // other label.
    const bool isForSale = btnNegative->IsActive() && !Equip().Equipped();
    if (isForSale) textNegative->SetTextRaw(SellText(Equip()));
  }

  std::vector<UIPropertyLockItem*> Rows() const {
    std::vector<UIPropertyLockItem*> rows;
    for (const engine::SceneObject* object : list->Items()) {
      if (auto* row = object->Get<UIPropertyLockItem>()) rows.push_back(row);
    }
    return rows;
  }

  // Reads the locks as they stand when the question is answered. On success Refresh uses up
  // locked_; on failure it is cleared here, or the next try would add the same keys twice.
  void Reforge(bool withFavour) {
    for (const UIPropertyLockItem* row : Rows()) {
      if (row->Lock()) locked_.push_back(row->Key());
    }
    if (Training::Reforge(Equip(), locked_, withFavour)) return Refresh();
    locked_.clear();
  }

  Ids locked_;  // stay when the rows are made anew
};
const auto equipType = engine::Register<UIPropertyEquip, UIPropertyThing>("UIPropertyEquip")
                           .Fields<&UIPropertyEquip::icon, &UIPropertyEquip::textType>()
                           .Methods<&UIPropertyEquip::OnBtnUp>();

}  // namespace
