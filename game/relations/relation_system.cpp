/*
 * Keeps a table of tables: the id of whoever feels leads to his records, and there the id of the
 * other leads to one record with a feeling and kind flags. The two directions between a pair are
 * separate records, so the order of arguments matters. Feel, KindOf and the other questions answer
 * without making a record, while Get and Begin may add one. Init has to fill the bands before
 * feelings are asked for, since first feelings are worked out from them.
 */
#include "game/relations/relation_system.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"
#include "game/world/force.h"

namespace {

const auto type = engine::Register<RelationSystem, BaseScript>("RelationSystem");

constexpr int32_t kLordPercent = 45;  // of the most: what people feel for their lord at first
constexpr int kBondFactor = 68;       // row of the table "global" for the first special kind
constexpr int32_t kStates = 2083, kBondBegins = 3013, kBondEnds = 3014;

// Another child follows an heir.
void Mourn(const Role& role) {
  // The dead is still in the player's table at this point: IsHeir depends on that, and so he must
  // be erased from the children before a successor is taken.
  constexpr int32_t kMourning = 87543, kTitle = 3137, kNextHeir = 88220, kNoHeir = 88221;
  const News::Page page;
  News::Bad(kMourning, {role.Name()}, kTitle);
  if (!Relations().IsHeir(role)) return;
  Ids children = Relations().RoleIds(Player::Get(), kRelativeParent);
  std::erase(children, role.tid);
  const Role* next = children.empty() ? nullptr : Role::Find(children.front());
  if (!next) return News::Bad(kNoHeir, {role.Name()}, kTitle);
  Relations().SetHeir(*next);
  News::Good(kNextHeir, {role.Name(), next->Name()}, kTitle);
}

}  // namespace

RelationSystem::RelationSystem() : GameSystem("relation"), marks(*this) {}
RelationSystem::~RelationSystem() = default;

void RelationSystem::Init() {
  GameSystem::Init();
  RelationRecord::bands = {.bad2 = GameConfig::GlobalInt(322),
                           .bad = GameConfig::GlobalInt(24),
                           .good = GameConfig::GlobalInt(23),
                           .good2 = GameConfig::GlobalInt(321),
                           .max = GameConfig::GlobalInt(3)};
}

// ---- records ----

const RoleRelations* RelationSystem::FindAll(const Role& role) const {
  const Ref<RoleRelations>* table = tables_.Find(role.tid);
  return table ? table->get() : nullptr;
}

RelationRecord* RelationSystem::Find(const Role& role, const Role& other) const {
  const RoleRelations* table = FindAll(role);
  return table ? table->Find(other.tid) : nullptr;
}

RelationRecord& RelationSystem::Get(const Role& role, const Role& other) {
  RelationRecord* known = Find(role, other);
  return known ? *known : Begin(role, other, InitFeel(role, other));
}

// There is no check for an earlier record of the pair, so use Get when they may have met. The
// returned reference stays valid because the table holds the record.
RelationRecord& RelationSystem::Begin(const Role& role, const Role& other, int32_t feel) {
  Ref<RoleRelations>& table = tables_[role.tid];
  if (!table) table = Make<RoleRelations>(role.tid);
  const Ref<RelationRecord> record = Make<RelationRecord>(role.tid, other.tid);
  table->records_.Set(other.tid, record);
  record->SetFeel(feel);
  return *record;
}

Ids RelationSystem::RoleIds(const Role& role, int32_t kinds, int32_t feelMin,
                            int32_t feelMax) const {
  const RoleRelations* table = FindAll(role);
  return table ? table->RoleIds(kinds, feelMin, feelMax) : Ids();
}

std::vector<RelationRecord*> RelationSystem::FeelsAbout(const Role& role) const {
  std::vector<RelationRecord*> records;
  // No index leads from a person to those who know him, so this walks the tables of all owners.
  // The pointers do not own their records.
  for (const auto& [id, table] : tables_) {
    if (RelationRecord* record = table->Find(role.tid)) records.push_back(record);
  }
  return records;
}

// ---- questions ----

int32_t RelationSystem::Feel(const Role& role, const Role& other, bool withBonds) const {
  const RelationRecord* record = Find(role, other);
  const int32_t feel = record ? record->Feel() : InitFeel(role, other);
  // The bond is read from the other's record, the feeling from his own. Row 68 plus the index of
  // the kind gives the factor: index 2 reads row 70, and a factor of 1.5 turns 101 into 151.
  const int32_t kinds = withBonds ? KindOf(other, role) : 0;
  if (!RelationKindText::IsGood(kinds)) return feel;
  const int factor = kBondFactor + RelationKindText::SpecialIndex(kinds);
  return engine::Truncate(static_cast<float>(feel) * GameConfig::GlobalFloat(factor));
}

int32_t RelationSystem::InitFeel(const Role& role, const Role& other) const {
  // A listed first feeling wins over the one for a lord, even when it is 0, as the test is for an
  // entry and not for a value.
  if (const engine::TextMap<int32_t>* known = FirstFeels().Find(role.tid)) {
    if (const int32_t* feel = known->Find(other.tid)) return *feel;
  }
  const Force* force = Force::Of(role);
  const bool isLord = force && force->LeaderId() == other.tid;
  // With a max of 1000 a lord starts at 1000 * 45 / 100 = 450. The product is taken in 64 bits, as
  // it may not fit into 32.
  return isLord ? engine::Saturate(int64_t{RelationRecord::bands.max} * kLordPercent / 100) : 0;
}

int32_t RelationSystem::FeelLeft(const Role& role, const Role& other) const {
  return engine::Saturate(int64_t{RelationRecord::bands.max} - Feel(role, other));
}

const engine::TextMap<engine::TextMap<int32_t>>& RelationSystem::FirstFeels() const {
  const JsonObject* table = App::Config()->GetJson("relation");
  // Read at the first question and then kept. While the result is empty the next call tries again,
  // so asking before the table is there does not fix an empty answer.
  if (!firstFeels_.Empty() || !table) return firstFeels_;
  for (const auto& [id, value] : *table) {
    const JsonObject* row = value.As<JsonObject>();
    if (!row) continue;
    // Rows with the same "a" add to one map. In "b" an entry such as 7=300 sets 300 towards id 7.
    engine::TextMap<int32_t>& feels = firstFeels_[row->Text("a")];
    AppUtil::SplitEntries(
        row->Text("b"),
        [&feels](const std::vector<std::string>& fields) {
          if (fields.size() > 1) feels.Set(fields[0], ValueConvert::ToInt(fields[1]));
        },
        '=');
  }
  return firstFeels_;
}

int32_t RelationSystem::Loyalty(const Role& role, const Role& lord) const {
  return Loyalty::Of(role, lord);
}

int32_t RelationSystem::KindOf(const Role& role, const Role& other) const {
  const RelationRecord* record = Find(role, other);
  return record ? record->Kind() : static_cast<int32_t>(kNoRelation);
}

bool RelationSystem::IsParent(const Role& parent, const Role& child) const {
  return (KindOf(parent, child) & kRelativeParent) != 0;
}

// ---- the player's children ----

bool RelationSystem::IsHeir(const Role& child) const {
  return (KindOf(Player::Get(), child) & kRelativeHeir) != 0;
}

// Clearing first and setting last keeps a single heir. With isHeir false just this child loses the
// flag.
void RelationSystem::SetHeir(const Role& child, bool isHeir) {
  const Role& player = Player::Get();
  for (const std::string& id : RoleIds(player, kRelativeHeir)) {
    // Neither lookup gives null, as RoleIds took the id from this same table.
    RelationRecord* record = FindAll(player)->Find(id);
    if (isHeir || id == child.tid) record->SetKind(record->Kind() & ~kRelativeHeir);
  }
  if (!isHeir) return;
  RelationRecord& record = Get(player, child);
  record.SetKind(record.Kind() | kRelativeHeir);
}

// ---- what bonds give ----

void RelationSystem::AddBuffer(Role& role, const Role& other, int32_t kind) {
  const std::string id = RelationKindText::BufferThingId(kind);
  if (id.empty()) return;
  // Power has to be measured before the thing is added, as the news tells the difference. The
  // other's id and the kind go in as parameters, by which RemoveBuffer finds this thing again.
  const int64_t before = role.Power();
  const Ref<Thing> buffer = ThingFactory::Create(id, {other.tid, std::to_string(kind)});
  if (!buffer || !role.things->AddObject(*buffer, 1, true)) return;
  const int64_t gain = role.Power() - before;
  if (!role.IsPlayer() || gain == 0) return;  // what else it does has been told
  News::Good(kBondBegins, {buffer->Name(), GameText::Signed(gain)}, kStates);
}

void RelationSystem::RemoveBuffer(Role& role, const Role& other, int32_t kind) {
  for (const Ref<Thing>& buffer : role.things->OfId(RelationKindText::BufferThingId(kind))) {
    // Bonds of one kind with several people give things with the same id; the parameters tell them
    // apart. The loop is left right after the removal and does not go on over changed things.
    if (buffer->Param1() != other.tid || buffer->Param2() != std::to_string(kind)) continue;
    const int64_t before = role.Power();
    role.things->RemoveByKey(std::string(buffer->Key()));
    if (!role.IsPlayer()) return;
    return News::Bad(kBondEnds, {buffer->Name(), GameText::Signed(role.Power() - before)}, kStates);
  }
}

// ---- a game ----

Task<> RelationSystem::UpdateRound() {
  // The marks of the ended round still stand while feelings change, and go afterwards.
  UpdateFeelings();
  marks->Clear();
  co_return;
}

void RelationSystem::OnRoleRemove(Role& role) {
  const Role* player = Player::Find();
  constexpr int32_t kDear = kLover | kRelative | kRelativeParent;  // a child stays one
  // Mourning comes first because it reads the player's record about the dead, which the loop below
  // removes.
  if (player && !Player::Is(role) && KindOf(*player, role) & kDear) Mourn(role);
  tables_.Remove(role.tid);
  for (RelationRecord* about : FeelsAbout(role)) {
    // The Ref keeps the record alive until the end of this pass, even once its table has dropped
    // it. Bonds are undone while the record still tells its kinds, and it is removed even if no
    // owner is found.
    const Ref<RelationRecord> record(about);
    Role* owner = record->FindOwner();
    for (int32_t kind : RelationKindText::kSpecialKinds) {
      if (owner && record->Has(kind)) RemoveBuffer(*owner, role, kind);
    }
    if (const Ref<RoleRelations>* table = tables_.Find(record->OwnerId())) {
      (*table)->records_.Remove(role.tid);
    }
  }
}

void RelationSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("relations", tables_);
  saved("pc", childCount_);
  if (!saved.IsReading()) return;
  // After reading, the ids inside tables and records are set again from the keys they were stored
  // under.
  for (auto& [id, table] : tables_) {
    table->ownerId_ = id;
    for (auto& [otherId, record] : table->records_) {
      record->ownerId_ = id;
      record->otherId_ = otherId;
    }
  }
}

std::string RelationSystem::Dump() const {
  // Names come from the rows, so nobody has to be made as a Role for this.
  const auto nameOf = [](const std::string& id) { return ConfigText::Name(Role::RowOf(id)); };
  std::string text;
  for (const auto& [id, table] : tables_) {
    text += nameOf(id) + "\n";
    for (const auto& [otherId, record] : table->Records()) {
      text += AppUtil::Format("--{2} <color=green>{0}</color>=<color=red>{1}</color>\n",
                              {nameOf(otherId), record->Feel(), otherId});
    }
  }
  return text;
}
