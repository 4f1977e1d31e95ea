// What somebody owns, by what one does with it. The bag is such a page in a window of its own.
#include "ui/screens/roles/ui_page_bag.h"

#include <algorithm>

#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "framework/data/value_convert.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "ui/framework/controls/late_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/thing_actions.h"
#include "ui/screens/roles/ui_thing_item.h"

static const auto type =
    engine::Register<UIPageBag, PageBase>("UIPageBag")
        .Fields<&UIPageBag::list, &UIPageBag::goSell, &UIPageBag::goSellList, &UIPageBag::tip,
                &UIPageBag::textNum>()
        .Methods<&UIPageBag::OnTab, &UIPageBag::OnBtnSellList, &UIPageBag::OnBtnSell>();

namespace {

// The position is the index that OnTab receives. Kinds are flags, so one tab can gather several of
// them.
constexpr ThingKind kTabs[] = {ThingKind::Equipment,
                               ThingKind::Item | ThingKind::Special | ThingKind::Pet,
                               ThingKind::RoleState, ThingKind::Talent};
// UpdateList leaves this thing out of every tab but the one for equipment.
constexpr std::string_view kDiamondsId = "5006";

// Kinds together; then states and equipment by their strength, all else as the table has it.
bool ComesFirst(const Thing& a, const Thing& b) {
  // Strength sorts downwards, from "param5" for states and "param1" for equipment. Equal strength,
  // and all other kinds, fall back to the id read as a number, so that 9 stands before 10, which a
  // comparison of text would turn round.
  if (a.Kind() != b.Kind()) return a.Kind() < b.Kind();
  if (a.Kind() == ThingKind::RoleState || a.Kind() == ThingKind::Equipment) {
    const char* column = a.Kind() == ThingKind::RoleState ? "param5" : "param1";
    const int32_t first = a.RowInt(column);
    const int32_t second = b.RowInt(column);
    if (first != second) return first > second;
  }
  return ValueConvert::ToInt(a.tid) < ValueConvert::ToInt(b.tid);
}

// The window around the page. Its parameter is the id of a role; empty or "0" means the player.
// The role is set before the list is built, since UpdateList reads that role's things.
class UIBag : public UIWindow {
 public:
  Weak<UIPageBag> page;

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    const std::string id = ParamString();
    page->SetRole(id.empty() || id == "0" ? Player::Find() : Role::Find(id));
    page->UpdateList();
  }
};
const auto bagType = engine::Register<UIBag, UIWindow>("UIBag").Fields<&UIBag::page>();

}  // namespace

void UIPageBag::Init() {
  PageBase::Init();
  // Tabs and order are filled in only where the host has set none, so a host has to set its own
  // before Init.
  if (kinds.empty()) kinds.assign(std::begin(kTabs), std::end(kTabs));
  if (!comesFirst) comesFirst = ComesFirst;
  // Letting go of the role makes the next UpdateList look up the player anew.
  Handle("game_stop", Hears(this, [this] { role_ = nullptr; }));
  Handle("role_set_thing", Hears(this, &UIPageBag::OnRoleSetThing));
}

void UIPageBag::OnActivate() {
  PageBase::OnActivate();
  UpdateList();
}

// What was taken off in a window over it is there again.
void UIPageBag::OnMoveFront() {
  if (Visible()) UpdateList();
}

void UIPageBag::OnChangeLanguage(const Args&) {
  if (Visible()) UpdateList();
}

void UIPageBag::OnTab(int index) {
  // An index without a tab is ignored, which matters when a host sets fewer kinds than there are
  // buttons.
  if (index < 0 || index >= std::ssize(kinds)) return;
  shown_ = kinds[static_cast<size_t>(index)];
  if (goSellList) goSellList->SetActive(false);
  UpdateList();
  list->ShowStart();
}

void UIPageBag::UpdateList() {
  if (!role_) role_ = Player::Find();
  // With neither a role nor a player, the list stays as it was.
  if (!role_) return;
  const bool isGear = shown_ == ThingKind::Equipment;
  std::vector<Ref<Thing>> things;
  for (const Ref<Thing>& thing : role_->things->All(shown_)) {
    // Gear is left out only if it is both equipped and worn on the body; other equipped gear is
    // still listed.
    const bool isElsewhere = isGear ? thing->Equipped() && ThingActions::IsWornOnBody(*thing)
                                    : thing->tid == kDiamondsId;
    if (thing->Count() <= 0 || isElsewhere) continue;
    if (!filter || filter(*thing)) things.push_back(thing);
  }
  // The sort is stable, so things that compare as equal keep the order in which All returned them.
  std::ranges::stable_sort(
      things, [this](const Ref<Thing>& a, const Ref<Thing>& b) { return comesFirst(*a, *b); });
  list->UpdateData(things);
  if (goSell) goSell->SetActive(isGear);
  ShowCount();
}

void UIPageBag::ShowCount() {
  textNum->SetTextFormat({list->DataCount()});
  if (tip) tip->SetActive(list->DataCount() == 0);
}

void UIPageBag::OnRoleSetThing(const Role& role, const Thing& thing) {
  // Changes to another role or to a kind on another tab don't touch the rows; OnTab builds the
  // list anew when that tab is opened.
  if (!Visible() || &role != role_.get() || !(thing.Kind() & shown_)) return;
  for (int i = 0; i < list->ItemCount(); ++i) {
    auto* item = dynamic_cast<UIThingItem*>(list->GetItem(i));
    // Rows are matched by key. A match is removed when its count is below 1 and otherwise updated
    // in place. Either way the method returns at once, so the loop never goes on over a list it
    // has just changed.
    if (!item || !item->Entry<Thing>() || item->Entry<Thing>()->Key() != thing.Key()) continue;
    if (thing.Count() < 1) {
      list->RemoveItem(item);
      Get<LateCtrl>("list")->Come();  // the next one lies under the same button
    } else {
      item->UpdateThing();
    }
    return ShowCount();
  }
  // No row has this key, as with a thing just gained, so the whole list is built again to filter
  // and sort it in.
  UpdateList();
}

void UIPageBag::OnBtnSellList() { goSellList->SetActive(!goSellList->IsActive()); }

// The first button sells the best.
void UIPageBag::OnBtnSell(int index) {
  constexpr int kBest = 5;
  goSellList->SetActive(false);
  std::vector<Ref<EquipThing>> sold;
  for (const Ref<Thing>& thing : role_->things->All(ThingKind::Equipment)) {
    auto* piece = static_cast<EquipThing*>(thing.get());
    const bool isThrown = piece->Slot() == EquipSlot::HideWeapon;  // he will want them in a fight
    // Button 0 picks quality 5, button 1 quality 4, and so on down. Equipped pieces and those of
    // the HideWeapon slot are passed over.
    if (isThrown || piece->Equipped() || piece->Quality() != kBest - index) continue;
    sold.push_back(piece);
  }
  ThingActions::AskToSell(sold);
}
