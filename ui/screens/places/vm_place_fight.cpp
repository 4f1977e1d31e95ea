// War: an army against another place, or soldiers for one's own.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/data/config_text.h"
#include "game/battle/battle_system.h"
#include "game/battle/siege.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_people.h"
#include "game/roles/role.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "ui/screens/battle/ui_formation.h"
#include "ui/screens/places/ui_place.h"
#include "ui/screens/places/vm_place_cmd.h"

using enum PlaceCmdType;

namespace {

// An attack needs an army that exists as a team before it is sent, so OnRolesChosen() already
// changes the teams while the player is still choosing. A transport needs only a carrier and a
// number. Both end in Send(), which hands them to the commands of the place.
class VMPlaceFight : public VMPlaceCmd {
 public:
  VMPlaceFight()
      : VMPlaceCmd({{FightPlace, 5433, 5124, "power", BattleSystem::TeamSize(), {kWhomToAttack}},
                    {FightTransport, 5434, 5127, "power", 1, {kWhere}}}) {}

 protected:
  // Each of the two orders has a single target, so the index is not needed.
  Ids TargetIds(size_t) const override {
    return PlacesByName(Order().type == FightPlace ? ForeignNeighbours() : OwnPlaces());
  }

  // The army stands together at once, so that it can be drawn up before it leaves. Whoever stays in
  // it keeps his seat. An army that stays at home breaks up.
  void OnRolesChosen() override {
    PlaceCommands& commands = *GetPlace().commands;
    // For a transport the list is left empty on purpose: the edited team is then cleared with an
    // empty id, and the function returns before it touches any team.
    const RoleList roles = Order().type == FightPlace ? Roles() : RoleList();
    commands.SetEditTeam(roles.empty() ? "" : roles.front()->tid);
    if (roles.empty()) return;
    // The first one chosen leads. If he still belongs to somebody else's team he has to leave it
    // before others can be gathered under him.
    RoleTeam& team = *roles.front()->team;
    if (team.IsMember()) team.Leave();
    for (Role* role : Role::FindAll(team.MemberIds())) {
      // Those no longer chosen go first, then the rest are added. If A led B and C and the choice
      // is now A, C and D, then B is removed and Add() is called for C and D.
      if (std::ranges::find(roles, role) == roles.end()) team.Remove(*role);
    }
    // Counting starts at 1 because roles[0] is the leader, whose team this is.
    for (size_t i = 1; i < roles.size(); ++i) team.Add(*roles[i]);
  }

  int32_t Obstacle() const override {
    constexpr int32_t kTooMany = 5126;
    if (const int32_t obstacle = VMPlaceCmd::Obstacle()) return obstacle;
    // With 300 soldiers in the place, 1 to 300 will do, while 0 and 301 are refused. A place
    // without soldiers can send none, because no number then lies in the range.
    const bool isNumberGood = Number() >= 1 && Number() <= Soldiers();
    return Order().type == FightTransport && !isNumberGood ? kTooMany : 0;
  }

  std::vector<OrderCard> Cards() override {
    if (Order().type != FightPlace) {
      return {NumberCard(VarObject::AttrDisplayName("soldier"), Soldiers()), TargetCard()};
    }
    return {FormationCard(), TargetCard(), PowerCard()};
  }

  std::string Question() const override {
    Place* target = Order().type == FightPlace ? TargetPlace() : nullptr;
    if (!target) return VMPlaceCmd::Question();
    const RoleList army = Roles();
    // Up to three lines are asked at once. Those with nothing to say come back empty and are
    // erased before joining, so that no blank lines appear.
    Ids lines{UIPlace::AttackQuestion(*target, army), GrainFor(army), VMPlaceCmd::Question()};
    std::erase(lines, "");
    return engine::text::Join(lines, "\n");
  }

  void Send(const RoleList& roles) override {
    PlaceCommands& commands = *GetPlace().commands;
    switch (Order().type) {
      case FightPlace:
        return commands.FightPlace(roles, *TargetPlace());
      case FightTransport:
        return commands.FightTransport(roles, Number(), *TargetPlace());
      default:
        return VMPlaceCmd::Send(roles);
    }
  }

 private:
  // Whether the player's chest feeds them on the road; else a line about it.
  std::string GrainFor(const RoleList& army) const {
    constexpr int32_t kGoesHungry = 85614;
    const Role& player = Player::Get();
    // Only the leader of a force is warned. For anybody else the question has no line about grain.
    if (!Force::IsLeader(player)) return {};
    const ForceBudget& budget = *GetForce().budget;
    const int32_t rations = ForceBudget::RationsOf(army);
    // What is left is the food in hand plus income, less the usual need and the rations of this
    // army. With 1000 + 200 - 500 - 900 it is -200, and the line tells of rations of 900 and a
    // lack of 200. Exactly 0 is still enough. The first term is 64 bits wide, so the whole sum is.
    const int64_t left =
        int64_t{player.food->Count()} + budget.FoodIncome() - budget.FoodNeed() - rations;
    if (left >= 0) return {};
    return F(kGoesHungry, {GameText::BigNumber(rations), GameText::BigNumber(-left)});
  }

  // A negative count is taken as 0, so the upper end of the number card does not fall below zero.
  int32_t Soldiers() const { return std::max(GetPlace().people->Soldier(), 0); }

  OrderCard FormationCard() {
    const RoleList roles = Roles();
    // The formation belongs to the leader, so only the first of the army is asked. Without an
    // army, or without a formation row, the card says that there is none yet.
    const JsonObject* form = roles.empty() ? nullptr : roles.front()->formation->Row();
    constexpr int kNoneYet = 76542;
    return {.name = S(3956),
            .value = form ? ConfigText::Name(form) : S(kNoneYet),
            .type = OrderCard::kAsk,
            .onUse = {this, [this] {
                        // The army is read again at the click instead of being captured, because
                        // the choice may have changed since the card was made. The leader's team
                        // was already put together by OnRolesChosen().
                        const RoleList army = Roles();
                        constexpr int kNobodyYet = 5100;
                        if (army.empty()) return Screen::Tip(kNobodyYet);
                        UIFormation::Arrange(*army.front(), {this, &VMPlaceFight::Refresh});
                      }}};
  }

  // Ours, and theirs when it is not our own place.
  OrderCard PowerCard() const {
    const RoleList army = Roles();
    Place* target = TargetPlace();
    const std::string ours = GameText::BigNumber(Siege::PowerOf(army));
    if (!target || Player::Has(*target)) return {VarObject::AttrDisplayName("power"), ours};
    // The defence is reckoned against a given attacker. Before anybody is chosen the player stands
    // in for him, so a figure can be shown at once.
    const Role& attacker = army.empty() ? Player::Get() : *army.front();
    const int64_t theirs = Siege::DefendingPower(*target, &attacker);
    return {S(76107), F(3359, {ours, GameText::BigNumber(theirs)})};
  }
};
const auto type = engine::Register<VMPlaceFight, VMPlaceCmd>("VMPlaceFight");

}  // namespace
