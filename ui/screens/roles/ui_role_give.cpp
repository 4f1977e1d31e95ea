// Gifts for somebody: the player chooses among all that he owns, the most valuable first.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "framework/data/count_list.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/gifts.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

// Its parameter is the id of who gets them.
class UIRoleGive : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textPower;
  Weak<engine::Image> icon;
  Weak<ListCtrl> listThings;
  Weak<engine::SceneObject> tip;  // shows when there is nothing to give

  void Active() override {
    UIWindow::Active();
    Handle(UIThingSelItem::kEvent, Hears(this, &UIRoleGive::OnItemSel), listThings.get());
    Handle("give_thing", Hears(this, &UIRoleGive::OnGiveThing));
  }

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    Role& target = Role::Get(ParamString());
    target_ = Weak<Role>(&target);
    textTitle->SetTextRaw(F(78741, {target.Name()}));
    icon->SetSprite(GameHelper::Face(target));
    // The leader of a force is shown with the power of the whole force, under a text of its own;
    // anybody else, or a leader whose force isn't found, with his personal power.
    const Force* force = Force::IsLeader(target) ? Force::Of(target) : nullptr;
    const int64_t power = force ? force->TotalPower() : target.Power();
    textPower->SetTextRaw(F(force ? 5194 : 2015, {GameText::BigNumber(power)}));
    ShowThings();
  }

  void OnBtnGive() {
    if (selected_.Items().empty()) return Screen::Tip(3148);
    // The gift is copied out of the selection while the window is still open, so what hiding does
    // to the list can't change what is given.
    const CountList gift = Chosen();
    Hide();
    if (target_) PlayerActs::Give(Player::Get(), gift, *target_);
  }

 private:
  // Amounts are kept nowhere but in the numbers on the selected items. ShowFeel and OnBtnGive both
  // build the gift from them here, so the forecast and the real gift agree.
  CountList Chosen() const {
    CountList gift;
    for (const UIThingSelItem* item : selected_.Items()) {
      gift.Set(item->GetThing()->Key(), engine::Saturate(item->Number()));
    }
    return gift;
  }

  // What the chosen things bring, and how much counts: more moves him no further.
  void ShowFeel() {
    constexpr int kEnough = 86153, kBrings = 84200, kNothing = 84204;
    Role& player = Player::Get();
    // Two limits apply, and the smaller one counts: if gifts may still bring 50 but the feeling
    // can only rise by 20, left is 20.
    const int32_t most = Relations().marks->GiftFeelLeft(*target_),
                  left = std::min(most, Relations().FeelLeft(*target_, player));
    TextCtrl& text = *Get<TextCtrl>("textMost");
    if (left <= 0) return text.SetTextFormatId(kNothing, {});
    // What the whole remaining rise costs, shown even before anything is chosen, so that the
    // player can see how much is enough.
    const std::string enough = GameText::BigNumber(Feelings::Cost(player, left, *target_));
    const CountList gift = Chosen();
    if (gift.Empty()) return text.SetTextFormatId(kEnough, {enough, left});
    const Acts::Worth worth = Acts::GiveThing(player, gift, *target_, true);
    text.SetTextFormatId(kBrings, {enough, left, Acts::FeelFor(worth, player, *target_, most)});
  }

  void ShowThings() {
    const std::vector<Ref<Thing>> things = Gifts::Of(Player::Get());
    listThings->UpdateData(things);
    tip->SetActive(things.empty());
    for (UIThingSelItem* item : ThingSelection::AllOf(*listThings)) {
      item->SetNumber(item->GetThing()->Count());
    }
    // The selection has to be emptied before ShowFeel, which would otherwise count items that now
    // stand for other things.
    selected_.Clear();
    ShowFeel();
  }

  // A chosen thing counts as one at once, and the feeling is shown for that. Only then is the
  // player asked for an amount: unique things are counted by pieces alike, others by their stack.
  // A single thing needs no question.
  void OnItemSel(UIThingSelItem& item, bool on) {
    on ? Take(item) : Drop(item);
    ShowFeel();
    if (!on) return;
    const Thing& thing = *item.GetThing();
    if (thing.IsUnique()) {
      AskHowManyAlike(item);
    } else if (thing.Count() > 1) {
      item.DropOnCancel(UIDialogGive::ShowNum(thing.Key(), 0, "", {}));
    }
  }

  void Take(UIThingSelItem& item) {
    selected_.Set(item, true);
    // From here on the number is what will be given, no longer what is owned; Chosen reads it as
    // the amount.
    item.SetNumber(1);
  }
  // What isn't given shows how much there is of it.
  void Drop(UIThingSelItem& item) {
    selected_.Set(item, false);
    item.SetNumber(item.GetThing()->Count());
  }

  // Of several pieces alike the weakest are given.
  void AskHowManyAlike(UIThingSelItem& item) {
    Thing& thing = *item.GetThing();
    const auto count = static_cast<int32_t>(Alike(thing).size());
    // A lone piece has already been taken by OnItemSel, so there is nothing to ask.
    if (count < 2) return;
    constexpr int kGiveHowMany = 87551;
    // The answer comes later, so the callback holds the piece by reference and looks up the items
    // alike anew instead of keeping pointers to them.
    const IntCallback choose(this, [this, piece = Ref(&thing)](int number) {
      std::vector<UIThingSelItem*> alike = Alike(*piece);
      // The answer replaces the earlier choice among these pieces: 2 of 5 takes the first two and
      // drops the other three, even if the clicked one is among those.
      for (size_t i = 0; i < alike.size(); ++i) {
        // std::cmp_less compares by value across signed and unsigned. A plain comparison would
        // turn a negative number into a huge one and take every piece.
        std::cmp_less(i, number) ? Take(*alike[i]) : Drop(*alike[i]);
      }
      ShowFeel();
    });
    UIDialogGive* dialog = UIDialogGive::ShowNum(thing.Key(), count, S(kGiveHowMany), choose);
    // ShowNum may give no dialog, so its text is only set when there is one.
    if (dialog) dialog->textMoney->SetTextFormat({count});
    item.DropOnCancel(dialog);
  }
  std::vector<UIThingSelItem*> Alike(const Thing& thing) const {
    return ThingSelection::Alike(*listThings, thing);
  }

  // Only items already in the selection get the new amount. The event isn't tied to the list as
  // the item event is, so it is ignored while the window is hidden.
  void OnGiveThing(const std::string& id, int32_t count) {
    if (!IsShowing()) return;
    for (UIThingSelItem* item : selected_.Items()) {
      if (item->GetThing()->tid == id) item->SetNumber(count);
    }
    ShowFeel();
  }

  Weak<Role> target_;
  ThingSelection selected_;
};
const auto type = engine::Register<UIRoleGive, UIWindow>("UIRoleGive")
                      .Fields<&UIRoleGive::textTitle, &UIRoleGive::textPower, &UIRoleGive::icon,
                              &UIRoleGive::listThings, &UIRoleGive::tip>()
                      .Methods<&UIRoleGive::OnBtnGive>();

}  // namespace
