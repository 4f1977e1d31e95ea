// Work for a place, which is done at once: each kind once a round.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "framework/data/var_object.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_rules.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_traits.h"
#include "ui/screens/places/vm_place_cmd.h"

using enum PlaceCmdType;

namespace {

std::string NameOf(const char* key) { return VarObject::AttrDisplayName(key); }

// Supplies what is particular to these six orders: who can do them, what they cost, whether they
// are of use, what the cards show and what happens when they are given. The chosen order, roles
// and number come from VMPlaceCmd.
class VMPlaceBuild : public VMPlaceCmd {
 public:
  // A new order also needs its cases in Measures and Work, whose defaults return nothing and do
  // nothing. HasUse takes the first measure without looking whether there is one.
  VMPlaceBuild()
      : VMPlaceCmd({{Patrol, 5427, 5102, "wisdom", 5, {}, true},
                    {Commerce, 5428, 5102, "politics", 5, {}, true},
                    {Farm, 5429, 5102, "politics", 5, {}, true},
                    {Conscript, 5430, 5102, "cmd", 5, {}, true},
                    {Train, 5431, 5234, "force", kAll, {}, true, {"morale", "power"}},
                    {Build, 5432, 5102, "cmd", 5, {}, true}}) {}

 protected:
  // Nobody leaves, so the player's own team can help.
  RoleList Candidates() const override {
    RoleList roles;
    for (const PlaceMember* member : GetPlace().members->Ready()) {
      roles.push_back(&member->GetRole());
    }
    return roles;
  }
  int32_t WhyNobody() const override {
    constexpr int32_t kAllAreBusy = 76202;
    return kAllAreBusy;
  }

  // Training is free, recruiting is paid by the number of recruits and the rest by the number of
  // roles. At 100 a role, three roles cost 300; at 1.5 a recruit, seven cost 10, since the
  // fraction is cut off.
  int64_t Cost() const override {
    if (Order().type == Train) return 0;
    if (Order().type != Conscript)
      return int64_t{PlaceRules::CmdCostPerRole()} * std::ssize(Roles());
    return engine::Truncate(PlaceRules::ConscriptCost() * static_cast<float>(Number()));
  }

  // What can't grow any more needs no work.
  bool HasUse() const override {
    // Recruiting has no limit of its own here; Obstacle checks the number instead.
    if (Order().type == Conscript) return true;
    // Only the first measure decides, so it has to be one with a limit: 80 of 100 is worth the
    // work, 100 of 100 isn't, whatever the second measure says. A most of 0 would never count as
    // useful.
    if (Order().type != Train) return Measures().front().value < Measures().front().most;
    // With nobody chosen yet, training counts as useful; otherwise one role below full morale is
    // enough.
    return Roles().empty() || std::ranges::any_of(Roles(), [](const Role* role) {
             return role->body->Morale() < RoleBody::MoraleMax();
           });
  }
  int32_t Obstacle() const override {
    constexpr int32_t kTooMany = 5125;
    // The general obstacles come first, so the number is judged only when nothing else stands in
    // the way.
    if (const int32_t obstacle = VMPlaceCmd::Obstacle()) return obstacle;
    // If Recruits() is 0, no number fits.
    const bool isNumberGood = Number() >= 1 && Number() <= Recruits();
    return Order().type == Conscript && !isNumberGood ? kTooMany : 0;
  }

  std::vector<OrderCard> Cards() override {
    if (Order().type == Conscript) return ConscriptCards();
    if (Order().type == Train) return {MoraleCard()};
    std::vector<OrderCard> cards{MoneyCard()};
    for (const Measure& measure : Measures()) {
      const std::string value = GameText::BigNumber(measure.value);
      // A measure without a limit shows its value alone.
      cards.push_back(
          {measure.name, measure.most ? F(3359, {measure.value, measure.most}) : value});
    }
    return cards;
  }

  void Give(const RoleList& roles) override {
    // Has to be read before the work, which changes the very figures that are compared below.
    const std::vector<Measure> before = Measures();
    Work(roles);
    // Training changes people and not the place, so there are no measures to compare. It names the
    // first role, so the list must not be empty.
    if (Order().type == Train) return Tell(Order().told, {roles.front()->Name(), NameOf("morale")});
    Ids changes;
    const std::vector<Measure> after = Measures();
    for (size_t i = 0; i < after.size(); ++i) {
      // Both lists come from the same order and so match index by index. Support that went from 60
      // to 72 is told as 12 with its sign; what stayed the same is left out.
      const int64_t change = int64_t{after[i].value} - before[i].value;
      if (change != 0) changes.push_back(GameText::Figure(after[i].name, GameText::Signed(change)));
    }
    Tell(Order().told, {GetPlace().Name(), GameText::List(changes)});
  }

 private:
  // Of whoever needs it most.
  OrderCard MoraleCard() const {
    constexpr int32_t kFull = 84103;
    // Starts at the maximum, so any lower morale replaces it: 40 and 90 give 40. With nobody
    // chosen a dash is shown instead.
    int32_t lowest = RoleBody::MoraleMax();
    for (const Role* role : Roles()) lowest = std::min(lowest, role->body->Morale());
    return {NameOf("morale"), Roles().empty() ? "–"
                              : HasUse()      ? F(3359, {lowest, RoleBody::MoraleMax()})
                                              : S(kFull)};
  }

  struct Measure {
    std::string name;
    int32_t value = 0;
    int32_t most = 0;  // 0: without end
  };

  // Read anew from the place at each call, which is what lets Give compare before and after. The
  // measure with a limit stands first, because HasUse looks at that one.
  std::vector<Measure> Measures() const {
    const PlaceLand& land = *GetPlace().land;
    const PlacePeople& people = *GetPlace().people;
    switch (Order().type) {
      case Patrol:
        return {{NameOf("support"), land.Support(), PlaceRules::SupportMax()},
                {S(5086), people.RecruitLimit()}};
      case Commerce:
        return {{NameOf("moneyS"), land.MoneyS(), land.MoneySpeedMax()},
                {S(5087), land.MoneyYield()}};
      case Farm:
        return {{NameOf("foodS"), land.FoodS(), land.FoodSpeedMax()}, {S(5088), land.FoodYield()}};
      case Build:
        return {{NameOf("durable"), land.Durable(), land.DurableMax()}};
      case Conscript:
        return {{S(5090), people.Soldier()}};
      default:
        return {};
    }
  }

  void Work(const RoleList& roles) {
    PlaceLand& land = *GetPlace().land;
    switch (Order().type) {
      case Patrol:
        return land.Patrol(roles);
      case Commerce:
        return land.Commerce(roles);
      case Farm:
        return land.Farm(roles);
      case Build:
        return land.Build(roles);
      case Conscript:
        return land.Conscript(roles, Number());
      case Train:
        // Static, as it needs only the roles and nothing of the land.
        return PlaceLand::Train(roles);
      default:
        return;
    }
  }

  // As many as follow those who call them.
  int32_t Recruits() const {
    // The sum of their command times the rate, cut to a whole number, held down by Server() and
    // never below 0. With command 80 and 65 and a rate of 10 that is 1450, but only 900 if
    // Server() is 900.
    int64_t command = 0;
    for (const Role* role : Roles()) command += role->traits->Cmd();
    const float most = PlaceRules::ConscriptRate() * static_cast<float>(command);
    return std::max(std::min(engine::Truncate(most), GetPlace().people->Server()), 0);
  }

  std::vector<OrderCard> ConscriptCards() {
    const auto change = [](const std::string& name, int64_t before, int64_t by) {
      const std::string now = GameText::BigNumber(before), then = GameText::BigNumber(before + by);
      // Compares the finished texts and not the numbers, so a change that the short form doesn't
      // show appears as one figure instead of twice the same.
      return OrderCard{name, then == now ? now : F(5104, {now, then})};
    };
    const PlacePeople& people = *GetPlace().people;
    const OrderCard number = NumberCard(S(5080), Recruits());
    // Recruits move from one figure to the other: 50 of them turn 200 soldiers into 250 and a
    // Server() of 900 into 850.
    return {number, change(S(5090), people.Soldier(), Number()),
            change(S(5091), people.Server(), -Number()), MoneyCard()};
  }
};
const auto type = engine::Register<VMPlaceBuild, VMPlaceCmd>("VMPlaceBuild");

}  // namespace
