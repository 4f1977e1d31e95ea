/*
 * Answers questions about a thing from its id and its config row, without creating the thing. The
 * number in the id picks the table, the table gives the row, and the other answers read columns of
 * that row; a person's row comes from Role instead. Without a row, UseMax gives 0 and IsStacked
 * gives false.
 */
#include "game/things/thing_id.h"

#include "engine/core/numbers.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "game/roles/role.h"

namespace {

int32_t NumberOf(std::string_view id) {
  // Text that does not parse counts as 0, which then has to pass for neither a person nor a place.
  return engine::Saturate(engine::ParseLong(id).value_or(0));
}

bool IsOne(std::string_view id, std::string_view column) {
  const JsonObject* row = ThingId::Row(id);
  return row && row->Int(column) == 1;
}

}  // namespace

ThingKind ThingId::Kind(std::string_view id) {
  if (IsPersonId(NumberOf(id))) return ThingKind::Role;
  // The first digit picks one bit: "2001" gives 1 << 1 = 2. People are sorted out before this, or
  // "100001" would be read as digit 1.
  const int digit = id.empty() ? 0 : id[0] - '0';
  return digit >= 1 && digit <= 9 ? static_cast<ThingKind>(1 << (digit - 1)) : ThingKind::None;
}

const char* ThingId::Table(std::string_view id) {
  const int32_t number = NumberOf(id);
  if (IsPersonId(number)) return "role";
  return IsPlaceId(number) ? "place" : "thing";
}

const JsonObject* ThingId::Row(std::string_view id) {
  if (Kind(id) == ThingKind::Role) return Role::RowOf(id);
  const JsonObject* table = App::Config()->GetJson(Table(id));
  return table ? table->Child(id) : nullptr;
}

std::string ThingId::Name(std::string_view id) { return ConfigText::Name(Row(id)); }

int32_t ThingId::UseMax(std::string_view id) {
  const JsonObject* row = Row(id);
  return row ? row->Int("use_max") : 0;
}

bool ThingId::IsStacked(std::string_view id) {
  if (Kind(id) == ThingKind::Role) return false;
  const JsonObject* row = Row(id);
  return row && row->Int("type") == 5;
}

bool ThingId::IsSeparate(std::string_view id) {
  return Kind(id) == ThingKind::Role || IsOne(id, "unique");
}

int32_t ThingId::PriceOf(const JsonObject& row) {
  // Money is worth 1 a piece, whatever its row says and whatever the factor is.
  if (row.Text("id") == kMoneyId) return 1;
  return engine::Truncate(static_cast<float>(row.Int("price")) * PriceFactor);
}
