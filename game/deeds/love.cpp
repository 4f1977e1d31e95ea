// A night together, and the children who come of it.
#include <algorithm>
#include <array>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/goals/inherit_system.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/random_roles.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/talent_thing.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_members.h"

namespace {

constexpr int32_t kTitle = 3541;
// Held against the one child count kept by the relations, not against the children of a single
// couple.
constexpr int32_t kMostChildren = 6;
constexpr int64_t kChildPower = 10;
constexpr int32_t kBirthSound = 21;

// What a child is born with, by the weights of the table "global".
struct Gift {
  int32_t ability;
  int32_t tip;  // 0: nothing to remark on
};
// The order matters: the weights pick an entry by its position.
constexpr Gift kGifts[] = {{50, 0}, {60, 0}, {70, 5347}, {80, 5348}};

const Gift& DrawGift() {
  std::vector<int> weights;
  for (const std::string& weight : engine::text::Split(GameConfig::GlobalText(340), ';')) {
    weights.push_back(ValueConvert::ToInt(weight));
  }
  const int index = AppUtil::WeightedIndex(weights);
  // A negative index falls back to the first gift, and one past the end to the last, so a table of
  // another length can't read outside the array.
  return kGifts[std::clamp<size_t>(static_cast<size_t>(std::max(index, 0)), 0,
                                   std::size(kGifts) - 1)];
}

bool CanHaveChild(const Role& role, const Role& partner) {
  const RoleSex ours = role.traits->Sex(), theirs = partner.traits->Sex();
  return (ours == RoleSex::Male && theirs == RoleSex::Female) ||
         (ours == RoleSex::Female && theirs == RoleSex::Male);
}

void SetAbilities(JsonObject& row, int32_t mean) {
  std::array<int32_t, 4> rolls;
  // The four are rolled around the mean, then the best gets 10 more, so that a child has one clear
  // strength. If several are equally high, the first of them gets it.
  for (int32_t& roll : rolls) roll = AppUtil::RandomFrom(21, mean - 10);
  *std::max_element(rolls.begin(), rolls.end()) += 10;
  const auto [strength, wisdom, cmd, politics] = rolls;
  row.SetItem("force", strength);
  row.SetItem("wisdom", wisdom);
  row.SetItem("cmd", cmd);
  row.SetItem("politics", politics);
  // Mostly strength: with strength 70 and wisdom 50 it is (100 + 560) / 10 = 66.
  row.SetItem("speed", (wisdom * 2 + strength * 8) / 10);
}

// In the family's name, and nobody else's.
std::string NameChild(const Role& parent, std::string name) {
  constexpr int kTries = 20;
  const std::string family = RandomRoles::FamilyOf(parent.ConfigName());
  // Cuts the family part off the drawn name by its length and puts the parent's in front. It holds
  // the name by reference, so each new draw below is seen.
  const auto own = [&] { return family + name.substr(RandomRoles::FamilyOf(name).size()); };
  // After 20 tries the last name is taken even if somebody has it already.
  for (int i = 0; i < kTries && AllRoles().random->IsTaken(own()); ++i)
    name = AllRoles().random->Name();
  return own();
}

Role& MakeChild(const Role& parent, const Gift& gift) {
  const Place* home = Place::Of(parent);
  JsonObject& row =
      AllRoles().random->Make(kChildPower, home ? home->tid : parent.location->PosId());
  // The row comes from the maker of random roles, so what does not suit a newborn is taken out
  // before the child's own values are set.
  for (const char* key : {"age", "money", "thing", "equip", "talent", "home"}) row.Remove(key);
  row.SetItem("level", 1);
  row.SetItem("iq", 0);
  row.SetItem("name", NameChild(parent, row.Text("name")));
  SetAbilities(row, gift.ability);
  return Role::Get(row.Text("id"));
}

// A child lives with its parent, who may have no place.
void LiveWith(Role& parent, Role& child) {
  Place* home = Place::Of(parent);
  if (home && home->members->Has(parent)) return home->members->Join(child);
  // A parent who is no member of the place leaves the child as a wanderer of the force; without a
  // force, nothing is joined.
  if (Force* force = Force::Of(parent)) force->members->AddWanderer(child);
}

void MakeFamily(Role& parent, Role& child) {
  RelationSystem& relations = Relations();
  // The kind says what the first role is to the second. That is why RoleIds with kRelativeParent
  // finds somebody's children, and with kRelativeChild his parents.
  relations.Get(parent, child).SetKind(kRelative | kRelativeParent);
  const Ref<RelationRecord> theirs(&relations.Get(child, parent));
  theirs->SetKind(kRelative | kRelativeChild);
  // The child starts with half of the highest feeling for the parent. The parent's feeling for the
  // child is not set here.
  theirs->SetFeel(Feelings::Max() / 2);
}

// The child has them at the same level, but with a value of its own.
template <class Ratio>
void PassTalents(const Role& parent, Role& child, Ratio ratio) {
  for (const Ref<Thing>& thing : parent.things->All(ThingKind::Talent)) {
    const auto* talent = dynamic_cast<const TalentThing*>(thing.get());
    if (!talent || !AppUtil::Chance(ratio(*talent), 1)) continue;
    TalentThing* theirs = child.things->FindOrAddTalent(talent->tid);
    // Levels are only raised. If one parent passed on level 3, the other's level 5 lifts it to 5,
    // while a level 2 changes nothing.
    if (theirs && theirs->Level() < talent->Level()) theirs->SetLevel(talent->Level());
  }
}

// What the player has to do for it from now on.
void TellOfKeep(const Role& child) {
  constexpr int32_t kKeep = 86154;
  const Force* force = Player::FindForce();
  // The pay is shown as 0 unless the player leads his force and the child belongs to it. The child
  // must therefore have joined its parent before this is called.
  const bool isPayer = force && force->LeaderId() == kPlayerId && Player::InForce(child);
  News::Log(kKeep, {child.Name(), isPayer ? force->budget->RolePay(child.tid) : 0}, kTitle);
}

// The price must have been worked out beforehand, as nothing is checked here. The child gets its
// home before its keep is told, and both parents are entered as family before an heir is chosen.
void HaveChild(Role& role, Role& partner, const Acts::NightPrice& price) {
  const Gift& gift = DrawGift();
  if (gift.tip) {
    Screen::AchieveTip(gift.tip);
    Screen::PlaySound(kBirthSound);
  }
  Role& child = MakeChild(role, gift);
  LiveWith(role, child);
  role.money->Spend(price.money);
  role.mind->Sub(price.mind);
  Ids costs;
  if (price.money > 0) costs.push_back(GameText::Change("money", -price.money));
  if (price.mind > 0) costs.push_back(GameText::Change("mind", -price.mind));
  News::Good(3548,
             {partner.Name(), child.Name(), GameText::List(costs),
              gift.tip ? GameConfig::Text(gift.tip) : std::string()},
             kTitle);
  if (role.IsPlayer()) TellOfKeep(child);
  MakeFamily(role, child);
  MakeFamily(partner, child);
  // The first one goes on after the player, until he chooses another.
  if (role.IsPlayer() && Relations().RoleIds(role, kRelativeHeir).empty()) {
    Relations().SetHeir(child, true);
  }
  Relations().SetChildCount(Relations().ChildCount() + 1);
  // Each parent passes talents on by a different ratio. The two runs may meet in the same talent,
  // and then the higher level stays.
  PassTalents(role, child, [](const TalentThing& talent) { return talent.Param5Ratio(); });
  PassTalents(partner, child, [](const TalentThing& talent) { return talent.RemainRatio(); });
  AppUtil::EmitEvent("role_make_love", {&role, &partner, &child});
}

void SpendNight(Role& role, Role& partner, int64_t spent) {
  role.mind->SetTotal(role.mind->Total() - spent);
  News::Good(3550, {partner.Name(), GameText::Signed(-spent)}, kTitle);
  // The same event as for a birth, but with null in place of the child, which its listeners have
  // to expect.
  AppUtil::EmitEvent("role_make_love", {&role, &partner, nullptr});
}

}  // namespace

// Goes through the children of the first and counts those who have the second as a parent too. Ids
// for which no role is found are left out.
int32_t Acts::SharedChildren(const Role& role, const Role& partner) {
  int32_t count = 0;
  for (const std::string& id : Relations().RoleIds(role, kRelativeParent)) {
    const Role* child = Role::Find(id);
    if (child && Relations().IsParent(partner, *child)) ++count;
  }
  return count;
}

bool Acts::CanBeLovers(const Role& role, const Role& other) {
  constexpr int32_t kNearest = kRelativeParent | kRelativeBro | kRelativeChild;
  const RelationSystem& relations = Relations();
  if (!role.growth->IsAdult() || !other.growth->IsAdult()) return false;
  if (role.IsPlayer() && Heirs().IsParent(other.tid)) return false;
  // Each direction has a record of its own, so both are looked at; a tie entered on one side is
  // enough to refuse.
  if ((relations.KindOf(role, other) | relations.KindOf(other, role)) & kNearest) return false;
  // The role is a child to these. If one of them is also a parent of the other, the two are
  // siblings, even if no record calls them so.
  const Ids parents = relations.RoleIds(role, kRelativeChild);
  return std::ranges::none_of(parents, [&](const std::string& id) {
    const Role* parent = Role::Find(id);
    return parent && relations.IsParent(*parent, other);
  });
}

static int64_t MindForNight(const Role& partner) {
  return engine::TruncateLong(static_cast<float>(partner.Power()) * GameConfig::GlobalFloat(163));
}

// True only when tiredness is what stands in the way: a couple that may not be lovers, or a full
// count of children, gives false.
bool Acts::IsTooTired(const Role& role, const Role& partner) {
  return CanBeLovers(role, partner) && Relations().ChildCount() < kMostChildren &&
         role.mind->Total() < MindForNight(partner);
}

std::optional<Acts::NightPrice> Acts::PriceOfNight(const Role& role, const Role& partner) {
  const auto power = static_cast<float>(partner.Power());
  const int64_t mind = MindForNight(partner);
  // Empty means too many children or too little mind. Money is no reason to refuse.
  if (Relations().ChildCount() >= kMostChildren || role.mind->Total() < mind) return {};
  // Such a couple must still have the full mind for a night, but spends a tenth of what the role
  // has: 100 of 1000.
  if (!CanHaveChild(role, partner)) return NightPrice{.mind = role.mind->Total() / 10};
  const int32_t money = engine::Truncate(power * GameConfig::GlobalFloat(162));
  // He pays what he has, up to the price: with 300 in hand and a price of 500 it is 300.
  return NightPrice{
      .mind = mind, .money = std::clamp(role.money->Count(), 0, money), .mayBearChild = true};
}

float Acts::ChanceOfNight(const Role& role, const Role& partner) {
  // Even the highest feeling gives one half. That holds for none or one shared child, two make it
  // a quarter, and the lower bound of 1 keeps the division from zero.
  const float love = static_cast<float>(Relations().Feel(partner, role)) /
                     static_cast<float>(Feelings::Max()) * 0.5f;
  return std::clamp(love / static_cast<float>(std::max(SharedChildren(role, partner), 1)), 0.f,
                    1.f);
}

void Acts::MakeLoveWith(Role& role, Role& partner) {
  const std::string name = partner.Name();
  if (!CanBeLovers(role, partner)) return News::Bad(4186, {name}, name);
  if (Relations().ChildCount() >= kMostChildren) return News::Bad(5349, {kMostChildren}, name);
  const News::Page page;
  // The chance is rolled before the price is asked, so a refusal costs nothing.
  if (!AppUtil::Chance(ChanceOfNight(role, partner), 1)) return News::Bad(3547, {}, name);
  const std::optional<NightPrice> price = PriceOfNight(role, partner);
  // The count of children was checked above, so what is missing here is mind.
  if (!price) return News::Bad(3551, {}, name);
  if (CanHaveChild(role, partner)) return HaveChild(role, partner, *price);
  SpendNight(role, partner, price->mind);
}
