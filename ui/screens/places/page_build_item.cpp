// A workshop, of goods or of equipment: how many to make after which recipe, and how many people
// work at it.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/input_field.h"
#include "framework/core/hears.h"
#include "game/buildings/workshop.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/item_thing.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/ui_building.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_thing_info.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

// Lets the player order goods from the designs a place owns and set the people who work on them.
// Choosing a recipe fills the second list with its materials, and touching it again asks for the
// number to make. Orders are gathered in a copy on the page, from which the need for work is
// shown, and reach the workshop together with the people when the button is pressed. Refresh
// starts that copy afresh from the workshop, so unsaved changes are lost with it.
constexpr std::string_view kWorkId = "5005";  // stands among the materials, nobody owns any

class UIPageBuildItem : public UIPageBuildBase {
 public:
  Weak<ListCtrl> listTo, listFrom;  // the recipes; what the chosen one takes
  Weak<engine::InputField> inputPeople;
  Weak<TextCtrl> textNeed;
  Weak<engine::SceneObject> noRecipe, noChoice;  // say why a list is empty

  void Init() override {
    UIPageBuildBase::Init();
    // Both lists send the same event. The list given last keeps the touches on recipes apart from
    // those on materials.
    Handle(UIThingSelItem::kEvent, Hears(this, &UIPageBuildItem::OnRecipe), listTo.get());
    Handle(UIThingSelItem::kEvent, Hears(this, &UIPageBuildItem::OnMaterial), listFrom.get());
  }

  void OnToItemInit(int index) {
    auto& item = *listTo->Get<UIThingSelItem>(index);
    ShowOrder(item);
    item.SetSel(item.GetThing() == chosen_.get());
  }

  // What there is, and what one of them takes: "12/5".
  void OnFromItemInit(int index) {
    auto& item = *listFrom->Get<UIThingSelItem>(index);
    const std::string id = engine::ToText(item.data);
    // This relies on a chosen recipe. OnRecipe sets chosen_ before it fills this list, and
    // Refresh, which clears chosen_, empties the list too.
    const int32_t need = chosen_->Contents().Get(id);
    const std::string needText = GameText::BigNumber(need);
    if (id == kWorkId) return item.SetNumberString(needText);
    const int32_t have = GetPlace().self->GetRole().things->Count(id);
    item.SetNumberString(GameText::BigNumber(have) + "/" + needText);
    // The stock is held against one piece, not against the whole order: 5/5 is enough, 4/5 is
    // lacking.
    item.SetNumberColor(GameHelper::QualityColor(have < need ? kLacking : kEnough));
  }

  // The returned number is dropped; the call is made for what it does to the field.
  void OnPeopleEdited(const std::string&) { ReadNumber(*inputPeople, FreeHands()); }

  void OnBtnFree() {
    // The need follows the orders as shown, saved or not. If they take 40 and 25 hands are free,
    // 40 is written, fewer come back from ReadNumber, and the news names the 40.
    const int32_t needed = Get<Workshop>().Rounds(orders_);
    WriteNumber(*inputPeople, needed);
    if (ReadNumber(*inputPeople, FreeHands()) < needed) {
      News::Bad(4185, {GameText::BigNumber(needed)}, Get().Name());
    }
  }

 protected:
  void Refresh() override {
    UIPageBuildBase::Refresh();
    GetWindow().SetPositiveButton(3682, {this, &UIPageBuildItem::OnBtnSave});
    const Workshop& workshop = Get<Workshop>();
    WriteNumber(*inputPeople, workshop.People());
    // Both are reset before the lists get their data, because the rows read them when they are set
    // up: ShowOrder takes the count from orders_, and the mark follows chosen_.
    orders_ = {};
    chosen_ = {};
    const std::vector<Ref<Thing>> recipes = Recipes();
    for (const auto& [id, count] : workshop.Orders()) {  // nobody could cancel what he doesn't see
      const auto isIt = [&id](const Ref<Thing>& recipe) { return recipe->tid == id; };
      if (std::ranges::any_of(recipes, isIt)) orders_.Set(id, count);
    }
    listFrom->UpdateData(Args());
    listTo->UpdateData(recipes);
    noRecipe->SetActive(recipes.empty());
    // Of the two hints just one shows after a Refresh: either there are no recipes, or none is
    // chosen yet.
    noChoice->SetActive(!recipes.empty());
    ShowNeed();
  }
  void ShowHead() override { GetWindow().ShowHead(3726, {Get().TotalN()}); }

 private:
  static constexpr int kEnough = 2, kLacking = 6;  // qualities, for their colours

  // Equipment workshops take designs of type 1, all other buildings those of type 0. Things that
  // are no ItemThing or no design fall out as well.
  std::vector<Ref<Thing>> Recipes() const {
    const int32_t kind = Get().Type() == BuildingType::Equip ? 1 : 0;
    std::vector<Ref<Thing>> recipes = GetPlace().self->GetRole().things->All(ThingKind::Item);
    std::erase_if(recipes, [kind](const Ref<Thing>& thing) {
      const auto* item = dynamic_cast<const ItemThing*>(thing.get());
      return !item || !item->IsDesign() || item->DesignType() != kind;
    });
    return recipes;
  }

  // ---- recipes: one touch chooses, the next one asks how many ----

  void OnRecipe(UIThingSelItem& item) {
    auto* recipe = dynamic_cast<ItemThing*>(item.GetThing());
    if (!recipe) return;
    if (recipe == chosen_.get()) {
      // The mark is set again, since the recipe stays chosen whatever the touch did to it.
      item.SetSel(true);
      return AskNumber(*recipe);
    }
    chosen_ = recipe;
    noChoice->SetActive(false);
    // Other rows are unmarked by hand, so that one recipe at most is marked. Not every index has
    // to yield a row, hence the check for null.
    for (int i = 0; i < listTo->ItemCount(); ++i) {
      auto* other = listTo->Get<UIThingSelItem>(i);
      if (other && other != &item) other->SetSel(false);
    }
    Args materials;
    // Just the ids go into the list; OnFromItemInit looks up the counts from the chosen recipe.
    for (const auto& [id, count] : recipe->Contents()) materials.emplace_back(id);
    listFrom->UpdateData(materials);
  }

  void AskNumber(const ItemThing& recipe) {
    const int32_t most = recipe.CountCraftable();
    if (most < 1) return Screen::Tip(3730);
    // The callback runs after this method has ended, so it keeps a copy of the id and not the
    // reference to the recipe.
    const std::string id = recipe.tid;
    UIDialogGive* dialog =
        UIDialogGive::ShowNum(recipe.Key() + ";" + GetPlace().self->RoleId(), most, S(3728),
                              {this, [this, id](int count) {
                                 orders_.Set(id, count);
                                 // The row that was touched isn't kept for the callback, so the
                                 // order texts of the rows are all written again.
                                 for (int i = 0; i < listTo->ItemCount(); ++i) {
                                   if (auto* item = listTo->Get<UIThingSelItem>(i))
                                     ShowOrder(*item);
                                 }
                                 ShowNeed();
                               }});
    // Zero is allowed, so that an order can be taken back.
    dialog->SetMinNum(0);
    dialog->textMoney->SetTextFormatId(3729, {most});
    dialog->SetNum(orders_.Get(id));
  }

  void ShowOrder(UIThingSelItem& item) {
    const Thing* recipe = item.GetThing();
    if (!recipe) return;
    constexpr int kSoMany = 86110, kNone = 86111;
    const int32_t count = orders_.Get(recipe->tid);
    item.SetNumberString(count > 0 ? F(kSoMany, {GameText::BigNumber(count)}) : S(kNone));
  }
  void ShowNeed() {
    textNeed->SetTextFormat({GameText::BigNumber(Get<Workshop>().Rounds(orders_))});
  }

  // A material is marked just for the moment of the touch and serves as a button for its details.
  // The mark is removed at once, and an event for a row without a mark does nothing.
  void OnMaterial(UIThingSelItem& item) {
    if (!item.Sel()) return;
    item.SetSel(false);
    UIThingInfo::ShowThing(engine::ToText(item.data));
  }

  void OnBtnSave() {
    Workshop& workshop = Get<Workshop>();
    workshop.SetPeople(ReadNumber(*inputPeople, FreeHands()));
    // This replaces the whole set of orders. Those Refresh left out because their recipe is gone
    // end here.
    workshop.SetOrders(orders_);
    Screen::Tip(3688);
  }

  CountList orders_;  // as shown; stored only by the button
  Ref<ItemThing> chosen_;
};
const auto type = engine::Register<UIPageBuildItem, UIPageBuildBase>("UIPageBuildItem")
                      .Fields<&UIPageBuildItem::listTo, &UIPageBuildItem::listFrom,
                              &UIPageBuildItem::inputPeople, &UIPageBuildItem::textNeed,
                              &UIPageBuildItem::noRecipe, &UIPageBuildItem::noChoice>()
                      .Methods<&UIPageBuildItem::OnToItemInit, &UIPageBuildItem::OnFromItemInit,
                               &UIPageBuildItem::OnPeopleEdited, &UIPageBuildItem::OnBtnFree>();

}  // namespace
