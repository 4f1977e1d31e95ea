/*
 * Runs PCRE2 searches under a time and a memory limit. The constructor compiles the pattern with
 * callouts, through which each search watches the clock, and Find turns the engine's result into a
 * match, an empty optional or an exception. FindAll repeats Find from the end of the last match.
 * Copies of a Regex share one compiled pattern, and matches are views into the searched text,
 * which must outlive them.
 */
#include "engine/core/regex.h"

// Has to stand before the include: it maps the plain pcre2_ names to the 8-bit functions.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <stdexcept>
#include <string>

#include "engine/core/text.h"
#include "engine/core/time.h"

namespace engine {
namespace {

constexpr double kLongestSearch = 1;         // seconds
constexpr uint32_t kMostMemory = 64 * 1024;  // KiB of places to go back to

std::string ErrorText(int error) {
  PCRE2_UCHAR text[200];
  pcre2_get_error_message(error, text, sizeof(text));
  return reinterpret_cast<const char*>(text);
}

struct Search {
  // The time runs from the making of this object, so each Find needs a fresh one.
  const double end = Time::Real() + kLongestSearch;
  uint32_t steps = 0;
};

// Called at every step of a search.
int GoOn(pcre2_callout_block*, void* data) {
  Search& search = *static_cast<Search*>(data);
  // Reading the clock at each step would be costly; a search of fewer than 64 steps never reads
  // it.
  const bool asksClock = ++search.steps % 64 == 0;
  // A negative result ends the match and comes back from pcre2_match; 0 lets it go on.
  return asksClock && Time::Real() > search.end ? PCRE2_ERROR_CALLOUT : 0;
}

}  // namespace

Regex::Regex(std::string_view pattern) {
  int error = 0;
  size_t offset = 0;
  // AUTO_CALLOUT is what gets GoOn called; without it the time limit would do nothing.
  // MATCH_INVALID_UTF lets broken UTF-8 be searched instead of failing with an error.
  constexpr uint32_t kOptions =
      PCRE2_UTF | PCRE2_UCP | PCRE2_MATCH_INVALID_UTF | PCRE2_AUTO_CALLOUT;
  pcre2_code* code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern.data()), pattern.size(),
                                   kOptions, &error, &offset, nullptr);
  if (!code) {
    throw std::invalid_argument("regular expression " + std::string(pattern) + ", character " +
                                std::to_string(offset) + ": " + ErrorText(error));
  }
  code_ =
      std::shared_ptr<void>(code, [](void* c) { pcre2_code_free(static_cast<pcre2_code*>(c)); });
}

std::optional<Regex::Match> Regex::Find(std::string_view text, size_t from) const {
  // A start right at the end is allowed, since an empty match can still be found there.
  if (from > text.size()) return std::nullopt;
  const auto* code = static_cast<const pcre2_code*>(code_.get());
  const std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> found(
      pcre2_match_data_create_from_pattern(code, nullptr), pcre2_match_data_free);
  const std::unique_ptr<pcre2_match_context, decltype(&pcre2_match_context_free)> context(
      pcre2_match_context_create(nullptr), pcre2_match_context_free);
  Search search;
  pcre2_set_callout(context.get(), GoOn, &search);
  pcre2_set_heap_limit(context.get(), kMostMemory);

  const int count = pcre2_match(code, reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), from,
                                0, found.get(), context.get());
  if (count == PCRE2_ERROR_NOMATCH) return std::nullopt;
  // Both limits end up here, as GoOn's code or as the heap limit's.
  if (count < 0) throw std::runtime_error("a regular expression gave up: " + ErrorText(count));

  const size_t* ends = pcre2_get_ovector_pointer(found.get());
  const auto piece = [text, ends](size_t group) {
    const size_t start = ends[2 * group];
    // A group that took no part has no offsets, so it gives an empty view.
    return start == PCRE2_UNSET ? std::string_view()
                                : text.substr(start, ends[2 * group + 1] - start);
  };
  Match match{ends[0], piece(0), {}};
  // The count covers all groups of the pattern, as the match data was made from it. `count` would
  // stop at the last group that matched and leave `groups` too short.
  for (size_t group = 1; group < pcre2_get_ovector_count(found.get()); ++group) {
    match.groups.push_back(piece(group));
  }
  return match;
}

std::vector<Regex::Match> Regex::FindAll(std::string_view text) const {
  std::vector<Match> all;
  size_t from = 0;
  while (std::optional<Match> match = Find(text, from)) {
    from = match->offset + match->text.size();
    const bool isEmpty = match->text.empty();
    all.push_back(std::move(*match));
    if (!isEmpty) continue;
    // "a*" in "ba" gives an empty match at 0, "a" at 1 and an empty match at 2, where no character
    // is left to step over.
    if (from == text.size()) break;
    text::Next(text, from);  // an empty match would be found again for ever
  }
  return all;
}

}  // namespace engine
