/*
 * Keeps the running tasks by id and carries each from its start to its end. Add makes a task from
 * its table row, puts it into tasks_, runs its events and tells listeners; Remove does the same in
 * reverse. When its whole reward is taken, a task is handed to OnGot, which removes it. Events and
 * listeners may change tasks_ on the way, so the code holds a Ref to a task, or looks it up again.
 */
#include "game/goals/task_system.h"

#include <algorithm>

#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/goals/task_record.h"
#include "game/log/news.h"

namespace {
const auto type = engine::Register<TaskSystem, BaseScript>("TaskSystem");

constexpr int32_t kTitle = 3645;
}  // namespace

TaskSystem::TaskSystem() : GameSystem("task") {}
TaskSystem::~TaskSystem() = default;

std::vector<TaskRecord*> TaskSystem::All(TaskKind kind) const {
  std::vector<TaskRecord*> tasks;
  for (const auto& [id, task] : tasks_) {
    if (task->Kind() == kind) tasks.push_back(task.get());
  }
  return tasks;
}

bool TaskSystem::HasReward() {
  std::vector<Ref<TaskRecord>> tasks;
  // Copied first, because an update may end a task and so remove it from tasks_, which would break
  // a loop over the map itself.
  for (const auto& [id, task] : tasks_) tasks.push_back(task);
  // What he had before he was asked counts, too, and may end a task.
  for (const Ref<TaskRecord>& task : tasks) task->UpdateProgress();
  // Asks the map, not the copy, so that tasks removed by the update no longer count.
  return std::ranges::any_of(tasks_, [](const auto& entry) { return entry.value->HasReward(); });
}

TaskRecord* TaskSystem::Find(std::string_view id) const { return tasks_.Get(id).get(); }

TaskRecord* TaskSystem::Add(const std::string& id, bool tell) {
  if (!App::Config()->HasRow("task", id)) {
    Log::Error("there is no task " + id);
    return nullptr;
  }
  const Ref<TaskRecord> task = ConfigObject::Create<TaskRecord>(id);
  // Such a task never enters tasks_ and runs no add_event. Null therefore doesn't mean that
  // nothing happened: the next task may have begun.
  if (task->IsTooLate()) {
    task->BeginNext();
    return nullptr;
  }
  tasks_.Set(id, task);
  if (tell) {
    const EventLogKind kind = task->IsBad() ? EventLogKind::Bad : EventLogKind::Good;
    News::Tell(kind, 3644, {task->Name(), task->Desc()}, kTitle);
  }
  task->RunEvents("add_event");
  AppUtil::EmitEvent("task_add", {task});
  // Looked up anew, since the events or a listener may have removed the task already. Then this is
  // null, where the local Ref's pointer would soon dangle.
  return Find(id);
}

void TaskSystem::Remove(const std::string& id, bool tell) {
  // The Ref keeps the task alive after it has left the map, for its events, the news and the
  // listeners. OnGot passes the task's own tid, which lives as long.
  const Ref<TaskRecord> task = Find(id);
  if (!task) return;
  tasks_.Remove(id);
  task->RunEvents("remove_event");
  if (tell) {
    // The reverse of Add: to be rid of a bad task is good news.
    const EventLogKind kind = task->IsBad() ? EventLogKind::Good : EventLogKind::Bad;
    News::Tell(kind, 3657, {task->Name()}, kTitle);
  }
  AppUtil::EmitEvent("task_remove", {task});
}

void TaskSystem::OnOver(TaskRecord& task) {
  Screen::AchieveTip(3648, {task.Name()});
  AppUtil::EmitEvent("task_over", {&task});
}

void TaskSystem::OnGot(TaskRecord& task) {
  AppUtil::EmitEvent("task_got", {&task});
  Remove(task.tid);
}

// ---- a game's life ----

void TaskSystem::Start() {
  GameSystem::Start();
  // A loaded game gets its tasks through Fields.
  if (!Game().Loaded()) AddFirst();
}

void TaskSystem::AddFirst() {
  const News::Page page;
  for (const auto& [id, value] : *App::Config()->GetJson("task")) {
    const JsonObject* row = value.As<JsonObject>();
    if (row && row->Int("type") >= 0 && row->Int("trigger_type") == 1)
      Add(std::string(id.View()), true);
  }
}

void TaskSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("tasks", tasks_);
}
