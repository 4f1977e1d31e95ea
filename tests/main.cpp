// Runs the unit tests. `--in=tests/framework` keeps those whose source file lies there.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "engine/audio/audio.h"
#include "engine/platform/preferences.h"
#include "tests/support/temp_folder.h"

namespace {

// Joins the full names of the matching tests with colons, the form googletest takes as a filter,
// as in A.B:A.C: for two tests. The folder must begin right behind a slash of the source path: net
// finds /tests/net/ but not /planet/.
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
  std::filesystem::current_path(REPOSITORY);
  // Has to come first: it takes googletest's own flags out of argv and registers the parameterized
  // tests, which FilterForFolder could not see otherwise.
  testing::InitGoogleTest(&argc, argv);
  for (int i = 1; i < argc; ++i) {
    const std::string option = argv[i];
    if (!option.starts_with("--in=")) {
      fprintf(stderr, "unit_tests: unknown option %s\n", argv[i]);
      return 2;
    }
    const std::string filter = FilterForFolder(option.substr(5));
    // Ends with 2, so that a mistyped folder does not pass for a successful run.
    if (filter.empty()) {
      fprintf(stderr, "unit_tests: no test lies in %s\n", option.c_str() + 5);
      return 2;
    }
    testing::GTEST_FLAG(filter) = filter;
  }

  // Nobody's real saves are touched, and nobody hears the tests.
  const TempFolder home;
  setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
  setenv("XDG_CACHE_HOME", (home / "cache").c_str(), 1);
  engine::Audio::SetSilent(true);
  const int result = RUN_ALL_TESTS();
  // Closed here while home still exists; it is destroyed on return.
  engine::Preferences::CloseShared();
  return result;
}
