// Runs the unit tests. `--in=tests/framework` keeps those whose source file lies there.
#include <gtest/gtest.h>

#include <string>

namespace {

std::string FilterForFolder(const std::string& folder) {
  std::string filter;
  const testing::UnitTest& all = *testing::UnitTest::GetInstance();
  for (int s = 0; s < all.total_test_suite_count(); ++s) {
    const testing::TestSuite& suite = *all.GetTestSuite(s);
    for (int t = 0; t < suite.total_test_count(); ++t) {
      const testing::TestInfo& test = *suite.GetTestInfo(t);
      if (std::string(test.file()).find("/" + folder) == std::string::npos) continue;
      filter += std::string(suite.name()) + "." + test.name() + ":";
    }
  }
  return filter;
}

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  for (int i = 1; i < argc; ++i) {
    const std::string option = argv[i];
    if (!option.starts_with("--in=")) {
      fprintf(stderr, "unit_tests: unknown option %s\n", argv[i]);
      return 2;
    }
    const std::string filter = FilterForFolder(option.substr(5));
    if (filter.empty()) {
      fprintf(stderr, "unit_tests: no test lies in %s\n", option.c_str() + 5);
      return 2;
    }
    testing::GTEST_FLAG(filter) = filter;
  }
  return RUN_ALL_TESTS();
}
