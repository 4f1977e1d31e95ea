// Events call each other. Each has to begin some day, and to end.
#include <algorithm>

#include "engine/core/text.h"
#include "tools/tables/columns.h"
#include "tools/tables/tables.h"

namespace text = engine::text;

namespace {

// Values of the column `type` whose events call others; for any other type CalledBy returns an
// empty list.
enum class EventType { Question = 4, Further = 6, Special = 7 };

// Walks the calls depth first. The constructor dereferences the event table, so it must exist;
// CheckEvents asks for it first.
class EventGraph {
 public:
  explicit EventGraph(Tables& tables) : tables_(tables), events_(*tables.Find("event")) {}

  void Check() {
    for (const auto& [key, value] : events_) {
      const std::string id(key.View());
      const JsonObject& row = *value.As<JsonObject>();
      const bool comesByItself = !row.Text("chance").empty();
      if (comesByItself && row.Int("trigger_type") == 0) {
        tables_.Complain("event " + id + ": has a chance, but nothing that triggers it");
      }
      // This class only reads the uses, so the calls between events must have been noted in
      // tables_ before.
      if (!comesByItself && tables_.UsesOf("event", id).empty()) {
        tables_.Complain("event " + id + ": never happens, nothing calls it");
      }
      if (GivesMind(row)) {
        tables_.Complain("event " + id + ": nobody owns mind, it is changed by type 2");
      }
      Follow(id);
    }
  }

 private:
  // It is counted like a thing, and would lie in the bag for ever.
  static bool GivesMind(const JsonObject& row) {
    constexpr int32_t kThings = 1;
    // "2003 5005,3" gives 2003 and 5005; the part behind the comma is dropped.
    const Words given = text::Split(text::Split(row.Text("param0"), ',')[0], ' ');
    return row.Int("type") == kThings &&
           std::find(given.begin(), given.end(), "5005") != given.end();
  }

  // Down to the events that call no other.
  void Follow(const std::string& id) {
    if (finished_.contains(id)) return;
    // underway_ is the path from the start to here, so an id met again closes a loop: with 1
    // calling 2 and 2 calling 1, the second visit to 1 complains. The mark stays, because the
    // outer call removes it.
    if (!underway_.insert(id).second) {
      tables_.Complain("event " + id + ": never ends, it leads back to itself");
      return;
    }
    if (const JsonObject* row = tables_.Row("event", id)) {
      for (const std::string& next : CalledBy(*row)) Follow(next);
    }
    // Once off the path, an event may be reached from several callers without counting as a loop,
    // and finished_ keeps it from being walked again.
    underway_.erase(id);
    finished_.insert(id);
  }

  static Words CalledBy(const JsonObject& row) {
    const std::string cell = row.Text("param0");
    Words called;
    switch (static_cast<EventType>(row.Int("type"))) {
      case EventType::Question:
        for (const std::string& option : text::Split(cell, ';')) {
          // The first word is the option's label, so the copy starts at the second.
          const Words events = SplitAtAny(option, " ,");
          called.insert(called.end(), events.begin() + 1, events.end());
        }
        break;
      case EventType::Further:
        called = SplitAtAny(text::Split(cell, ';')[0], " ,");
        break;
      case EventType::Special:
        // For these two sub types param1 names the next event; the others add none.
        if (row.Int("sub_type") == 0 || row.Int("sub_type") == 6) called = {row.Text("param1")};
        break;
    }
    for (std::string& id : called) id = text::Split(id, '-')[0];  // without its weight
    return called;
  }

  Tables& tables_;
  const JsonObject& events_;
  std::set<std::string> underway_, finished_;
};

}  // namespace

void CheckEvents(Tables& tables) {
  if (tables.Has("event")) EventGraph(tables).Check();
}
