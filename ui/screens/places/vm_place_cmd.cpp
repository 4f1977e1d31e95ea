/*
 * Takes the player from choosing an order to giving it. OnViewShow finds the place and the tab,
 * Restart clears the choices, and the pickers hand theirs to SetRoles and SetTarget, which both
 * end in Refresh. Refresh derives what the window shows from the place, the current order, the
 * seats and the chosen targets, so a change of these has to be followed by it. CmdOK goes through
 * Obstacle and Question to CarryOut, which pays, sends and starts over. The families of orders
 * plug in through the virtual methods, and most entry points return at once while there is no
 * place.
 */
#include "ui/screens/places/vm_place_cmd.h"

#include <algorithm>
#include <utility>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/resources.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "framework/data/var_object.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/place_view.h"
#include "ui/screens/places/vm_place_select.h"

static const auto seatType = engine::Register<OrderSeat, DataContext>("VMPlaceCmd.VMItem")
                                 .Fields<&OrderSeat::Name0, &OrderSeat::Name1, &OrderSeat::Face>()
                                 .Methods<&OrderSeat::CmdClick>();
static const auto type =
    engine::Register<VMPlaceCmd, ViewModelBase>("VMPlaceCmd")
        .Fields<&VMPlaceCmd::Title, &VMPlaceCmd::Desc, &VMPlaceCmd::Name2, &VMPlaceCmd::Type,
                &VMPlaceCmd::ShowCmd, &VMPlaceCmd::ShowCmdOver, &VMPlaceCmd::CanCmd,
                &VMPlaceCmd::ShowProps, &VMPlaceCmd::ShowRoles, &VMPlaceCmd::listProps,
                &VMPlaceCmd::Tale, &VMPlaceCmd::Journey, &VMPlaceCmd::ShowWay,
                &VMPlaceCmd::ShowLand, &VMPlaceCmd::Chance, &VMPlaceCmd::Way,
                &VMPlaceCmd::TargetName, &VMPlaceCmd::TargetFace, &VMPlaceCmd::TargetLand>()
        .Properties<&VMPlaceCmd::Items>()
        .Methods<&VMPlaceCmd::CmdOK, &VMPlaceCmd::CmdRoles, &VMPlaceCmd::CmdTarget,
                 &VMPlaceCmd::CmdTab>();

namespace {

// Ids of texts: the first fills a target's card while nothing is chosen, the second is the tip
// when a picker for anything but a place would be empty.
constexpr int32_t kNoneYet = 76542, kNobodyThere = 76106;

// Who moves house stays there, and so does an army that wins.
bool StaysThere(PlaceCmdType type) {
  using enum PlaceCmdType;
  // For these types JourneyText counts one way only, and Question asks before a place is left
  // empty.
  return type == RoleGet || type == RoleGive || type == FightPlace || type == FightTransport;
}

Ref<engine::Sprite> FreeSeat() {
  return engine::Resources::Load<engine::Sprite>("res://skin/seat");
}

// Looks up each name once, before sorting, rather than at every comparison. Equal names keep the
// order in which their ids came.
Ids ByName(const Ids& ids, std::string (*nameOf)(std::string_view id)) {
  std::vector<std::pair<std::string, std::string>> named;
  for (const std::string& id : ids) named.emplace_back(nameOf(id), id);
  std::ranges::stable_sort(named, [](const auto& a, const auto& b) {
    return AppUtil::CompareSortKeys(a.first, b.first) < 0;
  });
  Ids sorted;
  for (auto& [name, id] : named) sorted.push_back(std::move(id));
  return sorted;
}

}  // namespace

// A refusal of 0 means there is none and leaves the reason empty, which is how ShowTheWay tells
// the two apart.
OrderChance::OrderChance(const Ratios::Chance& chance)
    : OrderChance(chance.ratio, chance.refusal ? GameConfig::Text(chance.refusal) : "") {}

// Free and taken seats alike open the picker for the whole order, not for the one seat. The window
// is held weakly, so a seat that outlives it does nothing.
void OrderSeat::CmdClick() {
  if (window) window->CmdRoles();
}

// ---- the window ----

void VMPlaceCmd::Init() {
  ViewModelBase::Init();
  Handle("force_p_remove", Hears(this, &VMPlaceCmd::CheckPost));
  Handle("place_member_type", Hears(this, &VMPlaceCmd::CheckPost));
  Handle("role_remove", Hears(this, &VMPlaceCmd::OnRoleGone));
  // The place he left doesn't matter, only who he is. Should both events come for the same person,
  // the second finds him in no seat and changes nothing.
  Handle("place_m_remove",
         Hears(this, [this](const Place&, const std::string& id) { OnRoleGone(id); }));
  Handle(ConfigSystem::EVENT_LANG_CHANGE, Hears(this, &VMPlaceCmd::OnLanguage));
  // Whoever lacks coin is offered some in a window over this one.
  Handle("role_set_thing", Hears(this, [this](const Role& role, const Thing& thing) {
           // Only noted here, so that several changes of the purse in a row cost one Refresh, at
           // the next UpdateLogic.
           if (role.IsPlayer() && thing.tid == kMoneyId) isPurseStale_ = true;
         }));
}

void VMPlaceCmd::UpdateLogic() {
  // The flag is cleared before the Refresh, so a change that comes during it is kept for the next
  // time.
  if (std::exchange(isPurseStale_, false)) Refresh();
}

void VMPlaceCmd::OnViewShow(const Value& param) {
  GameHelper::PopIn(*View()->Owner());
  const Ids words = engine::text::Split(engine::ToText(param), ';');
  // The tab has to be set before Open, whose Restart already reads the order it points to. "p1;2"
  // opens p1 at tab 2, while plain "p1" leaves the tab as it was.
  if (words.size() > 1) Type = ValueConvert::ToInt(words[1]);
  Open(Place::Find(words.front()));
  if (!place_) View()->Hide();
}

// A place the player doesn't command counts as none. Restart then returns at once, so nothing on
// show is cleared, and OnViewShow hides the window.
void VMPlaceCmd::Open(Place* place) {
  place_ = place && Player::Commands(*place) ? place : nullptr;
  Restart();
}

void VMPlaceCmd::Restart() {
  if (!place_) return;
  // One entry for each target of the current order, in its sequence. This comes first because the
  // cards and Obstacle, reached through SetRoles below, look targets up by these indexes.
  targets_.assign(Order().targets.size(), "");
  // No real maximum equals -1, so the next NumberCard starts again at its highest number.
  most_ = -1;
  // Has to run before SetRoles, whose Refresh would otherwise show what the family is about to
  // forget.
  OnRestart();
  SetRoles({});
}

void VMPlaceCmd::Refresh() {
  if (!place_) return;
  Title = place_->ConfigName();
  Desc = S(Order().desc);
  Name2 = VarObject::AttrDisplayName(Order().ability);
  ShowRoles = Order().people != 0;
  ShowCmdOver = place_->commands->IsUsed(Order().type);
  ShowCmd = !ShowCmdOver();
  // Set before ShowTheWay, which may still withdraw it when the chance is nil.
  CanCmd = HasUse();
  ShowCards();
  ShowTheWay();
  Journey = JourneyText();
}

// The place may have fallen, or the player from his chair.
void VMPlaceCmd::CheckPost() {
  if (!place_ || Player::Commands(*place_)) return;
  // Cleared before hiding, so that the Restart in OnViewHide has nothing left to do.
  place_ = nullptr;
  if (View() && View()->IsShowing()) View()->Hide();
}

// Reads the seats themselves and not Roles(), which skips whoever can no longer be found: he would
// then seem never to have been seated, and his seat would stay taken.
void VMPlaceCmd::OnRoleGone(const std::string& id) {
  Ids left;
  for (const Ref<OrderSeat>& seat : *seats_) {
    if (!seat->tid.empty()) left.push_back(seat->tid);
  }
  if (std::erase(left, id) > 0) SetRoles(left);
}

// The seats hold finished texts, so they are made anew. This goes past SetRoles on purpose of the
// hook: OnRolesChosen must not run when the choice is the same as before.
void VMPlaceCmd::OnLanguage() {
  Ids ids;
  for (const Role* role : Roles()) ids.push_back(role->tid);
  FillSeats(ids);
  Refresh();
}

// ---- the order ----

const PlaceOrder& VMPlaceCmd::Order() const {
  // A tab out of range falls back to the nearest order: of three, -1 gives the first and 7 the
  // last. The list needs at least one order, or the upper limit would wrap around.
  return orders_[std::clamp<size_t>(std::max(Type(), 0), 0, orders_.size() - 1)];
}

// Needs an open place that belongs to a force; neither is checked here.
Force& VMPlaceCmd::GetForce() const { return *Force::Of(*place_); }

void VMPlaceCmd::CmdOK() {
  if (!place_) return;
  if (const int32_t obstacle = Obstacle()) return Screen::Tip(obstacle);
  const std::string question = Question();
  if (question.empty()) return CarryOut();
  // Each place that would be left empty has a line of its own, so a line break means there are
  // several and the question is shown as a list. Any other answer than yes leaves the choices as
  // they are.
  Screen::Ask({.text = question,
               .no = "",
               .onYes = {this, &VMPlaceCmd::CarryOut},
               .isList = question.find('\n') != question.npos});
}

void VMPlaceCmd::CarryOut() {
  if (!place_ || Obstacle() != 0) return;  // he may have been asked meanwhile
  // Keeps the window alive to the end, even if something the order sets off lets go of it.
  const Ref<VMPlaceCmd> self(this);
  // When the payment fails, nothing has been sent or marked as used, and the choices remain for
  // another try.
  if (!Trade::Pay(Player::Get(), Cost())) return;
  // Marked before Restart, whose Refresh then already shows the order as given.
  if (Order().isOnce) place_->commands->SetUsed(Order().type);
  Give(Roles());
  Restart();
}

// The text gets the first of the people, then the targets in their order. Somebody has to be among
// the roles, so an order for which nobody goes needs a Give of its own. The names are taken before
// Send, as they are when the order is given.
void VMPlaceCmd::Give(const RoleList& roles) {
  Args names{roles.front()->Name()};
  for (size_t i = 0; i < targets_.size(); ++i) names.push_back(TargetNameOf(i));
  Send(roles);
  Tell(Order().told, names);
}

void VMPlaceCmd::Send(const RoleList& roles) {
  const std::string second = targets_.size() > 1 ? targets_[1] : "";
  // Throws when the order has no target, so a family with such an order has to override Send.
  GetPlace().commands->Send(Order().type, roles, targets_.at(0), second);
}

void VMPlaceCmd::Tell(int32_t text, const Args& args) const {
  News::Good(text, args, PlaceCommands::NameOf(Order().type));
}

// The sequence decides which reason the player reads first: given already, nobody chosen, then the
// first missing target. CmdOK shows it as a tip, ShowTheWay as a text, and CarryOut checks it once
// more.
int32_t VMPlaceCmd::Obstacle() const {
  constexpr int32_t kDone = 5103, kNobody = 5100;
  const PlaceOrder& order = Order();
  if (order.isOnce && place_->commands->IsUsed(order.type)) return kDone;
  if (order.people != 0 && Roles().empty()) return kNobody;
  for (size_t i = 0; i < order.targets.size(); ++i) {
    // Goes by the name and not the id, so a target that was chosen but no longer exists counts as
    // missing too.
    if (TargetNameOf(i).empty()) return order.targets[i].missing;
  }
  return 0;
}

// ---- who goes ----

RoleList VMPlaceCmd::Candidates() const {
  RoleList roles;
  for (const PlaceMember* member : place_->members->ReadyForAi()) {
    roles.push_back(&member->GetRole());
  }
  return roles;
}

// Says that all are busy only if somebody present is and nobody but the player himself belongs to
// his team there. With A busy and B in the player's team it is the other text, and so it is when
// nobody is present.
int32_t VMPlaceCmd::WhyNobody() const {
  constexpr int32_t kNobodyCanLeave = 76201, kAllAreBusy = 76202;
  const MemberList present = place_->members->Present();
  const bool isAnyBusy = std::ranges::any_of(
      present, [](const PlaceMember* member) { return member->GetRole().command->IsBusy(); });
  const bool hasCompany = std::ranges::any_of(present, [](const PlaceMember* member) {
    return !member->GetRole().IsPlayer() && Player::InTeam(member->GetRole());
  });
  return isAnyBusy && !hasCompany ? kAllAreBusy : kNobodyCanLeave;
}

RoleList VMPlaceCmd::Roles() const {
  RoleList roles;
  for (const Ref<OrderSeat>& seat : *seats_) {
    // Somebody who can't be found any more is left out, so there may be fewer roles than taken
    // seats.
    if (Role* role = seat->tid.empty() ? nullptr : Role::Find(seat->tid)) roles.push_back(role);
  }
  return roles;
}

// Groups come in the order in which their positions first appear: A at p1, B at p2 and C at p1
// give {A, C} and {B}. No group is ever empty, so callers may take its front, who stands for the
// position of all.
std::vector<RoleList> VMPlaceCmd::ByPosition(const RoleList& roles) {
  std::vector<RoleList> groups;
  for (Role* role : roles) {
    const auto group = std::ranges::find_if(groups, [role](const RoleList& others) {
      return others.front()->location->PosId() == role->location->PosId();
    });
    if (group == groups.end()) {
      groups.push_back({role});
    } else {
      group->push_back(role);
    }
  }
  return groups;
}

std::string VMPlaceCmd::Question() const {
  return StaysThere(Order().type) ? LeftEmpty(Roles()) : "";
}

std::string VMPlaceCmd::LeftEmpty(const RoleList& leaving) {
  constexpr int32_t kNobodyStays = 85612;
  Ids lines;
  for (const RoleList& group : ByPosition(leaving)) {
    const Place* place = Place::Find(group.front()->location->PosId());
    const MemberList present = place ? place->members->Present() : MemberList();
    const auto isSent = [&group](const PlaceMember* member) {
      return std::ranges::find(group, &member->GetRole()) != group.end();
    };
    // By an earlier order, unless that ends with one of those who leave.
    const auto isOnTheWay = [&group](const Role& role) {
      // If B follows a leader whose team A belongs to, and A is sent now, B's earlier journey no
      // longer counts and he is taken to stay. If B travels under somebody else, he counts as
      // leaving.
      return World().IsLeaving(role) && std::ranges::none_of(group, [&role](const Role* other) {
               return &other->team->GetLeader() == &role.team->GetLeader();
             });
    };
    const auto leaves = [&](const PlaceMember* member) {
      return isSent(member) || isOnTheWay(member->GetRole());
    };
    // The first test is needed because the second also holds where nobody is present. With A sent,
    // B on the way and C idle there is no line; without C there is one.
    if (std::ranges::any_of(present, isSent) && std::ranges::all_of(present, leaves)) {
      lines.push_back(F(kNobodyStays, {place->Name()}));
    }
  }
  return engine::text::Join(lines, "\n");
}

void VMPlaceCmd::CmdRoles() {
  if (!place_) return;
  const PlaceOrder& order = Order();
  RoleList roles = Candidates();
  // The player can't send those who stand above him, whatever list a family offers.
  std::erase_if(roles, [](const Role* role) { return Player::IsAbove(*role); });
  Ids ids = Ranked(roles, order.ability);
  // Being stable, it keeps the ranking by ability within both parts: A, B, C, D with B and D in
  // prison become B, D, A, C.
  std::ranges::stable_partition(ids, [](const std::string& id) {  // before those whom he needs
    return Role::Get(id).location->IsInPrison();
  });
  if (ids.empty()) return Screen::Tip(WhyNobody());
  Ids fields{order.ability}, chosen;
  fields.insert(fields.end(), order.fields.begin(), order.fields.end());
  for (const Role* role : Roles()) chosen.push_back(role->tid);
  const bool takesAll = order.people == kAll;
  // Where all may go, the limit is the number offered; otherwise it is the order's own. Those
  // already seated are passed along, so the picker opens with them chosen.
  VMRoleSelect::Show({.ids = ids,
                      .fields = fields,
                      .maxSel = takesAll ? static_cast<int32_t>(ids.size()) : order.people,
                      .sel = chosen,
                      .onChosen = {this, &VMPlaceCmd::SetRoles}});
}

void VMPlaceCmd::SetRoles(const Ids& ids) {
  if (!place_) return;
  FillSeats(ids);
  // Between the two on purpose: the family already finds the new people in Roles(), and what it
  // changes in answer still reaches the Refresh.
  OnRolesChosen();
  Refresh();
}

// Free seats show how many may still come along.
void VMPlaceCmd::FillSeats(const Ids& ids) {
  constexpr int32_t kInView = 6;
  const int32_t people = Order().people == kAll ? kInView : Order().people;
  // Never fewer seats than people. Where all may go, two chosen give six seats, four of them free,
  // and eight chosen give eight. An order for nobody has none.
  const size_t count = std::max(static_cast<size_t>(people), ids.size());
  seats_->Clear();
  for (size_t i = 0; i < count; ++i) {
    const Ref<OrderSeat> seat = Make<OrderSeat>();
    const Role* role = i < ids.size() ? Role::Find(ids[i]) : nullptr;
    seat->window = this;
    seat->Face = role ? GameHelper::Face(*role, Portrait::Crop::Head) : FreeSeat();
    if (role) {
      // Set only for somebody who was found. An empty id is what marks a seat as free for Roles()
      // and OnRoleGone.
      seat->tid = role->tid;
      seat->Name0 = role->Name();
      seat->Name1 = GameText::BigNumber(VMRoleSelect::ValueOf(*role, Order().ability));
    }
    seats_->Add(seat);
  }
}

// ---- whom or what it is about ----

Place* VMPlaceCmd::TargetPlace(size_t target) const {
  // Null for a target the order doesn't have. Whether the id is that of a place, a person or a
  // force is for About to say, so ask it before choosing among these three.
  return target < targets_.size() ? Place::Find(targets_[target]) : nullptr;
}
Role* VMPlaceCmd::TargetRole(size_t target) const {
  return target < targets_.size() ? Role::Find(targets_[target]) : nullptr;
}
Force* VMPlaceCmd::TargetForce(size_t target) const {
  return target < targets_.size() ? Force::Find(targets_[target]) : nullptr;
}

CmdKind::About VMPlaceCmd::About(size_t target) const {
  const CmdKind& kind = KindOf(Order().type);
  // A kind knows two targets, and Send passes on no more, so an order can't list a third.
  return target == 0 ? kind.target : kind.second;
}

std::string VMPlaceCmd::TargetNameOf(size_t target) const {
  const auto nameOf = [](const auto* record) { return record ? record->Name() : std::string(); };
  if (target >= targets_.size() || targets_[target].empty()) return "";
  switch (About(target)) {
    case CmdKind::APlace:
      return nameOf(TargetPlace(target));
    case CmdKind::APerson:
    case CmdKind::APrisoner:
      return nameOf(TargetRole(target));
    case CmdKind::AForce:
      return nameOf(TargetForce(target));
    // A target of which the order's kind knows nothing never gets a name, so Obstacle would report
    // it as missing forever.
    default:
      return "";
  }
}

// What was chosen after it may not fit any more: help against a place of the helper.
void VMPlaceCmd::SetTarget(size_t target, const std::string& id) {
  if (!place_ || target >= targets_.size()) return;
  targets_[target] = id;
  for (size_t i = target + 1; i < targets_.size(); ++i) {
    // Goes upwards, so each target is judged by earlier ones that have already been checked. If
    // the second was picked to suit the first and TargetIds no longer offers it after the change,
    // it is cleared; if it is still offered, it stays.
    const Ids ids = targets_[i].empty() ? Ids() : TargetIds(i);
    if (std::ranges::find(ids, targets_[i]) == ids.end()) targets_[i].clear();
  }
  Refresh();
}

void VMPlaceCmd::ChooseTarget(size_t target) {
  if (!place_ || target >= targets_.size()) return;
  const OrderTarget& asked = Order().targets[target];
  // Runs only for a target that leans on others: the tip then names the first of those still to be
  // chosen. Others can be picked in any order.
  for (size_t i = 0; asked.leans && i < target; ++i) {
    if (targets_[i].empty()) return Screen::Tip(Order().targets[i].missing);
  }
  VMRoleSelect::Param param{.ids = TargetIds(target),
                            .fields = asked.fields,
                            .maxSel = 1,
                            .onChosen = {this,
                                         [this, target](const Ids& ids) {
                                           // Confirming the picker with nobody chosen clears the
                                           // target.
                                           SetTarget(target, ids.empty() ? "" : ids.front());
                                         }},
                            .type = asked.columns};
  if (param.ids.empty()) {
    constexpr int32_t kNoSuchPlace = 76206;
    return Screen::Tip(About(target) == CmdKind::APlace ? kNoSuchPlace : kNobodyThere);
  }
  if (!targets_[target].empty()) param.sel = {targets_[target]};
  switch (About(target)) {
    case CmdKind::APlace:
      return VMPlaceSelect::ShowPlace(std::move(param));
    case CmdKind::AForce:
      return VMForceSelect::ShowForce(std::move(param));
    default:
      return VMRoleSelect::Show(std::move(param));
  }
}

void VMPlaceCmd::ShowTheWay() {
  const PlaceOrder& order = Order();
  // Only for a single envoy with somebody or something before him. For other orders the rest keeps
  // its old values, which is why ShowWay has to be read first.
  ShowWay = order.people == 1 && !order.targets.empty();
  if (!ShowWay()) return;
  const CmdKind::About about = About(0);
  const Place* place = about == CmdKind::APlace ? TargetPlace() : nullptr;
  const Force* force = about == CmdKind::AForce ? TargetForce() : nullptr;
  const bool isPerson = about == CmdKind::APerson || about == CmdKind::APrisoner;
  // A force shows the face of its leader, and a free seat if it has none.
  const Role* face = force ? force->FindLeader() : isPerson ? TargetRole() : nullptr;

  TargetName = TargetNameOf(0);
  TargetFace = place  ? PlaceView::House(*place)
               : face ? GameHelper::Face(*face, Portrait::Crop::Head)
                      : FreeSeat();
  ShowLand = place;
  if (place) TargetLand = PlaceView::Land(*place);

  const int32_t obstacle = Obstacle();
  // Taking the front is sound only because Obstacle reports an order without people. A family that
  // overrides Obstacle has to keep that check.
  const std::optional<OrderChance> chance = obstacle ? std::nullopt : FindChance(*Roles().front());
  // Cut off, not rounded: 0.756 gives 75, 1.3 is held at 100, and 0.004 gives 0, which then counts
  // as in vain and withdraws the command.
  const int32_t percent = chance ? engine::Truncate(std::clamp(chance->ratio, 0.f, 1.f) * 100) : 0;
  const bool isInVain = chance && percent == 0;
  if (isInVain) CanCmd = false;
  Chance = chance ? F(76104, {percent}) : obstacle ? "" : Outcome(*Roles().front());
  // The first that applies is shown: what is still missing, why it is refused, that the chance is
  // nil, and last what the player lacks to pay for it.
  Way = obstacle                         ? S(obstacle)
        : chance && !chance->why.empty() ? chance->why
        : isInVain                       ? F(76207, {engine::text::Lower(Name2())})
                                         : Trade::Lack(Player::Get(), Cost());
}

// Until the last of them is there, and back where they come back. That is ordered every round: so
// whether anybody stays meanwhile is said here, not asked.
std::string VMPlaceCmd::JourneyText() const {
  constexpr int32_t kThere = 76210, kThereAndBack = 76211, kNobodyStays = 76212;
  PlaceCmd errand;  // which knows where it leads
  errand.type = Order().type;
  errand.param1 = targets_.empty() ? "" : targets_.front();
  const Place* target = errand.FindTarget();
  int32_t rounds = 0;
  // Without a target there are no groups, so the rounds stay 0 and the text is empty.
  for (const RoleList& group : ByPosition(target ? Roles() : RoleList())) {
    const Role& leader = *group.front();
    // The slowest group counts, since the journey lasts until the last has arrived.
    rounds = std::max(rounds, World().RoundsFor(leader, leader.location->PosId(), target->tid));
  }
  if (rounds == 0) return "";
  // Who is sent to this very place doesn't come back from it, so that is counted one way as well.
  const bool comesBack = !StaysThere(Order().type) && target != place_.get();
  if (!comesBack) return GameText::Several(kThere, rounds);
  // Groups 2 and 3 rounds away make 3 rounds there, and 6 with the way back.
  const std::string journey = GameText::Several(kThereAndBack, 2 * int64_t{rounds});
  return LeftEmpty(Roles()).empty() ? journey : journey + "\n" + F(kNobodyStays, {place_->Name()});
}

// ---- cards ----

OrderCard VMPlaceCmd::MoneyCard() const {
  const std::string cost = GameText::BigNumber(Cost());
  const std::string own = GameText::BigNumber(Player::Get().money->Count());
  // An order that is free shows only what the player owns; otherwise the cost comes first and his
  // money second.
  return {VarObject::AttrDisplayName("money"), Cost() == 0 ? own : F(3359, {cost, own})};
}

OrderCard VMPlaceCmd::CountCard() const {
  constexpr int kHowMany = 84700;
  return {S(kHowMany), GameText::BigNumber(std::ssize(Roles()))};
}

OrderCard VMPlaceCmd::TargetCard(size_t target) {
  const std::string name = TargetNameOf(target);
  // Only the index is kept for the click. Should the tab have changed by then, ChooseTarget checks
  // it against the targets of the order that is current.
  return {.name = S(Order().targets[target].name),
          .value = name.empty() ? S(kNoneYet) : name,
          .type = OrderCard::kAsk,
          .onUse = {this, [this, target] { ChooseTarget(target); }}};
}

OrderCard VMPlaceCmd::NumberCard(const std::string& name, int32_t most) {
  // Keeps what the player entered until the maximum changes. With 5 it starts at 5; he enters 3,
  // and it stays 3 at each Refresh; when the maximum drops to 4 it becomes 4. There is one number
  // for the window, so a family can show just one such card at a time.
  if (most != std::exchange(most_, most)) number_ = most;
  return {.name = name,
          .value = std::to_string(number_),
          .type = OrderCard::kNumber,
          .onUse = {this,
                    [this] {
                      // Reads the first row, so Cards() has to put the number card at the front.
                      // If another type of row is there, the number stays as it is.
                      const auto* row = dynamic_cast<UIPropertyInputItem*>(listProps->GetItem(0));
                      if (row) number_ = row->InputValue();
                      Refresh();
                    }},
          .most = most};
}

static void Fill(ListCtrlItem& item, const OrderCard& card) {
  auto& row = static_cast<UIPropertyItem&>(item);
  row.SetKeyString(card.name);
  if (auto* number = dynamic_cast<UIPropertyInputItem*>(&item)) {
    // With nothing to be had the range is 0 to 0; with a maximum of 5 it is 1 to 5.
    number->SetMinValue(std::min(card.most, 1));
    number->SetMaxValue(card.most);
    number->cb = card.onUse;
  } else if (auto* asks = dynamic_cast<UIPropertyBtnItem*>(&item)) {
    asks->cb = card.onUse;
  } else if (auto* choice = dynamic_cast<UIPropertyDropdownItem*>(&item)) {
    choice->cb = card.onUse;
    // A choice gets its value from the options, so the value text below is not for it.
    return choice->Setup(card.options, card.chosen);
  }
  row.SetValueString(card.value);
}

// Rows that stay are not made anew: one of them may be in use.
void VMPlaceCmd::ShowCards() {
  const std::vector<OrderCard> cards = Cards();
  ShowProps = !cards.empty();
  const int count = static_cast<int>(cards.size());
  const auto fits = [&](int i) {
    const ListCtrlItem* item = listProps->GetItem(i);
    // Only the leading rows whose types match are kept. If the list has value, number, ask and the
    // cards are value, ask, the first row stays, two are removed and a new one is added.
    return item && i < count && item->ItemType() == cards[static_cast<size_t>(i)].type;
  };
  int kept = 0;
  while (fits(kept)) ++kept;
  // From the end, so that removing a row doesn't shift those still to go.
  for (int i = listProps->ItemCount(); i-- > kept;) listProps->Remove(i);
  for (int i = 0; i < count; ++i) {
    const OrderCard& card = cards[static_cast<size_t>(i)];
    ListCtrlItem* item = i < kept ? listProps->GetItem(i) : listProps->AddItem(card.type);
    if (item) Fill(*item, card);
  }
}

// ---- whom the pickers offer ----

Ids VMPlaceCmd::Ranked(const RoleList& roles, std::string_view key, bool lowestFirst) {
  std::vector<std::pair<int64_t, const Role*>> ranks;  // asked for once each: it takes long
  for (const Role* role : roles) {
    const int64_t value = VMRoleSelect::ValueOf(*role, key);
    // Turning the sign lets one ascending sort serve both directions: 70, 90, 80 become -70, -90,
    // -80 and come out as 90, 80, 70. Ties keep the order of the candidates either way.
    ranks.emplace_back(lowestFirst ? value : -value, role);
  }
  std::ranges::stable_sort(ranks, {}, &std::pair<int64_t, const Role*>::first);
  Ids ids;
  for (const auto& [rank, role] : ranks) ids.push_back(role->tid);
  return ids;
}

Ids VMPlaceCmd::PlacesByName(Ids ids) { return ByName(ids, &Place::NameOf); }

Ids VMPlaceCmd::OwnPlaces() const {
  Ids ids = GetForce().places->PlaceIds();
  // The ids are a copy, so the force keeps its place. They come as the force lists them;
  // PlacesByName is there to sort them.
  std::erase(ids, place_->tid);
  return ids;
}

Ids VMPlaceCmd::ForeignNeighbours() const {
  Ids ids;
  for (const std::string& id : World().NeighbourIds(place_->tid)) {
    const bool isKnown = std::ranges::find(ids, id) != ids.end();
    // A neighbour listed twice is offered once, and whatever our force doesn't hold counts as
    // foreign, whoever holds it.
    if (!isKnown && !GetForce().places->Has(id)) ids.push_back(id);
  }
  return ids;
}

Ids VMPlaceCmd::OtherForces(std::string_view except) const {
  Ids ids = AllForces().ForceIds();
  std::erase_if(ids, [&](const std::string& id) {
    // A force the player leads is left out even if the place belongs to another.
    const bool isOurs = id == GetForce().tid || Force::Get(id).LeaderId() == kPlayerId;
    return isOurs || id == except;
  });
  return ByName(ids, &Force::NameOf);
}
