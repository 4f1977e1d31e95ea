// Runs the program itself.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "tests/support/eventually.h"
#include "tests/support/temp_folder.h"
#include "tests/support/virtual_display.h"

namespace {

using Words = std::vector<std::string>;

// Each run is a child process in the test's own folder, judged by its exit code, its output and
// the files it leaves. Start returns at once and needs a later CodeOf, which waits for the child;
// Run does both.
class ProgramTest : public testing::Test {
 protected:
  // Starts the program in the test's folder; its output goes to a file there.
  pid_t Start(Words arguments, const std::string& display = "") {
    // Made absolute before the child changes its folder, where a relative path would no longer
    // lead to the program.
    const std::string program = std::filesystem::absolute(BINARY_DIR "/quillmere");
    std::filesystem::remove(folder_ / "output");  // what an earlier run said counts no more
    const pid_t child = fork();
    if (child != 0) return child;
    // Ignored signals stay ignored through execv, so a test runner started with them ignored would
    // pass that on.
    for (const int signal : {SIGINT, SIGHUP}) ::signal(signal, SIG_DFL);  // as in a terminal
    setenv("DISPLAY", display.c_str(), 1);
    unsetenv("WAYLAND_DISPLAY");
    std::freopen((folder_ / "output").c_str(), "w", stdout);
    dup2(STDOUT_FILENO, STDERR_FILENO);
    // execv wants writable words with a null pointer at the end, the program's own name first. The
    // arguments came by value, so their text may be lent out.
    std::vector<char*> words{const_cast<char*>(program.c_str())};
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    if (chdir(folder_.Path().c_str()) == 0) execv(program.c_str(), words.data());
    std::perror("the program doesn't start");
    // Reached only when chdir or execv has failed. _exit skips the exit handlers that the child
    // inherited from the test runner, and 99 is a code that no test expects.
    _exit(99);
  }
  static int CodeOf(pid_t child) {
    int status = 0;
    waitpid(child, &status, 0);
    // A child ended by a signal gives a negative number, such as -15 for SIGTERM, which can't be
    // mistaken for an exit code.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
  }
  int Run(const Words& arguments) { return CodeOf(Start(arguments)); }

  // A missing file reads as empty text, so Says can be polled before the child has written
  // anything.
  std::string Read(const std::string& file) const {
    std::stringstream text;
    text << std::ifstream(folder_ / file).rdbuf();
    return text.str();
  }
  std::string Output() const { return Read("output"); }
  bool Says(const std::string& text) const { return Output().find(text) != std::string::npos; }
  void Write(const std::string& file, const std::string& text) const {
    std::ofstream(folder_ / file) << text;
  }
  bool IsPicture(const std::string& file) const { return Read(file).starts_with("\x89PNG"); }

  TempFolder folder_;
};

TEST_F(ProgramTest, AWrongCommandLineGetsOneLine) {
  const std::pair<Words, std::string> cases[] = {
      {{"--fast"}, "unknown option --fast"},
      {{"--seed"}, "--seed wants N"},
      {{"--seed", "many"}, "--seed wants a number"},
      {{"--size", "1280"}, "--size wants a size such as 1280x720"},
      {{"--lang", "fr"}, "--lang knows en and zh"},
      {{"--walk", "nowhere.txt"}, "--walk finds no file nowhere.txt"},
      {{"--picture", "nowhere/a.png"}, "--picture finds no folder"},
      {{"--offscreen", "--scene", "nowhere"}, "--scene finds no scene nowhere"},
      {{"--offscreen", "--data", "/dev/null/saves"}, "--data can't use /dev/null/saves"},
      {{"--data", "saves"}, "(--offscreen runs without one)"},
  };
  for (const auto& [arguments, complaint] : cases) {
    EXPECT_EQ(Run(arguments), 2) << complaint;
    const std::string output = Output();
    // Cuts off whatever was logged before the complaint. Without the prefix, substr throws and the
    // test fails.
    const std::string line = output.substr(output.find("quillmere: "));
    EXPECT_NE(line.find(complaint), std::string::npos) << output;
    // The first line break has to be the last character: one line and nothing after it.
    EXPECT_EQ(line.find('\n'), line.size() - 1) << output;
  }
}

TEST_F(ProgramTest, ItRunsWithoutADisplay) {
  EXPECT_EQ(Run({"--offscreen", "--data", "saves", "--frames", "30", "--size", "640x360",
                 "--picture", "last.png"}),
            0)
      << Output();
  EXPECT_TRUE(IsPicture("last.png"));
}

TEST_F(ProgramTest, ASecondOneLeavesTheSavesAlone) {
  const Words options{"--offscreen", "--data", "saves"};
  const pid_t first = Start(options);
  EXPECT_TRUE(Eventually([&] { return Says("app started."); }, 60));
  // Start removes the output file first. The first program goes on writing to the removed one, so
  // what is read below comes from the second alone.
  EXPECT_EQ(Run(options), 2);
  EXPECT_TRUE(Says("already running")) << Output();
  kill(first, SIGTERM);
  EXPECT_EQ(CodeOf(first), 0);
}

TEST_F(ProgramTest, ASignalEndsItInOrder) {
  for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
    const pid_t child = Start({"--offscreen", "--data", "saves"});
    // A signal sent earlier could meet the program before it handles signals, and would end it
    // with a negative code.
    EXPECT_TRUE(Eventually([&] { return Says("app started."); }, 60));
    kill(child, signal);
    EXPECT_EQ(CodeOf(child), 0) << Output();
    EXPECT_TRUE(Says("app ended.")) << signal;
  }
}

TEST_F(ProgramTest, AWindowOrItsDisplayEndsItInOrder) {
  for (const bool losesDisplay : {false, true}) {
    // A new display for each round, since the second round ends its own.
    const VirtualDisplay display;
    if (!display) GTEST_SKIP() << "there is no Xvfb";
    const pid_t child = Start({"--data", "saves"}, display.Name());
    EXPECT_TRUE(Eventually([&] { return Says("app started."); }, 60));
    // The cast gives both branches the type void, which the conditional operator needs here.
    losesDisplay ? display.End() : static_cast<void>(kill(child, SIGTERM));
    EXPECT_EQ(CodeOf(child), 0) << Output();
    EXPECT_TRUE(Says("app ended.")) << losesDisplay;
  }
}

TEST_F(ProgramTest, AWalkTellsWhereItFailed) {
  Write("good.txt", "# nothing to see\nwait backdrop  # the ground\nwait 0.5\npicture ground\n");
  const Words options{"--offscreen", "--data", "saves", "--walk"};
  Words good = options;
  good.push_back("good.txt");
  EXPECT_EQ(Run(good), 0) << Output();
  // The picture's name joins the walk's file name and the word after "picture".
  EXPECT_TRUE(IsPicture("pictures/good-ground.png"));

  Write("bad.txt", "\nexpect backdrop \"Nobody has come.\"\n");
  Words bad = options;
  bad.push_back("bad.txt");
  // A failed walk gives 1, unlike the 2 of a wrong command line.
  EXPECT_EQ(Run(bad), 1);
  EXPECT_NE(Output().find("bad.txt:2: expect backdrop \"Nobody has come.\"\n"
                          "  expected \"Nobody has come.\", found \"\""),
            std::string::npos)
      << Output();
  EXPECT_TRUE(IsPicture("pictures/bad-failed.png"));
}

}  // namespace
