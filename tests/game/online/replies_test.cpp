// What the server says, and what it must not be able to do.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/register.h"
#include "engine/platform/preferences.h"
#include "framework/data/config_system.h"
#include "framework/storage/data_system.h"
#include "game/goals/inherit_system.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "game/online/others_text.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "net/net_packing_json.h"
#include "tests/support/test_game.h"

namespace {

using Story = std::vector<std::string>;

// Feeds replies to the packing as JSON text and records the events they raise; tips, questions and
// the player's goods in the test game show the rest of the effect.
class Replies : public testing::Test {
 protected:
  Replies() {
    // The instance is shared by the whole program, so the cipher is taken away here before
    // anything is packed.
    packing_.SetCipher(nullptr);
    for (const auto& [id, name] : {std::pair("101", "SAccountLogin"),
                                   {"102", "SAccountSetInfo"},
                                   {"104", "SAccountRecGet"},
                                   {"107", "SAccountRecRankGet"},
                                   {"201", "SRank"},
                                   {"301", "SExchange"},
                                   {"302", "SActDayShare"},
                                   {"501", "SEmailGet"},
                                   {"503", "SEmailRead"},
                                   {"504", "SEmailRemove"},
                                   {"801", "SPvpGetList"},
                                   {"901", "SShopBuy"}}) {
      packing_.Register(id, *engine::TypeInfo::ByName(name));
    }
    for (const char* event : {"net.login", "user_change", "game_start", "net.rank", "net.pvp.list",
                              "net.email.get", "net.email.read", "EVENT_REC_RANK"}) {
      AppUtil::OnEvent(event,
                       {owner_.get(), [this, event](const Args& args) {
                          // A first argument that is no object is written behind the event's name,
                          // which gives entries such as net.login True or net.email.read 5.
                          const bool tells = !args.empty() && !args[0].As<Object>();
                          events.push_back(event + (tells ? " " + engine::ToText(args[0]) : ""));
                        }});
    }
  }

  // As it comes from the connection.
  void Arrive(const std::string& message, bool isAwaited = true) {
    // A count of one stands for a player who waits for a reply, an empty one for somebody who has
    // given up.
    data.SetNetMsgRef(isAwaited ? RefCounter().Increment() : RefCounter());
    // Cleared so that a test sees only what this one message caused; questions are not cleared and
    // add up.
    game.tips.clear();
    events.clear();
    packing_.Unpack(inbox_, packing_.Pack(message));
  }
  // The program is killed in the next moment, and started again.
  void KilledAfter(const std::function<void()>& act) {
    game->SaveCurrent();
    // Closed before the fork, so that parent and child don't share an open store.
    engine::Preferences::CloseShared();
    // The act runs in a child process, so nothing it changes in memory reaches this one, and what
    // a test sees afterwards had been stored before the kill. SIGKILL leaves no time for
    // destructors or a last save. A check that fails inside the act doesn't fail the test here.
    const pid_t child = fork();
    if (child == 0) {
      act();
      kill(getpid(), SIGKILL);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    game.Reload(false);
  }
  // A text as it stands in JSON.
  static std::string Quoted(const std::string& text) { return JsonParser::ToJson(text); }

  TestGame game;
  DataSystem& data = *App::Data();
  Story events;

 private:
  NetPackingJson& packing_ = NetPackingJson::Instance();
  NetInbox inbox_;
  Ref<Object> owner_ = Make<Object>();
};

// Each message is valid JSON of the wrong shape, such as a number for a list, and has to end in
// one tip with error text 1 and no event.
TEST_F(Replies, WhatCannotBeReadWentWrongOnTheServer) {
  for (const char* message :
       {R"({"_id":"201","ranks":5})", R"({"_id":"201","ranks":[{"rid":[1]}]})",
        R"({"_id":"501","data":["letter"]})", R"({"_id":"801","arr":{"a":1},"times":"many"})",
        R"({"_id":"104","rec":{"system":{}}})", R"({"_id":"107","other":"1","rec":[]})"}) {
    Arrive(message);
    ASSERT_EQ(game.tips.size(), 1u) << message;
    EXPECT_NE(game.tips[0].find(NetApi::ErrorText(1)), std::string::npos) << game.tips[0];
    EXPECT_EQ(events, Story()) << message;
  }
  // A null among the rows does not spoil the list.
  Arrive(R"({"_id":"201","ranks":[null,{"rid":"7","name":"Yun"}],"my":1})");
  EXPECT_EQ(events, Story{"net.rank"});
}

// One tip, and the running game is as it was.
TEST_F(Replies, ASavedGameThatIsNoneChangesNothing) {
  game.PlayRound();
  game.Player().money->SetCount(4321);
  const std::string good = game->Save(0, false);
  const Ref<JsonObject> old = JsonParser::ParseAs<JsonObject>(good);
  // This record is one version behind, and the next has nothing in its system part: both are well
  // formed, and still they are not to be loaded.
  old->SetItem("version", data.UserVersion() - 1);
  const Ref<JsonObject> empty = JsonParser::ParseAs<JsonObject>(good);
  empty->SetItem("system", Make<JsonObject>());

  // Another round and other money make the running game differ from the saved one, so a record
  // that was loaded by mistake would show.
  game.PlayRound();
  game.Player().money->SetCount(1234);
  for (const std::string& record :
       {std::string(), std::string("torn"), std::string("[1]"), std::string("null"),
        std::string(R"({"system":5})"), old->ToText(), empty->ToText()}) {
    Arrive(R"({"_id":"104","rec":)" + Quoted(record) + "}");
    EXPECT_EQ(game.tips.size(), 1u) << record.substr(0, 50);
    EXPECT_EQ(game->Round(), 2);
    EXPECT_EQ(game.Player().money->Count(), 1234);
  }
  EXPECT_TRUE(game.questions.empty());

  Arrive(R"({"_id":"104","rec":)" + Quoted(good) + "}", false);
  EXPECT_EQ(game->Round(), 2) << "he has given up waiting, and lives on";
  game.Answer();
  EXPECT_EQ(game->Round(), 1);
  EXPECT_EQ(game.Player().money->Count(), 4321);

  data.SetUserItem("3061-1");  // bought for ever since
  for (int i = 0; i < 2; ++i) {
    // The first save lacks 3061 and gains it on loading; the second already holds it, and must not
    // end up with two.
    Arrive(R"({"_id":"104","rec":)" + Quoted(i == 0 ? good : game->Save(0, false)) + "}");
    EXPECT_EQ(game.Player().things->Count("3061"), 1);
  }
}

TEST_F(Replies, OnlyAnotherAccountEndsTheLife) {
  game.PlayRound();
  NetApi::Login("digest", "");
  Arrive(
      R"({"_id":"101","rid":"7","token":"t","name":"Yun","item":"5006-20;205001-2000000000","vip":"0"})");
  EXPECT_EQ(events, (Story{"user_change", "net.login True"}));
  EXPECT_EQ(data.UserItem(), "5006-20");
  EXPECT_EQ(data.token + data.Rid() + data.Pwd() + data.UserName(), "t7digestYun");

  Arrive(R"({"_id":"101","rid":"9","token":"x"})");  // he had asked twice, and was told the first
  // No login is under way any more, so the reply is passed over without an event.
  EXPECT_EQ(events, Story());
  EXPECT_EQ(data.token + data.Rid(), "t7");
  for (const char* reply : {R"({"_id":"101","rid":"","token":"t"})",
                            R"({"_id":"101","rid":"9","token":"x"})"}) {  // not the one he wants
    // The second argument names the account he expects; with an empty one, rid 7 was accepted
    // above.
    NetApi::Login("digest", "7");
    Arrive(reply);
    EXPECT_EQ(events, Story{"net.login False"});
    EXPECT_EQ(data.Rid(), "7");
  }

  DataSystem::SetMoney(500);
  NetApi::Login("digest");
  Arrive(R"({"_id":"101","rid":"7","token":"u","name":"Yun","item":"5006-20","vip":"0"})");
  // It is the same account again, so user_change isn't raised and the game goes on.
  EXPECT_EQ(events, Story{"net.login True"});
  NetApi::Login("wrong");
  Arrive(R"({"_id":"101","code":102})");  // for whatever account
  EXPECT_EQ(events, Story{"net.login False"});
  // A failed login costs the token, but not the money or the round.
  EXPECT_EQ(data.token, "");
  EXPECT_EQ(DataSystem::Money(), 500) << "nothing is lost by trying";
  EXPECT_EQ(game->Round(), 1);

  NetApi::Login("digest", "8");
  Arrive(R"({"_id":"101","rid":"8","token":"v"})", false);  // he has given up, and lives on
  EXPECT_EQ(events, Story{"net.login False"});
  EXPECT_EQ(data.Rid() + data.token, "7");

  NetApi::Login("digest", "8");
  Arrive(R"({"_id":"101","rid":"8","token":"v","name":"Ash","item":"","vip":"0"})");
  // Account 8 replaces 7, so a new game starts, and money and diamonds begin at nothing.
  EXPECT_EQ(events, (Story{"game_start", "user_change", "net.login True"}));
  EXPECT_EQ(DataSystem::Money(), 0);
  EXPECT_EQ(data.Diamond(), 0);
}

TEST_F(Replies, ALoginThatHasRunOutCanBeRenewed) {
  for (const char* id : {"104", "201", "301", "501", "801", "901"}) {
    data.token = "old";
    Arrive(std::string(R"({"_id":")") + id + R"(","code":2})");
    EXPECT_EQ(data.token, "");
    EXPECT_EQ(events, Story{"net.login False"}) << id;
    EXPECT_EQ(game.tips, std::deque<std::string>{NetApi::ErrorText(2)});
  }
}

TEST_F(Replies, WhatLiesInALetterComesOnce) {
  const Ref<EmailData> letter = Make<EmailData>();
  letter->id = "5";
  // Beside good entries the list has a negative count, a huge one, an id that is no number, and
  // entries without a count; 3003 shows that a missing count means one.
  letter->attach = {"3002-5", "nothing-3", "3001--4", "2001-2000000000", "3003", "99998", "1"};
  const auto has = [this](const char* id) { return game.Player().things->Count(id); };
  const int32_t before = has("3002");

  letter->Get();
  Arrive(R"({"_id":"503","email_id":"5"})");
  Arrive(R"({"_id":"503","email_id":"5"})");
  // Arrive cleared the events, so this one is from the second reply: it is announced again, but
  // the 5 pieces come once.
  EXPECT_EQ(events, Story{"net.email.read 5"});
  EXPECT_EQ(has("3002"), before + 5);
  EXPECT_EQ(has("3003"), 1);
  EXPECT_EQ(has("3001"), 0);
  EXPECT_LE(has("2001"), 100);
  EXPECT_FALSE(game.Player().things->Has(ThingKind::Role));

  // The answer is lost; the next list says that it was given.
  letter->Get();
  Arrive(R"({"_id":"501","data":[{"id":"5","got":1}]})");
  EXPECT_EQ(has("3002"), before + 10);
  // The list has settled the letter already, so the late answer pays nothing.
  Arrive(R"({"_id":"503","email_id":"5"})");
  EXPECT_EQ(has("3002"), before + 10);

  letter->Get();  // it is lost again, and he burns the letter
  for (int i = 0; i < 2; ++i) Arrive(R"({"_id":"504","email_id":"5"})");
  // Removing the letter pays what was still owed, and the repeated answer adds nothing.
  EXPECT_EQ(has("3002"), before + 15);
}

// The line is cut after the sale: the next login tells of it by the account's diamonds.
TEST_F(Replies, BoughtGoodsComeOnceWhateverIsCut) {
  const JsonObject* row = nullptr;
  for (const auto& [id, value] : *App::Config()->GetJson("shop_diam")) {
    const JsonObject* product = value.As<JsonObject>();
    // Looks for goods that can be bought again and again; the last such row is used.
    if (product->Int("forever") != 1 && !product->Text("item").empty()) row = product;
  }
  ASSERT_NE(row, nullptr);
  const std::string id = row->Text("id"), thing = ParseCountList(row->Text("item")).At(0).key;
  const int32_t count = ParseCountList(row->Text("item")).At(0).value;
  const auto owned = [&] { return game.Player().things->Count(thing); };
  // Each login states the balance, and its fall tells whether an unanswered purchase was paid for.
  const auto login = [this](int32_t diamonds) {
    NetApi::Login("digest", "7");
    Arrive(R"({"_id":"101","rid":"7","token":"t","item":"5006-)" + std::to_string(diamonds) +
           R"(","vip":"0"})");
  };
  const int32_t price = row->Int("price");
  login(price * 3);
  const int32_t before = owned();

  NetApi::BuyShopItem(id);
  // The balance has fallen from 3 prices to 2, which accounts for the one open purchase.
  login(price * 2);
  EXPECT_EQ(owned(), before + count);
  login(price * 2);
  EXPECT_EQ(owned(), before + count);

  NetApi::BuyShopItem(id);  // it never got there
  // Still 2 prices: this purchase was never charged, so it is dropped and brings nothing later
  // either.
  login(price * 2);
  EXPECT_EQ(owned(), before + count);

  NetApi::BuyShopItem(id);
  Arrive(R"({"_id":"901","pid":")" + id + R"(","item":"5006-)" + std::to_string(price) + R"("})");
  login(price);
  EXPECT_EQ(owned(), before + 2 * count);

  login(price * 9);  // the server is slow, and he presses again and again
  for (int i = 0; i < 4; ++i) NetApi::BuyShopItem(id);
  Arrive(R"({"_id":"901","pid":")" + id + R"(","item":"5006-)" + std::to_string(price * 8) +
         R"("})");
  EXPECT_EQ(owned(), before + 3 * count);
  // Going from 8 prices to 6 pays for two of the three purchases still open, and the third is
  // dropped.
  login(price * 6);  // the last one never got there
  EXPECT_EQ(owned(), before + 5 * count);
  // No purchase is open now, so the falling balance brings no goods.
  login(price * 5);  // another device has bought something
  EXPECT_EQ(owned(), before + 5 * count);
}

TEST_F(Replies, WhatLastsForEverIsPaidForOnce) {
  NetApi::Login("digest", "7");
  Arrive(R"({"_id":"101","rid":"7","token":"t","item":"5006-200","vip":"0"})");
  for (int i = 0; i < 2; ++i) NetApi::BuyShopItem("1");  // nobody answers, and he presses again
  Arrive(R"({"_id":"901","pid":"1","item":"5006-140;3061-1"})");
  // One answer has to settle both presses, or the second would stay open and a later fall in
  // diamonds could count for it.
  EXPECT_FALSE(Deliveries::AwaitsGoods());
  NetApi::BuyShopItem("1");  // who has to log in before he buys, may get it with the login
  EXPECT_FALSE(Deliveries::AwaitsGoods());
}

// Another device has logged in, and spends the diamonds of both.
TEST_F(Replies, WhatWasRefusedIsNotBroughtByTheNextLogin) {
  const auto login = [this](int32_t diamonds) {
    NetApi::Login("digest", "7");
    Arrive(R"({"_id":"101","rid":"7","token":"t","item":"5006-)" + std::to_string(diamonds) +
           R"(","vip":"0"})");
  };
  const int32_t before = game.Player().things->Count("3002");
  login(100);
  NetApi::BuyShopItem("13");
  Arrive(R"({"_id":"901","code":2})");
  // The balance falls by 40, but the refusal has closed the purchase, so the fall isn't taken for
  // its price.
  login(60);
  EXPECT_EQ(game.Player().things->Count("3002"), before);
}

// The letter has gone to the other device, whose player took its things there.
TEST_F(Replies, ARefusedLetterComesOnce) {
  const Ref<EmailData> letter = Make<EmailData>();
  letter->id = "5";
  letter->attach = {"3002-5"};
  const auto has = [this] { return game.Player().things->Count("3002"); };
  const int32_t before = has();
  letter->Get();
  // The refusal closes the request, so the list below gives nothing for it, though it says that
  // the letter was emptied.
  Arrive(R"({"_id":"503","code":2})");
  Arrive(R"({"_id":"501","data":[{"id":"5","got":1}]})");
  EXPECT_EQ(has(), before);

  letter->Get();  // its answer is lost, and only the next request is refused
  letter->Get();
  // Two requests were out and one is refused; the other may have been granted, and the list
  // confirms that it was.
  Arrive(R"({"_id":"503","code":2})");
  Arrive(R"({"_id":"501","data":[{"id":"5","got":1}]})");
  EXPECT_EQ(has(), before + 5);
}

TEST_F(Replies, GoodsWaitForSomebodyWhoLives) {
  const int32_t before = game.Player().things->Count("3002");
  game->Save(0, true);
  // There is no running game to put the things into, so they have to be kept until one is loaded.
  game->StopGame();
  const Ref<EmailData> letter = Make<EmailData>();
  letter->id = "6";
  letter->attach = {"3002-5"};
  letter->Get();
  Arrive(R"({"_id":"503","email_id":"6"})");
  // The second reload checks that the things were handed over once and not again.
  for (int i = 0; i < 2; ++i) {
    game.Reload(i > 0);
    EXPECT_EQ(game.Player().things->Count("3002"), before + 5);
  }
}

TEST_F(Replies, WhatHasComeIsThereAfterAKill) {
  const auto has = [this](const char* id) { return game.Player().things->Count(id); };
  const int32_t before = has("3002");
  KilledAfter([this] {
    NetApi::Login("digest", "");
    Arrive(R"({"_id":"101","rid":"10007","token":"t","name":"Yun","item":"","vip":"0"})");
  });
  EXPECT_EQ(data.Rid() + data.Pwd(), "10007digest");

  KilledAfter([this] { Arrive(R"({"_id":"301","type":0,"item":"3002-5","diam":20})"); });
  EXPECT_EQ(has("3002"), before + 5);
  EXPECT_EQ(data.Diamond(), 20);
  // Diamonds can also be counted as thing 5006, and both numbers have to agree.
  EXPECT_EQ(has("5006"), 20);

  const auto letter = [](const char* id) {
    const Ref<EmailData> made = Make<EmailData>();
    made->id = id;
    made->attach = {"3002-5"};
    return made;
  };
  KilledAfter([&] {
    letter("5")->Get();
    Arrive(R"({"_id":"503","email_id":"5"})");
    letter("6")->Get();  // its answer is lost
  });
  EXPECT_EQ(has("3002"), before + 10);
  // Letter 5 was paid before the kill and gets nothing more; letter 6 had only been asked for, and
  // now brings its 5.
  KilledAfter([&] { Arrive(R"({"_id":"501","data":[{"id":"5","got":1},{"id":"6","got":1}]})"); });
  EXPECT_EQ(has("3002"), before + 15);
}

// His account brings another face to this device, and with it no other life.
TEST_F(Replies, OnlyANewFaceOfTheOtherSexAsksForANewLife) {
  data.SetUserIcon("7");
  NetApi::Login("digest", "");
  Arrive(R"({"_id":"101","rid":"7","token":"t","name":"Yun","icon":"130","item":"","vip":"0"})");
  const struct {
    const char* face;
    bool asks;
  } cases[] = {{"130", false}, {"7", false}, {"8", false}, {"131", true}};
  // The order of the rows matters: each reply changes the stored icon, and the number of questions
  // is a total, so the face that asks stands last.
  for (const auto& [face, asks] : cases) {
    EXPECT_EQ(NetApi::IsOtherSex(face), asks) << face;
    Arrive(R"({"_id":"102","name":"Ash","icon":")" + std::string(face) + R"("})");
    EXPECT_EQ(data.UserIcon(), face);
    EXPECT_EQ(game.questions.size(), asks ? 1u : 0u) << face;
  }
  game.Answer();
  EXPECT_EQ(game->PlayerSex(), 1);
  NetApi::Login("digest", "8");  // whose next life is a man's
  Arrive(R"({"_id":"101","rid":"8","token":"u","name":"Ash","icon":"5","item":"","vip":"0"})");
  EXPECT_EQ(game->PlayerSex(), 0);
}

TEST_F(Replies, CodesPayWhatTheirKindSays) {
  const auto money = [this] { return game.Player().money->Count(); };
  int64_t before = money();
  Arrive(R"({"_id":"301","type":3})");
  EXPECT_EQ(money(), before + 5'000'000);
  before = money();
  Arrive(R"({"_id":"301","type":7})");  // nobody knows that one
  EXPECT_EQ(game.tips.size(), 1u);
  Arrive(R"({"_id":"301","type":0,"item":"5001-500;x;y-3","diam":20})");
  // `before` was taken ahead of type 7, so this also shows that type 7 paid nothing; x and y-3 add
  // nothing to the money.
  EXPECT_EQ(money(), before + 500);
  EXPECT_EQ(data.Diamond(), 20);
}

TEST_F(Replies, ThanksForSharingAreAddedToWhatHeirsGet) {
  Heirs().SetBonusMoney(1'000'000);
  Arrive(R"({"_id":"302"})");
  EXPECT_GT(Heirs().BonusMoney(), 1'000'000);
}

TEST_F(Replies, WhoseGameIsTooOldIsToldWhereTheNewOneIs) {
  NetApi::Login("digest", "");
  Arrive(R"({"_id":"101","code":103})");
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_EQ(game.questions[0].text, NetApi::ErrorText(103));
  EXPECT_TRUE(game.questions[0].onYes);
}

TEST(OthersText, IsOnlyText) {
  // An opening angle bracket is swapped for a lookalike, line breaks, control characters and the
  // direction mark vanish, and 100 letters are cut to 24.
  const struct {
    std::string written, shown;
  } names[] = {
      {"Old Oak", "Old Oak"}, {"<size=900>Me", "‹size=900>Me"},
      {"a <3 b", "a ‹3 b"},   {"two\nlines\r\x01\x7F", "twolines"},
      {"\u202Eyats", "yats"}, {std::string(100, 'w'), std::string(24, 'w')},
  };
  for (const auto& [written, shown] : names) EXPECT_EQ(OthersText::Name(written), shown);
  EXPECT_EQ(OthersText::Letter("two\nlines"), "two\nlines");
  // 19 breaks make 20 lines, and that is where the 30 are cut.
  EXPECT_EQ(OthersText::Letter(std::string(30, '\n')), std::string(19, '\n'));
  // What isn't a plain number falls back to icon 1, and so does a negative one.
  for (const char* icon : {"", "../../x", "-5", "<img>"}) EXPECT_EQ(OthersText::Face(icon), "1");
  EXPECT_EQ(OthersText::Face("104"), "104");
}

}  // namespace
