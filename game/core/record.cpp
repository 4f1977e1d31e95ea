/*
 * Begins, writes and reads a record, each time the numbers of VarObject first and then, through
 * Saved, the fields of the parts in their order.
 */
#include "game/core/record.h"

#include <charconv>

#include "engine/core/log.h"
#include "game/core/saved.h"

namespace {
const Ref<JsonObject>& NoRow() {
  static const Ref<JsonObject> row = Make<JsonObject>();
  return row;
}
}  // namespace

// The row is kept as a reference, so the empty substitute has to be a static that outlives every
// Saved.
Saved::Saved(Way way, const JsonObject* ownRow) : row(ownRow ? *ownRow : *NoRow()), way_(way) {}

double Saved::Exactly(float field) {
  char digits[32];
  // Gives the shortest digits that read back as the same float: 0.1f is saved as 0.1, not as
  // 0.10000000149011612.
  const char* end = std::to_chars(digits, digits + sizeof(digits), field).ptr;
  double exact = 0;
  std::from_chars(digits, end, exact);
  return exact;
}

void Record::Fields(Saved& saved) {
  for (const auto& part : parts_) {
    if (!saved.IsReading()) {
      part->Fields(saved);
    } else if (!engine::Guarded("the saved " + tid, [&] { part->Fields(saved); })) {
      Saved::Begin(*part, &saved.row);  // a damaged part is left out, the rest isn't lost
    }
  }
}

void Record::Init() {
  VarObject::Init();
  Saved::Begin(*this, Row());
  // Runs after the fields of all parts have begun, so a part can rely on those of the others.
  for (const auto& part : parts_) part->Init();
}

void Record::Write(JsonObject& into) const {
  VarObject::Write(into);
  Saved::Write(*this, into, Row());
}

void Record::Read(const JsonObject& from) {
  engine::Guarded("the saved attributes of " + tid, [&] { VarObject::Read(from); });
  Saved::Read(*this, from, Row());
}
