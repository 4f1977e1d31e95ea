// Regular expressions over UTF-8 that no input can make run for ever or out of stack.
#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

namespace engine {

class Regex {
 public:
  // Perl's syntax; letters and digits are those of all scripts. A faulty pattern throws
  // std::invalid_argument and names the place.
  explicit Regex(std::string_view pattern);

  struct Match {
    size_t offset = 0;  // in bytes
    std::string_view text;
    std::vector<std::string_view> groups;  // of the pattern's parentheses; empty where unused
  };

  // The first match at or after a byte offset. A search that gets nowhere within a second throws
  // std::runtime_error.
  std::optional<Match> Find(std::string_view text, size_t from = 0) const;
  std::vector<Match> FindAll(std::string_view text) const;

 private:
  std::shared_ptr<void> code_;
};

}  // namespace engine
