/*
 * Rolls for drops with two tables: "drop" lists the rows of each drop id, "drop_sub" the things
 * that each row may give. Roll first lets Upgraded count the roll and perhaps swap each row for a
 * better one, then draws from each resulting group and adds up the finds. RollThings makes things
 * of them. Preview reads the same tables but neither draws nor counts. The counters are saved, the
 * tables are built when first needed.
 */
#include "game/things/drop_system.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_traits.h"
#include "game/things/thing.h"
#include "game/things/thing_factory.h"

namespace {
const auto type = engine::Register<DropSystem, BaseScript>("DropSystem");

const JsonObject* DropRow(std::string_view id) {
  const JsonObject* table = App::Config()->GetJson("drop");
  return table ? table->Child(id) : nullptr;
}

bool IsNone(const std::string& id) { return id.empty() || id == "0"; }

int32_t Between(int32_t min, int32_t max) {
  // Bounds that are equal or the wrong way round give the lower bound.
  return max > min ? AppUtil::RandomFrom(max - min + 1, min) : min;
}

// The player's luck raises the least likely of several.
size_t Draw(const std::vector<const JsonObject*>& group) {
  std::vector<int> weights;
  for (const JsonObject* row : group) weights.push_back(row->Int("weight"));
  const Role* player = Player::Find();
  if (const int32_t luck = player ? player->traits->Luck() : 0; luck > 0) {
    // With weights of 9000 and 1000 and a luck of 50, the 1000 becomes 1500. Of several equally
    // small ones the first is raised. The group must not be empty, or there is no element to refer
    // to.
    int& least = *std::ranges::min_element(weights);
    least = engine::Saturate(int64_t{least} * (luck + 100) / 100);
  }
  return AppUtil::WeightedIndex(weights);
}
}  // namespace

DropSystem::DropSystem() : GameSystem("drop") {}
DropSystem::~DropSystem() = default;

// Both config tables must exist. The groups hold bare pointers to config rows, which have to stay
// loaded as long as they are used.
const DropSystem::Tables& DropSystem::GetTables() const {
  if (!tables_.rows.Empty()) return tables_;
  for (const auto& [id, value] : *App::Config()->GetJson("drop")) {
    const JsonObject& row = *value.As<JsonObject>();
    tables_.rows[row.Text("mid")].emplace_back(id.View());
    // Counters go by "sid" while Roll looks up the group by the row's id, so a row where the two
    // differ is reported.
    if (row.Text("sid") != id.View())
      Log::Warning("a drop counts for another: " + std::string(id.View()));
  }
  for (const auto& [id, value] : *App::Config()->GetJson("drop_sub")) {
    const JsonObject* row = value.As<JsonObject>();
    tables_.groups[row->Text("sid")].push_back(row);
  }
  return tables_;
}

// The row that takes the place of this one for the roll that is going on.
std::string DropSystem::Upgraded(const std::string& row) {
  std::string now = row;
  // At most as many steps as there are groups.
  for (size_t steps = GetTables().groups.Count(); steps > 0;
       --steps) {  // they might go in a circle
    const JsonObject* columns = DropRow(now);
    // Leaves before counting: a row with nothing better to turn into has no counter.
    if (!columns || !DropRow(columns->Text("up_id"))) break;
    const std::string counter = columns->Text("sid");
    const int32_t most = columns->Int("up_max"), rolls = ++counters_[counter];
    // With up_min 5 and up_max 10, the first four rolls never upgrade, the tenth does for certain,
    // and in between a fresh number is drawn each time for the count to reach.
    if (rolls < most && rolls < Between(columns->Int("up_min"), most)) break;
    // The count starts over, and the next turn of the loop counts this same roll for the better
    // row.
    counters_.Set(counter, 0);
    now = columns->Text("up_id");
  }
  return now;
}

CountList DropSystem::Roll(std::string_view dropId) {
  CountList found;
  const Ids* rows = GetTables().rows.Find(dropId);
  if (!rows) return found;
  Ids upgraded;
  for (const std::string& row : *rows) upgraded.push_back(Upgraded(row));
  for (const std::string& row : upgraded) {
    // Several rows may give the same id; their counts are added.
    for (const auto& [id, count] : RollGroup(row))
      found[id] = engine::Saturate(int64_t{found[id]} + count);
  }
  return found;
}

CountList DropSystem::RollGroup(std::string_view group) {
  CountList found;
  const auto* rows = GetTables().groups.Find(group);
  if (!rows) return found;
  // The weight of a lone row is a chance in 10000: 2500 is one in four. Among several rows weights
  // only matter relative to each other, and one is always drawn.
  if (rows->size() == 1 && !AppUtil::ChanceInt(rows->front()->Int("weight"), 10000)) return found;
  const JsonObject& row = *(*rows)[rows->size() > 1 ? Draw(*rows) : 0];
  // A row without a thing, "" or "0", is a blank: drawing it finds nothing.
  if (!IsNone(row.Text("tid"))) found.Set(row.Text("tid"), Between(row.Int("min"), row.Int("max")));
  return found;
}

void DropSystem::RollThings(std::string_view dropId, std::vector<Ref<Thing>>& into) {
  for (const auto& [id, count] : Roll(dropId)) {
    const Ref<Thing> thing = ThingFactory::Create(id);
    // An id of which no thing can be made is passed over.
    if (!thing) continue;
    thing->SetCount(count);
    into.push_back(thing);
  }
}

std::vector<Ref<Thing>> DropSystem::Preview(std::string_view dropId) const {
  std::vector<Ref<Thing>> things;
  const Ids* known = GetTables().rows.Find(dropId);
  if (!known) return things;
  // A copy, as better rows are appended while the known ones are gone through.
  Ids rows = *known;
  for (const std::string& row : *known) {
    const std::string better = DropRow(row)->Text("up_id");
    if (!IsNone(better) && std::ranges::find(rows, better) == rows.end()) rows.push_back(better);
  }

  CountList counts;
  for (const std::string& id : rows) {
    const JsonObject* drop = DropRow(id);
    const auto* group = drop ? GetTables().groups.Find(drop->Text("sid")) : nullptr;
    if (!group) continue;
    for (const JsonObject* row : *group) {
      // Rows of weight 0 and blanks are not shown.
      if (row->Int("weight") != 0 && !IsNone(row->Text("tid")))
        counts[row->Text("tid")] += row->Int("min");
    }
  }
  for (const auto& [id, count] : counts) {
    const Ref<Thing> thing = ThingFactory::Create(id);
    if (!thing) continue;
    thing->SetCount(count);
    things.push_back(thing);
  }
  return things;
}

void DropSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  // Saved so that the way to a better drop is not lost with a reload.
  saved("dropCount", counters_);
}
