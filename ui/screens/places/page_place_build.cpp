// What stands on the land of a place, and what could. The place pays for what is built, or the
// player does: two pages that differ in little else.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "game/buildings/building.h"
#include "game/buildings/construction.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/ui_building.h"
#include "ui/screens/places/ui_place_mgr.h"

namespace {

// The common part of both pages: the land in use, the offers and the purchase. A subclass says who
// pays, how he pays and what else is refused. A touch on an offer goes through OnBtnBuild, Refuses
// and a question, and only a yes reaches Build. Build redraws nothing itself, so the page relies
// on role_set_thing to follow what was bought.
class ConstructionPage : public PageBase {
 public:
  void Init() override {
    PageBase::Init();
    Handle("role_set_thing", Hears(this, &ConstructionPage::OnThings));
  }
  void OnActivate() override {
    PageBase::OnActivate();
    Show();
  }
  void OnChangeLanguage(const Args& args) override {
    PageBase::OnChangeLanguage(args);
    // The texts are set from code and have to be written again. A page out of the scene can wait,
    // since OnActivate fills it when it is opened.
    if (Owner()->IsActiveInScene()) Show();
  }

  void OnBtnBuild(int index) {
    const Place* place = FindPlace();
    if (!place) return;
    // A row's index is also the plan's index, because ShowOffers fills row i from plans_[i]. The
    // plan is copied, as the callback lives on after this call and ShowOffers may replace plans_
    // while the question is open.
    const BuildingPlan plan = plans_.at(static_cast<size_t>(index));
    // Money is not looked at here; Pay does that after the yes.
    if (const Refusal refusal = Refuses(*place, plan); refusal.text != 0) {
      return Screen::Tip(refusal.text, refusal.args);
    }
    // RestNote only warns: a building that would stand idle can still be bought. Both notes may be
    // empty, and then only the first text is left.
    Screen::Ask({.text = F(3692, {GameText::BigNumber(plan.Price()), plan.Name(), plan.Desc()}) +
                         RestNote(*place, plan.Type()) + PriceNote(*place, plan.Price()),
                 .title = S(3690),
                 .no = "",
                 .onYes = {this, [this, plan] { Build(plan); }}});
  }

 protected:
  struct Refusal {
    int text = 0;  // 0: none
    Args args = {};
  };
  // Land is the one limit that both pages share. An override tests its own rule first and then
  // falls back on this one.
  virtual Refusal Refuses(const Place& place, const BuildingPlan& plan) const {
    if (plan.FitsInto(place)) return {};
    return {3694, {plan.Name()}};
  }
  virtual int PayerNote() const = 0;  // a text about what pays here
  virtual Role& GetPayer(Place& place) const = 0;
  // OnThings asks this about whichever role has changed, so it must stay a plain comparison.
  // GetPayer won't do there, because it may bring a role into being.
  virtual bool IsPayer(const Role& role, const Place& place) const = 0;  // makes nobody
  virtual std::string PriceNote(const Place&, int32_t) const { return {}; }
  // Its false ends Build before anything is placed.
  virtual bool Pay(Place& place, int32_t price) const = 0;  // false: he has heard what is missing

 private:
  Place* FindPlace() const { return UIPlaceMgr::PlaceOf(*this); }

  void Show() {
    Place* place = FindPlace();
    if (!place) return;
    Get<TextCtrl>("payerNote")->SetText(PayerNote());
    ShowOffers(*place);
    ShowBuildings(*place);
    // Set last: ShowOffers calls GetPayer, which may make a role and give it things, and OnThings
    // must not start a second filling in the middle of the first. It stays true from then on.
    isShown_ = true;
  }

  // Why a new one would have nothing to do there.
  static std::string RestNote(const Place& place, BuildingType type) {
    constexpr int kElsewhere = 84715, kNothingStudied = 84720;
    // A place that doesn't suit the type is named first. After that only Train can lack work:
    // where it suits the place but nothing is studied, the note is 84720, and any other type gets
    // an empty one.
    if (!Building::WorksAt(place, type)) return S(kElsewhere);
    const bool hasWork = type != BuildingType::Train || !place.studies->Studied().empty();
    return hasWork ? "" : S(kNothingStudied);
  }

  // Red is what the money or the land is too short for.
  void ShowOffers(Place& place) {
    constexpr int kTerms = 76593, kNoRoom = 84721;
    const int32_t money = GetPayer(place).money->Count();
    Get<TextCtrl>("textMoney")->SetTextFormat({GameText::BigNumber(money)});
    plans_ = BuildingPlan::All();
    // Rows are added until each plan has one, and later calls fill the same rows again.
    ListCtrl& offers = *Get<ListCtrl>("listBuild");
    while (offers.ItemCount() < std::ssize(plans_)) offers.AddItem();
    for (int i = 0; i < offers.ItemCount(); ++i) {
      const BuildingPlan& plan = plans_[static_cast<size_t>(i)];
      const ListCtrlItem& item = *offers.GetItem(i);
      item.Get<TextCtrl>("name")->SetTextRaw(plan.Name());
      const bool fits = plan.FitsInto(place);
      const bool canPay = GameHelper::HasEnough(money, plan.Price(), false);
      TextCtrl& terms = *item.Get<TextCtrl>("terms");
      // Missing land changes both the text and the colour, missing money only the colour. A plan
      // that fits but is too dear keeps kTerms and turns red. Both texts get the price and the
      // land.
      terms.SetTextFormatId(fits ? kTerms : kNoRoom,
                            {GameText::BigNumber(plan.Price()), plan.Land()});
      terms.SetColor(fits && canPay ? kQuiet : GameHelper::QualityColor(6));
    }
  }

  void ShowBuildings(const Place& place) {
    const int32_t used = place.land->UsedLand(), land = place.land->Land();
    Get<TextCtrl>("textLand")->SetTextFormat({used, land});
    // The casts keep the fraction, which whole numbers would drop: 30 used of 120 fills 0.25. The
    // lower bound of 1 avoids a division by zero where a place has no land.
    Get<engine::Image>("used")->SetFillAmount(static_cast<float>(used) /
                                              static_cast<float>(std::max(land, 1)));
    std::vector<Ref<Building>> buildings;
    for (Building* building : place.self->Buildings()) buildings.emplace_back(building);
    Get<ListCtrl>("listBuilding")->UpdateData(buildings);
  }

  void OnThings(const Role& role, const Thing& thing) {
    // While it is being filled, asking who pays may still make that somebody, and his things.
    Place* place = isShown_ && Owner()->IsActiveInScene() ? FindPlace() : nullptr;
    if (!place) return;
    // A building gained or lost by the place alters its free land, so the offers are redrawn along
    // with the list. A change in the payer's money touches the offers alone.
    const bool isBuilding = place->self->Is(role) && thing.Kind() == ThingKind::Building;
    if (isBuilding) ShowBuildings(*place);
    if (isBuilding || (IsPayer(role, *place) && thing.tid == kMoneyId)) ShowOffers(*place);
  }

  // The land may have been used up, and the money spent, while the question was open.
  void Build(const BuildingPlan& plan) {
    Place* place = FindPlace();
    // This second refusal is silent, unlike the one in OnBtnBuild. It has to come before Pay, or a
    // plan that no longer fits would be paid for.
    if (!place || Refuses(*place, plan).text != 0) return;
    if (!Pay(*place, plan.Price())) return;
    const Ref<Thing> building = plan.Build(*place);
    if (building) Screen::Tip(3693, {building->Name()});
  }

  static constexpr engine::Color kQuiet{0xa8, 0x97, 0x7c, 0xff};

  std::vector<BuildingPlan> plans_;
  bool isShown_ = false;
};
// Objects at namespace scope in one file are made from top to bottom, so the base is registered
// before the two pages that name it as their parent. OnBtnBuild is registered here once for both.
const auto baseType = engine::Register<ConstructionPage, PageBase>("ConstructionPage")
                          .Methods<&ConstructionPage::OnBtnBuild>();

// The place pays out of its chest, and keeps to what it may have.
class UIPagePlaceBuild : public ConstructionPage {
 protected:
  Refusal Refuses(const Place& place, const BuildingPlan& plan) const override {
    // Tested before the land, so a plan that is neither allowed nor fits is refused with 3698, not
    // 3694.
    if (!plan.IsAllowedIn(place)) return {3698};
    return ConstructionPage::Refuses(place, plan);
  }
  int PayerNote() const override {
    constexpr int kFromTheCounter = 84722;
    return kFromTheCounter;
  }
  Role& GetPayer(Place& place) const override { return place.self->GetRole(); }
  bool IsPayer(const Role& role, const Place& place) const override { return place.self->Is(role); }
  std::string PriceNote(const Place& place, int32_t price) const override {
    return Trade::MeritLine(place, price);
  }
  bool Pay(Place& place, int32_t price) const override { return Trade::Pay(place, price); }
};
const auto placeType = engine::Register<UIPagePlaceBuild, ConstructionPage>("UIPagePlaceBuild");

// The player gives the place a building.
class UIPageBuildEquip : public ConstructionPage {
 protected:
  int PayerNote() const override {
    constexpr int kNoUpgrades = 84723;
    return kNoUpgrades;
  }
  // Refuses is not overridden on this page, so land is its only limit and IsAllowedIn is not
  // asked.
  Role& GetPayer(Place&) const override { return Player::Get(); }
  bool IsPayer(const Role& role, const Place&) const override { return role.IsPlayer(); }
  // Only the money comes from the player; Build still puts the building on the land of the place.
  bool Pay(Place&, int32_t price) const override { return Trade::Pay(Player::Get(), price); }
};
const auto playerType = engine::Register<UIPageBuildEquip, ConstructionPage>("UIPageBuildEquip");

// Buildings of one kind. A touch opens them.
class UIThingBuildItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const Building& building = *Entry<Building>();
    Get<engine::Image>("icon")->SetSprite(UIPlaceBuilding::PictureOf(building));
    Get<TextCtrl>("name")->SetTextRaw(building.Name());
    Get<TextCtrl>("num")->SetTextRaw(std::to_string(building.Land()));
    // One building shows no number. The text is set all the same, so it is right whenever the
    // label is visible.
    Get<TextCtrl>("count")->SetVisible(building.Count() > 1);
    Get<TextCtrl>("count")->SetTextFormat({building.Count()});
  }
  void OnSelect(const std::string&) override {
    if (const Place* place = UIPlaceMgr::PlaceOf(*this)) {
      UIPlaceBuilding::Open(*place, *Entry<Building>());
    }
  }
};
const auto itemType = engine::Register<UIThingBuildItem, ListCtrlItem>("UIThingBuildItem");

}  // namespace
