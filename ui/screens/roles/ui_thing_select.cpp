/*
 * Lets the player pick things from a list and hands them to whoever asked. Select stores the
 * question, OnShow fills the list from it, and each touch comes back as an event that renews
 * chosen_ and the button. There are two ways to answer: with the things themselves, in the order
 * of choice, or with a count for each key when onCounted is set. In the second case the cells'
 * numbers hold the amounts, and dialogs ask for them.
 */
#include "ui/screens/roles/ui_thing_select.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "game/things/thing.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

static const auto type = engine::Register<UIThingSelect, UIWindow>("UIThingSelect")
                             .Fields<&UIThingSelect::list, &UIThingSelect::title>()
                             .Methods<&UIThingSelect::OnBtnChoose>();

void UIThingSelect::Select(ThingChoice choice) {
  // The choice must be in place before the window opens, since OnShow reads its things, title and
  // callbacks.
  choice_ = std::move(choice);
  GameHelper::ShowWindow("UIThingSelect");
}

void UIThingSelect::Init() {
  UIWindow::Init();
  // Naming the list as the source keeps out the same event from lists in other windows.
  Handle(UIThingSelItem::kEvent, Hears(this, &UIThingSelect::OnItemSel), list.get());
}

void UIThingSelect::OnShow() {
  GameHelper::PopIn(*Owner());
  chosen_.clear();
  ShowButton();
  if (choice_.title.empty()) {
    constexpr int kWhichThing = 78830, kWhichSkill = 87552;
    const bool areSkills =
        !choice_.things.empty() && choice_.things.front()->Kind() == ThingKind::Skill;
    title->SetText(areSkills ? kWhichSkill : kWhichThing);
  } else {
    title->SetTextRaw(choice_.title);
  }
  list->UpdateData(choice_.things);
  // When amounts are asked for, the number of a cell is a count. Otherwise it is the power, and a
  // thing with none shows no number.
  if (choice_.onCounted) return ShowCounts();
  for (int i = 0; i < list->ItemCount(); ++i) {
    auto* item = list->Get<UIThingSelItem>(i);
    const int32_t power = item && item->GetThing() ? item->GetThing()->Power() : 0;
    if (power > 0) item->SetNumber(power);
  }
}

void UIThingSelect::OnItemSel(UIThingSelItem& touched) {
  if (!IsShowing()) return;
  std::vector<Ref<Thing>> selected;
  for (int i = 0; i < list->ItemCount(); ++i) {
    const auto* item = dynamic_cast<UIThingSelItem*>(list->GetItem(i));
    if (item && item->Sel()) selected.push_back(item->GetThing());
  }
  // In the order in which they were chosen, the newest last.
  std::erase_if(chosen_, [&](const Ref<Thing>& thing) {
    return std::ranges::find(selected, thing) == selected.end();
  });
  for (const Ref<Thing>& thing : selected) {
    if (std::ranges::find(chosen_, thing) == chosen_.end()) chosen_.push_back(thing);
  }
  // The oldest choice gives way. With maxSel 2 and A and B chosen, a touch on C makes it A, B, C,
  // and then A loses its mark. SetSel sends no event, so this doesn't call itself again.
  while (static_cast<int>(chosen_.size()) > choice_.maxSel) {
    for (int i = 0; i < list->ItemCount(); ++i) {
      auto* item = dynamic_cast<UIThingSelItem*>(list->GetItem(i));
      if (item && item->GetThing() == chosen_.front().get()) item->SetSel(false);
    }
    chosen_.erase(chosen_.begin());
  }
  ShowButton();
  if (choice_.onCounted && touched.list == list) AskHowMany(touched);
}

void UIThingSelect::ShowButton() {
  Get<ButtonCtrl>("BtnChoose")->SetInteractable(choice_.mayBeNone || !chosen_.empty());
}

void UIThingSelect::AskHowMany(UIThingSelItem& item) {
  // The counts of what isn't chosen come back first, which also clears the amount of a cell that
  // has just been dropped.
  ShowRest();
  if (!item.Sel()) return;
  // One is the amount until the dialog says otherwise, and it stays at that when there is just one
  // to give.
  item.SetNumber(1);
  const Thing& thing = *item.GetThing();
  // Unique pieces have a cell each, so an amount means a number of cells and not a number within
  // one.
  if (thing.IsUnique()) return AskHowManyAlike(item);
  if (thing.Count() < 2) return;
  const IntCallback choose(&item, [&item](int number) { item.SetNumber(number); });
  item.DropOnCancel(UIDialogGive::ShowNum(thing.Key(), 0, "", choose));
}

// Of several pieces alike the weakest are chosen.
void UIThingSelect::AskHowManyAlike(UIThingSelItem& item) {
  Thing& thing = *item.GetThing();
  const auto count = static_cast<int32_t>(ThingSelection::Alike(*list, thing).size());
  if (count < 2) return;
  const IntCallback choose(this, [this, piece = Ref(&thing)](int number) {
    // The alike are looked up again when the answer comes, and not kept from the time of the
    // question, as cells may have changed in between.
    const std::vector<UIThingSelItem*> alike = ThingSelection::Alike(*list, *piece);
    // With 4 alike and an answer of 2, the two weakest are marked and the other two are not, even
    // if the player touched one of those.
    for (size_t i = 0; i < alike.size(); ++i) alike[i]->SetSel(std::cmp_less(i, number));
    ShowRest();
  });
  UIDialogGive* dialog = UIDialogGive::ShowNum(thing.Key(), count, S(3816), choose);
  if (dialog) dialog->textMoney->SetTextFormat({count});
  item.DropOnCancel(dialog);
}

void UIThingSelect::ShowCounts() {
  for (UIThingSelItem* item : ThingSelection::AllOf(*list)) {
    Thing& thing = *item->GetThing();
    // An earlier amount is cut to what there is now: 5 asked for and 3 left gives 3. With none
    // left the cell stays unchosen.
    const int32_t count = std::min(choice_.counts.Get(thing.Key()), thing.Count());
    if (count < 1) continue;
    item->SetSel(true);
    item->SetNumber(count);
    chosen_.emplace_back(&thing);
  }
  ShowRest();
  ShowButton();
}

// What isn't chosen shows how much there is of it.
void UIThingSelect::ShowRest() {
  for (UIThingSelItem* item : ThingSelection::AllOf(*list)) {
    if (!item->Sel()) item->SetNumber(item->GetThing()->Count());
  }
}

CountList UIThingSelect::Counts() const {
  CountList counts;
  for (const UIThingSelItem* item : ThingSelection::AllOf(*list)) {
    // A cell's number has 64 bits, so it is brought into the range of a count and doesn't wrap
    // round.
    if (item->Sel()) counts.Set(item->GetThing()->Key(), engine::Saturate(item->Number()));
  }
  return counts;
}

void UIThingSelect::OnBtnChoose() {
  const auto onChosen = choice_.onChosen;  // it may open the next choice at once
  const bool mayBeNone = choice_.mayBeNone;
  const auto onCounted = choice_.onCounted;
  // The answer is gathered before Hide and before the callback, which may call Select and so
  // replace choice_. The counts are read from the cells, so they too are taken while the list
  // still stands.
  const std::vector<Ref<Thing>> chosen = std::move(chosen_);
  const CountList counts = onCounted ? Counts() : CountList();
  Hide();
  // An empty choice is reported only where it was allowed, so other callers needn't expect an
  // empty list.
  if (!mayBeNone && chosen.empty()) return;
  if (onCounted) return onCounted(counts);
  if (onChosen) onChosen(chosen);
}
