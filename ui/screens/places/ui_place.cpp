/*
 * Shows a place with the people present in it, and offers what the player may do there, from
 * running it to travelling or attacking. OnShow finds the place by the window's parameter and
 * keeps it in place_, from which Refresh fills the texts, the list and the buttons. Events only
 * mark the window as out of date, and UpdateLogic then refreshes it once, however many came in.
 * Refresh also sets isHere, which the list items and the buttons read. Before an attack, and
 * before a journey that would leave a place empty, small functions each add their lines to a
 * question, and the deed waits for the player's yes.
 */
#include "ui/screens/places/ui_place.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/button.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/ai/force_strategy.h"
#include "game/battle/siege.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_positions.h"
#include "game/places/place_self.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/world_system.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/outings.h"
#include "ui/screens/places/membership.h"
#include "ui/screens/places/place_view.h"
#include "ui/screens/roles/ui_dialog_appoint.h"

static const auto type =
    engine::Register<UIPlace, UIDialog>("UIPlace")
        .Fields<&UIPlace::list, &UIPlace::icon, &UIPlace::land, &UIPlace::house, &UIPlace::flag,
                &UIPlace::textGoodType, &UIPlace::textFeel, &UIPlace::textHp, &UIPlace::textRole,
                &UIPlace::textPeople, &UIPlace::textGrain, &UIPlace::textPower,
                &UIPlace::officerObjs, &UIPlace::leaderObjs, &UIPlace::leaderObjsOther>()
        .Methods<&UIPlace::OnBtnFight, &UIPlace::OnBtnEnter, &UIPlace::OnBtnDiplo,
                 &UIPlace::OnBtnRole, &UIPlace::OnBtnBuild, &UIPlace::OnBtnSoldier,
                 &UIPlace::OnBtnSkill, &UIPlace::OnBtnMgr, &UIPlace::OnBtnBag, &UIPlace::OnBtnPlace,
                 &UIPlace::OnBtnForce, &UIPlace::OnBtnGive, &UIPlace::OnBtnProperty>();

namespace {

// OnShow starts this step at a place of the player's, and OnBtnBuild asks whether it is still
// running.
constexpr int32_t kOwnPlaceStep = 402;  // of the guide

// Somebody who belongs there. His head manages him, and the player has his own post to look after.
class UIPlaceMemberItem : public ListCtrlItem {
 public:
  // Reads UIPlace::isHere and so relies on Refresh having set it before the list gets its data.
  void OnInit() override {
    const PlaceMember& member = *Entry<PlaceMember>();
    const Role& role = member.GetRole();
    Get<engine::Image>("face")->SetSprite(GameHelper::Face(role, Portrait::Crop::Near));
    const bool hasOffice = member.ForcePosition() != ForcePositions::kNone;
    Get<TextCtrl>("name")->SetTextRaw(role.Name() + (hasOffice ? " " + member.Title() + " " : ""));
    constexpr int32_t kLoyaltyAndHealth = 3661, kHealth = 78771;
    const std::string health = GameText::BigNumber(role.body->Hp());
    // These two are shown without a loyalty.
    if (role.IsPlayer() || Force::IsLeader(role)) {
      Get<TextCtrl>("desc")->SetTextFormatId(kHealth, {health});
    } else {
      Get<TextCtrl>("desc")->SetTextFormatId(kLoyaltyAndHealth, {Loyalty::Of(role), health});
    }
    Get<TextCtrl>("num")->SetTextRaw(GameText::BigNumber(role.Power()));
    Get<engine::Image>("fighted")->Owner()->SetActive(member.IsLeader());
    // What somebody is busy with is told only of those in the player's own force.
    Get<TextCtrl>("doing")->SetTextRaw(Player::InForce(role) ? role.command->Name() : "");
    constexpr int32_t kOwnPost = 76323, kManage = 3071, kContact = 3142, kTalk = 3204;
    // The caption has to agree with what OnSelect does for the same button: both ask IsManaged
    // first and then isHere.
    Get<TextCtrl>("btnText")->SetText(!IsManaged(member) ? UIPlace::isHere ? kContact : kTalk
                                      : role.IsPlayer()  ? kOwnPost
                                                         : kManage);
    // The player's own row has no button while he is in no force, for he has no post to look after
    // then.
    const bool isStranger = role.IsPlayer() && !Player::InForce(role);
    GetChild<engine::Image>("btn", true)->Owner()->SetActive(!isStranger);
  }
  void OnSelect(const std::string& button) override {
    const Ref<Role> role = &Entry<PlaceMember>()->GetRole();
    // Only the button leads to managing. A click elsewhere on the row goes on to the cases below,
    // even for a member who is managed.
    if (button == "btn" && IsManaged(*Entry<PlaceMember>())) {
      GameHelper::ShowWindow("UIPlaceRole", role->tid);
      return;
    }
    if (role->IsPlayer()) return GameHelper::ShowRole("");
    // On the spot the row and the button do the same. From afar the button goes out to meet him,
    // and the row merely shows him.
    if (UIPlace::isHere) {
      UIDialogAppoint::ShowInteract(*role);
    } else if (button == "btn") {
      Outings::Drink(*role);
    } else {
      UIDialogAppoint::ShowOnly(*role);  // nobody shouts across the valley
    }
  }

 private:
  // The player counts as managed once he is in a force. For others he must head the place and they
  // must not stand above him, so that nobody manages his superiors.
  static bool IsManaged(const PlaceMember& member) {
    const Role& role = member.GetRole();
    if (role.IsPlayer()) return Player::InForce(role);
    return Player::Heads(member.GetPlace()) && !Player::IsAbove(role);
  }
};
const auto itemType = engine::Register<UIPlaceMemberItem, ListCtrlItem>("UIPlaceMemberItem");

}  // namespace

void UIPlace::Init() {
  UIDialog::Init();
  for (const char* event :
       {"player_class", "place_m_add", "place_m_remove", "place_member_type",
        "place_member_type_value", "place_member_contri", "player_feel", "place_name",
        "force_p_add", "place_soldier", "role_set_hp", "cmd_add", "cmd_rm", "role_cmd"}) {
    // One handler serves all these events, as it doesn't care what they carry: any of them may
    // change something on show.
    Handle(event, Hears(this, &UIPlace::OnChanged));
  }
  // Other places may vanish without closing this window, so the one removed is compared with the
  // one shown.
  Handle("place_remove", Hears(this, [this](const Place& place) {
           if (&place == place_.get()) Hide();
         }));
}

// While hidden the window needs no mark, because OnShow refreshes it anyway.
void UIPlace::OnChanged() { isDirty_ = IsShowing(); }

void UIPlace::UpdateLogic() {
  if (isDirty_) Refresh();
}

void UIPlace::OnShow() {
  UIDialog::OnShow();
  touchHide = true;
  place_ = Place::Find(ParamString());
  // The place may not be found. The window then closes before anything reads place_.
  if (!place_) return Hide();
  Refresh();
  App::Data()->GuideStart(401);
  if (Player::Has(*place_)) App::Data()->GuideStart(kOwnPlaceStep);
}

void UIPlace::OnChangeLanguage(const Args& args) {
  UIDialog::OnChangeLanguage(args);
  isDirty_ = IsShowing();
}

void UIPlace::Refresh() {
  isDirty_ = false;
  if (!place_) return;
  const Place& place = *place_;
  SetTitle(place.ConfigName());
  SetContent(ConfigText::Desc(place.Row()));
  const Force* force = Force::Of(place);
  const Role* leader = force ? force->FindLeader() : nullptr;
  textGoodType->SetTextRaw(force ? force->Name() : S(3209));
  // How the lord feels about the player is shown only if there is a lord and he is somebody else.
  // Otherwise the row is hidden, and the 0 below is never seen.
  const bool isStranger = leader && !leader->IsPlayer();
  textFeel->Owner()->Parent()->SetActive(isStranger);
  textFeel->SetTextFormat({isStranger ? Relations().Feel(*leader, Player::Get()) : 0});
  textHp->SetTextFormat({place.land->Durable()});
  textPeople->SetTextFormat({GameText::BigNumber(place.people->Soldier())});
  // At a place of his own the player is no attacker, and null is handed over instead.
  const Role* attacker = Player::Has(place) ? nullptr : &Player::Get();
  textPower->SetTextFormat({GameText::BigNumber(Siege::DefendingPower(*place_, attacker))});
  ShowGrain(force);
  ShowView(place);

  // Sorted before the list is taken, since the first of those present also lends his face to the
  // icon.
  place_->members->Sort();
  const MemberList members = place.members->Present();
  icon->Owner()->SetActive(!members.empty());
  if (!members.empty()) icon->SetSprite(GameHelper::Face(members.front()->GetRole()));
  // Must be set before UpdateData, whose items read it, and before UpdateButtons. A place of his
  // own counts as here even when he is far away.
  isHere = Player::Has(place) || place.tid == Game().PlaceId();
  list->UpdateData(members);
  Owner()->FindChild("nobody", true)->SetActive(members.empty());
  textRole->SetTextFormat({members.size()});
  UpdateButtons();
  isDirty_ = false;  // to be counted they have lined up, which changes nothing
}

// What all who serve eat, for him who has to buy it.
void UIPlace::ShowGrain(const Force* force) {
  const Role* leader = force ? force->FindLeader() : nullptr;
  const bool isOurs = leader && leader->IsPlayer();
  textGrain->Owner()->Parent()->SetActive(isOurs);
  if (!isOurs) return;
  // Widened before the subtraction, so that large amounts can't overflow. With an income of 500
  // and a need of 380 the change is 120 and gets a plus, while zero gets none.
  const int64_t change = int64_t{force->budget->FoodIncome()} - force->budget->FoodNeed();
  textGrain->SetTextFormat({GameText::BigNumber(leader->food->Count()),
                            (change > 0 ? "+" : "") + GameText::BigNumber(change)});
}

void UIPlace::ShowView(const Place& place) {
  PlaceView::Show(place, *land, *house);
  const Force* force = Force::Of(place);
  flag->Owner()->SetActive(force);
  if (!force) return;
  engine::Color color;
  // The flag keeps its colour when the text of the force's can't be read as one.
  if (engine::text::ParseColor(Force::ColorOf(force->tid), color)) flag->SetColor(color);
}

void UIPlace::UpdateButtons() {
  constexpr int kStay = 79600, kGo = 79601, kNoRoad = 88100, kSeason = 87010, kYear = 87011;
  const bool isOwn = Player::Has(*place_);
  const auto show = [](const auto& objects, bool on) {
    for (const auto& object : objects) object->SetActive(on);
  };
  // Those who command and those who head the place have sets of objects of their own, and a third
  // set is for a visitor at somebody else's place.
  show(officerObjs, Player::Commands(*place_));
  show(leaderObjs, Player::Heads(*place_));
  show(leaderObjsOther, !isOwn && isHere);
  Owner()->FindChild("BtnBag", true)->SetActive(isOwn);
  Owner()->FindChild("BtnPlace", true)->SetActive(!place_->Levels().empty());
  constexpr int kMembership = 79615, kJoin = 79618;
  // This button, like the others here, is looked up by its name, so the template must keep these
  // names.
  engine::SceneObject& enter = *Owner()->FindChild("BtnEnter", true);
  enter.SetActive(isHere && place_->Kind() == PlaceKind::Class);
  const bool belongs = isOwn || Place::Of(Player::Get()) == place_.get();
  enter.Get<engine::Button>()->SetCaption(S(belongs ? kMembership : kJoin));
  Owner()->FindChild("BtnGive", true)->SetActive(Force::Of(*place_) && !isOwn);
  // Not the same as isHere, which is also true for a place of his own seen from afar. Travelling
  // goes by where he really stands.
  const bool isThere = place_->tid == Game().PlaceId();
  // Where he already stands he can stay, so no road is needed.
  const bool hasRoad = isThere || World().AreLinked(Game().PlaceId(), place_->tid);
  EnablePositiveButton(hasRoad);
  // This text has no gap for the season or year, and so it returns before the format is set.
  if (!hasRoad) return textPositive->SetText(kNoRoad);
  textPositive->SetTextFormatId(isThere ? kStay : kGo,
                                {S(GameSmall::IsEasyMode() ? kSeason : kYear)});
}

// ---- buttons ----

// A lord takes all along who are with him. What that means when nobody stays at his place; else
// empty. Who travels every round hears it once of each, and again when an army is coming.
static std::string LeftBehind(const Place& target) {
  constexpr int32_t kNobodyStays = 85612, kArmyComes = 85038, kLosesHisLife = 85511;
  constexpr std::string_view kTold = "told_empty";
  Place* here = Game().FindPlace();
  const Force* force = Player::FindForce();
  // Only a leader of a force who goes from one place to another leaves something behind. Anybody
  // else gets the empty text, and travels without a question.
  if (!here || here == &target || !force || !Force::IsLeader(Player::Get())) return {};
  // Those in his team go with him, and those who are leaving by themselves won't stay either.
  const auto leaves = [](const PlaceMember* member) {
    return Player::InTeam(member->GetRole()) || World().IsLeaving(member->GetRole());
  };
  // Also true when nobody is present at all, since all_of holds for an empty list.
  const bool isLeft = std::ranges::all_of(here->members->Present(), leaves);
  if (!isLeft || !force->places->Has(*here)) return {};
  const bool isThreatened = ForceStrategy::IsThreatened(*here);
  // Without a threat the warning is dropped if this place has had it before or the force is at
  // peace. A threat overrides both.
  if (!isThreatened && (here->GetAttr(kTold) > 0 || force->strategy->IsInPeace())) return {};
  here->SetAttr(kTold, 1);
  Ids lines{GameConfig::Format(kNobodyStays, {here->Name()})};
  if (isThreatened) lines.push_back(GameConfig::Text(kArmyComes));
  const bool isLast = force->places->PlaceIds().size() == 1;
  // Losing the last place has a further price, except in easy mode.
  if (isLast && !GameSmall::IsEasyMode()) lines.push_back(GameConfig::Text(kLosesHisLife));
  return engine::text::Join(lines, "\n");
}

void UIPlace::OnBtnPositive() {
  // Kept apart from place_, because the callback may run much later and hides the window before it
  // travels.
  const Ref<Place> target = place_.get();
  const VoidCallback go(this, [this, target] {
    Hide();
    if (target) World().GoToPlace(*target);
  });
  const std::string question = target ? LeftBehind(*target) : "";
  // With nothing to warn of, the same callback runs at once that would otherwise wait for his yes.
  if (question.empty()) return go();
  Screen::Ask({.text = question, .no = "", .onYes = go});
}

// A crowd that is strong enough needn't hear what it costs to be one.
static std::string Odds(int64_t own, int64_t even, size_t people) {
  // The likely power is 1.15 times the even one: 1000 gives 1150. Three people with 1100 get the
  // text for a crowd, with 1200 the other one. One or two people always get the other one.
  constexpr int32_t kCrowd = 84101, kFew = 85613;
  constexpr float kLikely = 1.15f;
  const int64_t likely = engine::TruncateLong(static_cast<float>(even) * kLikely);
  return GameConfig::Format(people > 2 && own < likely ? kCrowd : kFew,
                            {GameText::BigNumber(even), GameText::BigNumber(likely)});
}

// Counted in sieges: when the first defender had 0.4 times the power of an attacker, on average,
// walls of 1000 took a seventh of their health, and at 1.4 times they felled four of ten. Walls of
// 500 did so at twice these.
static int32_t WhatWallsDo(int32_t walls, int64_t first, int64_t attacker) {
  constexpr int32_t kStrike = 85505, kTakeMuch = 85608, kFellMost = 85609;
  // Scaled to walls of 1000, so that half the walls need twice the defender. A first defender of
  // 1000 behind walls of 500 counts as 500; against an attacker of 1000 that lies between 400 and
  // 1400 and gives kTakeMuch. A value right on a limit gets the graver text.
  const float strike = static_cast<float>(first) * static_cast<float>(walls) / 1000;
  const float power = static_cast<float>(attacker);
  return strike < 0.4f * power ? kStrike : strike < 1.4f * power ? kTakeMuch : kFellMost;
}

// Of those who live there, and may be at home again when an army arrives.
static int64_t PowerAway(const Place& place) {
  int64_t power = 0;
  // Goes through all members, as those who are present would leave out the very ones wanted.
  // Prisoners aren't counted, for they won't be home in time.
  for (const PlaceMember* member : place.members->All()) {
    const Role& role = member->GetRole();
    if (!member->IsAtPlace() && !role.location->IsInPrison()) power += role.Power();
  }
  return power;
}

// Of those who are still there, but on the road.
static int64_t PowerLeaving(const Place& place) {
  int64_t power = 0;
  // The counterpart of PowerAway: these are still among those present, yet may be gone before an
  // army arrives.
  for (const PlaceMember* member : place.members->Present()) {
    const Role& role = member->GetRole();
    if (World().IsLeaving(role)) power += role.Power();
  }
  return power;
}

// Who would come for it next: the strong ones around it, unless their lords are his friends.
static Ids StrongNeighbours(const Place& place, int64_t own) {
  Ids names;
  for (const std::string& id : World().NeighbourIds(place.tid)) {
    const Place* next = Place::Find(id);
    const Force* force = next ? Force::Of(*next) : nullptr;
    const Role* lord = force ? force->FindLeader() : nullptr;
    // Only a force with at least twice the army's power counts as strong: against 3000 it takes
    // 6000. A neighbour without a lord, or one who is the player himself, is no danger.
    if (!lord || lord->IsPlayer() || force->TotalPower() < 2 * own) continue;
    if (Player::IsLikedBy(*lord)) continue;
    // A force can hold several of the places around and is still named once.
    if (std::ranges::find(names, force->Name()) == names.end()) names.push_back(force->Name());
  }
  return names;
}

// The lord there, when he marches on no place of the player's because he likes him.
static const Role* FindFriend(const Place& target) {
  // The friendship only matters when the player leads a force himself, so for anybody else there
  // is no friend to lose.
  const Force* force = Force::IsLeader(Player::Get()) ? Force::Of(target) : nullptr;
  const Role* lord = force ? force->FindLeader() : nullptr;
  return lord && Player::IsLikedBy(*lord) ? lord : nullptr;
}

// Empty for a player without a force. The lines come in a fixed order, lost fame first, and each
// is added only if it applies.
Ids UIPlace::CostsOfWar(const Place& target) {
  constexpr int32_t kFame = 85507, kHoldsBack = 85610, kEndsPeace = 85602;
  const Force* force = Player::FindForce();
  if (!force) return {};
  Ids lines;
  if (const int32_t fame = target.land->FameLost(*force); fame > 0) {
    lines.push_back(F(kFame, {-fame}));
  }
  if (const Role* lord = FindFriend(target)) lines.push_back(F(kHoldsBack, {lord->Name()}));
  // The end of peace concerns only a force that the player leads and that holds at least one
  // place.
  const bool hasHouse = force->LeaderId() == kPlayerId && !force->places->PlaceIds().empty();
  if (hasHouse && force->strategy->IsInPeace()) lines.push_back(S(kEndsPeace));
  return lines;
}

// Who conquers a place, lives there.
static std::string ForHisLord(const Force& force, const Role& attacker) {
  constexpr int32_t kForHim = 85508;
  // The home is looked up for the player alone. For any other attacker the home and the position
  // stay empty and the contribution is 0, though the name of the force is still told.
  const Place* home = attacker.IsPlayer() ? Place::Of(attacker) : nullptr;
  const PlaceMember* member = home ? home->members->Find(attacker) : nullptr;
  return GameConfig::Format(kForHim, {force.Name(), member ? home->Name() : "",
                                      member ? home->positions->Name(*member) : "",
                                      GameText::BigNumber(member ? member->Contri() : 0)});
}

// Puts the question together line by line: the target, the balance of power, who may come or go,
// and what follows from a victory. The army must not be empty, since its first role is taken as
// the attacker and its power is divided by its size.
std::string UIPlace::AttackQuestion(Place& target, const RoleList& army) {
  constexpr int32_t kNextDoor = 84102, kHasTime = 85605, kMayBeBack = 85611, kMayBeGone = 85615;
  const Role& player = Player::Get();
  const int64_t own = Siege::PowerOf(army);
  const size_t people = army.size();
  Ids lines{F(3784, {target.Name()})};
  const Role* attacker = army.front();
  // Without any power to defend the place, the odds and the walls are skipped and a single line
  // takes their place.
  if (const int64_t theirs = Siege::DefendingPower(target, attacker); theirs > 0) {
    const int32_t walls = target.land->Durable();
    lines.push_back(F(76200, {GameText::BigNumber(own), GameText::BigNumber(theirs)}));
    lines.push_back(Odds(own, Siege::EvenPower(target, people, attacker), people));
    if (target.land->DurableTenth() > 0) {
      const int64_t first = Siege::FirstPower(target, attacker);
      // The first defender is set against the average attacker, not the whole army: 9000 shared by
      // three makes 3000.
      lines.push_back(F(WhatWallsDo(walls, first, own / std::ssize(army)), {walls}));
    }
  } else {
    lines.push_back(S(85506));
  }
  if (!attacker->IsPlayer()) {  // he is there already
    const int64_t leaving = PowerLeaving(target), away = PowerAway(target);
    if (leaving > 0) lines.push_back(F(kMayBeGone, {GameText::BigNumber(leaving)}));
    if (away > 0) lines.push_back(F(kMayBeBack, {GameText::BigNumber(away)}));
  }
  const Force* force = Player::FindForce();
  // Without a force there is neither a cost of war nor a lord to tell of, so the question ends
  // here.
  if (!force) return engine::text::Join(lines, "\n");
  const Ids costs = CostsOfWar(target);
  lines.insert(lines.end(), costs.begin(), costs.end());
  if (!Force::IsLeader(player)) {
    lines.push_back(ForHisLord(*force, *attacker));
  } else if (force->places->PlaceIds().empty()) {
    lines.push_back(S(85509));
    // The army has to be larger than kFounders; exactly that many is not enough. The years of
    // peace are promised only then, and the line for the opposite case is added otherwise.
    const bool isLeftInPeace = people > Siege::kFounders;
    if (!isLeftInPeace) lines.push_back(S(85510));
    const Ids strong = StrongNeighbours(target, own);
    if (!strong.empty()) lines.push_back(F(kNextDoor, {GameText::Together(strong)}));
    if (isLeftInPeace) lines.push_back(F(kHasTime, {ForceStrategy::kYearsOfPeace}));
    if (!GameSmall::IsEasyMode()) lines.push_back(S(85511));
  }
  return engine::text::Join(lines, "\n");
}

void UIPlace::OnBtnFight() {
  const Ref<Place> target = place_.get();
  Screen::Ask(
      {.text = AttackQuestion(*target, Player::Get().team->Roles()),
       .title = S(3672),
       .no = "",
       .onYes = [target] { Siege::Challenge(Player::Get(), *target, true, [](int32_t) {}); },
       .isList = true});
}

void UIPlace::OnBtnEnter() {
  const bool isHis = Place::Of(Player::Get()) == place_.get();
  isHis ? Membership::AskToLeave(*place_) : Membership::AskToEnter(*place_);
}

// The window opened this way gets the tid of the place as its parameter.
void UIPlace::OpenFor(const char* window) { GameHelper::ShowWindow(window, place_->tid); }
void UIPlace::OnBtnDiplo() { OpenFor("UIPlaceDiplomacy"); }
void UIPlace::OnBtnRole() { OpenFor("UIPlaceHero"); }
void UIPlace::OnBtnBuild() {
  // During this step of the guide the parameter gets an addition: a place "p12" is passed as
  // "p12;0", otherwise as plain "p12".
  const bool isLed = App::Data()->GuideStep() == kOwnPlaceStep;  // by a guide who speaks of patrols
  GameHelper::ShowWindow("UIPlaceBuild", place_->tid + (isLed ? ";0" : ""));
}
void UIPlace::OnBtnSoldier() { OpenFor("UIPlaceFight"); }
void UIPlace::OnBtnSkill() { OpenFor("UIPlaceSkill"); }
void UIPlace::OnBtnMgr() { OpenFor("UIPlaceMgr"); }
void UIPlace::OnBtnPlace() { OpenFor("UIPlaceLevel"); }
void UIPlace::OnBtnProperty() { OpenFor("UIPropertyPlace"); }
// The bag goes by the role that stands for the place itself, so it is opened with that role's id
// and not with the tid.
void UIPlace::OnBtnBag() { GameHelper::ShowWindow("UIPlaceBag", place_->self->RoleId()); }
void UIPlace::OnBtnForce() {
  // A place without a force has nothing to show, and the click does nothing.
  if (const Force* force = Force::Of(*place_)) GameHelper::ShowForce(force->tid);
}
void UIPlace::OnBtnGive() {
  // A gift goes to the leader of the force and not to the place. UpdateButtons hides the button
  // where there is no force.
  if (const Force* force = Force::Of(*place_))
    GameHelper::ShowWindow("UIRoleGive", force->LeaderId());
}
