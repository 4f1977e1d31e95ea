/*
 * Keeps the made roles by id and makes one from its row when he is first asked for: Role::Find
 * looks in roles_ and then turns to Make. Leaving is put off: ids wait in removeQueue_ until
 * RemoveQueued hands them to RemoveNow, and meanwhile IsAlive already denies them. People of the
 * table who left are listed in gone_, which keeps Make from bringing them back. Guests are copies
 * whose ids also stand in guests_, until RemoveGuests sends them through the same queue.
 */
#include "game/roles/role_system.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/spare_time.h"
#include "framework/core/app_util.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/roles/random_roles.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/team_role.h"
#include "game/things/role_state_thing.h"

namespace {
const auto type = engine::Register<RoleSystem, BaseScript>("RoleSystem");

// Rows and saves may still name somebody by an id below those of people.
constexpr int64_t kOldIdShift = 100000;
}  // namespace

// ---- finding somebody ----

Role* Role::FindMade(std::string_view id) {
  const Ref<Role>* role = AllRoles().roles_.Find(id);
  return role ? role->get() : nullptr;
}

Role* Role::Find(std::string_view id) {
  if (Role* made = FindMade(id)) return made;
  const int64_t number = engine::ParseLong(id).value_or(0);
  // Text that is no number counts as 0 and finds nobody.
  if (number < 1) return nullptr;
  if (IsPersonId(number)) return AllRoles().Make(std::string(id));
  Log::Error("old role id: " + std::string(id));
  // Tried again with the shift added: 42 is looked up as 100042.
  return Find(std::to_string(number + kOldIdShift));
}

Role& Role::Get(std::string_view id) {
  if (Role* role = Find(id)) return *role;
  throw std::out_of_range("there is no role " + std::string(id));
}

RoleList Role::FindAll(const Ids& ids) {
  RoleList roles;
  for (const std::string& id : ids) {
    if (Role* role = Find(id)) roles.push_back(role);
  }
  return roles;
}

Ref<Role> Role::MakeSaved(const JsonObject& saved) {
  const std::string id = saved.Text("tid");
  // MakeRecord alone, without the Init and the role_init event that Make adds for somebody new.
  return AllRoles().rows->Find(id) ? AllRoles().MakeRecord(id) : nullptr;  // null: a stranger now
}

// ---- the system ----

RoleSystem::RoleSystem() : GameSystem("role"), random(*this), rows(*this) {}
RoleSystem::~RoleSystem() = default;

Ref<Role> RoleSystem::MakeRecord(const std::string& id) const {
  JsonObject* row = rows->Find(id);
  const RoleScope scope = Role::ScopeOf(row);
  const Ref<Role> role = scope == RoleScope::Team ? Ref<Role>(::Make<TeamRole>()) : ::Make<Role>();
  role->tid = id;
  role->SetRow(row);
  role->SetScope(scope);
  role->isPlayer_ = id == kPlayerId;
  return role;
}

Role* RoleSystem::Make(const std::string& id) {
  // Those in gone_ may still have a row, so the row alone doesn't say that somebody can be made.
  if (!rows->Find(id) || std::find(gone_.begin(), gone_.end(), id) != gone_.end()) return nullptr;
  const Ref<Role> role = MakeRecord(id);
  // Entered before Init and the event, so that whoever looks him up from there gets this role and
  // doesn't make a second one.
  roles_.Set(id, role);
  rows->Add(*role->Row());
  role->Init();
  AppUtil::EmitEvent("role_init", {role});
  return role;
}

RoleList RoleSystem::All() const {
  RoleList roles;
  roles.reserve(roles_.Count());
  for (const auto& [id, role] : roles_) roles.push_back(role);
  return roles;
}

bool RoleSystem::IsAlive(std::string_view id) const {
  if (std::find(removeQueue_.begin(), removeQueue_.end(), id) != removeQueue_.end()) return false;
  return rows->Has(id);
}

void RoleSystem::OnRoleAddThing(Role& role, const std::string& id, int32_t amount) {
  for (const Ref<Thing>& thing : role.things->All(ThingKind::RoleState)) {
    if (auto* state = dynamic_cast<RoleStateThing*>(thing.get())) {
      state->OnWatchedThingAdded(role, id, amount);
    }
  }
}

// ---- leaving the world ----

void RoleSystem::Remove(const Role& role) { Remove(role.tid); }

void RoleSystem::Remove(std::string_view id) {
  if (std::find(removeQueue_.begin(), removeQueue_.end(), id) != removeQueue_.end()) return;
  removeQueue_.emplace_back(id);
  // The first id starts the task; later ones are reached by the loop that is already waiting or
  // running.
  if (removeQueue_.size() == 1) StartTask(RemoveQueued());
}

Task<> RoleSystem::RemoveQueued() {
  co_await engine::SpareTime();
  for (size_t i = 0; i < removeQueue_.size(); ++i) {  // more may join them meanwhile
    // A copy, since the queue may grow and move its strings while this runs.
    RemoveNow(std::string(removeQueue_[i]));
  }
  // Emptied after the whole pass, so that until then nobody is queued twice and IsAlive keeps
  // saying no.
  removeQueue_.clear();
}

// Also who was never met: he isn't to turn up later.
void RoleSystem::RemoveNow(const std::string& id) {
  const JsonObject* row = rows->Find(id);
  if (!row || std::find(gone_.begin(), gone_.end(), id) != gone_.end()) return;
  // FindMade, as Find would make somebody just to remove him. He is still in roles_ here, because
  // teams look each other up by id while he leaves.
  if (const Ref<Role> role = Role::FindMade(id)) {
    engine::Guarded("the end of " + id, [&] {  // which a failure elsewhere doesn't put off
      role->team->Leave();
      if (Role* group = role->FindOwner()) group->things->RemoveByKey(role->Key());
      AppUtil::EmitEvent("role_remove", {id});
    });
  }
  // The row goes first: KeepLateName asks whether one of the living still bears the name, and he
  // himself mustn't count.
  rows->Remove(*row);
  KeepLateName(*row);
  roles_.Remove(id);
  if (RoleRows::IsRandom(id)) {
    random->Remove(id);
  } else {
    gone_.push_back(id);  // the table still has him
  }
}

// Who was a copy of somebody for one fight leaves the name to him.
void RoleSystem::KeepLateName(const JsonObject& row) {
  const std::string name = rows->NameOf(row);
  if (row.Int("place") < 0 || name.empty() || IsLateName(name)) return;
  const auto hasIt = [&](const JsonObject* other) { return rows->NameOf(*other) == name; };
  if (std::ranges::none_of(rows->Humans(), hasIt)) lateNames_.push_back(name);
}

bool RoleSystem::IsLateName(std::string_view name) const {
  return std::ranges::find(lateNames_, name) != lateNames_.end();
}

Role& RoleSystem::AddGuest(const JsonObject& row,
                           const std::function<void(JsonObject& row)>& change) {
  Role& guest = rows->Copy(row, change);
  guests_.push_back(guest.tid);
  return guest;
}

void RoleSystem::RemoveGuests() {
  // guests_ is emptied before the loop, so the ids are handed to the queue once.
  for (const std::string& id : std::exchange(guests_, {})) Remove(id);
}

// ---- a game ----

Task<> RoleSystem::UpdateRound() {
  // A list of its own, since a round may add or remove roles. Who has left roles_ by his turn is
  // skipped, and who is made meanwhile waits for the next round.
  std::vector<Ref<Role>> present;
  for (const auto& [id, role] : roles_) present.push_back(role);
  for (const Ref<Role>& role : present) {
    if (Role::FindMade(role->tid) == role) role->UpdateRound();
  }
  random->CheckPlayerPower();
  co_return;
}

void RoleSystem::Stop() {
  std::vector<Ref<Role>> present;
  for (const auto& [id, role] : roles_) present.push_back(role);
  for (const Ref<Role>& role : present) role->Destroy();
  GameSystem::Stop();
  guests_.clear();
  rows->Forget();
}

void RoleSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("rm", gone_);
  saved("late", lateNames_);
  saved("roles", roles_);
  // Guests are written as if they waited for removal, so that AfterLoad sends them off; right
  // after, their ids are taken out again. With a queue of a and a guest g, the save holds a and g.
  removeQueue_.insert(removeQueue_.end(), guests_.begin(), guests_.end());
  saved("remove", removeQueue_);
  std::erase_if(removeQueue_, [this](const std::string& id) {
    return std::find(guests_.begin(), guests_.end(), id) != guests_.end();
  });
  saved("kill", playerKill_);
  if (!saved.IsReading()) return;
  rows->Forget();
}

void RoleSystem::AfterLoad() {
  // Before the queue is worked off, because leaving a team needs the leader ids that Relink
  // restores.
  for (Role* role : All()) role->team->Relink();
  // A loaded queue has no task yet, and Remove starts one just for the first id of an empty queue.
  if (!removeQueue_.empty()) StartTask(RemoveQueued());
}
