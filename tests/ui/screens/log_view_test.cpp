/*
 * Checks that the log page links a role's name only where it stands by itself, not where it is the
 * tail of a longer name.
 */
#include "ui/screens/home/log_view.h"

#include "game/log/event_log.h"
#include "game/log/news.h"
#include "tests/support/game_windows.h"

namespace {

using LogViewTest = GameWindows;

TEST_F(LogViewTest, LinksNobodyInsideOfAnothersName) {
  const Role& known = game.AddRole(R"({"place":1,"name":"云起"})");
  const Role& stranger = game.AddRole(R"({"place":-1,"name":"寸云起"})");  // of a dungeon
  // The stranger goes first, as a link from the other's line could still be on the page.
  for (const Role* role : {&stranger, &known}) {
    News::Log(role->Name() + "说是地滑。", {}, "");
    EventLog::Print();
    const bool hasLink = LogView::Page().find("<a href") != std::string::npos;
    EXPECT_EQ(hasLink, role != &stranger);
  }
}

}  // namespace
