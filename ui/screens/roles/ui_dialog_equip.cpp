/*
 * Shows one piece of the player's equipment with a list of other pieces that can be put into it or
 * sold along with it. OnShow finds the piece by its key and UpdateList fills the list, from which
 * the player chooses cells and, where there are several, how many. The chosen cells and the number
 * on each are the shared state: Given turns them into material for Training, ToSell into pieces
 * for a sale, and ShowPrices shows what both would come to. A successful improvement builds the
 * list again and so drops the choice.
 */
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/deeds/training.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/thing_values.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/thing_actions.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_property_thing.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

// A piece of the player's equipment: other pieces make it better, or all are sold together. Its
// parameter is the piece's key.
class UIDialogEquip : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textLv, textSellMoney, textUpMoney, texMat;
  Weak<engine::Image> icon, imageProg;
  Weak<ListCtrl> listThings, listProps;
  Weak<engine::SceneObject> tip;  // shows when nothing can go into it

  // The list is passed as the source, so that this handler is tied to the cells of this window.
  void Active() override {
    UIWindow::Active();
    Handle(UIThingSelItem::kEvent, Hears(this, &UIDialogEquip::OnItemSel), listThings.get());
  }

  void OnShow() override {
    // Null when the key finds nothing, and also when it finds a thing that isn't equipment.
    equip_ = dynamic_cast<EquipThing*>(Player::Get().things->FindByKey(ParamString()));
    if (!equip_) return Hide();  // it is gone
    GameHelper::PopIn(*Owner());
    textTitle->SetTextRaw(equip_->Name());
    textTitle->SetColor(GameHelper::QualityColor(equip_->Quality()));
    icon->SetSprite(equip_->IconSprite());
    texMat->SetTextFormat({equip_->MaterialName(), equip_->MaterialAmount(equip_->Material())});
    // What is thrown stays as it is: its story stands where others show what goes into them.
    const bool canImprove = equip_->MaxLevel() > 0;
    for (const char* part :
         {"textLv", "progress", "texMat", "materials", "textUpMoney", "BtnUpgrade"}) {
      CommonUtil::GetChild(Owner(), part, true)->SetActive(canImprove);
    }
    constexpr int kNothingToAdd = 78866;
    Get<TextCtrl>("tip")->SetTextRaw(canImprove ? S(kNothingToAdd) : equip_->Desc());
    UpdateList();
  }

  void OnBtnUpgrade() {
    if (!equip_) return;
    // Taken once and carried along by value, so that the pieces the question was about are the
    // ones used after a yes.
    const CountList given = Given();
    const int32_t level = Training::LevelWith(*equip_, given);
    if (!BecomesTooGood(level)) return Improve(given);
    constexpr int32_t kOnlyLater = 85030;
    Screen::Ask({.text = F(kOnlyLater, {equip_->Name(), level, Player::Get().growth->Level()}),
                 .no = "",
                 .onYes = {this, [this, given] { Improve(given); }}});
  }

  void OnBtnSell() {
    if (!equip_) return;
    // The window closes only once the sale has gone through, since its piece is then sold too.
    ThingActions::AskToSell(ToSell(), {this, &UIWindow::Hide});
  }

 private:
  // The cast holds because UpdateList puts nothing but equipment into the list.
  static EquipThing& PieceOf(const UIThingSelItem& item) {
    return static_cast<EquipThing&>(*item.GetThing());
  }

  // He could put it on now, but not any more, before he has grown into it.
  bool BecomesTooGood(int32_t level) const {
    const int32_t own = Player::Get().growth->Level();
    // At level 10, a piece of level 8 that would reach 12 brings the question. One already at 11
    // doesn't, as he can't wear it now either, nor does any once he is at the highest level.
    return equip_->Level() <= own && own < level && own < RoleGrowth::MaxLevel();
  }
  void Improve(const CountList& given) {
    // Looks at the piece again, as the answer may come much later than the press. Without success
    // list and choice stay as they are.
    if (equip_ && Training::Improve(*equip_, given)) UpdateList();
  }

  // Builds list, choice, properties and prices anew. The piece must still exist here.
  void UpdateList() {
    ThingList pieces = Player::Get().things->All(ThingKind::Equipment);
    // Keeps only pieces of which at least one can be spared for this one.
    std::erase_if(pieces, [this](const Ref<Thing>& thing) {
      return Training::SpareFor(*equip_, static_cast<const EquipThing&>(*thing)) < 1;
    });
    // The strongest come first; those of equal power keep the order they had in the bag.
    std::ranges::stable_sort(pieces, std::ranges::greater(), &Thing::Power);
    // The choice holds cells and not things, so it must be emptied before the cells get other
    // pieces.
    selected_.Clear();
    listThings->UpdateData(pieces);
    for (UIThingSelItem* item : ThingSelection::AllOf(*listThings)) ShowCount(*item, 1);
    tip->SetActive(pieces.empty());
    ShowProps();
    ShowPrices();
  }

  void ShowProps() {
    // The old rows go first, or each improvement would add the properties once more.
    listProps->Remove(-1);
    for (const auto& [key, value] : ThingValues::Of(*equip_)) {
      CommonUtil::GetChild<TextCtrl>(listProps->Add(0), "TextCtrl", true)
          ->SetTextRaw(VarObject::AttrDisplayName(key) + " " + std::to_string(value) +
                       (UIPropertyThing::IsRate(key) ? "%" : ""));
    }
    imageProg->SetFillAmount(equip_->Progress());
    textLv->SetTextFormat({equip_->Level(), equip_->MaxLevel()});
  }

  void ShowPrices() {
    textSellMoney->SetTextFormat({Trade::WorthOf(ToSell())});
    // A piece without property formulas costs 0, and the fee isn't worked out for it.
    textUpMoney->SetTextFormat(
        {equip_->PropFormulas().empty() ? 0 : Training::FeeFor(*equip_, Given())});
  }

  // This piece, and with it what was chosen.
  std::vector<Ref<EquipThing>> ToSell() const {
    // The piece itself is always the first, so with nothing chosen the sale is of it alone.
    std::vector<Ref<EquipThing>> pieces{Ref<EquipThing>(equip_.get())};
    for (const UIThingSelItem* item : selected_.Items()) {
      // A cell stands for as many pieces as its number says: one with 3 and one with 1 give five
      // pieces in all, this one included.
      pieces.insert(pieces.end(), static_cast<size_t>(item->Number()), Ref(&PieceOf(*item)));
    }
    return pieces;
  }

  // ---- what goes into it ----

  CountList Given() const {
    CountList given;
    for (const UIThingSelItem* item : selected_.Items()) {
      // Counted by the key of the thing, and saturated to fit the type of the list.
      given.Set(item->GetThing()->Key(), engine::Saturate(item->Number()));
    }
    return given;
  }

  // The number set here is what ToSell and Given read later, so the text and the sums can't drift
  // apart. For one piece the text is the power alone, for more it is power and count.
  static void ShowCount(UIThingSelItem& item, int32_t count) {
    item.SetNumber(count);
    const std::string power = std::to_string(item.GetThing()->Power());
    item.SetNumberString(count > 1 ? F(78862, {power, count}) : power);
  }

  void Select(UIThingSelItem& item, bool on) {
    selected_.Set(item, on);
    // Back to 1 both when chosen and when dropped, so an earlier count doesn't return with the
    // next press.
    ShowCount(item, 1);
  }

  void OnItemSel(UIThingSelItem& item, bool on) {
    Select(item, on);
    // Prices first count the cell once; the dialog's answer corrects them.
    ShowPrices();
    if (on) AskHowMany(item);
  }

  void AskHowMany(UIThingSelItem& item) {
    const Thing& thing = *item.GetThing();
    // Unique pieces have a cell each, so their number is a matter of how many cells are chosen;
    // others are a pile in one cell.
    if (thing.IsUnique()) return AskHowManyAlike(item);
    if (thing.Count() <= 1) return;
    const auto take = [this, cell = Weak(&item)](int32_t count) {
      // The list may have changed before the answer, hence the look at both the cell and its
      // thing.
      if (cell && cell->GetThing()) ShowCount(*cell, count);
      ShowPrices();
    };
    UIDialogGive* dialog = UIDialogGive::ShowNum(thing.Key(), thing.Count(), S(3816), {this, take});
    dialog->textMoney->SetTextFormatId(3817, {thing.Count()});
    item.DropOnCancel(dialog);
  }

  // Of several pieces alike those that were pressed are taken, and then the weakest.
  void AskHowManyAlike(UIThingSelItem& pressed) {
    Thing& thing = *pressed.GetThing();
    const std::vector<UIThingSelItem*> all = ThingSelection::Alike(*listThings, thing);
    const auto most = static_cast<int32_t>(all.size());
    if (most <= 1) return;
    const auto take = [this, piece = Ref(&thing)](int32_t count) {
      // Searched anew, since the cells found before the question may no longer be the right ones.
      std::vector<UIThingSelItem*> alike = ThingSelection::Alike(*listThings, *piece);
      std::ranges::stable_partition(alike, &UIThingSelItem::Sel);
      // Goes through all alike, chosen ones first, and drops those beyond the count. With four
      // alike, two pressed and 3 asked for, both stay, the first of the others joins and the last
      // is off; with 1, only the first pressed stays.
      for (UIThingSelItem* item : alike) Select(*item, count-- > 0);
      ShowPrices();
    };
    UIDialogGive* dialog = UIDialogGive::ShowNum(thing.Key(), most, S(3816), {this, take});
    dialog->textMoney->SetTextFormatId(78743, {most});
    // Starts from the number already chosen, so a further press doesn't throw away the earlier
    // ones.
    dialog->SetNum(std::ranges::count_if(all, &UIThingSelItem::Sel));
    pressed.DropOnCancel(dialog);
  }

  // Weak, since the piece can go while the window is open; the two buttons and Improve check it
  // before use.
  Weak<EquipThing> equip_;
  ThingSelection selected_;
};
const auto type =
    engine::Register<UIDialogEquip, UIWindow>("UIDialogEquip")
        .Fields<&UIDialogEquip::textTitle, &UIDialogEquip::textLv, &UIDialogEquip::textSellMoney,
                &UIDialogEquip::textUpMoney, &UIDialogEquip::texMat, &UIDialogEquip::icon,
                &UIDialogEquip::imageProg, &UIDialogEquip::listThings, &UIDialogEquip::listProps,
                &UIDialogEquip::tip>()
        .Methods<&UIDialogEquip::OnBtnUpgrade, &UIDialogEquip::OnBtnSell>();

}  // namespace
