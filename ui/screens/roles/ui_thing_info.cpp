/*
 * Opens the story of one thing and lists the sources from which another can be had. ShowThing puts
 * the thing into a static reference before it opens the window, and OnShow fills everything from
 * there: an embedded thing cell, the text, the lesson button and the list of sources. A press on a
 * source hides the window and leads to the place it names. The lesson button hides it too, then
 * uses the skill or starts learning it.
 */
#include "ui/screens/roles/ui_thing_info.h"

#include <utility>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/trade.h"
#include "game/goals/thing_source.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/shop_system.h"
#include "game/things/thing_factory.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/thing_actions.h"
#include "ui/screens/roles/ui_property_thing.h"
#include "ui/screens/roles/ui_thing_item.h"

static const auto type = engine::Register<UIThingInfo, UIWindow>("UIThingInfo")
                             .Fields<&UIThingInfo::item, &UIThingInfo::desc, &UIThingInfo::list>()
                             .Methods<&UIThingInfo::OnBtnLearn>();

namespace {

// So many whole names as there is room for.
std::string Shortened(const std::string& names, int maxChars) {
  constexpr int kAndOthers = 85100;
  if (std::cmp_less_equal(engine::text::Length(names), maxChars)) return names;
  const std::string comma = GameText::List({"", ""});
  // The limit counts characters but rfind counts bytes, so it is converted first. The cut falls on
  // the last separator that starts at or before the limit: with ", " between the names, "Ann, Bob,
  // Cid" and a limit of 6 give "Ann" before the closing words are added.
  const size_t end =
      names.rfind(comma, engine::text::ByteOffset(names, static_cast<size_t>(maxChars)));
  // A first name that is longer than the limit has no separator to cut at, so the names stay
  // whole.
  return end == names.npos ? names : GameConfig::Format(kAndOthers, {names.substr(0, end)});
}

// Gives a source the Object base that a list entry has here. It holds the source by value, so it
// doesn't depend on the vector in OnShow from which it was taken.
struct SourceEntry : Object {
  explicit SourceEntry(ThingSource source) : source(std::move(source)) {}
  ThingSource source;
};

class UIThingInfoItem : public ListCtrlItem {
 public:
  int maxDescLength = 32;

  void OnInit() override {
    const ThingSource& source = Entry<SourceEntry>()->source;
    Get<TextCtrl>("name")->SetTextRaw(ThingSourceIndex::GetKindText(source.kind));
    const std::string names = ThingSourceIndex::GetSourceNames(source.kind, source.param);
    Get<TextCtrl>("desc")->SetTextRaw(Shortened(engine::text::WithoutTags(names), maxDescLength));
    CommonUtil::GetChild(Owner(), "go", true)->SetActive(!JustHappens());
  }
  void OnSelect(const std::string&) override {
    if (JustHappens()) return;
    UIWindow* info = Window();
    // The window and the target are both fetched before Hide, so nothing has to be read from the
    // cell once the page is gone.
    const auto [window, param] = ThingSourceIndex::GetOpenTarget(Entry<SourceEntry>()->source);
    info->Hide();
    if (window.empty()) return;
    // He has paid for the dungeon, or the market, that he would leave.
    const bool hasPaid = App::UI()->IsShowing("UIMap") || App::UI()->IsShowing("UIMarket");
    if (window == "UIGame" && hasPaid) return;
    // Whatever lay over the page would lie below it.
    if (window == "UIGame") App::UI()->HideLevel(window, UILayer::Default);
    GameHelper::ShowWindow(window, param);
  }

 private:
  // An event leads nowhere, so the same test hides the "go" mark and makes a press do nothing.
  bool JustHappens() const { return Entry<SourceEntry>()->source.kind == ThingSourceKind::Event; }
};
const auto itemType = engine::Register<UIThingInfoItem, ListCtrlItem>("UIThingInfoItem")
                          .Fields<&UIThingInfoItem::maxDescLength>();

}  // namespace

void UIThingInfo::ShowThing(Thing& thing) {
  // A person is passed on before thing_ is touched, so the thing shown last stays in place.
  if (thing.Kind() == ThingKind::Role) return GameHelper::ShowRole(thing.tid);
  thing_ = &thing;
  GameHelper::ShowWindow("UIThingInfo");
}

void UIThingInfo::ShowThing(std::string_view id) {
  // An id for which nothing can be created opens no window. A thing made here has no other holder
  // in this function, and thing_ keeps it alive while it is shown.
  if (const Ref<Thing> thing = ThingFactory::Create(id)) ShowThing(*thing);
}

// Who has a skill may teach it, and one's own people practise theirs.
void UIThingInfo::ShowLesson() {
  constexpr int kPractise = 2020, kLesson = 86520;
  const Role* owner = thing_->FindOwner();
  const bool isOthers = thing_->Kind() == ThingKind::Skill && owner && !owner->IsPlayer();
  CommonUtil::GetChild(Owner(), "lesson", true)->SetActive(isOthers);
  if (!isOthers) return;
  // One who already has the skill, or whose pupil owns it, pays no fee: the button then offers
  // practice. Otherwise it names the fee for the lesson.
  const bool isKnown = Player::Get().things->Count(thing_->tid) > 0;
  Get<TextCtrl>("textLearn")
      ->SetTextRaw(isKnown || ThingActions::IsPupils(*thing_)
                       ? S(kPractise)
                       : F(kLesson, {Trade::LessonFee(*thing_)}));
}

void UIThingInfo::OnBtnLearn() {
  // This reference keeps the skill alive through Hide and the action after it, whatever becomes of
  // thing_ meanwhile.
  const Ref<Thing> skill = thing_;
  Hide();
  if (!skill->FindOwner()) return;
  ThingActions::IsPupils(*skill) ? ThingActions::Use(*skill) : ThingActions::Learn(*skill);
}

void UIThingInfo::OnShow() {
  GameHelper::PopIn(*Owner());
  if (!thing_) return;
  // This cell is part of the window and not of a list, so its life is played by hand: the reset
  // drops the events and texts of the last thing, then the new data goes in, and OnInit reads it.
  item->OnReset();
  item->showsProperty = true;
  item->data = thing_;
  item->OnInit();
  const Role* owner = thing_->FindOwner();
  const bool isHis = owner && owner->tid != ShopSystem::sellerId;  // else: how many the player has
  // A thing of the seller or of nobody shows how many of that id the player has. If the seller
  // offers 20 and the player carries 3, the cell says 3.
  item->num->SetTextFormatId(
      2028,
      {GameText::BigNumber(isHis ? thing_->Count() : Player::Get().things->Count(thing_->tid))});
  // What is part of somebody is neither counted nor to be had elsewhere.
  const bool isHad = thing_->Kind() != ThingKind::RoleState && thing_->Kind() != ThingKind::Talent;
  item->num->SetVisible(isHad);
  // This has to follow OnInit, which may have switched the button on for a thing of the player or
  // of a pupil.
  item->ShowUseButton(false);
  const std::string worth = UIPropertyThing::WorthOfGear(*thing_);
  desc->SetTextRaw(thing_->Desc() + (worth.empty() ? "" : "\n" + worth));
  ShowLesson();
  std::vector<Ref<SourceEntry>> sources;
  for (ThingSource& source : ThingSourceIndex::GetSources(*thing_)) {
    source.FillDesc();
    if (isHad) sources.push_back(Make<SourceEntry>(std::move(source)));
  }
  // The whole section goes when there is no source, which also covers states and talents, as none
  // is collected for them.
  CommonUtil::GetChild(Owner(), "sources", true)->SetActive(!sources.empty());
  list->UpdateData(sources);
}
