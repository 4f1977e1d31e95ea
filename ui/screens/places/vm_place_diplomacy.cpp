// Envoys to other forces: with gifts, for help, to buy somebody free, or to end it all.
#include <algorithm>

#include "engine/core/register.h"
#include "framework/data/count_list.h"
#include "framework/data/var_object.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_system.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "ui/screens/places/vm_place_cmd.h"
#include "ui/screens/roles/gifts.h"
#include "ui/screens/roles/ui_thing_select.h"

using enum PlaceCmdType;

namespace {

// Only ForceHelp names this one, as its second target, so it is read with index 1 while index 0
// stays the force that is asked for help.
const OrderTarget kAgainst{.name = 5112, .missing = 5113, .leans = true};
const OrderTarget kPrisoner{.name = 5117, .missing = 5119, .fields = {"loyalty"}};

constexpr int kNoneYet = 76542;
constexpr const char* kUnknown = "–";  // before a force is chosen

// Four orders share these overrides, and each override picks its branch by Order().type. A new
// order needs its entry in the constructor and then a look at every switch here, because the
// default branches show just the target and give no chance. The only state of its own is gifts_,
// which counts for ForceGive alone.
class VMPlaceDiplomacy : public VMPlaceCmd {
 public:
  VMPlaceDiplomacy()
      : VMPlaceCmd({{ForceGive, 5444, 5156, "politics", 1, {kWhichForce}},
                    {ForceHelp, 5445, 5157, "politics", 1, {kWhichForce, kAgainst}},
                    {ForceReturn, 5446, 5158, "politics", 1, {kPrisoner}},
                    {ForceSurrender, 5447, 5159, "politics", 1, {kWhichForce}}}) {}

 protected:
  // A restarted order begins without gifts, so a choice made for one errand is not carried into
  // the next.
  void OnRestart() override { gifts_ = {}; }

  // The ids must fit the targets listed in the constructor. ForceReturn has a single target, a
  // prisoner, so the index does not matter there. For the others index 0 is a force and index 1,
  // which only ForceHelp has, is a place.
  Ids TargetIds(size_t target) const override {
    if (Order().type == ForceReturn) return Ranked(OwnPrisoners(), "loyalty");
    return target == 0 ? OtherForces() : PlacesByName(PlacesOfThirds());
  }

  // Only a ransom has its price, which is paid whatever comes of it.
  int64_t Cost() const override {
    // Target 0 is a role only in ForceReturn, hence the check of the type before TargetRole().
    // Until a prisoner is chosen the cost is 0; afterwards it is his scaled power.
    const Role* prisoner = Order().type == ForceReturn ? TargetRole() : nullptr;
    return prisoner ? prisoner->power->Scaled() : 0;
  }

  int32_t Obstacle() const override {
    constexpr int32_t kNoGifts = 5155;
    // What the base class objects to comes first. The empty gift list is reported only when it
    // returns 0.
    if (const int32_t obstacle = VMPlaceCmd::Obstacle()) return obstacle;
    return Order().type == ForceGive && gifts_.Empty() ? kNoGifts : 0;
  }

  std::vector<OrderCard> Cards() override {
    switch (Order().type) {
      case ForceGive:
        return {TargetCard(), FeelCard(), GiftCard()};
      case ForceHelp:
        return {TargetCard(), FeelCard(), TargetCard(1)};
      case ForceReturn:
        return {TargetCard(), MoneyCard()};
      case ForceSurrender:
        // Fame is shown because a surrender can fail for want of it, as FindChance() explains to
        // the player. TargetForce() is null until a force is chosen, and then the dash stands in
        // its place.
        return {TargetCard(),
                FeelCard(),
                {VarObject::AttrDisplayName("fame"),
                 TargetForce() ? std::to_string(TargetForce()->Fame()) : kUnknown}};
      default:
        return {TargetCard()};
    }
  }

  // The targets of the order must be chosen before this is called, since they are dereferenced
  // without a check. An empty result means there is no chance to tell, which is the case for
  // ForceGive.
  std::optional<OrderChance> FindChance(const Role& envoy) const override {
    switch (Order().type) {
      case ForceHelp: {  // nobody marches through other people's land
        constexpr int32_t kTooFar = 5313;
        // The border is that of the force asked, not ours: the place to be attacked must lie next
        // to the helper's land. If it does not, the chance is 0 with the reason as its text, and
        // the envoy's abilities are not looked at.
        const Ids border = TargetForce()->places->BorderIds();
        const bool isNear = std::ranges::find(border, TargetPlace(1)->tid) != border.end();
        if (!isNear) return OrderChance(0, S(kTooFar));
        return Ratios::ForceHelp(GetForce(), *TargetForce(), envoy);
      }
      case ForceReturn: {
        // The bargain is struck with whoever holds the place of the prison, which need not be
        // known to the player beforehand. If the prison cannot be found or its place belongs to no
        // force, there is nobody to deal with and the result is empty.
        const Place* prison = Place::Find(TargetRole()->location->PrisonId());
        const Force* holder = prison ? Force::Of(*prison) : nullptr;
        if (!holder) return {};
        return Ratios::ReturnRole(envoy, *holder);
      }
      case ForceSurrender: {
        constexpr int32_t kTooWeak = 5198, kTakes = 86317;
        const Ratios::Chance chance = Ratios::Surrender(envoy, *TargetForce());
        // Only the refusal kTooWeak is replaced, by a text naming the least fame and politics that
        // would do. Other refusals and real chances pass through as they are.
        if (chance.refusal != kTooWeak) return chance;
        const Ratios::Standing least = Ratios::LeastForSurrender(*TargetForce());
        return OrderChance(0, F(kTakes, {least.fame, least.politics}));
      }
      default:
        return {};
    }
  }

  // What their lord will feel more for ours.
  std::string Outcome(const Role& envoy) const override {
    // A force without a leader has nobody whose feeling could change, so the line stays empty as
    // it does for the other orders.
    Role* receiver = Order().type == ForceGive ? TargetForce()->FindLeader() : nullptr;
    return receiver ? GameText::Change("feel", FeelOfGifts(envoy, *receiver)) : "";
  }

  // Gifts and ransom are the player's own.
  void Send(const RoleList& roles) override {
    if (Order().type == ForceReturn) {
      // The price travels with the order as text and is worked out by Cost() at this moment, so it
      // is the same sum the card has shown for this prisoner.
      return GetPlace().commands->Send(ForceReturn, roles, TargetRole()->tid,
                                       std::to_string(Cost()));
    }
    // Help and surrender carry nothing along and go the common way of the base class.
    if (Order().type != ForceGive) return VMPlaceCmd::Send(roles);
    GetPlace().commands->ForceGive(roles, *TargetForce(), gifts_, &Player::Get());
  }

 private:
  RoleList OwnPrisoners() const {
    RoleList roles;
    // An id whose role cannot be found is skipped. Whose prison it is plays no part here;
    // FindChance() looks for the holder later.
    for (const std::string& id : GetForce().members->WandererIds()) {
      Role* role = Role::Find(id);
      if (role && role->location->IsInPrison()) roles.push_back(role);
    }
    return roles;
  }

  // Neither ours nor theirs.
  Ids PlacesOfThirds() const {
    Ids ids;
    // Helper is null until the first target is chosen. Until then only our own places are left
    // out; afterwards the helper's places drop out as well.
    const Force* helper = TargetForce();
    for (const std::string& id : AllPlaces().PlaceIds()) {
      if (!GetForce().places->Has(id) && !(helper && helper->places->Has(id))) ids.push_back(id);
    }
    return ids;
  }

  // What their lord feels for ours.
  OrderCard FeelCard() const {
    // The order of the two lords matters: it is the feeling of theirs towards ours. The dash
    // appears when no force is chosen and also when either side has no leader.
    const Role* theirs = TargetForce() ? TargetForce()->FindLeader() : nullptr;
    const Role* ours = GetForce().FindLeader();
    const bool isKnown = theirs && ours;
    return {VarObject::AttrDisplayName("feel"),
            isKnown ? std::to_string(Relations().Feel(*theirs, *ours)) : kUnknown};
  }

  // It is the envoy who pleases them, and his lord to whom it is credited.
  int32_t FeelOfGifts(const Role& envoy, Role& receiver) const {
    // The worth is reckoned with the player as giver, because the gifts are his, but the feeling
    // with the envoy who hands them over.
    const Acts::Worth worth = Acts::GiveThing(Player::Get(), gifts_, receiver, true);
    const int32_t feel = Acts::FeelFor(worth, envoy, receiver);
    const Role* ours = GetForce().FindLeader();
    // The gain is capped by what the receiver can still come to feel for our lord. Gifts good for
    // 12 with only 5 left are announced as 5. Without a lord of ours there is no cap to apply.
    return ours ? std::min(feel, Relations().FeelLeft(receiver, *ours)) : feel;
  }

  OrderCard GiftCard() {
    int64_t worth = 0;
    for (const auto& [key, count] : gifts_) {
      // A key the player no longer has a thing for adds nothing. The price is widened to 64 bits
      // before it is multiplied, so large stacks do not overflow: three things at 200 and one at
      // 50 make 650.
      const Thing* thing = Player::Get().things->FindByKey(key);
      if (thing) worth += int64_t{thing->Price()} * count;
    }
    return {.name = S(5154),
            .value = gifts_.Empty() ? S(kNoneYet) : GameText::BigNumber(worth),
            .type = OrderCard::kAsk,
            .onUse = {this, [this] {
                        // The window opens with the present counts, so an earlier choice can be
                        // changed. Choosing nothing is allowed and empties gifts_, which
                        // Obstacle() then reports.
                        UIThingSelect::Select({.things = Gifts::Of(Player::Get()),
                                               .title = S(5154),
                                               .maxSel = 3,
                                               .mayBeNone = true,
                                               .counts = gifts_,
                                               .onCounted = {this, [this](const CountList& gifts) {
                                                               // The new counts replace the old ones as a whole.
                                                               // Refresh() must come after that, or the card would
                                                               // still show the former worth.
                                                               gifts_ = gifts;
                                                               Refresh();
                                                             }}});
                      }}};
  }

  CountList gifts_;  // by key
};
// This runs during static initialisation. The class sits in an unnamed namespace, so other files
// reach it through the registered name.
const auto type = engine::Register<VMPlaceDiplomacy, VMPlaceCmd>("VMPlaceDiplomacy");

}  // namespace
