#include "ui/screens/roles/ui_property_thing.h"

#include <algorithm>

#include "engine/core/register.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_power.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/screens/game_helper.h"

static const auto type = engine::Register<UIPropertyThing, UIDialog>("UIPropertyThing")
                             .Fields<&UIPropertyThing::list, &UIPropertyThing::textPower>();

namespace {

bool IsIn(const Ids& keys, const std::string& key) {
  return std::ranges::find(keys, key) != keys.end();
}
// What a thing can give, in the order in which it is told.
const Ids& TellingAttrs() {
  static const Ids keys = [] {
    Ids all = VarObject::MainAttrs();
    const Ids& rates = VarObject::SubAttrs();
    all.insert(all.end(), rates.begin(), rates.end());
    for (const char* key : {"asp", "critdef", "iq", "force", "wisdom", "cmd", "politics", "speed",
                            "luck", "fpmax", "morale", "pt_hit", "pt_sub_def", "hw_hit"}) {
      all.emplace_back(key);
    }
    return all;
  }();
  return keys;
}

}  // namespace

// What is its own, with what its level adds; then what it has by its level alone. Of that the main
// values are told by its strength, and an effect's by the effect's text.
CountList UIPropertyThing::ValuesOf(const Thing& thing) {
  CountList values;
  const auto add = [&](const std::string& key) {
    const int32_t value = thing.GetAttrOr(key, 0);
    if (value != 0) values.Set(key, value);
  };
  const auto* upgradable = dynamic_cast<const UpgradableThing*>(&thing);
  for (const std::string& key : TellingAttrs()) {
    if (!upgradable || upgradable->BaseAttrOr(key, 0) != 0) add(key);
  }
  if (!upgradable) return values;
  for (const auto& formula : upgradable->PropFormulas()) {
    const std::string& key = formula->name;
    if (!IsIn(VarObject::MainAttrs(), key) && !key.starts_with("eff")) add(key);
  }
  return values;
}

bool UIPropertyThing::IsRate(const std::string& key) { return IsIn(VarObject::SubAttrs(), key); }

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
  for (const auto& [key, value] : ValuesOf(equip)) {
    values.push_back(GameText::Change(key, value));
  }
  const std::string told = values.empty() ? equip.ConfigDesc() : GameText::List(values);
  return F(kSlotAndValues, {S(SlotName(equip.Slot())), told});
}

UIPropertyThing* UIPropertyThing::ShowThing(Thing& thing, const std::string& window) {
  if (thing.Kind() == ThingKind::Role) {
    GameHelper::ShowRole(thing.tid);
    return nullptr;
  }
  if (thing.ThingPower() == 0 && ValuesOf(thing).Empty()) return nullptr;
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
  const bool isGarment = slot >= EquipSlot::Clothes && slot <= EquipSlot::Shoes;
  UIPropertyThing* dialog = ShowThing(equip, "UIPropertyEquip");
  if (!dialog) return nullptr;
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
  for (const auto& button : {btnNegative, btnNeutral, btnPositive}) {
    if (button) button->SetActive(false);
  }
  thing_ = Param().As<Thing>();
  if (!thing_) return Hide();
  Refresh();
}

void UIPropertyThing::Refresh() {
  textTitle->SetTextRaw(thing_->Name());
  textTitle->SetColor(GameHelper::QualityColor(thing_->Quality()));
  textPower->SetVisible(thing_->ThingPower() > 0);
  textPower->SetTextFormat({GameText::BigNumber(thing_->ThingPower())});
  list->Remove(-1);
  for (const auto& [key, value] : ValuesOf(*thing_)) {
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

constexpr const char* kFavours = "5007";  // may make the smith's work better
constexpr int kAsItComes = 1002, kAsAFavour = 5481, kForge = 76900, kForgeFor = 86101;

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
    const EquipThing& equip = Equip();
    const int32_t cap = RoleGrowth::MaxLevel();
    if (equip.Level() < cap) return Screen::Tip(5252, {cap});
    if (!equip.CanLevelUp()) return Screen::Tip(5255);
    const bool hasFavour = Player::Get().things->Count(kFavours) > 0;
    Screen::Question question{.text = F(5256, {GameText::BigNumber(equip.ReforgeCost())}),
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
    const Ids locked = std::exchange(locked_, {});
    UIPropertyThing::Refresh();
    icon->SetSprite(thing_->Icon());
    icon->SetQuality(thing_->Quality());
    icon->SetLevel(Equip().Level());
    icon->SetStar(Equip().Star());
    TextCtrl& price = *Get<TextCtrl>("textUp");
    price.SetText(kForge);
    if (CanForge()) price.SetTextFormatId(kForgeFor, {GameText::BigNumber(Equip().ReforgeCost())});
    for (UIPropertyLockItem* row : Rows()) {
      row->SetLock(IsIn(locked, row->Key()));
    }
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

  // The piece may have gone while the question was open.
  bool IsStillPossible() const { return thing_->FindOwner() && CanForge(); }
  bool CanForge() const {
    return Equip().Level() >= RoleGrowth::MaxLevel() && Equip().CanLevelUp();
  }

  void Reforge(bool withFavour) {
    EquipThing& equip = Equip();
    if (!IsStillPossible() || !Trade::Pay(Player::Get(), equip.ReforgeCost())) return;
    if (withFavour) Player::Get().things->Remove(kFavours, 1);
    const CountList before = ValuesOf(equip);
    const int32_t strength = equip.ThingPower();
    Role* wearer = equip.Equipped() ? equip.FindOwner() : nullptr;
    const int32_t power = wearer ? wearer->Power() : 0;

    for (const UIPropertyLockItem* row : Rows()) {
      if (row->Lock()) locked_.push_back(row->Key());
    }
    const bool isBetter = equip.Reforge(locked_, withFavour);
    if (wearer) wearer->power->SetChanged();

    TellChanges(before, isBetter);
    EMIT("equip_up", {thing_.get()});
    if (wearer) {
      Screen::Tip(5478, {GameText::Signed(wearer->Power() - power)});
    } else {
      Screen::Tip(5254, {GameText::Signed(equip.ThingPower() - strength)});
    }
    Screen::PlaySound(9);
    Refresh();
  }

  void TellChanges(const CountList& before, bool isBetter) const {
    constexpr int32_t kTitle = 3372;
    CountList changes = ValuesOf(Equip());
    for (const auto& [key, value] : before) changes.Set(key, changes.Get(key) - value);
    const News::Page page;
    if (isBetter) News::Good(5480, {}, 5479);
    for (const auto& [key, change] : changes) {
      if (change == 0) continue;
      const std::string line = GameText::Change(key, change);
      change < 1 ? News::Bad(line, {}, kTitle) : News::Good(line, {}, kTitle);
    }
  }

  Ids locked_;  // stay when the rows are made anew
};
const auto equipType = engine::Register<UIPropertyEquip, UIPropertyThing>("UIPropertyEquip")
                           .Fields<&UIPropertyEquip::icon, &UIPropertyEquip::textType>()
                           .Methods<&UIPropertyEquip::OnBtnUp>();

}  // namespace
