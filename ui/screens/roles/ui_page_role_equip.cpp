// What a person wears, in six places. A dot tells that the player's bag holds better.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_property_thing.h"
#include "ui/screens/roles/ui_role.h"
#include "ui/screens/roles/ui_thing_select.h"

namespace {

// One number serves three purposes: the row in the list, the value of EquipSlot and the SubKind of
// a piece. Adding a slot means keeping all three in step.
constexpr int kSlots = 6;
constexpr int kNothingYet = 87003;
using EquipList = std::vector<Ref<EquipThing>>;

// Shows the gear of the role chosen in UIRole and lets the player change it. Candidates always
// come from the player's own things, so dressing somebody else moves a piece from the player to
// that role, and the piece it replaces goes back to the player. Changes run inside ChangeAll,
// which tells the difference in power and redraws the rows.
class UIPageRoleEquip : public PageBase {
 public:
  Weak<ListCtrl> list;
  Weak<engine::Image> face;

  void Init() override {
    PageBase::Init();
    // The rows are made once and in slot order; ShowSlot later fetches them by slot number and
    // uses them without a check.
    for (int slot = 0; slot < kSlots; ++slot) {
      const int name = UIPropertyThing::SlotName(static_cast<EquipSlot>(slot));
      list->AddItem()->Get<TextCtrl>("sel")->SetText(name);
    }
    Handle("equip_up", Hears(this, [this] {
             // A hidden page can skip this, because OnActivate redraws all the slots.
             if (Owner()->IsActiveInScene()) ShowSlots();
           }));
  }
  void OnActivate() override {
    PageBase::OnActivate();
    face->SetSprite(GameHelper::Face(GetRole(), Portrait::Crop::Figure));
    for (const char* button : {"BtnOn", "BtnOff"}) {
      CommonUtil::GetChild(Owner(), button, true)->SetActive(MayDress());
    }
    ShowSlots();
  }

  // Where the player may not dress this role, a press only shows the worn piece, if there is one.
  // Otherwise an empty slot goes straight to the choice, and a filled one first offers to take off
  // or to change.
  void OnItem(int slot) {
    EquipThing* worn = GetRole().gear->FindEquip(static_cast<EquipSlot>(slot));
    if (!MayDress()) {
      if (worn) UIPropertyThing::ShowThing(*worn);
      return;
    }
    if (!worn) return Choose(slot);
    UIPropertyThing::ShowEquip(*worn, {this, [this, slot] { TakeOffAlone(slot); }},
                               {this, [this, slot] { Choose(slot); }});
  }
  void OnBtnOn() {
    bool isBetter = false;
    ChangeAll([this, &isBetter] {
      for (int slot = 0; slot < kSlots; ++slot) {
        // Candidates are looked up slot by slot, inside the change, so each search sees what the
        // earlier slots have already moved. The first is the best, so if it brings no gain, none
        // of the others is tried.
        const EquipList candidates = Candidates(slot);
        if (!candidates.empty() && GetRole().gear->GainsBy(*candidates.front())) {
          PutOn(slot, *candidates.front());
          isBetter = true;
        }
      }
    });
    constexpr int32_t kNothingBetter = 84713;
    // ChangeAll runs the change before it returns, so the flag is settled by now.
    if (!isBetter) Screen::Tip(kNothingBetter);
  }
  void OnBtnOff() {
    if (!GetRole().IsPlayer()) return Screen::Tip(5471);
    ChangeAll([this] {
      for (int slot = 0; slot < kSlots; ++slot) TakeOff(slot);
    });
  }

 private:
  static constexpr int32_t kLeastBelow = 5;  // levels under his own that somebody accepts

  void Choose(int slot) {
    // An empty result gets an explanation rather than an empty window.
    const EquipList candidates = Candidates(slot);
    if (candidates.empty()) return TellWhyNone(slot);
    UIThingSelect::Select({.things = {candidates.begin(), candidates.end()},
                           .onChosen = [this, slot](const auto& chosen) {
                             auto& equip = static_cast<EquipThing&>(*chosen.front());
                             // The level is checked only after the choice, so a piece that the
                             // role refuses can still appear in the list.
                             if (Refuses(equip)) return Screen::Tip(5472, {kLeastBelow});
                             ChangeAll([&] { PutOn(slot, equip); });
                           }});
  }

  Role& GetRole() const { return UIRole::RoleOf(*this); }
  // Only his companions, and those over whom he is head, change clothes at the player's word.
  bool MayDress() const {
    const Place* home = Place::Of(GetRole());
    return Player::InTeam(GetRole()) || (home && Player::Heads(*home));
  }
  bool Refuses(const EquipThing& equip) const {
    // At level 20 a role other than the player refuses a piece of level 14 but accepts one of
    // level 15.
    return !GetRole().IsPlayer() && equip.Level() < GetRole().growth->Level() - kLeastBelow;
  }

  // Something may lie there that he has to grow into.
  static void TellWhyNone(int slot) {
    constexpr int32_t kNone = 5051, kFromLevel = 87005;
    // Zero stands for nothing found. This runs only when Candidates is empty, so any piece counted
    // here is above the role's level: with pieces of level 30 and 25, the tip names 25.
    int32_t lowest = 0;
    for (const Ref<Thing>& thing : Player::Get().things->All(ThingKind::Equipment)) {
      const int32_t level = static_cast<EquipThing&>(*thing).Level();
      if (thing->Equipped() || thing->SubKind() != slot) continue;
      lowest = lowest == 0 ? level : std::min(lowest, level);
    }
    lowest > 0 ? Screen::Tip(kFromLevel, {lowest}) : Screen::Tip(kNone);
  }

  // Of the player's things that fit, the best for this person first.
  EquipList Candidates(int slot) const {
    const int32_t level = GetRole().growth->Level();
    std::vector<std::pair<int32_t, Ref<EquipThing>>> ranked;
    for (const Ref<Thing>& thing : Player::Get().things->All(ThingKind::Equipment)) {
      auto* equip = static_cast<EquipThing*>(thing.get());
      // At the highest level every piece fits, even one whose own level is higher.
      const bool fits = level >= equip->Level() || level == RoleGrowth::MaxLevel();
      if (equip->Equipped() || equip->SubKind() != slot || !fits) continue;
      ranked.emplace_back(GetRole().gear->PowerWith(*equip), equip);
    }
    // Only the power is compared, with the greatest first; pieces of equal power keep the order of
    // the player's things. The power is worked out once for each piece, not at every comparison.
    std::ranges::stable_sort(ranked, std::ranges::greater(),
                             &std::pair<int32_t, Ref<EquipThing>>::first);
    EquipList candidates;
    for (const auto& [power, equip] : ranked) candidates.push_back(equip);
    return candidates;
  }

  void PutOn(int slot, EquipThing& equip) {
    const Ref<EquipThing> piece = &equip;  // between two owners it belongs to nobody
    Role& role = GetRole();
    if (piece->FindOwner() != &role) {
      piece->FindOwner()->things->RemoveObject(*piece);
      role.things->AddObject(*piece);
    }
    // The old piece comes off before the new one is marked, so that FindEquip cannot find the new
    // one here and the slot never holds two.
    TakeOff(slot);
    piece->SetEquipped(true);
  }
  void TakeOff(int slot) {
    const Ref<EquipThing> worn = GetRole().gear->FindEquip(static_cast<EquipSlot>(slot));
    if (!worn) return;
    worn->SetEquipped(false);
    // The player's piece stays among his things, merely no longer equipped. Anybody else's is
    // handed back to the player, and the Ref keeps it alive between the two owners.
    if (worn->FindOwner()->IsPlayer()) return;
    worn->FindOwner()->things->RemoveObject(*worn);
    Player::Get().things->AddObject(*worn);
  }
  void TakeOffAlone(int slot) {
    // A role other than the player cannot be left bare: for such a role TakeOff runs only as part
    // of PutOn.
    if (!GetRole().IsPlayer()) return Screen::Tip(5471);
    ChangeAll([this, slot] { TakeOff(slot); });
  }

  // Tells what all of it together was good for.
  template <class Change>
  void ChangeAll(const Change& change) {
    // The power is read before and after the whole change, so six swaps give one tip: from 1200 to
    // 1350 it tells 150.
    const int32_t before = GetRole().Power();
    change();
    Screen::Tip(2025, {GameText::Signed(GetRole().Power() - before)});
    ShowSlots();
  }

  void ShowSlots() {
    for (int slot = 0; slot < kSlots; ++slot) ShowSlot(slot);
  }
  void ShowSlot(int slot) {
    ListCtrlItem& item = *list->GetItem(slot);
    const EquipThing* worn = GetRole().gear->FindEquip(static_cast<EquipSlot>(slot));
    item.Get<TextCtrl>("name")->SetTextRaw(
        worn ? GameText::ThingName(worn->ConfigName(), worn->Quality()) : S(kNothingYet));
    item.Get<engine::Image>("empty")->Owner()->SetActive(!worn);
    item.Get<TextCtrl>("power")->SetTextRaw(worn ? GameText::BigNumber(worn->Power()) : "");
    IconCtrl& icon = *item.Get<IconCtrl>("icon");
    icon.Owner()->SetActive(worn);
    if (worn) {
      icon.SetSprite(worn->Icon());
      icon.SetQuality(worn->Quality());
      icon.SetLevel(worn->Level());
      icon.SetStar(worn->Star());
    }
    // This is the same test that OnBtnOn makes, so a dot marks a slot that the button would
    // improve.
    const EquipList candidates = Candidates(slot);
    const bool hasBetter =
        MayDress() && !candidates.empty() && GetRole().gear->GainsBy(*candidates.front());
    item.Get<engine::Image>("dot")->Owner()->SetActive(hasBetter);
  }
};
const auto type =
    engine::Register<UIPageRoleEquip, PageBase>("UIPageRoleEquip")
        .Fields<&UIPageRoleEquip::list, &UIPageRoleEquip::face>()
        .Methods<&UIPageRoleEquip::OnItem, &UIPageRoleEquip::OnBtnOn, &UIPageRoleEquip::OnBtnOff>();

}  // namespace
