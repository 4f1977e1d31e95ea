// What counts for which task.
#include <algorithm>

#include "framework/data/count_list.h"
#include "game/battle/battle_record.h"
#include "game/core/player.h"
#include "game/goals/task_record.h"
#include "game/goals/task_system.h"
#include "game/places/place.h"
#include "game/relations/relation_record.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/things/thing.h"

// Turns what happens in the game into progress of the running tasks. A handler fetches the tasks
// of one kind through About, checks whichever of actor, target and extra condition matter, then
// calls AddProgress for deeds that add up or UpdateProgress where the present state is counted
// anew. OnRoleRemove differs: it drops tasks that can't be done any more and starts the ones that
// follow. About returns a list of its own, so tasks may be added or removed while a handler goes
// through it.
TaskSystem::TaskList TaskSystem::About(TaskTarget kind) const {
  TaskList list;
  for (const auto& [id, task] : tasks_) {
    if (task->TargetKind() == kind) list.push_back(task);
  }
  return list;
}

TaskSystem::TaskList TaskSystem::About(TaskRoleAction action) const {
  TaskList list;
  for (const auto& [id, task] : tasks_) {
    if (task->IsAbout(action)) list.push_back(task);
  }
  return list;
}

// ---- with people ----

void TaskSystem::OnRoleBattle(const Role& first, const Role& second, int32_t winGroup,
                              const BattleRecord& battle) {
  constexpr int32_t kAny = -1, kWon = 0;
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::Battle)) {
    const Role* actor = task->FindActor();
    const int32_t group = actor ? battle.GroupOf(actor->tid) : -1, wanted = task->RowInt("param1");
    // -1 takes any outcome, 0 a win, and another number a fight he didn't win. If group 1 wins and
    // he is in group 0, a wanted 0 compares true with false and fails, while a wanted 1 compares
    // false with false and counts.
    const bool isWanted = wanted == kAny || (wanted == kWon) == (group == winGroup);
    // Without an actor the group is -1, and a group below 0 doesn't count even where any outcome
    // would do.
    if (group < 0 || !isWanted) continue;
    // One fight adds 1, even if both of them are targets.
    if (task->IsTarget(first.tid) || task->IsTarget(second.tid)) task->AddProgress();
  }
}

// Which role went doesn't matter here: the role tasks are all checked for having a target left.
void TaskSystem::OnRoleRemove(const Role&) {
  for (const Ref<TaskRecord>& task : About(TaskTarget::Role)) {
    if (!task->IsTooLate()) continue;
    // The list still holds a reference, so the task outlives its removal and can start the next
    // one.
    Remove(task->tid, true);
    task->BeginNext();
  }
}

void TaskSystem::OnRoleTalk(const Role& role, const Role& other) {
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::Talk)) {
    // The direction matters: other has to be the actor and role the target.
    if (task->FindActor() == &other && task->IsTarget(role.tid)) task->AddProgress();
  }
}

void TaskSystem::OnRoleGive(const Role& giver, const Role& receiver, const std::string& things) {
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::Give)) {
    if (task->FindActor() != &giver || !task->IsTarget(receiver.tid)) continue;
    const bool isAny = task->ThingIds().empty();
    for (const auto& [id, count] : ParseCountList(things)) {
      // Where no things are asked for, each entry of the list counts 1, whatever its number. Five
      // of one thing and two of another then add 2; a task that asks for the first adds 5.
      if (task->Takes(id)) task->AddProgress(isAny ? 1 : count);
    }
  }
}

void TaskSystem::OnPlayerTeam(const Role& role) {
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::InTeam)) {
    // Counts the team anew, so a target who leaves lowers the number again until the task is done.
    if (task->IsTarget(role.tid)) task->UpdateProgress();
  }
}

void TaskSystem::OnPlayWith(const Role& partner, const engine::List& learned) {
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::PlayWith)) {
    const bool isTaken = std::ranges::any_of(learned.items, [&task](const Value& value) {
      const Thing* thing = value.As<Thing>();
      return thing && thing->Count() > 0 && task->Takes(thing->tid);
    });
    // Takes accepts everything when no things are asked for, but isTaken still needs something
    // learned; the second test lets such a task count without it.
    if (task->IsTarget(partner.tid) && (isTaken || task->ThingIds().empty())) task->AddProgress();
  }
}

void TaskSystem::OnRoleAttack(const Role& role, const Role& target, const std::string& thingId,
                              const std::string& stateId) {
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::Attack)) {
    const std::string with = task->RowText("param1");
    // param1 can be the id of a thing or of a state; empty or "0" takes any attack.
    const bool isWith = with.empty() || with == "0" || with == thingId || with == stateId;
    if (role.IsPlayer() && task->IsTarget(target.tid) && isWith) task->AddProgress();
  }
}

// "1" asks for a child, an id for that one.
void TaskSystem::OnMakeLove(const Role& role, const Role& partner, const std::string& childId) {
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::MakeLove)) {
    const std::string child = task->RowText("param1");
    const bool isMeant =
        child.empty() || child == "0" || child == childId || (child == "1" && !childId.empty());
    if (role.IsPlayer() && task->IsTarget(partner.tid) && isMeant) task->AddProgress();
  }
}

void TaskSystem::OnRelation(const RelationRecord& relation) {
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::Relation)) {
    const Role* actor = task->FindActor();
    // A "0" among the targets stands for anybody, and CountRelations reads it the same way.
    const bool isTarget = task->IsTarget(relation.OtherId()) || task->IsTarget("0");
    if (actor && actor->tid == relation.OwnerId() && isTarget) task->UpdateProgress();
  }
}

void TaskSystem::OnRoleChange(const Role& role) {
  if (tasks_.Empty()) return;
  for (const Ref<TaskRecord>& task : About(TaskRoleAction::Property)) {
    // Prepare has put the player's id in place of "0", so this check finds him as well.
    if (task->IsTarget(role.tid)) task->UpdateProgress();
  }
}

// ---- with things ----

// This happens all the time, also to others.
void TaskSystem::OnRoleSetThing(const Role& role, const Thing& thing) {
  for (const Ref<TaskRecord>& task : About(TaskTarget::Thing)) {
    if (task->FindActor() != &role) continue;
    const bool isMeant = std::ranges::any_of(task->TargetIds(), [&thing](const std::string& id) {
      // A target with "?" or "#" stands for many things. Whether this one belongs to them isn't
      // checked here; the new count decides.
      return id == thing.tid || id.starts_with('?') || id.starts_with('#');
    });
    if (isMeant) task->UpdateProgress();
  }
}

void TaskSystem::OnThingChange(const Thing& thing) {
  for (const Ref<TaskRecord>& task : About(TaskTarget::Thing)) {
    // Tasks of handing over are left out: HandInThings counts anew itself before it takes
    // anything.
    if (!task->IsGiveThingTask() && thing.FindOwner() == task->FindActor()) task->UpdateProgress();
  }
}

// ---- with places and events ----

// Whoever stays is there, but hasn't travelled. The player himself arrives a moment later.
void TaskSystem::OnPlaceSet(const Place& place) {
  const Role* player = Player::Find();
  const bool stays = player && player->location->PosId() == place.tid;
  for (const Ref<TaskRecord>& task : About(TaskTarget::Place)) {
    // A task for one visit accepts that he is there already. One for three visits needs him to
    // arrive, so staying adds nothing.
    if (task->IsTarget(place.tid) && (!stays || task->Target() == 1)) task->AddProgress();
  }
}

void TaskSystem::OnGameEvent(const std::string& id) {
  for (const Ref<TaskRecord>& task : About(TaskTarget::Event)) {
    if (task->IsTarget(id)) task->AddProgress();
  }
}
