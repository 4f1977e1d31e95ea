/*
 * Runs the window for the buildings of one kind in a place, and the base of the pages inside it.
 * Open packs place and building into one text, OnShowBefore turns that into weak references, and
 * OnShow fills the window and switches on the page for the type. The page reads place and building
 * through its window and sets the window's buttons, so the references must be there before a page
 * becomes active. Raising and removing both ask first and check again after the yes.
 */
#include "ui/screens/places/ui_building.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/sprite.h"
#include "engine/scene/resources.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "framework/core/hears.h"
#include "game/buildings/building.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/game_helper.h"

static const auto type =
    engine::Register<UIPlaceBuilding, UIWindow>("UIPlaceBuilding")
        .Fields<&UIPlaceBuilding::btnNegative, &UIPlaceBuilding::btnPositive,
                &UIPlaceBuilding::goUpOver, &UIPlaceBuilding::textNegative,
                &UIPlaceBuilding::textPositive, &UIPlaceBuilding::textTitle, &UIPlaceBuilding::desc,
                &UIPlaceBuilding::head, &UIPlaceBuilding::textLevel, &UIPlaceBuilding::textCost,
                &UIPlaceBuilding::textChest, &UIPlaceBuilding::picture, &UIPlaceBuilding::pages>()
        .Methods<&UIPlaceBuilding::OnBtnNegative, &UIPlaceBuilding::OnBtnPositive,
                 &UIPlaceBuilding::OnBtnRemove>();
static const auto pageType = engine::Register<UIPageBuildBase, PageBase>("UIPageBuildBase")
                                 .Fields<&UIPageBuildBase::upDesc>();

void UIPlaceBuilding::Open(const Place& place, const Building& building) {
  GameHelper::ShowWindow("UIPlaceBuilding", place.tid + ";" + building.Key());
}

Ref<engine::Sprite> UIPlaceBuilding::PictureOf(const Building& building) {
  static constexpr const char* kPictures[] = {"hearth",  "long", "yard",   "lamp",
                                              "kitchen", "shed", "counter"};
  // The names stand in the order of BuildingType. A type beyond the last takes the last picture,
  // so 9 becomes 6, "counter". A negative type turns into a huge number in the cast and ends at 6
  // too.
  const auto index = std::clamp<size_t>(static_cast<size_t>(building.Type()), 0, 6);
  return engine::Resources::Load<engine::Sprite>(std::string("res://skin/map/") + kPictures[index]);
}

// ---- showing ----

void UIPlaceBuilding::Init() {
  UIWindow::Init();
  Handle("role_set_thing", Hears(this, &UIPlaceBuilding::OnThings));
  // OnPlaces takes nothing from these events and looks at the present state instead, so one
  // handler serves all three.
  for (const char* event : {"place_remove", "force_p_remove", "place_leader"}) {
    Handle(event, Hears(this, &UIPlaceBuilding::OnPlaces));
  }
}

void UIPlaceBuilding::OnShowBefore() {
  GameHelper::PopIn(*Owner());
  // A page left on from the last opening would not become active again, and so would not read the
  // new building.
  ShowPage(-1);
  const std::vector<std::string> param = engine::text::Split(ParamString(), ';');
  Place* place = Place::Find(param.front());
  place_ = Weak<Place>(place);
  // Without a place, a key or a thing under that key this is null, and the cast gives null for a
  // thing that is no building. building_ is then empty and OnShow hides the window.
  Thing* thing =
      place && param.size() > 1 ? place->self->GetRole().things->FindByKey(param[1]) : nullptr;
  building_ = Weak<Building>(dynamic_cast<Building*>(thing));
}

void UIPlaceBuilding::OnShow() {
  // The order matters: building_ is only set where a place was found, so place_ can be read after
  // that test.
  if (!building_ || !Player::Heads(*place_)) return Hide();
  Refresh();
}

void UIPlaceBuilding::Refresh() {
  textTitle->SetTextRaw(building_->Name());
  constexpr int kRests = 86000;
  desc->SetTextRaw(building_->IsAtWork() ? building_->ConfigDesc() : S(kRests));
  picture->SetSprite(PictureOf(*building_));
  ShowLevel();
  ShowChest();
  // Comes last, because the page's own Refresh reads the window's building and writes the button,
  // the level and the head over what is set here.
  ShowPage(static_cast<int>(building_->Type()));
}

// A page hears that it is shown when its object becomes active.
void UIPlaceBuilding::ShowPage(int index) {
  for (const auto& page : pages) page->SetActive(false);
  // An index without a page, such as -1 or a type past the end of the list, leaves them all off.
  if (index >= 0 && index < std::ssize(pages)) pages[static_cast<size_t>(index)]->SetActive(true);
}

void UIPlaceBuilding::OnChangeLanguage(const Args& args) {
  UIWindow::OnChangeLanguage(args);
  if (!IsShowing() || !building_) return;
  ShowPage(-1);
  Refresh();
}

void UIPlaceBuilding::ShowLevel() {
  const Building& building = *building_;
  const bool canRise = building.CanLevelUp();
  btnNegative->SetActive(canRise);
  goUpOver->SetActive(!canRise);
  textCost->SetVisible(canRise);
  textLevel->SetTextFormat({building.Level(), building.MaxLevel()});
  textCost->SetTextFormat({GameText::BigNumber(building.MoneyCost())});
}

// The price is red while the chest can't pay it.
void UIPlaceBuilding::ShowChest() {
  constexpr engine::Color kQuiet{0xa8, 0x97, 0x7c, 0xff};
  constexpr int kLacking = 6;  // a quality, for its colour
  // The chest is the money of the place's role. This also colours textCost, so it has to run again
  // whenever the price or the money changes.
  const int32_t money = place_->self->GetRole().money->Count();
  const bool canPay = GameHelper::HasEnough(money, building_->MoneyCost(), false);
  textChest->SetTextFormat({GameText::BigNumber(money)});
  textCost->SetColor(canPay ? kQuiet : GameHelper::QualityColor(kLacking));
}

void UIPlaceBuilding::ShowHead(int text, const Args& args) { head->SetTextFormatId(text, args); }

// ---- what changes behind it ----

void UIPlaceBuilding::OnThings(const Role& role) {
  if (!IsShowing() || !place_ || !place_->self->Is(role)) return;
  // The building may be destroyed, taken from its owner or down to a count of 0. In each case the
  // window closes before ShowChest reads it.
  if (!building_ || !building_->FindOwner() || building_->Count() < 1) return Hide();
  ShowChest();
}

void UIPlaceBuilding::OnPlaces() {
  // The place itself may be gone by now, so place_ is tested before Heads looks at it.
  if (IsShowing() && (!place_ || !Player::Heads(*place_))) Hide();
}

// ---- buttons ----

namespace {
void SetButton(engine::SceneObject& button, TextCtrl& label, int text) {
  button.SetActive(true);
  if (text != 0) label.SetText(text);
}
}  // namespace

void UIPlaceBuilding::SetNegativeButton(int text, VoidCallback callback) {
  SetButton(*btnNegative, *textNegative, text);
  // The pages share this button, and a new callback replaces that of the page shown before.
  negativeCallback_ = std::move(callback);
}
void UIPlaceBuilding::SetPositiveButton(int text, VoidCallback callback) {
  SetButton(*btnPositive, *textPositive, text);
  positiveCallback_ = std::move(callback);
}
void UIPlaceBuilding::OnBtnNegative() {
  if (negativeCallback_) negativeCallback_();
}
void UIPlaceBuilding::OnBtnPositive() {
  if (positiveCallback_) positiveCallback_();
}

void UIPlaceBuilding::OnBtnRemove() {
  const Building& building = *building_;
  const int32_t count = building.FindOwner()->things->Count(building.tid);
  // The last house has to stay: with a count of 1 the tip 4110 ends it, with 2 the question is
  // asked. Other types may go down to none.
  if (building.Type() == BuildingType::House && count <= 1) {
    return Screen::Tip(4110, {building.Name()});
  }
  Screen::Ask(
      {.text = F(4069, {building.Name()}), .no = "", .onYes = {this, &UIPlaceBuilding::RemoveOne}});
}

void UIPlaceBuilding::RemoveOne() {
  // Held by a Ref for the whole call, because the name is still needed after RemoveByKey has taken
  // the building from its owner.
  const Ref<Building> building = building_.get();
  if (!building || !building->FindOwner()) return;
  building->FindOwner()->things->RemoveByKey(building->Key());
  Screen::Tip(4070, {building->Name()});
  Hide();
}

// ---- pages ----

UIPlaceBuilding& UIPageBuildBase::GetWindow() const {
  // The cast is to a reference, so a page placed in any other kind of window throws std::bad_cast.
  return dynamic_cast<UIPlaceBuilding&>(*Window());
}

void UIPageBuildBase::OnActivate() {
  PageBase::OnActivate();
  Refresh();
}

void UIPageBuildBase::Refresh() {
  // SetNegativeButton turns the button on in any case. ShowLevel must follow, to turn it off again
  // where the building can't rise.
  GetWindow().SetNegativeButton(3074, {this, &UIPageBuildBase::OnBtnUpgrade});
  GetWindow().ShowLevel();
  ShowHead();
}

void UIPageBuildBase::OnBtnUpgrade() {
  const Building& building = Get();
  if (!building.CanLevelUp()) return;
  const auto level = static_cast<float>(building.Level());
  // What one building gains by the next level; the question tells the gain of all. If n goes from
  // 20 to 26, each is 6, and 5 buildings show 30.
  const int64_t each = int64_t{building.PropValue("n", level + 1)} - building.PropValue("n", level);
  Screen::Ask({.text = F(3731, {GameText::BigNumber(building.MoneyCost()), each * building.Count(),
                                S(upDesc)}) +
                       Trade::MeritLine(GetPlace(), building.MoneyCost()),
               .title = building.Name(),
               .no = "",
               .onYes = {this, &UIPageBuildBase::Upgrade}});
}

void UIPageBuildBase::Upgrade() {
  Building& building = Get();
  // Asked again, as things may have changed during the question. CanLevelUp stands first so that
  // nothing is paid at the top level, and the cost is read before SetLevel can alter it.
  if (!building.CanLevelUp() || !Trade::Pay(GetPlace(), building.MoneyCost())) return;
  building.SetLevel(building.Level() + 1);
  GetWindow().ShowLevel();
  // ShowLevel has written the price of the new level; this gives it the right colour for the money
  // that is left.
  GetWindow().ShowChest();
  Screen::Tip(3839);
  OnUpgraded();
}

int64_t UIPageBuildBase::FreeHands() const {
  // Widened before adding, so the sum can't overflow. With 40 idle and 25 at work here, 65 could
  // be put to work.
  return int64_t{GetPlace().people->Idle()} + Get().People();
}

void UIPageBuildBase::TellSaved(int32_t budget) const {
  constexpr int32_t kSaved = 3688, kOffHisMerit = 86313;
  // The saving is asked for as a negative sum, and the sign of the answer is turned round. If
  // LeaderContriFor gives -20, merit is 20 and the tip names it; at 0 or above the plain tip is
  // shown.
  const int32_t merit = -GetPlace().self->LeaderContriFor(-budget);
  merit > 0 ? Screen::Tip(kOffHisMerit, {GameText::BigNumber(merit)}) : Screen::Tip(kSaved);
}

int32_t UIPageBuildBase::ReadNumber(engine::InputField& field, int64_t most) {
  const int64_t typed = engine::ParseLong(field.Text()).value_or(0);
  // Text that is no number counts as 0. With a `most` of 50, 80 becomes 50 and -3 becomes 0. A
  // negative `most` is raised to 0, since std::clamp needs a lower bound that is not above the
  // upper.
  const int64_t number = std::clamp<int64_t>(typed, 0, std::max<int64_t>(most, 0));
  WriteNumber(field, number);
  return engine::Saturate(number);
}

void UIPageBuildBase::WriteNumber(engine::InputField& field, int64_t number) {
  field.SetTextSilently(std::to_string(number));
}
