/*
 * Checks the device id, the opening of web addresses, the language and the screen density. Folders
 * and environment belong to the whole process, so the tests work on temporary folders and on
 * variables that last for one scope. A script named xdg-open stands in for the browser and notes
 * what it was given.
 */
#include "engine/platform/device.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "engine/platform/files.h"
#include "tests/support/eventually.h"
#include "tests/support/temp_folder.h"

using engine::Device;
using engine::Files;

namespace {

// Sets a variable of the environment for as long as it lives.
class Variable {
 public:
  Variable(const char* name, const std::string& value) : name_(name) {
    // A copy is needed, as setenv may overwrite what getenv pointed to.
    if (const char* before = getenv(name)) before_ = before;
    setenv(name, value.c_str(), 1);
  }
  ~Variable() { setenv(name_, before_.c_str(), 1); }

 private:
  const char* name_;
  std::string before_;
};

}  // namespace

TEST(Device, KeepsItsIdAndReplacesADamagedOne) {
  const std::string before = Files::PersistentFolder();
  const TempFolder first;
  const TempFolder second;
  Files::SetFolders({.persistent = first.Path()});
  const std::string id = Device::UniqueId();
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(Files::ReadText(first / "device_id"), id);

  Files::Write(second / "device_id", "");
  Files::SetFolders({.persistent = second.Path()});
  const std::string other = Device::UniqueId();
  EXPECT_EQ(other.size(), 32u);
  EXPECT_NE(other, id);

  Files::SetFolders({.persistent = first.Path()});
  // The id belongs to the folder: it is read from the first one again.
  EXPECT_EQ(Device::UniqueId(), id);
  Files::SetFolders({.persistent = before});
}

TEST(Device, OnlyWebAddressesReachTheBrowserAndAsOneArgument) {
  const TempFolder folder;
  const std::string browser = folder / "xdg-open";
  const std::string notes = folder / "notes";
  // The notes are moved into place when finished, so that waiting for the file cannot meet half a
  // text. mv needs its full path because PATH names only this folder.
  Files::Write(browser, "#!/bin/sh\nprintf '%s|%s' \"$#\" \"$1\" > '" + notes + ".part'\n" +
                            "/bin/mv '" + notes + ".part' '" + notes + "'\n");
  std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
  const Variable path("PATH", folder.Path());

  for (const std::string bad :
       {"", "file:///etc/passwd", "javascript:alert(1)", "--help", "httpx://a", "http//a",
        " http://a", "http://a b", "http://a\n--help"}) {
    EXPECT_FALSE(Device::OpenUrl(bad)) << bad;
  }
  const std::string odd = "HTTPS://example.invalid/?a=1&b=$(touch%20x);`id`'\"";
  EXPECT_TRUE(Device::OpenUrl(odd));
  EXPECT_TRUE(Eventually([&] { return Files::Exists(notes); }));
  // One argument, unchanged: no shell has split or run any of it.
  EXPECT_EQ(Files::ReadText(notes), "1|" + odd);

  Files::Delete(browser);
  EXPECT_FALSE(Device::OpenUrl("http://example.invalid/"));
}

TEST(Device, LanguageIsChineseOrEnglish) {
  const std::pair<std::string, int> cases[] = {
      {"zh_CN.UTF-8", 40}, {"zh_TW.UTF-8", 6}, {"en_GB.UTF-8", 10}, {"C", 10}, {"de_DE", 10}};
  // LC_ALL and LC_MESSAGES outrank LANG; left empty they count as unset.
  const Variable all("LC_ALL", "");
  const Variable messages("LC_MESSAGES", "");
  for (const auto& [name, code] : cases) {
    const Variable language("LANG", name);
    EXPECT_EQ(Device::Language(), code) << name;
  }
}

TEST(Device, DpiIsUsableWithoutAScreen) {
  EXPECT_EQ(Device::Dpi(), 160);
  Device::SetDpi(320);
  EXPECT_EQ(Device::Dpi(), 320);
  // Takes the 320 away from later tests.
  Device::SetDpi(0);
}
