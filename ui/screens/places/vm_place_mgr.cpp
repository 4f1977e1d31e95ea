// The household: what the place plans by itself, who advises, and what becomes of those who serve
// or sit in the cells. A page of the window of management: "UIPagePlaceHousehold".
#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/data/var_object.h"
#include "game/ai/place_ai.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_rules.h"
#include "game/relations/loyalty.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_system.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/places/ui_place.h"
#include "ui/screens/places/vm_place_cmd.h"

using enum PlaceCmdType;

namespace {

// The check is made before the deed: after four executions a fifth is still allowed, after five
// the order is refused.
constexpr int32_t kMostExecuted = 5;

// These orders are carried out on the spot in Give(), where the sister screens override Send().
// Appoint needs no people and works on plan_, which the first card changes and SetPlan() writes to
// the place. The others work on the people chosen from Candidates().
class VMPlaceMgr : public VMPlaceCmd {
 public:
  VMPlaceMgr()
      : VMPlaceCmd({{Appoint, 5439, 5242, "power", 0, {kWhichForce, kWhomToAttack}},
                    {Adviser, 5440, 5140, "wisdom", 1},
                    {Award, 5441, 5141, "power", kAll, {}, true, {"loyalty"}},
                    {PrisonKill, 5442, 0, "loyalty", 1, {}, true},
                    {Release, 5443, 0, "power", kAll, {}, false, {"force_name", "cell_name"}}}) {}

  // The page looks at the place of its window, whose parameter is "id" or "id;tab".
  void Enter() override {
    // The base class enters first, then the place is replaced by that of the window. Of a
    // parameter such as "12;2" only "12" is used; without a semicolon the whole text is the id.
    // Without a window the place stays as the base class left it.
    VMPlaceCmd::Enter();
    const UIWindow* window = Ctrl() ? Ctrl()->Window() : nullptr;
    if (window) Open(Place::Find(engine::text::Split(window->ParamString(), ';').front()));
  }

 protected:
  void OnRestart() override {
    const PlaceAi& ai = *GetPlace().ai;
    // The plan is the phase shifted by one, so that 0 can stand for no plan at all, and Phase()
    // shifts it back. Both must be changed together.
    plan_ = static_cast<int32_t>(ai.Phase()) + 1;
    if (Order().type != Appoint) return;
    // The target of the place is the id of a force while it prepares and the id of a place while
    // it fights. It therefore goes into slot 0 or slot 1, in the order of the constructor's
    // targets.
    if (ai.Phase() == PlaceAiPhase::Prepare) SetTarget(0, ai.Target());
    if (ai.Phase() == PlaceAiPhase::Fight) SetTarget(1, ai.Target());
  }

  RoleList Candidates() const override {
    if (Order().type == PrisonKill) return Prisoners();
    RoleList roles = GetForce().members->Roles();
    // This also drops members who sit in prison, so nobody is listed twice when the prisoners are
    // appended for Release.
    std::erase_if(roles, [this](const Role* role) { return !IsCandidate(*role); });
    if (Order().type == Release) {
      const RoleList prisoners = Prisoners();
      roles.insert(roles.end(), prisoners.begin(), prisoners.end());
    }
    return roles;
  }
  int32_t WhyNobody() const override {
    constexpr int32_t kNobodyFits = 76106, kNoPrisoners = 76204, kNobodyIsWise = 84104;
    if (Order().type == Adviser) return kNobodyIsWise;
    return Order().type == PrisonKill ? kNoPrisoners : kNobodyFits;
  }

  Ids TargetIds(size_t target) const override {
    // Slot 0 serves the plan to prepare, slot 1 the plan to fight, for which only places on the
    // border of our force are offered.
    return target == 0 ? OtherForces() : PlacesByName(GetForce().places->BorderIds());
  }

  int64_t Cost() const override {
    // The reward is paid for each person, so four people cost four times RewardPerRole(). With
    // nobody chosen it is 0.
    return Order().type == Award ? int64_t{ForceCommands::RewardPerRole()} * std::ssize(Roles())
                                 : 0;
  }

  int32_t Obstacle() const override {
    constexpr int32_t kDone = 5103, kEnough = 5484, kLordsToGive = 84500;
    if (Order().type == Appoint) {  // of the plans only war needs a target
      // Appoint returns here in any case, so the checks of the base class do not apply to it.
      return Phase() == PlaceAiPhase::Fight && !TargetPlace(1) ? kWhere.missing : 0;
    }
    if (Order().type == Adviser && !IsLord()) return kLordsToGive;
    // An order allowed once counts for the whole force: if another of its places has used it, it
    // is refused here too.
    if (Order().isOnce && IsDoneInForce()) return kDone;
    if (Order().type == PrisonKill && AllRoles().PlayerKill() >= kMostExecuted) return kEnough;
    return VMPlaceCmd::Obstacle();
  }

  std::string Question() const override {
    constexpr int32_t kOwnPeople = 88177, kToDeath = 85035;
    if (Order().type == PrisonKill) return F(kToDeath, {GameText::People(Roles())});
    if (Order().type == Appoint && Phase() == PlaceAiPhase::Fight) {  // they won't ask again
      // This needs the target place that Obstacle() demands for a war.
      return engine::text::Join(UIPlace::CostsOfWar(*TargetPlace(1)), "\n");
    }
    if (Order().type != Release) return "";
    // One button chooses all who could be let go, the lord's best people too.
    const auto own = std::ranges::count_if(
        Roles(), [](const Role* role) { return !role->location->IsInPrison(); });
    return own > 0 ? GameText::Several(kOwnPeople, own) : "";
  }

  std::vector<OrderCard> Cards() override {
    constexpr int32_t kWhatItMeans = 76110, kOfAdvisers = 76114, kOfDeath = 76115, kSoothed = 76116;
    // The text is cleared first because some orders set none, and the words of the order shown
    // before would otherwise remain.
    Tale = "";
    switch (Order().type) {
      case Appoint:
        // The texts of the plans follow one another: plan 0 reads 76110 and plan 3 reads 76113.
        // The next number already belongs to the advisers, so a fifth plan could not simply be
        // added at the end.
        Tale = F(kWhatItMeans + plan_, {PlaceRules::CmdCostPerRole()}) +
               (Phase() == PlaceAiPhase::Prepare && TargetForce()
                    ? F(kSoothed, {TargetForce()->Name()})
                    : "");
        return PlanCards();
      case Adviser: {
        Tale = F(kOfAdvisers, {ForcePositions::AdviserWisdom()});
        // Without an adviser the cards show the text for none and a wisdom of 0.
        const Role* adviser = GetForce().positions->FindAdviser();
        return {{S(5139), adviser ? adviser->Name() : S(76542)},
                {VarObject::AttrDisplayName("wisdom"),
                 std::to_string(adviser ? adviser->traits->Wisdom() : 0)}};
      }
      case Award:
        return {MoneyCard()};
      case PrisonKill:
        Tale = S(kOfDeath);
        return {CountCard()};
      case Release: {  // some leave the cells, others the player's own service
        const auto prisoners = std::ranges::count_if(
            Roles(), [](const Role* role) { return role->location->IsInPrison(); });
        // The second card appears only when there are prisoners among the chosen, so the player
        // can see how many of the whole number they are.
        if (prisoners == 0) return {CountCard()};
        return {CountCard(), {S(5084), std::to_string(prisoners)}};
      }
      default:
        return {};
    }
  }

  void Give(const RoleList& roles) override {
    switch (Order().type) {
      case Appoint:
        return SetPlan();
      case Adviser:
        // Both this order and the reward use the first of the list, so it must not be empty.
        GetForce().positions->SetAdviser(roles.front()->tid);
        return Tell(Order().told, {roles.front()->Name(), Role::NameOf(GetForce().LeaderId())});
      case Award: {
        // The page is a local object that lives until the return, so it spans both the raising of
        // loyalty and the message after it.
        const News::Page page;  // some become friends by it
        Loyalty::Raise(roles);
        return Tell(Order().told, {roles.front()->Name(), std::ssize(roles)});
      }
      case PrisonKill:
        return GetPlace().prison->Kill(roles);
      case Release:
        return GetPlace().prison->Release(roles);
      default:
        return;
    }
  }

 private:
  // The head of a place judges those who belong there, a lord all who serve him.
  bool IsLord() const { return GetForce().LeaderId() == kPlayerId; }

  RoleList Prisoners() const {
    // A lord sees the prisoners of all places of his force, others only those of this place.
    return IsLord() ? Role::FindAll(GetForce().places->PrisonerIds()) : GetPlace().prison->Roles();
  }

  // Of those who serve the force. Its leader has nobody above him.
  bool IsCandidate(const Role& role) const {
    if (role.tid == GetForce().LeaderId() || role.location->IsInPrison()) return false;
    // Whoever is not the lord may decide only about members of this very place.
    if (!IsLord() && !GetPlace().members->Has(role)) return false;
    switch (Order().type) {
      case Adviser:
        // The present adviser is left out, since choosing him again would change nothing.
        return role.traits->Wisdom() >= ForcePositions::AdviserWisdom() &&
               role.tid != GetForce().positions->AdviserId();
      case Award:
        // Somebody with a loyalty of 100 is not offered a reward; at 99 he still is.
        return Loyalty::Of(role) <= 99;
      case Release:
        return !role.command->IsBusy() && !Player::Is(role) && !Player::InTeam(role);
      default:
        // Appoint and PrisonKill get nobody from here: the first takes no people, the second takes
        // its list straight from Prisoners().
        return false;
    }
  }

  bool IsDoneInForce() const {
    return std::ranges::any_of(GetForce().places->PlaceIds(), [this](const std::string& id) {
      // Places for which FindMade() returns null are passed over and count as not having used the
      // order.
      const Place* place = Place::FindMade(id);
      return place && place->commands->IsUsed(Order().type);
    });
  }

  // ---- what the place does by itself ----

  PlaceAiPhase Phase() const { return static_cast<PlaceAiPhase>(plan_ - 1); }
  // Plans 1 to 3 read the texts 5238 to 5240, just below the title of the card at 5241. Plan 0 has
  // a text from elsewhere.
  std::string PlanText(int32_t plan) const { return S(plan == 0 ? 3967 : 5237 + plan); }

  std::vector<OrderCard> PlanCards() {
    // The options are added in the order of the plans, so the chosen index and plan_ are the same
    // number.
    std::vector<OrderCard> cards{{.name = S(5241), .type = OrderCard::kChoice, .chosen = plan_}};
    for (int32_t plan = 0; plan < 4; ++plan) cards[0].options.push_back(PlanText(plan));
    cards[0].onUse = {this, [this] {
                        // The value is read from item 0 of the list, so the choice has to stay the
                        // first card. Refresh() then builds the cards anew, because the new plan
                        // may need another target or none.
                        plan_ = static_cast<UIPropertyItem*>(listProps->GetItem(0))->Value();
                        Refresh();
                      }};
    if (Phase() == PlaceAiPhase::Prepare) cards.push_back(TargetCard(0));
    if (Phase() == PlaceAiPhase::Fight) cards.push_back(TargetCard(1));
    return cards;
  }

  void SetPlan() {
    constexpr int kOnOrders = 84800;
    // Only the target that fits the plan is used. A force chosen earlier is ignored once the plan
    // is war, and the reverse.
    const Force* force = Phase() == PlaceAiPhase::Prepare ? TargetForce(0) : nullptr;
    const Place* place = Phase() == PlaceAiPhase::Fight ? TargetPlace(1) : nullptr;
    // This is called for plan 0 as well, for that is how a plan is taken back; the target id is
    // then empty. Preparing without a chosen force also passes an empty id, which Obstacle()
    // allows.
    GetPlace().ai->SetPhase(Phase(), force ? force->tid : place ? place->tid : "");
    if (plan_ == 0) return Tell(kOnOrders, {GetPlace().Name()});
    const std::string target = force ? force->Name() : place ? place->Name() : "";
    // Without a target the last part stays empty, so the sentence names only the place and its
    // plan.
    Tell(Order().told,
         {GetPlace().Name(), PlanText(plan_), target.empty() ? "" : F(5243, {target})});
  }

  int32_t plan_ = 0;  // as the player chooses it: none, then the phases
};
const auto type = engine::Register<VMPlaceMgr, VMPlaceCmd>("VMPlaceMgr");

}  // namespace
