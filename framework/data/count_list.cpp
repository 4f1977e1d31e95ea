#include "framework/data/count_list.h"

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"

CountList ParseCountList(std::string_view text, char separator) {
  CountList counts;
  const auto add = [&counts](const std::vector<std::string>& fields) {
    const int64_t count = fields.size() > 1 ? engine::ParseLong(fields[1]).value_or(0) : 1;
    if (count != 0) {
      counts.Set(fields[0], engine::Saturate(engine::AddSaturated(counts.Get(fields[0]), count)));
    }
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
