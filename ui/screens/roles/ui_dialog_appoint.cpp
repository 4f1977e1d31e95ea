/*
 * Fills one window about a person and opens it in several ways: to look, to deal with him, to
 * arrange a meeting or to start one. The static Show functions open the window by the person's id,
 * and OnShow sets everything up from that parameter; what they change on the returned dialog comes
 * afterwards and holds until the next show. The parts are drawn by small functions that read
 * role_, so role_ must be set first. Events about feelings and power redraw at once, while changed
 * things only raise a flag that UpdateLogic answers with one redraw. Joining the team and inviting
 * to the force both go through TakeAlong.
 */
#include "ui/screens/roles/ui_dialog_appoint.h"

#include <algorithm>
#include <utility>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/scene/animation.h"
#include "engine/ui/button.h"
#include "engine/ui/toggle.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/battle/loot.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/deeds/ratios.h"
#include "game/goals/inherit_system.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_visitors.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_command.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/outings.h"

// Lists the template parts and button handlers declared in the header. Parts fetched by name with
// Get, such as textAge, textCompany and togDrop, aren't fields and so don't stand here.
static const auto type =
    engine::Register<UIDialogAppoint, UIDialog>("UIDialogAppoint")
        .Fields<&UIDialogAppoint::list, &UIDialogAppoint::icon, &UIDialogAppoint::textPower,
                &UIDialogAppoint::textPlace, &UIDialogAppoint::textFeel,
                &UIDialogAppoint::textInvite, &UIDialogAppoint::btnTeam,
                &UIDialogAppoint::btnMakeLove, &UIDialogAppoint::btnInvite,
                &UIDialogAppoint::btnAttack, &UIDialogAppoint::goInteract>()
        .Methods<&UIDialogAppoint::OnBtnTalk, &UIDialogAppoint::OnBtnPlay,
                 &UIDialogAppoint::OnBtnLove, &UIDialogAppoint::OnBtnTeam,
                 &UIDialogAppoint::OnBtnInvite, &UIDialogAppoint::OnBtnGive,
                 &UIDialogAppoint::OnBtnAttack, &UIDialogAppoint::OnBtnBuy,
                 &UIDialogAppoint::OnBtnProperty>();

namespace {

// A thing that he carries. A press tells more of it.
class UICarried : public ListCtrlItem {
 public:
  // Fills the cell from its list entry, in the order ShowThings handed the things over.
  void OnInit() override {
    auto& thing = *Entry<Thing>();
    IconCtrl& icon = *Get<IconCtrl>("icon");
    icon.SetThing(&thing);
    // The cell may have shown this very thing before it was practised.
    const auto rank = thing.IconRank();
    // The number under the icon has two meanings: a thing with a rank shows its level, whatever
    // else shows how many there are. Level 5 with 2 stars gives 5 and 2; a pile of 12 without a
    // rank gives 12 and no star.
    icon.SetDown(rank ? rank->level : thing.Count());
    // Zero is set on purpose for things without a rank, so that a cell used before doesn't keep
    // the stars of its last thing.
    icon.SetStar(rank ? rank->star : 0);
    TextCtrl& name = *Get<TextCtrl>("name");
    name.SetTextRaw(thing.ConfigName());
    name.SetColor(GameHelper::QualityColor(thing.Quality()));
  }
};
const auto carriedType = engine::Register<UICarried, ListCtrlItem>("UICarried");

// An heir meets his parents before he was born.
std::string Title(const Role& role) {
  constexpr int32_t kMother = 86272, kFather = 86273;
  const std::string name = role.ConfigName();
  // Only a parent of the heir gets the longer title; then the sex in the traits chooses between
  // the two texts, with the name put into it.
  if (!Heirs().IsParent(role.tid)) return name;
  return GameConfig::Format(role.traits->Sex() == RoleSex::Female ? kMother : kFather, {name});
}

}  // namespace

// ---- opening ----

UIDialogAppoint* UIDialogAppoint::ShowRole(Role& role, int32_t positiveText,
                                           VoidCallback onPositive) {
  // The cast gives null both when no window came back and when it is of another class, so callers
  // have to check the result before they touch it.
  auto* dialog =
      dynamic_cast<UIDialogAppoint*>(GameHelper::ShowWindow("UIDialogAppoint", role.tid));
  if (!dialog) return nullptr;
  // With a plain id OnShow has set up the neutral button. Here it gives way to a pair: a negative
  // one that does nothing more, and the positive one with the caller's callback.
  dialog->btnNeutral->SetActive(false);
  dialog->SetNegativeButton("", {});
  dialog->SetPositiveButton(positiveText, std::move(onPositive));
  return dialog;
}

// Passes the plain id, so OnShow takes its branch without a meeting and leaves only the neutral
// button.
UIDialogAppoint* UIDialogAppoint::ShowInteract(Role& role) {
  return dynamic_cast<UIDialogAppoint*>(GameHelper::ShowWindow("UIDialogAppoint", role.tid));
}
// Opens the window with the price of a meeting on the positive button. A child can't be met this
// way: the window opens without that button, and onArrange is dropped.
UIDialogAppoint* UIDialogAppoint::ShowAppoint(Role& role, VoidCallback onArrange) {
  constexpr int kArrange = 87006, kLack = 85603;
  if (role.growth->IsChild()) return ShowInteract(role);
  UIDialogAppoint* dialog = ShowRole(role, 2004, std::move(onArrange));
  if (!dialog) return nullptr;
  const int32_t mind = AppointRecord::CostFor(role, AppointRecord::kStanding);
  // What is missing, zero or less when the player has enough. At a cost of 120 with 100 in hand it
  // is 20: the button names the 20 and is disabled. With 150 it is -30, and the button names the
  // full 120 and can be pressed.
  const int64_t lack = mind - Player::Get().mind->Total();
  dialog->textPositive->SetTextRaw(lack > 0 ? F(kLack, {GameText::BigNumber(lack)})
                                            : F(kArrange, {GameText::BigNumber(mind)}));
  // This stays on the button until OnShow enables it again for the next person.
  dialog->EnablePositiveButton(lack <= 0);
  return dialog;
}
// Differs from ShowAppoint in that no cost is compared here and the button keeps its fixed text.
UIDialogAppoint* UIDialogAppoint::ShowAppointed(Role& role, VoidCallback onMeeting) {
  return ShowRole(role, 2007, std::move(onMeeting));
}
// The switch has to come after the window was shown, since OnShow sets the same part by itself.
UIDialogAppoint* UIDialogAppoint::ShowOnly(Role& role) {
  UIDialogAppoint* dialog = ShowInteract(role);
  if (dialog) dialog->SetInteractable(false);
  return dialog;
}

// Shows or hides the whole group of things to do together; the buttons in it keep their own state.
void UIDialogAppoint::SetInteractable(bool on) { goInteract->SetActive(on); }

// ---- showing ----

void UIDialogAppoint::Init() {
  UIDialog::Init();
  Get<engine::Toggle>("togDrop")->onValueChanged.Add(Hears(this, [this](bool on) {
    showDrop_ = on;
    ShowThings();
  }));
  // The first two of these handlers look whether the event concerns the person shown; a better
  // piece of equipment names nobody here, so it just asks for a redraw of the things.
  Handle("player_feel", Hears(this, &UIDialogAppoint::OnPlayerFeel));
  Handle("role_set_thing", Hears(this, &UIDialogAppoint::OnSetThing));
  Handle("role_set_power", Hears(this, &UIDialogAppoint::OnSetPower));
  Handle("equip_up", Hears(this, [this] { thingsChanged_ = IsShowing(); }));
}

void UIDialogAppoint::OnShow() {
  UIDialog::OnShow();
  // Starts from no buttons at all, since the last show may have left others; each branch below
  // then brings back those it needs.
  for (const auto& button : {btnNegative, btnNeutral, btnPositive}) button->SetActive(false);
  EnablePositiveButton(true);
  constexpr int kFightFor = 84812;
  const auto* meeting = Param().As<engine::List>();  // who, what to do, and the mind it takes
  // The id comes from the first entry of the list, or is the parameter itself.
  Role& role = Role::Get(meeting ? engine::ToText(meeting->items.at(0)) : ParamString());
  if (meeting) {
    Get<engine::Animator>("answers")->Play("come");  // one more step isn't a challenge
    SetNegativeButton("", {});
    const std::string mind = GameText::BigNumber(meeting->items.at(2).AsInt());
    // The closure keeps its own callback, so the press doesn't depend on the parameter list still
    // being there.
    SetPositiveButton(F(kFightFor, {mind}),
                      [fight = meeting->items.at(1).AsCallback()] { fight({}); });
  } else {
    SetNeutralButton("", {});  // closes it
  }
  // From here on the Show functions may be called, for they all read role_. It is weak because the
  // person can vanish while the window is open; UpdateLogic then hides it.
  role_ = Weak<Role>(&role);
  SetTitle(Title(role));
  icon->SetSprite(GameHelper::Face(role, Portrait::Crop::Bust));
  ShowPower();
  ShowPlace();
  // Set silently, because ShowThings follows anyway and the toggle's own handler would call it
  // too.
  Get<engine::Toggle>("togDrop")->SetIsOnSilently(showDrop_);
  ShowThings();
  // Must come before ShowFeeling, which looks at whether the invite button is active.
  ShowButtons();
  ShowFeeling();
  // Some rows stand for a place and not for a person. Those have no feeling, no age and nothing to
  // do together.
  const bool isPlace = ConfigText::IsSpecialPlace(role.Row());
  textFeel->Owner()->Parent()->SetActive(!isPlace);
  TextCtrl& age = *Get<TextCtrl>("textAge");
  const int32_t bonds = Relations().KindOf(Player::Get(), role);
  // A bit test: one shared bit with kGrowOldTogether is enough for the age to be shown.
  const bool getsOlder = role.IsPlayer() || (bonds & RelationKindText::kGrowOldTogether);
  age.Owner()->Parent()->SetActive(!isPlace && getsOlder);
  age.SetTextFormat({role_->growth->Age()});
  SetInteractable(!isPlace);

  UIBackground::Display(*this, true);
  isNew_ = true;
}

// The counterpart of the last call on the background in OnShow.
void UIDialogAppoint::OnHide() { UIBackground::Display(*this, false); }

// His own, and that of all who would fight at his side.
void UIDialogAppoint::ShowPower() {
  constexpr int kWith = 86162;
  constexpr size_t kMostNames = 3;
  textPower->SetTextFormat({GameText::BigNumber(role_->Power())});
  const RoleList others = Role::FindAll(role_->team->MemberIds());
  TextCtrl& company = *Get<TextCtrl>("textCompany");
  company.Owner()->SetActive(!others.empty());
  // The sum of his own power and that of his team: 500 and 800 make 1300. With no one at his side
  // the line is hidden.
  const int64_t power = role_->Power() + role_->team->Power();
  company.SetTextFormatId(kWith,
                          {GameText::People(others, kMostNames), GameText::BigNumber(power)});
}

// Builds the text from his home, and adds where he is now only if that is elsewhere. Without a
// home it depends on whether he belongs to a force.
void UIDialogAppoint::ShowPlace() {
  constexpr int kHereToday = 87001, kPrisoner = 87002, kHomeless = 84704;
  const std::string home = role_->location->ClassId(), now = role_->location->PosId();
  const std::string& prison = role_->location->PrisonId();
  const Place* here = Game().FindPlace();
  std::string text = !home.empty()                  ? Place::NameOf(home)
                     : Force::Of(*role_) != nullptr ? S(5454)
                                                    : S(kHomeless);
  // Prison comes first and replaces the whole text, home included.
  if (!prison.empty()) {
    const Place& place = Place::Get(prison);
    text = F(kPrisoner, {place.Name(), Force::NameOf(place)});
  } else if (here && here->visitors->Has(*role_)) {
    // A visitor to the player's present place who lives there gets no addition, and the next
    // branch isn't tried for him either.
    if (here->tid != home) text += S(kHereToday);
  } else if (!now.empty() && now != home) {
    text += F(5453, {Place::NameOf(now)});
  }
  textPlace->SetTextRaw(text);
}

void UIDialogAppoint::ShowThings() {
  // Cleared before the list is read, so that a change reported later asks for a new redraw.
  thingsChanged_ = false;
  ThingList things = showDrop_ ? Loot::Preview(*role_) : role_->things->All(ThingKind::AllCanSee);
  std::erase_if(things, [](const Ref<Thing>& thing) { return thing->tid == kExpId; });
  GameHelper::SortThings(things);
  list->UpdateData(things);
}

void UIDialogAppoint::ShowButtons() {
  ShowTeamAndInvite();
  // Being lovers isn't enough; Acts must allow it as well.
  btnMakeLove->SetActive((Relations().KindOf(Player::Get(), *role_) & kLover) != 0 &&
                         Acts::CanBeLovers(Player::Get(), *role_));
  btnAttack->SetActive(!role_->growth->IsChild());
}

// Friends and family come along from anywhere. Others must be won over first.
void UIDialogAppoint::ShowTeamAndInvite() {
  // The two buttons are never active together: one's own people can only join the team, and a
  // close outsider isn't offered the invitation. A friend who fits but for a full team (4182)
  // still gets the button, and OnBtnTeam then tells him why not.
  const Role &role = *role_, &player = Player::Get();
  const bool isOurs = Player::InForce(role);
  const bool isHere = isOurs && !player.team->Has(role) && !role.location->IsInPrison() &&
                      role.location->PosId() == player.location->PosId();
  constexpr int32_t kTeamIsFull = 4182;  // which he hears when he asks
  const int32_t whyNot = Acts::WhyNotInTeam(player, role);
  const bool isClose = !isOurs && RelationKindText::IsGood(Relations().KindOf(player, role)) &&
                       (whyNot == 0 || whyNot == kTeamIsFull);
  btnTeam->SetActive(isHere || isClose);
  btnInvite->SetActive(!isOurs && !isClose && Player::FindForce() != nullptr);
}

// How he feels for the player, and whether he would follow him.
void UIDialogAppoint::ShowFeeling() {
  const Role& player = Player::Get();
  textFeel->SetTextFormat({Relations().Feel(*role_, player)});
  const bool isBusy = player.command->IsBusy();
  const int32_t refusal = Ratios::InviteRoleSimple(player, *role_).refusal;
  // A refusal counts as no chance, and the full ratio isn't even asked for.
  const float chance = refusal ? 0 : Ratios::InviteRole(player, *role_).ratio;
  // Held between 0 and 1 and cut to whole percent: 0.25 gives 25, 1.3 gives 100, and 0.004 gives
  // 0, which leaves the button disabled.
  const int32_t percent = engine::Truncate(std::clamp(chance, 0.f, 1.f) * 100);
  btnInvite->Get<engine::Button>()->SetInteractable(!isBusy && percent > 0);  // not in vain
  textInvite->SetVisible(btnInvite->IsActive());
  const std::string answer =
      refusal ? F(5477, {S(refusal)}) : F(5473, {std::to_string(percent) + "%"});
  // Whom nobody talks round still walks along with a friend.
  constexpr int32_t kAFriendWould = 84709;
  // Leaders of a force, prisoners and children don't get the hint about a friend, even at 0
  // percent.
  const bool canBeWon =
      !Force::IsLeader(*role_) && !role_->location->IsInPrison() && !role_->growth->IsChild();
  // A busy player reads only that, whatever the chance is.
  textInvite->SetTextRaw(isBusy                    ? S(5189)
                         : percent < 1 && canBeWon ? F(kAFriendWould, {answer})
                                                   : answer);
}

// ---- what changes while it is open ----

void UIDialogAppoint::UpdateLogic() {
  // Of gifts the guide speaks only where they can be given, which is settled after OnShow.
  if (std::exchange(isNew_, false) && goInteract->IsActive()) App::Data()->GuideStart(301);
  if (!role_) {
    if (IsShowing()) Hide();  // he is no more
  } else if (thingsChanged_) {
    ShowThings();
  }
}

void UIDialogAppoint::OnPlayerFeel(const RelationRecord& record) {
  // Only his own record counts, and only while the window is open; OnShow reads everything afresh
  // anyway.
  if (!role_ || record.OwnerId() != role_->tid || !IsShowing()) return;
  ShowTeamAndInvite();  // a new friend comes along unasked
  ShowFeeling();
}
void UIDialogAppoint::OnSetThing(const Role& role) {
  // Only marks the list, as many things may change within one frame.
  if (&role == role_.get() && IsShowing()) thingsChanged_ = true;
}
void UIDialogAppoint::OnSetPower(const Role& role) {
  if (&role == role_.get() && IsShowing()) ShowPower();
}

// ---- buttons ----

void UIDialogAppoint::OnBtnTalk() { PlayerActs::Talk(*role_); }
void UIDialogAppoint::OnBtnPlay() { Outings::SpendDay({role_.get()}); }
void UIDialogAppoint::OnBtnLove() { Outings::SpendNight({role_.get()}); }

void UIDialogAppoint::OnBtnTeam() {
  // Asked again at the press, since the button is also there when the team is full. The reason is
  // itself the id of the text shown, and 0 means that nothing is in the way.
  const int32_t whyNot = Acts::WhyNotInTeam(Player::Get(), *role_);
  if (whyNot != 0) return Screen::Tip(whyNot, {role_->Name()});
  // A lambda without captures, because TakeAlong takes a plain function with one argument and
  // AddTeamMember needs the player too.
  TakeAlong([](Role& role) { PlayerActs::AddTeamMember(Player::Get(), role); });
}
void UIDialogAppoint::OnBtnInvite() { TakeAlong(&PlayerActs::InviteToForce); }

void UIDialogAppoint::TakeAlong(void (*ask)(Role& role)) {
  // Handed to Outings to be run later, so role_ is checked again. Afterwards he may belong to the
  // player or be elsewhere, hence place, buttons and chance are redrawn, the buttons before the
  // chance.
  const auto go = [this, ask] {
    if (!role_) return;
    ask(*role_);
    ShowPlace();
    ShowTeamAndInvite();
    ShowFeeling();
  };
  Outings::TakeAlong({role_.get()}, {this, go});
}

void UIDialogAppoint::OnBtnGive() { GameHelper::ShowWindow("UIRoleGive", role_->tid); }

void UIDialogAppoint::OnBtnAttack() {
  // While this mark is on him the press only brings a message, and the attack window stays closed.
  if (Relations().marks->Has(RoundMark::Attack, *role_)) return News::Bad(3230, {}, role_->Name());
  GameHelper::ShowWindow("UIRoleAttack", role_->tid);
}

void UIDialogAppoint::OnBtnBuy() { GameHelper::ShowWindow("UIRoleShop", ";" + role_->tid); }
void UIDialogAppoint::OnBtnProperty() { GameHelper::ShowRole(role_->tid); }
