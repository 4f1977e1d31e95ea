/*
 * Checks which states a role holds after two are added one after the other, and when a state is
 * refused. Each case builds its own game, writes the limit and the rows of the things into the
 * tables, and only then adds the states, so nothing carries over from the case before.
 */
#include "game/roles/role_buffers.h"

#include <gtest/gtest.h>

#include "game/roles/role_body.h"
#include "game/roles/role_things.h"
#include "game/things/buffer_state.h"
#include "tests/support/test_game.h"

TEST(RoleBuffers, TheBetterOfAKindStays) {
  const struct {
    const char *held, *added, *limit, *left;
  } cases[] = {
      {"good", "bad", "0", "good"},    {"good", "better", "0", "better"},
      {"good", "good", "0", "good"},   {"good", "other", "0", "good other"},
      {"good", "other", "1", "other"}, {"good", "stun", "1", "good stun"},
  };
  const std::map<std::string, std::string> ids{
      {"bad", "6901"}, {"good", "6902"}, {"other", "6903"}, {"better", "6904"}, {"stun", "6905"}};
  const std::map<std::string, std::string> rows{{"bad", R"("param1":1,"level":1)"},
                                                {"good", R"("param1":1,"level":2)"},
                                                {"other", R"("param1":1,"level":2)"},
                                                {"better", R"("param1":1,"level":3)"},
                                                {"stun", R"("param1":0,"level":1)"}};
  for (const auto& [held, added, limit, left] : cases) {
    TestGame game;
    game.AddRow("global", "181", std::string(R"({"value":)") + limit + "}");
    for (const auto& [name, id] : ids) {
      game.AddRow("thing", id,
                  R"({"type":6,"unique":1,"param0":5,"param2":"0","param3":"0","param6":"0",)" +
                      rows.at(name) + "}");
    }
    Role& role = game.AddRole();
    role.buffers->Add(ids.at(held));
    role.buffers->Add(ids.at(added));

    // The names are joined in the order of All(), so the expected text also fixes that the older
    // state comes first.
    std::string names;
    for (const BufferState* state : role.buffers->All()) {
      for (const auto& [name, id] : ids) {
        if (state->tid == id) names += (names.empty() ? "" : " ") + name;
      }
    }
    EXPECT_EQ(names, left) << held << " " << added;
    EXPECT_EQ(role.buffers->CanOperate(), names.find("stun") == names.npos);
  }
}

TEST(RoleBuffers, NothingTakesHoldOfTheExhausted) {
  TestGame game;
  Role& role = game.AddRole();
  role.body->SetSp(0);
  EXPECT_FALSE(role.buffers->Add("6501"));
  EXPECT_FALSE(role.buffers->Add("3304"));  // no state at all
  EXPECT_TRUE(role.buffers->All().empty());
}
