// What the player does about one of his bonds: he asks for it or breaks it, with gifts at hand, and
// he looks after his children.
#include <algorithm>
#include <array>
#include <utility>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/log/news.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/gifts.h"
#include "ui/screens/roles/ui_dialog_give.h"

namespace {

// Something of the player's that he may lay on the table, and how much of it.
class UIGiftItem : public ListCtrlItem {
 public:
  // Goes out through the list that holds the row. UIRelationMgr listens on that list and works the
  // chance out again.
  static constexpr std::string_view kEvent = "gift_amount";

  int32_t Amount() const { return amount_; }
  // Sets the amount silently, capped at what the player has: 5 asked for with 3 in the stack gives
  // 3. SetAmount is the variant that also tells the window, so code that fills many rows uses this
  // one and refreshes once at the end.
  void Lay(int32_t amount) {
    amount_ = std::min(amount, Entry<Thing>()->Count());
    ShowAmount();
  }

  void OnInit() override {
    // A row starts with nothing laid. UIRelationMgr::UpdateLogic puts earlier amounts back after
    // it has filled the list again.
    amount_ = 0;
    auto& thing = *Entry<Thing>();
    Get<IconCtrl>("icon")->SetThing(&thing);
    Get<TextCtrl>("name")->SetTextRaw(thing.ConfigName());
    ShowAmount();
  }
  void OnSelect(const std::string& button) override {
    const Ref<Thing> thing(Entry<Thing>());
    if (!thing || button == "icon") return;  // which tells of the thing
    // A click on something laid takes all of it back. A single thing needs no question and goes
    // straight from 0 to 1. Only a stack with nothing laid yet goes on to the number dialog: with
    // 5 in the bag and 0 laid it asks, with 3 laid it returns to 0.
    if (amount_ > 0 || thing->Count() == 1) return SetAmount(amount_ > 0 ? 0 : 1);
    constexpr int32_t kGiveHowMany = 87551;
    // The number comes back later. Without the comparison, an amount chosen for one thing could be
    // laid on another that has taken over this row.
    const auto lay = [this, thing](int amount) {
      if (Entry<Thing>() == thing.get()) SetAmount(amount);  // the list may have changed meanwhile
    };
    UIDialogGive::ShowNum(thing->Key(), 0, S(kGiveHowMany), {this, lay});
  }

 private:
  // The amount is stored before the event goes out, since the listener reads it back through
  // Amount().
  void SetAmount(int32_t amount) {
    Lay(amount);
    list->EmitEvent(kEvent, {});
  }
  void ShowAmount() {
    const auto& thing = *Entry<Thing>();
    const std::string all = GameText::BigNumber(thing.Count());
    Get<TextCtrl>("count")->SetTextRaw(amount_ > 0 ? F(3359, {GameText::BigNumber(amount_), all})
                                                   : all);
    Get<engine::Image>("sel")->Owner()->SetActive(amount_ > 0);
  }

  int32_t amount_ = 0;
};
const auto giftType = engine::Register<UIGiftItem, ListCtrlItem>("UIGiftItem");

// Its parameter is the other's id and what it is about: "106016;0" love, 1 family, 2 a teacher.
class UIRelationMgr : public UIWindow {
 public:
  // Signs up for whatever can change the state of the buttons or the chance. A change of things
  // only sets a flag, so several in a row cost one rebuild in UpdateLogic, and none is noted while
  // the window is hidden, because OnShow fills the list anyway.
  void Init() override {
    UIWindow::Init();
    engine::Dropdown& kinds = *Get<engine::Dropdown>("dropRelationType");
    kinds.onValueChanged.Add(Hears(this, &UIRelationMgr::ShowState));
    Handle("player_relation", Hears(this, &UIRelationMgr::ShowState));
    // What is told of a gift leads to the shop.
    Handle("role_set_thing", Hears(this, [this] { isStale_ = IsShowing(); }));
    Handle(UIGiftItem::kEvent, Hears(this, &UIRelationMgr::ShowChance),
           Get<ListCtrl>("listThings"));
  }

  // Sets up the window for one role. The kinds and the dropdown have to be in place before
  // ShowState runs at the end, because that reads the chosen kind through both of them.
  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
    const std::vector<std::string> param = engine::text::Split(ParamString(), ';');
    role_ = Weak<Role>(Role::Find(param[0]));
    // From here on role_ is weak and may turn null at any time, so the handlers and buttons test
    // it again.
    if (!role_) return Hide();
    engine::Dropdown& kinds = *Get<engine::Dropdown>("dropRelationType");
    kinds_ = KindsFor(*role_);
    kinds.options.clear();
    for (const Choice& choice : kinds_) kinds.options.push_back({S(choice.textId), nullptr});
    kinds.RefreshShownValue();
    const int about = param.size() > 1 ? ValueConvert::ToInt(param[1]) : 0;
    const auto missing = static_cast<int>(kChoices.size() - kinds_.size());  // love, the first one
    // The parameter counts in kChoices, the dropdown in kinds_. With all three kinds "1" selects
    // entry 1, family; with love left out missing is 1, so "1" selects entry 0 and "2" entry 1. It
    // is set silently because ShowState follows once everything is filled in.
    kinds.SetValueSilently(about - missing);

    Get<TextCtrl>("textTitle")->SetTextRaw(role_->Name());
    Get<engine::Image>("icon")->SetSprite(GameHelper::Face(*role_, Portrait::Crop::Bust));
    Get<TextCtrl>("textPower")->SetTextRaw(GameText::BigNumber(role_->Power()));
    constexpr int kFeeling = 78720;
    Get<TextCtrl>("textFeel")->SetTextFormatId(kFeeling, {Relations().Feel(*role_, Player::Get())});
    Get<ListCtrl>("listThings")->UpdateData(Gifts::Of(Player::Get()));
    ShowState();
  }

  void OnBtnCreate() {
    // The gifts exist only as amounts in the rows, so they are gathered before the window closes.
    // It closes even if the role is gone by now.
    const CountList gifts = Chosen();
    Hide();
    if (role_) PlayerActs::CreateRelation(Player::Get(), Kind(), gifts, *role_);
  }
  void OnBtnBreak() {
    if (!role_) return;
    // Nothing is broken until the player says yes. Gifts are gathered and the role is tested again
    // at that moment, since either may have changed while the question stood open.
    Screen::Ask({.text = F(3508, {role_->Name()}),
                 .title = S(2076),
                 .no = "",
                 .onYes = {this, [this] {
                             const CountList gifts = Chosen();
                             Hide();
                             if (role_) Acts::BreakRelation(Player::Get(), Kind(), gifts, *role_);
                           }}});
  }

 private:
  struct Choice {
    RelationKind kind;
    int32_t textId;
  };
  // The order counts: the position is the number in the window's parameter, and love has to stay
  // first because KindsFor removes the front entry and OnShow shifts the index to match.
  static constexpr std::array<Choice, 3> kChoices{
      {{kLover, 3140}, {kRelative, 3141}, {kMaster, 84010}}};

  // Love is no matter between some, but what was begun can be ended.
  static std::vector<Choice> KindsFor(const Role& role) {
    const Role& player = Player::Get();
    std::vector<Choice> kinds(kChoices.begin(), kChoices.end());
    const bool isLover = (Relations().KindOf(player, role) & kLover) != 0;
    constexpr int32_t kAsPupil = 84202;
    // Only the label changes when the player is the teacher; the kind stays kMaster, and ShowState
    // accepts the bond in either direction.
    if (Acts::IsMasterOf(player, role)) kinds.back().textId = kAsPupil;
    // At most the front entry goes, so family and teacher remain in any case and the dropdown is
    // not empty.
    if (!isLover && !Acts::CanBeLovers(player, role)) kinds.erase(kinds.begin());
    return kinds;
  }
  // Translates the dropdown's position into a kind. Needs kinds_ and the options to be the same
  // list in the same order, as OnShow leaves them; at() throws for a position outside.
  RelationKind Kind() const {
    return kinds_.at(static_cast<size_t>(Get<engine::Dropdown>("dropRelationType")->Value())).kind;
  }

  // One can ask for what isn't there, and break what is. Lovers don't become family, nor the other
  // way round.
  void ShowState() {
    if (!role_ || !Player::Find()) return;
    constexpr int32_t kHome = kLover | kRelative;
    const int32_t present = Relations().KindOf(Player::Get(), *role_);
    const bool isBound = (present & (Kind() == kMaster ? kMasterOrPupil : Kind())) != 0;
    // Taken covers more than bound. If the two are lovers and family is selected, isBound is false
    // but both kinds lie in kHome, so neither button can be pressed. Having asked already this
    // round closes the way as well.
    const bool isTaken = isBound || ((Kind() & kHome) && (present & kHome)) || WasAsked();
    Get<ButtonCtrl>("BtnBreak")->SetInteractable(isBound);
    Get<ButtonCtrl>("BtnCreate")->SetInteractable(!isTaken);
    Get<TextCtrl>("textChance")->SetVisible(!isBound);
    ShowChance();
  }

  bool WasAsked() const { return Relations().marks->Has(RoundMark::Relation, *role_); }

  // With the gifts on the table.
  void ShowChance() {
    if (!role_ || !Player::Find()) return;
    constexpr int kMightAgree = 84811, kWillAgree = 84817, kTomorrow = 3172;
    Role& player = Player::Get();
    const CountList gifts = Chosen();
    // An empty text means that nothing stands against it. Having asked this round comes first and
    // hides other reasons.
    const std::string refusal =
        WasAsked() ? S(kTomorrow) : Acts::CheckCreateRelation(player, Kind(), gifts, *role_);
    const float chance = Acts::ChanceOfRelation(player, Kind(), gifts, *role_);
    // Cut off, not rounded: 0.996 reads as 99%, so a bond that is not certain doesn't show as
    // 100%.
    const std::string percent = std::to_string(engine::Truncate(chance * 100)) + "%";
    Get<TextCtrl>("textChance")
        ->SetTextRaw(refusal.empty() ? F(chance < 1 ? kMightAgree : kWillAgree, {percent})
                                     : refusal);
  }

  // What lies on the table stays there, as far as he still has it.
  void UpdateLogic() override {
    if (!std::exchange(isStale_, false)) return;
    // Has to be read before UpdateData, which replaces the rows' contents. Each thing still there
    // then gets its amount back, cut to the new count, and things that are gone drop out. Lay
    // raises no event, so the chance is worked out once below.
    const CountList chosen = Chosen();
    ListCtrl& list = *Get<ListCtrl>("listThings");
    list.UpdateData(Gifts::Of(Player::Get()));
    for (const engine::SceneObject* object : list.Items()) {
      auto* item = object->Get<UIGiftItem>();
      const Thing* thing = item ? item->Entry<Thing>() : nullptr;
      if (thing) item->Lay(chosen.Get(thing->Key()));
    }
    ShowChance();
  }

  // By their keys in the player's bag.
  CountList Chosen() const {
    CountList gifts;
    for (const engine::SceneObject* object : Get<ListCtrl>("listThings")->Items()) {
      const UIGiftItem* item = object->Get<UIGiftItem>();
      const Thing* thing = item ? item->Entry<Thing>() : nullptr;
      // Rows with nothing laid are left out, so an empty result means no gifts.
      if (thing && item->Amount() > 0) gifts.Set(thing->Key(), item->Amount());
    }
    return gifts;
  }

  Weak<Role> role_;
  // Entry for entry what the dropdown offers, refilled by each OnShow that finds its role.
  std::vector<Choice> kinds_;
  bool isStale_ = false;
};
const auto type = engine::Register<UIRelationMgr, UIWindow>("UIRelationMgr")
                      .Methods<&UIRelationMgr::OnBtnCreate, &UIRelationMgr::OnBtnBreak>();

// Its parameter is the parent and the child: "99998;200014".
class UIRelationChild : public UIWindow {
 public:
  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
    const std::vector<std::string> param = engine::text::Split(ParamString(), ';');
    // Only the second part is looked up. Without it, or when no such role exists, the window
    // closes again.
    child_ = Weak<Role>(param.size() > 1 ? Role::Find(param[1]) : nullptr);
    if (!child_) return Hide();
    ThingList talents = child_->things->All(ThingKind::Talent);
    GameHelper::SortThings(talents);
    Get<ListCtrl>("list")->UpdateData(talents);
    ShowName();
    ShowHeir();
  }

  void OnBtnSetName() {
    constexpr int32_t kMostCharacters = 10;
    Screen::AskText({.title = S(3557),
                     .maxLength = kMostCharacters,
                     .onText = {this, [this](const std::string& name) { Rename(name); }},
                     .initial = child_ ? child_->ConfigName() : ""});
  }
  void OnBtnInherit() {
    if (!child_) return;
    // One button does both: the present state is turned round, and ShowHeir then reads it back
    // from the relations.
    const bool isHeir = !Relations().IsHeir(*child_);
    Relations().SetHeir(*child_, isHeir);
    ShowHeir();
    Screen::Tip(isHeir ? 3555 : 3556, {child_->Name()});
  }

 private:
  void Rename(const std::string& name) {
    if (!child_) return;
    // An empty name changes nothing and is answered with bad news. One that isn't valid is not
    // refused: text 3336 becomes the name instead, and the news tells of the name that was really
    // set.
    if (name.empty()) return News::Bad(3558, {}, child_->Name());
    child_->SetConfigName(GameConfig::IsValidName(name) ? name : S(3336));
    ShowName();
    News::Good(3559, {}, child_->Name());
  }
  // The face bears it, too.
  void ShowName() {
    Get<TextCtrl>("textTitle")->SetTextRaw(child_->Name());
    Get<engine::Image>("icon")->SetSprite(GameHelper::Face(*child_, Portrait::Crop::Bust));
  }
  void ShowHeir() {
    constexpr int kChoose = 78669, kTakeBack = 76950;
    const bool isHeir = Relations().IsHeir(*child_);
    Get<engine::Image>("imageInhert")->Owner()->SetActive(isHeir);
    // The text names what the button will do next, so an heir gets the one for taking it back.
    Get<TextCtrl>("textInherit")->SetText(isHeir ? kTakeBack : kChoose);
  }

  Weak<Role> child_;
};
const auto childType =
    engine::Register<UIRelationChild, UIWindow>("UIRelationChild")
        .Methods<&UIRelationChild::OnBtnSetName, &UIRelationChild::OnBtnInherit>();

// A row in the child's list of talents. It only displays, and keeps no state of its own.
class UITalentItem : public ListCtrlItem {
 public:
  void OnInit() override {
    auto& talent = *Entry<Thing>();
    Get<IconCtrl>("icon")->SetThing(&talent);
    Get<TextCtrl>("name")->SetTextRaw(talent.Name());
    Get<TextCtrl>("desc")->SetTextRaw(talent.ConfigDesc());
  }
};
const auto talentType = engine::Register<UITalentItem, ListCtrlItem>("UITalentItem");

}  // namespace
