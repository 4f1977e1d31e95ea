// News of one matter, told together.
#pragma once

namespace News {

// Until its block ends, great news (see News::Great) wait: then one window has them all, in the
// order in which they were told.
class Report {
 public:
  Report();
  ~Report();
  Report(const Report&) = delete;
};

}  // namespace News
