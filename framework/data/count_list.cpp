/*
 * Converts between lists of ids with counts and their written form. Parsing gathers the entries in
 * a map; formatting joins them with semicolons.
 */
#include "framework/data/count_list.h"

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"

CountList ParseCountList(std::string_view text, char separator) {
  CountList counts;
  const auto add = [&](const std::vector<std::string>& fields) {
    // A leading separator leaves the first field empty: "-12-3" splits into "", "12" and "3",
    // which gives the id "-12" and the count 3.
    const bool isNegative = fields.size() > 1 && fields[0].empty();  // "-12-1" is one of "-12"
    const std::string id = isNegative ? separator + fields[1] : fields[0];
    const size_t last = isNegative ? 2 : 1;
    const int64_t count = fields.size() > last ? engine::ParseLong(fields[last]).value_or(0) : 1;
    // Large sums stop at the limit of the type instead of wrapping round.
    if (count != 0) counts.Set(id, engine::Saturate(engine::AddSaturated(counts.Get(id), count)));
  };
  AppUtil::SplitEntries(text, add, separator);
  return counts;
}

std::string FormatCountList(const CountList& counts, char separator) {
  std::string text;
  for (const auto& [id, count] : counts) {
    if (count < 1) continue;
    if (!text.empty()) text += ';';
    text += id + separator + std::to_string(count);
  }
  return text;
}
