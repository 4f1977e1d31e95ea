/*
 * Works out the ranks of a place: their titles, the power, people and pay that go with them, and
 * who may take one. The hundreds of a key tell worker, officer and leader apart, and the rest is
 * an officer's rank. Power looks at the members who hold positions now, and People, Terms and
 * MemberValue build on it, so what a position asks for can shift with an appointment. Appoint runs
 * Check if asked to, reports a refusal, or takes the fame and gives the position. max_ counts the
 * workers and the leader too, and the officers' shares depend on it.
 */
#include "game/places/place_positions.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_traits.h"

// ---- titles ----

int32_t PlacePositions::KeyAt(int32_t index, int32_t count) {
  // Tested first, so a lone position belongs to the workers. A count of 5 gives 100, 200, 201,
  // 202, 300.
  if (index == 0) return kWorker;
  return index == count - 1 ? kLeader : kOfficer + index - 1;
}

// With 5 positions this is 202; with fewer than 3 there are no officers, so it falls to the
// workers.
int32_t PlacePositions::BelowLeader() const { return max_ < 3 ? kWorker : kOfficer + max_ - 3; }

// Whoever has an officer's rank that is no more, would be called as if he led.
void PlacePositions::SetMax(int32_t max) {
  // Has to be set before the loop, since BelowLeader() counts from it. Going from 5 to 4 turns 202
  // into 201.
  max_ = max;
  for (PlaceMember* member : place_.members->ByPosition(BelowLeader(), 1, true)) {
    if (!member->IsLeader()) member->SetPositionKey(BelowLeader());
  }
}

// The name of each set, then its titles.
static std::vector<std::vector<std::string>> ReadTitleSets() {
  std::vector<std::vector<std::string>> sets;
  // The global text lists the keys of further texts, and each of those holds one set. They are
  // read again on every call.
  for (const std::string& key : engine::text::Split(GameConfig::GlobalText(149), ';')) {
    sets.push_back(engine::text::Split(GameConfig::TextByKey(key), ';'));
  }
  return sets;
}

std::vector<std::string> PlacePositions::TitleSets() {
  std::vector<std::string> names;
  for (const std::vector<std::string>& set : ReadTitleSets()) names.push_back(set.front());
  return names;
}

std::vector<std::string> PlacePositions::TitlesOf(int32_t set) {
  const std::vector<std::vector<std::string>> sets = ReadTitleSets();
  // -1, which stands for no set, ends here too, and callers take the empty list as having no
  // titles.
  if (set < 0 || set >= static_cast<int32_t>(sets.size())) return {};
  // The first entry is the set's name, not a title, so it is skipped.
  return {sets[static_cast<size_t>(set)].begin() + 1, sets[static_cast<size_t>(set)].end()};
}

std::string PlacePositions::DefaultName(int32_t key) {
  // 202 becomes the officers' text with "+2", while 200 gets no suffix.
  const int32_t rank = key % 100;
  return GameConfig::Text(3677 + key / 100) + (rank > 0 ? "+" + std::to_string(rank) : "");
}

std::string PlacePositions::Name(int32_t key) const {
  // The player's own title comes first, then the set's, then the default.
  if (const auto own = names_.find(key); own != names_.end()) return own->second;
  const std::vector<std::string> titles = TitlesOf(titleSet_);
  if (titles.empty()) return DefaultName(key);
  if (key / 100 == kWorker / 100) return titles.front();
  if (key / 100 == kLeader / 100) return titles.back();
  // Officers' titles start behind the worker's: key 200 takes titles[1]. A rank past the end of
  // the set gets its default name.
  const size_t rank = static_cast<size_t>(key % 100) + 1;
  return rank < titles.size() ? titles[rank] : DefaultName(key);
}

std::string PlacePositions::Name(const PlaceMember& member) const {
  return Name(member.PositionKey());
}

std::map<int32_t, std::string> PlacePositions::Names() const {
  // Own names are returned just as they are, without filling in positions that have none.
  if (!names_.empty()) return names_;
  std::map<int32_t, std::string> names{{kWorker, Name(kWorker)}, {kLeader, Name(kLeader)}};
  for (int32_t rank = 0; rank < max_ - 2; ++rank) names[kOfficer + rank] = Name(kOfficer + rank);
  return names;
}

// ---- what they ask for and bring ----

int32_t PlacePositions::IndexOf(int32_t key) const {
  if (key / 100 == kWorker / 100) return -1;
  return key / 100 == kLeader / 100 ? max_ - 1 : key % 100;
}

// The leader has all people. The officers share two fifths, each rank twice what the one below has.
float PlacePositions::Share(int32_t key) const {
  if (key / 100 == kLeader / 100) return 1;
  // Below 3 positions there is no officer to share with, and at 2 the divisor would be 0.
  if (key / 100 != kOfficer / 100 || max_ < 3) return 0;
  // The divisor is the sum of the powers of two over all officer ranks. With 5 positions it is 7,
  // so the three ranks get 0.4 times 1/7, 2/7 and 4/7.
  return 0.4f * std::exp2(static_cast<float>(key % 100)) /
         (std::exp2(static_cast<float>(max_ - 2)) - 1);
}

// Holders of the position decide if there are any: the weakest of them sets it, capped by the
// weakest member above. Otherwise it is placed on a line between the strongest below and the
// weakest above. The player isn't asked for in these lists.
int32_t PlacePositions::Power(int32_t key) const {
  const auto power = [](const PlaceMember* member) { return member->GetRole().Power(); };
  const MemberList above = place_.members->ByPosition(key, 1, false);
  const PlaceMember* weakest =
      above.empty() ? nullptr : *std::ranges::min_element(above, {}, power);
  const int32_t most = weakest ? power(weakest) : INT32_MAX;
  const MemberList same = place_.members->ByPosition(key, 0, false);
  if (!same.empty()) return std::min(most, power(*std::ranges::min_element(same, {}, power)));

  int64_t low = 0;
  // With nobody below, the line starts from 0 power at the workers' index.
  int64_t lowIndex = -1;
  const MemberList below = place_.members->ByPosition(key, -1, false);
  if (!below.empty()) {
    const PlaceMember* strongest = *std::ranges::max_element(below, {}, power);
    low = power(strongest);
    lowIndex = strongest->PosIndex();
  }
  if (!weakest) return static_cast<int32_t>(low);
  const int64_t steps = weakest->PosIndex() - lowIndex;
  // No steps would mean a division by 0, and a stronger member below must not push the result over
  // `most`.
  if (steps == 0 || low >= most) return static_cast<int32_t>(std::min<int64_t>(low, most));
  // From 100 at index 0 to 400 at index 2, a position at index 1 asks for 100 + 1 * 300 / 2 = 250.
  return engine::Saturate(low + (IndexOf(key) - lowIndex) * (most - low) / steps);
}

int32_t PlacePositions::People(int32_t key, int32_t power) const {
  if (power == 0) power = Power(key);
  const float share = Share(key);
  const int32_t full = engine::Truncate(share * static_cast<float>(place_.people->Count()));
  const int32_t each = place_.self->GetRole().Power();  // 0: without arms and skills
  // The leader isn't limited by his power, and an `each` of 0 can't be divided by.
  if (share >= 1 || each < 1) return full;
  // With 1000 people, a share of 0.25, power 320 and 2 for `each`, the share allows 250 but the
  // power only 1.25 * 320 / 2 = 200, so he gets 200.
  return std::min(
      full, engine::Truncate((share + 1) * static_cast<float>(power) / static_cast<float>(each)));
}

PositionTerms PlacePositions::Terms(int32_t key) const {
  PositionTerms terms;
  terms.power = Power(key);
  terms.fame = engine::Truncate(GameConfig::GlobalFloat(192) * static_cast<float>(terms.power));
  terms.people = People(key, terms.power);
  // Widened before multiplying, as people times power may not fit into 32 bits.
  terms.strength = int64_t{terms.people} * place_.self->GetRole().Power();
  for (const PlaceMember* member : place_.members->ByPosition(key, -1, false)) {
    terms.strength += member->Power();
  }
  terms.pay = MemberValue(key, -1);
  return terms;
}

int32_t PlacePositions::Pay(int32_t key, int32_t power) const {
  // Workers have a share of 0 and get the plain rate; the leader's share of 1 doubles it.
  return engine::Truncate(static_cast<float>(power) * PlaceRules::StandardRate() *
                          (1 + Share(key)));
}

int32_t PlacePositions::ValueAtRate(int64_t amount, float rate) {
  return engine::Truncate(static_cast<float>(amount) *
                          (rate < 0 ? PlaceRules::StandardRate() : rate));
}

int32_t PlacePositions::MemberValue(int32_t key, float rate) const {
  return ValueOf(Power(key), People(key), rate);
}

int32_t PlacePositions::MemberValue(const PlaceMember& member, float rate) const {
  return ValueOf(member.GetRole().Power(), member.CommandPeople(), rate);
}

int32_t PlacePositions::ValueOf(int32_t power, int32_t people, float rate) const {
  // The member's own power is valued at the standard rate whatever `rate` says; that applies only
  // to the people he commands.
  return engine::Saturate(int64_t{ValueAtRate(power, -1)} +
                          ValueAtRate(int64_t{people} * place_.self->GetRole().Power(), rate));
}

// ---- giving them ----

AppointCheck PlacePositions::Check(const PlaceMember& member, int32_t key) const {
  // The same position counts as lower too, so a checked appointment can only raise somebody.
  if (key <= member.PositionKey()) return AppointCheck::PosLower;
  const PositionTerms terms = Terms(key);
  const Role& role = member.GetRole();
  if (member.Contri() < 0 || role.Power() < terms.power || role.traits->Fame() < terms.fame) {
    return AppointCheck::Condition;
  }
  if (key / 100 != kLeader / 100) return AppointCheck::Ok;
  const Ids family = Relations().RoleIds(role, kRelative);
  // Counts the relatives who are in this place now. Only the leader's chair asks for them, and
  // only once the other conditions are met.
  const auto here = std::ranges::count_if(family, [this](const std::string& id) {
    const Role* relative = Role::Find(id);
    return relative && relative->location->ClassId() == place_.tid;
  });
  return here < place_.RowInt("leader_rela") ? AppointCheck::LeaderRela : AppointCheck::Ok;
}

void PlacePositions::ReportFail(AppointCheck result, int32_t key, const Role& role) const {
  if (result == AppointCheck::PosLower) News::Bad(3777, {}, place_.Name());
  if (result == AppointCheck::LeaderRela) News::Bad(3781, {}, place_.Name());
  if (result != AppointCheck::Condition) return;
  const PositionTerms terms = Terms(key);
  const auto exact = [](int32_t power) { return GameText::BigNumber(power, 3); };  // often close
  News::Bad(3778, {exact(terms.power), terms.fame, exact(role.Power()), role.traits->Fame()},
            place_.Name());
}

bool PlacePositions::Appoint(PlaceMember& member, int32_t key, bool check) {
  const AppointCheck result = check ? Check(member, key) : AppointCheck::Ok;
  ReportFail(result, key, member.GetRole());
  if (result != AppointCheck::Ok) return false;
  // Must be read before any position changes: Power depends on who holds what, so the price could
  // differ afterwards. It is charged without a check as well.
  const int32_t fame = Terms(key).fame;
  PlaceMember* leader = place_.members->FindLeader();
  if (key / 100 == kLeader / 100 && leader && leader != &member) {
    // The old leader steps down to the highest position below before the new one takes the chair,
    // so the two don't hold it together.
    leader->SetPositionKey(BelowLeader());
  }
  member.GetRole().traits->SetFame(member.GetRole().traits->Fame() - fame);
  member.SetPositionKey(key);
  return true;
}

// ---- its life ----

void PlacePositions::Init() {
  // A title set fixes the number of positions, one for each title; without one max_ stays as it
  // is.
  if (const size_t titles = TitlesOf(titleSet_).size()) max_ = static_cast<int32_t>(titles);
}

void PlacePositions::Fields(Saved& saved) {
  saved("posMax", max_, 1);
  saved("names", names_);
  saved("ref", titleSet_, saved.row.Int("type_ref", -1));
}
