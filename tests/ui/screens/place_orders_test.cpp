// The windows in which a place gets its orders, used as a player would.
#include "engine/core/numbers.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/ai/force_strategy.h"
#include "game/ai/place_ai.h"
#include "game/battle/siege.h"
#include "game/core/game_text.h"
#include "game/deeds/acts.h"
#include "game/events/game_event_system.h"
#include "game/log/event_log.h"
#include "game/places/place_commands.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_command.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/shop_goods.h"
#include "game/world/force_budget.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/place_cmd.h"
#include "tests/support/game_windows.h"
#include "tests/support/roads.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/screens/battle/ui_formation.h"
#include "ui/screens/home/outings.h"
#include "ui/screens/places/ui_place.h"
#include "ui/screens/places/vm_place_cmd.h"
#include "ui/screens/places/vm_place_select.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_thing_select.h"
#include "ui/screens/roles/vm_role_select.h"

namespace {

// Nearly every role here gets the same figures, so contests of skill start level at 80 against 80.
// A test that needs a gap changes one figure afterwards, as with wisdom 20 or politics 45.
constexpr const char* kAble =
    R"({"level":20,"cmd":80,"force":80,"wisdom":80,"politics":80,"feel_ratio":1})";

// In the picker that is open.
Ids Offered(const char* window = "UIRoleSelect") {
  // The cast is to a reference, so a window with another kind of view model throws std::bad_cast
  // instead of giving an empty list. Pickers of places and forces pass this cast too, which is why
  // the window's name is a parameter.
  const auto& picker = dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow(window)->ViewModel());
  Ids ids;
  for (const Value& item : picker.Items()->Items()) ids.push_back(item.As<SelectRow>()->tid);
  return ids;
}
// Looks only into UIRoleSelect, so CmdTarget or CmdRoles must have opened it before. The ids stay
// in a local because the two iterators compared must belong to one vector; two calls of Offered
// would give two.
bool IsOffered(const Role& role) {
  const Ids ids = Offered();
  return std::ranges::find(ids, role.tid) != ids.end();
}

// What becomes of a place's people, in the window of its management. The first page is its plan.
enum HouseholdPage : int32_t { kAdviser = 1, kReward, kExecute, kRelease };
// The view model sits inside the window under the name "household", so it is fetched with Get and
// not with ViewModel(). After one frame the page is set and CmdTab is called by hand, as a press
// on the tab would do.
VMPlaceCmd& OpenHousehold(const Place& place, HouseholdPage page) {
  const UIWindow& window = *App::UI()->Show("UIPlaceMgr", place.tid + ";2");
  engine::MainLoop::RunFrame(0.01f);
  auto& household = *window.Get<VMPlaceCmd>("household");
  household.Type = page;
  household.CmdTab();
  return household;
}

// The player rules two places; a third one is somebody else's.
class PlaceOrders : public GameWindows {
 protected:
  // The rows of the forces name their places by number, "1;2" and "3", and so do the roads, so
  // home, village and abroad must be added first and in this order. Members are initialised in the
  // order of their declaration below, not of this list, so moving a field there can break the
  // numbering.
  PlaceOrders()
      : GameWindows(Roads("1-2:90 2-3:90")),
        home(game.AddPlace(kPlace)),
        village(game.AddPlace(kPlace)),
        abroad(game.AddPlace(kPlace)),
        other(game.AddRole(kAble)),
        ours(game.AddForce(game.Player(), R"({"place":"1;2"})")),
        theirs(game.AddForce(other, R"({"place":"3"})")) {
    // Each lord belongs to a place and stands in it. The village starts with nobody, which the
    // tests about the last one to leave rely on.
    Settle(game.Player(), home);
    Settle(other, abroad);
    game.Player().money->SetCount(100'000);
  }

  // Belonging to a place and standing in it are two separate facts, and both are set here. Tests
  // about people on the road change the position afterwards and leave the membership alone.
  static void Settle(Role& role, Place& place) {
    place.members->Join(role);
    role.location->SetPos(place);
  }
  // Each call makes one more person, also inside an argument list such as {&AddMember(village)}.
  // That matters where a test counts who stays behind.
  Role& AddMember(Place& place) {
    Role& role = game.AddRole(kAble);
    Settle(role, place);
    return role;
  }

  VMPlaceCmd& Open(const char* window, int32_t tab) { return Open(window, tab, home); }
  // Shows the window for the place, lets one frame pass and then chooses the tab through Type and
  // CmdTab. Several tests call it again for the same window to change the tab or to have the order
  // judged anew.
  VMPlaceCmd& Open(const char* window, int32_t tab, const Place& place) {
    auto& model = dynamic_cast<VMPlaceCmd&>(*App::UI()->Show(window, place.tid)->ViewModel());
    engine::MainLoop::RunFrame(0.01f);
    model.Type = tab;
    model.CmdTab();
    return model;
  }
  // In the picker that is open.
  static void Pick(const char* window, const Ids& ids) {
    // Rows are clicked in the order of the picker, not in that of ids, and ids that are not on
    // offer are passed over in silence. OK is pressed even if nothing matched, so a test that
    // needs somebody to be chosen must check the outcome.
    auto& picker = dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow(window)->ViewModel());
    for (const Value& item : picker.Items()->Items()) {
      auto& row = *item.As<SelectRow>();
      if (std::ranges::find(ids, row.tid) != ids.end()) row.CmdClick();
    }
    picker.CmdOK();
  }
  // Only chooses the people for the order; nobody leaves and nothing is paid until CmdOK.
  static void Send(VMPlaceCmd& model, const Ids& ids) {
    model.CmdRoles();
    Pick("UIRoleSelect", ids);
  }
  int32_t Money() { return game.Player().money->Count(); }
  // With no tips yet it gives an empty string, since back() of an empty list is undefined.
  std::string LastTip() { return game.tips.empty() ? "" : game.tips.back(); }

  // The figures leave room to grow, such as moneyS 300 of at most 900, so that work can show its
  // effect. Some tests count from them: of 1000 soldiers 300 march and 700 must stay.
  static constexpr const char* kPlace =
      R"({"type":1,"support":500,"moneyS":300,"money_speed_max":900,"food_speed_max":900,)"
      R"("durable_max":900,"soldier":1000})";

  Place &home, &village, &abroad;
  Role& other;
  Force &ours, &theirs;
};

// One window goes through four attempts: with nobody chosen, without coin, with coin, and once
// more in the same round. Only the third may take money.
TEST_F(PlaceOrders, WorkIsPaidForAndDoneOnceARound) {
  const Role &first = AddMember(home), &second = AddMember(home);
  VMPlaceCmd& work = Open("UIPlaceBuild", 1);
  work.CmdOK();
  EXPECT_EQ(LastTip(), GameConfig::Text(5100));  // nobody was chosen

  Send(work, {first.tid, second.tid});
  game.Player().money->SetCount(0);
  work.CmdOK();
  EXPECT_FALSE(work.ShowCmdOver());  // he can still find the coin

  game.Player().money->SetCount(100'000);
  // Both figures are read after the purse is filled again, so that the differences below come from
  // the order alone.
  const int32_t money = Money(), trade = home.land->MoneyS();
  work.CmdOK();
  // The price is counted by heads: two workers cost twice the fee for one.
  EXPECT_EQ(Money(), money - 2 * PlaceRules::CmdCostPerRole());
  EXPECT_GT(home.land->MoneyS(), trade);
  EventLog::Print();
  EXPECT_NE(EventLog::Instance()->Text().find('+'), std::string::npos);  // what it has brought
  EXPECT_TRUE(work.ShowCmdOver());

  // The same people are still chosen, so the refusal comes from the round's work being done. The
  // purse must stay where the third attempt left it.
  work.CmdOK();
  EXPECT_EQ(LastTip(), GameConfig::Text(5103));
  EXPECT_EQ(Money(), money - 2 * PlaceRules::CmdCostPerRole());
}

// The number of a tab is also the index of the figure it must raise. For kind 1 only the second
// figure, MoneyS, may be higher afterwards, while the other five may stay or fall.
TEST_F(PlaceOrders, EachKindOfWorkRaisesItsOwn) {
  home.people->SetServer(5000);
  for (size_t kind = 0; kind < 6; ++kind) {
    // A fresh worker for each kind, because the one before him has already had his order this
    // round. His morale is set low so that kind 4 has something to raise.
    Role& worker = AddMember(home);
    worker.body->SetMorale(10);
    // The order of this array is what ties a figure to its tab, so a new tab needs its figure in
    // the same position. The lambda reads everything anew at each call.
    const auto figures = [&] {  // as the tabs come
      const PlaceLand& land = *home.land;
      return std::array{land.Support(),         land.MoneyS(),         land.FoodS(),
                        home.people->Soldier(), worker.body->Morale(), land.Durable()};
    };
    const auto before = figures();
    VMPlaceCmd& work = Open("UIPlaceBuild", static_cast<int32_t>(kind));
    Send(work, {worker.tid});
    work.CmdOK();
    const auto after = figures();
    // Compares two truths: whether figure i rose, and whether it is the one this kind is for. A
    // figure that rises by mistake fails as surely as one that doesn't rise.
    for (size_t i = 0; i < 6; ++i) EXPECT_EQ(after[i] > before[i], i == kind) << kind << " " << i;
  }
}

// Whoever lacks coin is offered some in a window over this one.
TEST_F(PlaceOrders, TellThePurseThatThePlayerHasNow) {
  const Role& worker = AddMember(home);
  game.Player().money->SetCount(100);
  VMPlaceCmd& work = Open("UIPlaceBuild", 1);
  Send(work, {worker.tid});
  // The window was opened and the worker chosen with 100 in the purse. Now it holds 100 + 1000 =
  // 1100, and the second number of the row must follow without another choice being made.
  game.Player().money->Add(1000);
  // The row is read only after a frame, which gives the window its chance to take in the new sum.
  engine::MainLoop::RunFrame(0.01f);
  const auto& coin = dynamic_cast<UIPropertyItem&>(*work.listProps->GetItem(0));
  EXPECT_EQ(coin.Get<TextCtrl>("value")->Label()->Text(), "300 / 1100");
}

TEST_F(PlaceOrders, WhoHasHadHisOrderIsBusyAndNotCalledACompanion) {
  Role& member = AddMember(home);
  VMPlaceCmd& war = Open("UIPlaceFight", 0);
  // The only member to choose from already has an order, so the picker has nobody and the tip must
  // give that reason.
  member.command->Set(PlaceCmdType::Train);
  war.CmdRoles();
  EXPECT_EQ(LastTip(), GameConfig::Text(76202));

  // The order is taken back first, so that being in the player's team is the only reason left. The
  // two reasons have different texts.
  member.command->Set(PlaceCmdType::None);
  game.Player().team->Add(member);
  war.CmdRoles();
  EXPECT_EQ(LastTip(), GameConfig::Text(76201));
}

TEST_F(PlaceOrders, OnlyThoseWhoAreCalledUpArePaidFor) {
  home.people->SetServer(50'000);
  const Role& captain = AddMember(home);
  VMPlaceCmd& work = Open("UIPlaceBuild", 3);
  Send(work, {captain.tid});
  engine::MainLoop::RunFrame(0.01f);
  auto& number = dynamic_cast<UIPropertyInputItem&>(*work.listProps->GetItem(0));
  // The text is put into the field and the end of typing is then reported by hand, since no
  // keyboard does it here.
  number.input->SetText("100");
  number.OnEndEdit("100");
  EXPECT_LT(number.MaxValue(), 50'000);  // as many as follow him

  const int32_t money = Money(), soldiers = home.people->Soldier();
  work.CmdOK();
  EXPECT_EQ(home.people->Soldier(), soldiers + 100);
  // The cost for one soldier is multiplied by the hundred first and the total truncated once, so
  // fractions are not lost man by man. No fee for the captain comes on top.
  EXPECT_EQ(Money(), money - engine::Truncate(PlaceRules::ConscriptCost() * 100));
}

// A price belongs to the order it was set for. The same window first sends a ransom and then a
// demand, and the second must not take over the first one's price.
TEST_F(PlaceOrders, ARansomIsPaidForNothingElse) {
  const Role &first = AddMember(home), &second = AddMember(home);
  Role& captive = AddMember(village);
  // He leaves the village but stays one of ours as a wanderer, and then sits in the other lord's
  // prison. That makes him somebody for whom a ransom can be paid.
  village.members->Leave(captive);
  ours.members->AddWanderer(captive);
  abroad.prison->Add(captive);

  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 2);
  envoys.CmdTarget();
  Pick("UIRoleSelect", {captive.tid});
  Send(envoys, {first.tid});
  // The sum depends on the captive's power and not on who carries it. It must be above zero, or
  // the comparisons of money below would prove nothing.
  const int32_t money = Money(), price = captive.power->Scaled();
  ASSERT_GT(price, 0);
  envoys.CmdOK();
  EXPECT_EQ(Money(), money - price);

  // The captive is chosen again on purpose, so that a target with a price is at hand when the tab
  // changes. Type and CmdTab are used on the same model so that nothing is reset by opening the
  // window anew.
  envoys.CmdTarget();
  Pick("UIRoleSelect", {captive.tid});
  envoys.Type = 3;
  envoys.CmdTab();
  envoys.CmdTarget();
  Pick("UIForceSelect", {theirs.tid});
  Send(envoys, {second.tid});
  envoys.CmdOK();
  EXPECT_EQ(ours.commands->All(PlaceCmdType::ForceSurrender).size(), 1u);
  // Still less by one price only: the demand that the second envoy carries has cost nothing.
  EXPECT_EQ(Money(), money - price);
  // Calling off the first envoy gives back the whole price, so the purse is where it was before
  // either order.
  ours.commands->EndOf(first);  // nobody has counted it yet
  EXPECT_EQ(Money(), money);
}

TEST_F(PlaceOrders, WhatTheChestCantPayIsNotCalledSoldOut) {
  Role& chest = home.self->GetRole();
  // The key of this one counter goes into the window's argument, after the place and a semicolon,
  // so the window knows which shop to show.
  const std::string counter(chest.things->Add("9007")->Key());
  const UIWindow& window = *App::UI()->Show("UIPlaceBuilding", home.tid + ";" + counter);
  engine::MainLoop::RunFrame(0.01f);
  const auto& list = *window.Get<ListCtrl>("shopGoods");
  // An empty chest must give some tip, while one with a thousand million, which still fits into 32
  // bits, must give none. The tips are cleared in between so that the second pass is not judged by
  // the first.
  for (const int32_t coin : {0, 1000000000}) {
    chest.money->SetCount(coin);
    game.tips.clear();
    for (int i = 0; i < list.ItemCount(); ++i) {
      // Only rows of the kind Sell are pressed, since the question is what the chest can pay.
      if (list.GetItem(i)->Entry<ShopGoods>()->kind == ShopGoodsKind::Sell) {
        list.GetItem(i)->OnSelect("");
      }
    }
    EXPECT_EQ(game.tips.empty(), coin > 0);
    // Whatever the tip says when coin is short, it must not be this text.
    for (const std::string& tip : game.tips) EXPECT_NE(tip, GameConfig::Text(4048));
  }
}

TEST_F(PlaceOrders, TheCounterSaysWhatIsARecipe) {
  const Ref<Thing> counter = home.self->GetRole().things->Add("9007");
  // The two entries, parted by a space, become two rows in the same order. Only the first is
  // expected to be marked as a recipe.
  counter->SetParam1("3104;0;1;8;1 3151;0;40;5;1");
  const UIWindow& window =
      *App::UI()->Show("UIPlaceBuilding", home.tid + ";" + std::string(counter->Key()));
  engine::MainLoop::RunFrame(0.01f);
  const auto& list = *window.Get<ListCtrl>("shopGoods");
  ASSERT_EQ(list.ItemCount(), 2);
  for (const int i : {0, 1}) {
    const std::string name = list.GetItem(i)->Get<TextCtrl>("name")->Label()->Text();
    EXPECT_EQ(name.ends_with(" (recipe)"), i == 0) << name;
  }
}

TEST_F(PlaceOrders, WhoDemandsTooMuchReadsWhatItTakes) {
  const Role& envoy = AddMember(home);
  other.traits->SetPolitics(45);
  theirs.SetFame(200);
  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 3);
  envoys.CmdTarget();
  Pick("UIForceSelect", {theirs.tid});
  Send(envoys, {envoy.tid});
  // The two figures are written out and not worked out from the rules, so this line has to change
  // along with the rules behind them.
  EXPECT_EQ(envoys.Way(), GameConfig::Format(86317, {500, 75}));
}

// The picker must remember between openings what was chosen, so that a second press on the same
// row takes the gift back.
TEST_F(PlaceOrders, GiftsForALordCanBeTakenBack) {
  game.Player().things->Add("3101");
  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 0);
  const auto& gifts = dynamic_cast<UIPropertyBtnItem&>(*envoys.listProps->GetItem(2));
  const auto shown = [&gifts] { return gifts.Get<TextCtrl>("value")->Label()->Text(); };
  // The text of an empty choice is read from the window itself, so the test doesn't depend on its
  // wording.
  const std::string none = shown();
  struct Case {
    bool isTouched, isMeant;
  };
  // In turn: the press chooses the gift, OK without a press keeps it, the next press takes it
  // back, and the last one chooses it again. It ends with a gift so that the change of tab below
  // has something to clear.
  for (const Case& look :
       {Case{true, true}, Case{false, true}, Case{true, false}, Case{true, true}}) {
    gifts.cb();
    auto& picker = *App::UI()->GetWindow<UIThingSelect>();
    if (look.isTouched) picker.list->GetItem(picker.list->ItemCount() - 1)->OnSelect("");
    picker.OnBtnChoose();
    game.Frames(1);
    // The first value says that no gift is shown, the second that one should be, so they have to
    // differ. With a gift meant, shown() == none must be false.
    EXPECT_NE(shown() == none, look.isMeant);
  }
  envoys.CmdTab();  // the next envoy begins with none
  game.Frames(1);
  EXPECT_EQ(shown(), none);
}

TEST_F(PlaceOrders, EnvoysHearWhatTheirLordFeels) {
  // Feelings have a direction: the first is what the lord feels for the player, the second what
  // the player feels for him. With 2000 and 70 the row shows at once if the two were mixed up.
  Relations().Get(other, game.Player()).SetFeel(2000);
  Relations().Get(game.Player(), other).SetFeel(70);
  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 0);
  envoys.CmdTarget();
  Pick("UIForceSelect", {theirs.tid});
  game.Frames(1);
  EXPECT_EQ(envoys.listProps->GetItem(1)->Get<TextCtrl>("value")->Label()->Text(), "2000");
}

TEST_F(PlaceOrders, AnEnvoyTakesAlongAsMuchAsWasChosen) {
  const auto forge = [this] { return game.Player().things->Add("2001")->Price(); };
  // Three swords are forged and may differ in price. The expected sum counts the cheapest, so
  // giving one of them must take that one.
  const int32_t least = std::min({forge(), forge(), forge()});
  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 0);
  const auto& gifts = dynamic_cast<UIPropertyBtnItem&>(*envoys.listProps->GetItem(2));
  gifts.cb();
  auto& picker = *App::UI()->GetWindow<UIThingSelect>();
  for (const auto& [row, number] : {std::pair(0, 2000), {1, 1}}) {  // coin, and a sword
    picker.list->GetItem(row)->OnSelect("");
    auto& howMany = dynamic_cast<UIDialogGive&>(*App::UI()->GetWindow("UIDialogGive"));
    // Each row opens a dialog that asks for the number: 2000 coins from the first row, one sword
    // from the second.
    howMany.SetNum(number);
    howMany.OnBtnPositive();
  }
  picker.OnBtnChoose();
  game.Frames(1);
  // Coin counts at its face value, so the sum is 2000 plus the price of one sword. Had all three
  // been taken, it would be higher.
  EXPECT_EQ(gifts.Get<TextCtrl>("value")->Label()->Text(), GameText::BigNumber(2000 + least));
}

TEST_F(PlaceOrders, NobodyIsAskedForHelpAgainstHimself) {
  const Place& mill = game.AddPlace(kPlace);
  // The mill is the fourth place added, and the row of the third force claims it by that number.
  const Force& third = game.AddForce(game.AddRole(kAble), R"({"place":"4"})");
  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 1);
  Send(envoys, {AddMember(home).tid});
  envoys.CmdTarget();
  Pick("UIForceSelect", {theirs.tid});
  dynamic_cast<UIPropertyBtnItem&>(*envoys.listProps->GetItem(2)).cb();
  // Help is asked against somebody else's place: neither our own two nor the place of the force
  // that is asked may be offered, which leaves the mill.
  EXPECT_EQ(Offered("UIPlaceSelect"), Ids{mill.tid});
  Pick("UIPlaceSelect", {mill.tid});
  // Now the force that is asked changes to the owner of the mill, after the mill was chosen. The
  // old choice must not survive this, so OK ends with the tip that a target is lacking.
  envoys.CmdTarget();
  Pick("UIForceSelect", {third.tid});
  envoys.CmdOK();
  EXPECT_EQ(LastTip(), GameConfig::Text(5113));
}

TEST_F(PlaceOrders, WhatAnEnvoyBringsIsThePlayersGift) {
  Role& envoy = AddMember(home);
  CountList gift;
  gift.Set(kMoneyId, 2000);
  // The expected change of feeling is reckoned with the player as the giver, though the envoy
  // carries the coin.
  const int32_t told =
      Acts::FeelFor(Acts::GiveThing(game.Player(), gift, other, true), envoy, other);
  // Read after the reckoning and before the errand, so that the difference below is the errand's
  // alone.
  const int32_t before = Relations().Feel(other, game.Player());
  const Ref<PlaceCmd> errand = ours.commands->Send(home, PlaceCmdType::ForceGive, {&envoy},
                                                   theirs.tid, std::string(kMoneyId) + "-2000");
  // The journey is skipped: the envoy gets the coin and is put at his goal by hand, and Execute
  // does what his arrival would.
  envoy.money->SetCount(2000);
  envoy.location->SetPos(abroad);
  errand->Execute();
  EXPECT_GT(told, 0);
  EXPECT_EQ(Relations().Feel(other, game.Player()), before + told);
}

TEST_F(PlaceOrders, WhoIsSentOutIsAwayForAsLongAsWasSaid) {
  Role& envoy = AddMember(home);
  // A fixed speed makes the number of rounds known beforehand. Over the two roads from home to
  // abroad, there and back again, it comes to four.
  envoy.SetAttr("speed", 100);
  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 3);
  Send(envoys, {envoy.tid});
  EXPECT_EQ(envoys.Journey(), "");  // nobody knows where to
  envoys.CmdTarget();
  Pick("UIForceSelect", {theirs.tid});
  const std::string told = envoys.Journey();
  envoys.CmdOK();
  int32_t rounds = 0;
  // The limit of nine keeps an envoy who never becomes free from hanging the test; it then fails
  // at the count below.
  for (; envoy.command->IsBusy() && rounds < 9; ++rounds) game.PlayRound();
  EXPECT_EQ(rounds, 4);
  // The promise was read before he left and is compared with the rounds that were really played.
  EXPECT_EQ(told, GameText::Several(76211, rounds));
}

// Without a question: it can be so every round.
TEST_F(PlaceOrders, TheWindowSaysWhenTheLastOneIsSentOut) {
  VMPlaceCmd& envoys = Open("UIPlaceDiplomacy", 3, village);
  // Nobody else was settled in the village, so whoever is sent from here is its last one.
  Send(envoys, {AddMember(village).tid});
  envoys.CmdTarget();
  Pick("UIForceSelect", {theirs.tid});
  const std::string journey = envoys.Journey();
  EXPECT_TRUE(journey.ends_with(GameConfig::Format(76212, {village.Name()}))) << journey;
  // The errand is registered at once, with no question to answer in between.
  envoys.CmdOK();
  EXPECT_EQ(ours.commands->All().size(), 1u);
}

// Himself, from his last place. He may do it every round, and is asked again when an army is
// coming.
TEST_F(PlaceOrders, ALordLeavesNobodyBehindWhenHeKnowsIt) {
  // With the player in the village and home handed to the other force, the village is the only
  // place left to him, and nobody else is in it.
  game->FlyPlace(village.tid);
  theirs.places->Join(home);
  // Named with its class because the Open functions of this fixture hide the one of the base.
  auto& window = dynamic_cast<UIPlace&>(GameWindows::Open("UIPlace", abroad.tid));
  game.questions.clear();
  for (const PlaceAiPhase phase : {PlaceAiPhase::Idle, PlaceAiPhase::Fight}) {
    abroad.ai->SetPhase(phase, village.tid);
    window.OnBtnPositive();
    ASSERT_EQ(game.questions.size(), 1u);
    // Only when an army is coming does its line stand between the warning about the place and the
    // closing question.
    const std::string comes = phase == PlaceAiPhase::Fight ? GameConfig::Text(85038) + "\n" : "";
    EXPECT_EQ(game.questions.front().text,
              GameConfig::Format(85612, {village.Name()}) + "\n" + comes + GameConfig::Text(85511));
    // Answer 1 refuses, so the window stays open. It also takes the question off the list, which
    // is why the next pass can expect exactly one again.
    game.Answer(1);
    EXPECT_TRUE(Shows("UIPlace"));
  }

  // This question was already put in the first pass and, though it was refused, is not put again.
  // He leaves at once and the window closes.
  abroad.ai->SetPhase(PlaceAiPhase::Idle);
  window.OnBtnPositive();
  EXPECT_TRUE(game.questions.empty());
  EXPECT_FALSE(Shows("UIPlace"));
}

TEST_F(PlaceOrders, WhoeverIsCalledComesFromWhereHeStands) {
  const Role& near = AddMember(village);
  Role &far = AddMember(village), &busy = AddMember(village);
  // All three belong to the village, but two of them stand abroad, and one of those already has an
  // order.
  for (Role* role : {&far, &busy}) role->location->SetPos(abroad);
  busy.command->Set(PlaceCmdType::Train);
  VMPlaceCmd& errands = Open("UIPlaceHero", 0);
  Send(errands, {near.tid, far.tid, busy.tid});
  errands.CmdOK();
  ASSERT_EQ(game.questions.size(), 1u);  // nobody stays in the village
  EXPECT_EQ(game.questions[0].text, GameConfig::Format(85612, {village.Name()}));
  game.Answer();
  // The busy one is passed over, so three names give two orders.
  EXPECT_EQ(ours.commands->All(PlaceCmdType::RoleMove).size(), 2u);
  // He sets out from where he is and is not first put back into the village.
  EXPECT_EQ(far.location->PosId(), abroad.tid);
  EXPECT_FALSE(ours.commands->FindOf(busy));
}

TEST_F(PlaceOrders, WhatAScoutFindsIsThePlayers) {
  Role& scout = AddMember(home);
  VMPlaceCmd& errands = Open("UIPlaceHero", 3);
  Send(errands, {scout.tid});
  dynamic_cast<UIPropertyBtnItem&>(*errands.listProps->GetItem(0)).cb();
  Pick("UIPlaceSelect", {village.tid});
  errands.CmdOK();
  // The reference keeps the errand alive for the check and the call, even if carrying it out takes
  // it off the force's list.
  const Ref<PlaceCmd> errand(ours.commands->FindOf(scout));
  ASSERT_TRUE(errand);
  // He is put at his goal by hand, so Execute can run without any rounds being played.
  scout.location->SetPos(village);
  errand->Execute();
  EXPECT_EQ(Events().Var("sent"), 1);  // which the events ask for
}

TEST_F(PlaceOrders, WhoSitsInOurCellsCanBeWonOver) {
  // Both are strangers in a cell; what differs is whose prison it is. The one held in our village
  // can be spoken to, the one held abroad cannot.
  Role &here = game.AddRole(kAble), &there = game.AddRole(kAble);
  village.prison->Add(here);
  abroad.prison->Add(there);
  AddMember(abroad);
  VMPlaceCmd& errands = Open("UIPlaceHero", 2);
  errands.CmdTarget();
  EXPECT_TRUE(IsOffered(here));
  EXPECT_FALSE(IsOffered(there));
}

TEST_F(PlaceOrders, WhoDiesLeavesHisSeatAndALostPlaceItsWindow) {
  const Role &first = AddMember(home), &second = AddMember(home);
  VMPlaceCmd& work = Open("UIPlaceBuild", 0);
  Send(work, {first.tid, second.tid});
  AllRoles().Remove(first);
  game.Frames(2);
  // The seat of the dead must not stay as a gap at the front: the second one moves up.
  EXPECT_EQ(work.Items()->Items().front().As<OrderSeat>()->tid, second.tid);
  // When the place passes to the other force the window closes at once, without a frame in
  // between.
  theirs.places->Join(home);
  EXPECT_FALSE(App::UI()->IsShowing("UIPlaceBuild"));
}

TEST_F(PlaceOrders, AnArmySitsAsItWasArranged) {
  Role &lead = AddMember(home), &second = AddMember(home);
  VMPlaceCmd& war = Open("UIPlaceFight", 0);
  Send(war, {lead.tid, second.tid});
  // Which of the two leads is left to the game, so the test finds it out and works with either.
  EXPECT_TRUE(lead.team->Has(second) || second.team->Has(lead));
  Role& leader = lead.team->GetLeader();
  Role& follower = &leader == &lead ? second : lead;
  // This role is not in the army at all, and the formation window has to cope with his seat.
  leader.formation->SetSeat(game.AddRole(), 9);  // as an old save may have it

  bool isDone = false;
  UIFormation::Arrange(leader, [&isDone] { isDone = true; });
  engine::MainLoop::RunFrame(0.01f);
  auto& window = dynamic_cast<UIFormation&>(*App::UI()->GetWindow("UIFormation"));
  const auto seat = [&window](int i) -> UIFormationItem& {
    return dynamic_cast<UIFormationItem&>(*window.list->GetItem(i));
  };
  EXPECT_EQ(seat(1).GetRole(), &follower);
  // The first touch takes up the one who sits there, the second sets him down on the new seat. The
  // formation must then hold 4 for him.
  window.Touch(seat(1));
  window.Touch(seat(4));
  window.OnBtnOK();
  EXPECT_TRUE(isDone);
  EXPECT_EQ(leader.formation->Seats().Get(follower.tid), 4);

  Open("UIPlaceFight", 1);  // another tab: they stay at home
  EXPECT_FALSE(follower.team->IsMember());
}

TEST_F(PlaceOrders, WhoJoinsAnArmyLeavesItsLeaderAndSeatsAsTheyWere) {
  Role &strong = AddMember(home), &lead = AddMember(home), &second = AddMember(home);
  strong.SetAttr("atk", 100'000);  // the first one in the picker
  VMPlaceCmd& war = Open("UIPlaceFight", 0);
  // People are sent in three separate turns so that the order of joining is known: the lead first,
  // then the second, then the strong one.
  Send(war, {lead.tid});
  Send(war, {second.tid});
  lead.formation->SetSeat(second, 4);
  // The strong one stands at the top of the picker, yet he must be put last in the team and must
  // not take over the lead. The seat given to the second by hand must stay as well.
  Send(war, {strong.tid});
  EXPECT_EQ(lead.team->MemberIds(), (Ids{second.tid, strong.tid}));
  EXPECT_EQ(lead.formation->Seats().Get(second.tid), 4);

  // A click on somebody already chosen takes him out again, so the same call that brought him in
  // sends him home.
  Send(war, {second.tid});  // he stays at home
  EXPECT_EQ(lead.team->MemberIds(), Ids{strong.tid});
  war.View()->Hide();  // all of them do
  EXPECT_FALSE(strong.team->IsMember());
}

TEST_F(PlaceOrders, AsManySoldiersLeaveAsWereAskedFor) {
  const Role& captain = AddMember(home);
  VMPlaceCmd& war = Open("UIPlaceFight", 1);
  Send(war, {captain.tid});
  war.CmdTarget();
  Pick("UIPlaceSelect", {village.tid});
  auto& number = dynamic_cast<UIPropertyInputItem&>(*war.listProps->GetItem(0));
  number.input->SetText("300");
  number.OnEndEdit("300");
  war.CmdOK();
  // The soldiers leave their place when the order is given, not when the army arrives: 1000 - 300
  // = 700.
  EXPECT_EQ(home.people->Soldier(), 700);
  const PlaceCmd* errand = ours.commands->FindOf(captain);
  ASSERT_TRUE(errand);
  EXPECT_EQ(errand->param1, village.tid);
  // The order keeps the number of soldiers as text in its second parameter, and the goal in the
  // first.
  EXPECT_EQ(errand->param2, "300");
}

TEST_F(PlaceOrders, WhatCantGrowNeedsNoWork) {
  // The limit is 900, so 899 leaves room for one more and 900 leaves none. Each Open has the
  // window judge the land anew.
  home.land->SetMoneyS(899);
  EXPECT_TRUE(Open("UIPlaceBuild", 1).CanCmd());
  home.land->SetMoneyS(900);
  EXPECT_FALSE(Open("UIPlaceBuild", 1).CanCmd());
  EXPECT_TRUE(Open("UIPlaceBuild", 3).CanCmd());  // soldiers without end
}

TEST_F(PlaceOrders, NobodyIsSentInVain) {
  const Role& envoy = AddMember(home);
  // False comes first because the change to the target stays. At 80 against 80 the trick has no
  // prospect, at 80 against 20 it has.
  for (const bool isWiser : {false, true}) {
    if (isWiser) other.SetAttr("wisdom", 20);
    VMPlaceCmd& tricks = Open("UIPlaceSkill", 0);
    tricks.CmdTarget();
    Pick("UIRoleSelect", {other.tid});
    Send(tricks, {envoy.tid});
    EXPECT_EQ(tricks.CanCmd(), isWiser) << tricks.Chance();
    // When the order can be given, nothing is said about what is lacking; otherwise the line names
    // the ability.
    EXPECT_EQ(tricks.Way(), isWiser ? "" : GameConfig::Format(76207, {"wisdom"}));
  }
}

TEST_F(PlaceOrders, NobodyIsSetAtOddsWithHimself) {
  const Role& envoy = AddMember(home);
  const Force& third = game.AddForce(game.AddRole(kAble));
  VMPlaceCmd& tricks = Open("UIPlaceSkill", 1);
  Send(tricks, {envoy.tid});
  tricks.CmdTarget();
  Pick("UIForceSelect", {theirs.tid});
  dynamic_cast<UIPropertyBtnItem&>(*tricks.listProps->GetItem(1)).cb();
  // Neither the player's force nor the one already chosen as the target may be set against the
  // target, so only the third is left.
  EXPECT_EQ(Offered("UIForceSelect"), Ids{third.tid});
  Pick("UIForceSelect", {third.tid});
  tricks.CmdOK();
  const PlaceCmd* errand = ours.commands->FindOf(envoy);
  ASSERT_TRUE(errand);
  // The order of the parameters matters: first the force that is visited, then the one it is to be
  // set against.
  EXPECT_EQ(errand->param1, theirs.tid);
  EXPECT_EQ(errand->param2, third.tid);
}

TEST_F(PlaceOrders, TricksArePlayedOnOthers) {
  Role &captain = AddMember(village), &enemy = AddMember(abroad);
  // Both sides have an army on its way, so our captain would be as good a target as the enemy if
  // the picker did not look at whose he is.
  village.commands->FightPlace({&captain}, abroad);
  abroad.commands->FightPlace({&enemy}, village);
  for (const int32_t trick : {0, 4}) {
    Open("UIPlaceSkill", trick, village).CmdTarget();
    EXPECT_TRUE(IsOffered(enemy));
    EXPECT_FALSE(IsOffered(captain));
  }
}

TEST_F(PlaceOrders, AnEnvoyIsTooDullForAGuestByThatMuch) {
  Role &envoy = AddMember(home), &guest = AddMember(abroad);
  const auto ask = [&](int32_t politics) -> VMPlaceCmd& {
    envoy.SetAttr("politics", politics);
    VMPlaceCmd& errands = Open("UIPlaceHero", 2);
    errands.CmdTarget();
    Pick("UIRoleSelect", {guest.tid});
    Send(errands, {envoy.tid});
    return errands;
  };
  // Searches for the least politics with which the guest can be won. If 40 were the first to do,
  // an envoy with 1 must be told exactly 40. The search ends at 100 if none will do.
  int32_t enough = 1;
  while (enough < 100 && !ask(enough).CanCmd()) ++enough;
  // If 1 were already enough, there would be no refusal to read below.
  ASSERT_GT(enough, 1);
  EXPECT_EQ(ask(1).Way(), GameConfig::Format(76208, {enough}));
}

TEST_F(PlaceOrders, NobodyIsCalledTooDullWhoCanDoIt) {
  Role &envoy = AddMember(home), &wise = AddMember(home), &guest = AddMember(abroad);
  guest.Row()->SetItem("love", 100);
  // Far above the 80 of the other envoy, so that there is somebody who can win this guest.
  wise.SetAttr("politics", 250);
  const auto ask = [&](const Role& whom) -> VMPlaceCmd& {
    VMPlaceCmd& errands = Open("UIPlaceHero", 2);
    errands.CmdTarget();
    Pick("UIRoleSelect", {guest.tid});
    Send(errands, {whom.tid});
    return errands;
  };
  EXPECT_TRUE(ask(wise).CanCmd());
  // The text naming the guest must not be given to the weaker envoy, since the check above has
  // shown that another can do it.
  EXPECT_NE(ask(envoy).Way(), GameConfig::Format(76209, {guest.Name()}));
}

TEST_F(PlaceOrders, PlacesAndForcesAreSortedByNumbersNotByDigits) {
  home.people->SetSoldier(500);
  village.people->SetSoldier(9000);
  ours.SetFame(500);
  theirs.SetFame(9000);
  // Both pickers are open at the same time from here on, so each is addressed by its name below.
  VMPlaceSelect::ShowPlace({.ids = {home.tid, village.tid}, .fields = {"soldier"}});
  VMForceSelect::ShowForce({.fields = {"fame"}});
  for (const auto& [window, first] :
       {std::pair("UIPlaceSelect", village.tid), {"UIForceSelect", theirs.tid}}) {
    // One press on the heading of the first column must put the highest figure on top.
    dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow(window)->ViewModel()).CmdName1();
    EXPECT_EQ(Offered(window).front(), first);
  }
}

TEST_F(PlaceOrders, WarIsWagedOnOthersAndFriendsAreMarked) {
  // The player has two places and orders from one of them; the picker must leave out both and show
  // the single foreign one.
  VMPlaceCmd& war = Open("UIPlaceFight", 0, village);
  for (const bool areFriends : {false, true}) {
    if (areFriends) Relations().Get(game.Player(), other).SetFeel(9000);
    war.CmdTarget();
    game.Frames(2);
    auto& picker = dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow("UIPlaceSelect")->ViewModel());
    // The rows are copied, so the one looked at below does not depend on the picker keeping its
    // own list.
    const std::vector<Value> rows = picker.Items()->Items();
    ASSERT_EQ(rows.size(), 1u);
    const auto& row = *rows[0].As<SelectRow>();
    EXPECT_EQ(row.tid, abroad.tid);
    const std::string force = row.GetAs<std::string>("Name1");
    EXPECT_EQ(force.ends_with("(ally)"), areFriends) << force;
    EXPECT_EQ(row.Get("Name2").AsText(), GameText::BigNumber(abroad.members->Power()));
    // Closed so that the next pass opens it anew and shows the changed feeling.
    picker.View()->Hide();
  }
}

TEST_F(PlaceOrders, AnArmyLosesNobodyUnasked) {
  bool comesAlong = false;
  // Somebody without an army can be taken along directly: the callback runs inside the call, with
  // no question.
  Outings::TakeAlong({&AddMember(home)}, [&] { comesAlong = true; });
  // Reads the flag and sets it back to false, so that the loop below begins clean.
  EXPECT_TRUE(std::exchange(comesAlong, false));
  for (Place* from : {&home, &village}) {
    Role &captain = AddMember(*from), &spear = AddMember(*from);
    // Two march together, so taking the spear along leaves the army its captain.
    from->commands->FightPlace({&captain, &spear}, abroad);
    game.questions.clear();  // news
    Outings::TakeAlong({&spear}, [&] { comesAlong = true; });
    // The callback must wait for the answer; the question alone takes nobody out of the army.
    EXPECT_FALSE(comesAlong);
    ASSERT_EQ(game.questions.size(), 1u);
    const std::string& asked = game.questions.front().text;
    EXPECT_TRUE(asked.ends_with(GameConfig::Format(84724, {spear.Name(), abroad.Name()}))) << asked;
    // The captain stays behind.
    EXPECT_EQ(asked.find(GameConfig::Format(85612, {from->Name()})), asked.npos) << asked;
  }
}

// As before one of his own.
TEST_F(PlaceOrders, AnArmyLeavesWhenThePlayerKnowsWhatAwaitsIt) {
  // Every line that the question may hold gets its own cause before the window opens: a defender
  // on a journey, an enemy on the march, friendship, peace, lack of food and an emptied village.
  Role& captain = AddMember(village);
  // The village's second member is sent off, which makes the captain the last one there.
  ours.commands->Send(village, PlaceCmdType::RoleMove, {&AddMember(village)}, home.tid);
  Role& traveller = AddMember(abroad);
  // He belongs abroad but stands elsewhere, so his power is told apart from that of the defenders
  // at hand.
  traveller.location->SetPos(home);
  Role& marching = AddMember(abroad);
  abroad.commands->FightPlace({&marching}, home);
  Relations().Get(other, game.Player()).SetFeel(9000);
  ours.strategy->BeginPeace();
  game.Player().food->SetCount(0);
  const int32_t rations = ForceBudget::RationsOf({&captain});
  // The army's rations come on top of the force's need, and the income is taken off. With a need
  // of 50, rations of 20 and an income of 40, 30 would be missing. The empty store can't cover it.
  const int32_t missing = ours.budget->FoodNeed() + rations - ours.budget->FoodIncome();
  EXPECT_GT(missing, 0);
  VMPlaceCmd& war = Open("UIPlaceFight", 0, village);
  Send(war, {captain.tid});
  war.CmdTarget();
  Pick("UIPlaceSelect", {abroad.tid});
  // The refusal comes first: it must leave no order behind, yet keep the captain and the goal
  // chosen, so that a second OK puts the same question again.
  for (const bool isMeant : {false, true}) {
    game.questions.clear();  // news
    war.CmdOK();
    ASSERT_EQ(game.questions.size(), 1u);
    const std::string question = game.questions.front().text;
    for (const std::string& line :
         {GameConfig::Format(76200, {GameText::BigNumber(captain.Power()),
                                     GameText::BigNumber(Siege::DefendingPower(abroad, &captain))}),
          GameConfig::Format(85611, {GameText::BigNumber(traveller.Power())}),
          GameConfig::Format(85615, {GameText::BigNumber(marching.Power())}),
          GameConfig::Format(85610, {other.Name()}), GameConfig::Text(85602),
          GameConfig::Format(85614, {GameText::BigNumber(rations), GameText::BigNumber(missing)}),
          GameConfig::Format(85612, {village.Name()})}) {
      // Only the presence of each line is checked, not the order in which they stand.
      EXPECT_NE(question.find(line), question.npos) << question;
    }
    game.Answer(isMeant ? 0 : 1);
    EXPECT_EQ(ours.commands->All(PlaceCmdType::FightPlace).size(), isMeant ? 1u : 0u);
  }
}

TEST_F(PlaceOrders, WhoIsLedToPatrolsFindsThemOpen) {
  // Leaves the window on its last tab, so that opening the first one later cannot be put down to
  // chance.
  const VMPlaceCmd& work = Open("UIPlaceBuild", 5);
  work.View()->Hide();
  App::Data()->SetGuideStep(402);
  dynamic_cast<UIPlace&>(GameWindows::Open("UIPlace", home.tid)).OnBtnBuild();
  // The model from before is read again after the window was closed and reopened, so this counts
  // on the window keeping its view model.
  EXPECT_EQ(work.Type(), 0);
}

TEST_F(PlaceOrders, OwnPeopleAreLetGoOnlyWhenThatIsMeant) {
  const Role& servant = AddMember(home);
  Role& captive = game.AddRole(kAble);
  home.prison->Add(captive);
  VMPlaceCmd& household = OpenHousehold(home, kRelease);
  Send(household, {captive.tid});
  // A prisoner goes at once. Only one of the player's own people calls for a question.
  household.CmdOK();
  EXPECT_FALSE(home.prison->Has(captive));

  Send(household, {servant.tid});
  for (const bool isMeant : {false, true}) {
    household.CmdOK();
    // While the question is open he is still a member; only the answer 0 lets him go.
    EXPECT_TRUE(ours.members->Has(servant));
    game.Answer(isMeant ? 0 : 1);
    EXPECT_EQ(ours.members->Has(servant), !isMeant);
  }
}

TEST_F(PlaceOrders, APlanOfWarNeedsATarget) {
  home.ai->SetPhase(PlaceAiPhase::Fight);
  UIWindow& window = GameWindows::Open("UIPlaceMgr", home.tid + ";2");
  auto& household = *window.Get<VMPlaceCmd>("household");
  game.tips.clear();
  // The plan is war but names no place to attack, so it is refused with the tip about the missing
  // target.
  household.CmdOK();
  EXPECT_EQ(LastTip(), GameConfig::Text(5113));
  home.ai->SetPhase(PlaceAiPhase::Fight, abroad.tid);
  // The plan was changed behind the window's back, and CmdTab has it read again. Without this, OK
  // would work with the old choice.
  household.CmdTab();
  household.CmdOK();
  // The one tip from the refusal is still the only one, so the second OK went through in silence.
  EXPECT_EQ(game.tips.size(), 1u);
  EXPECT_EQ(home.ai->Target(), abroad.tid);
}

TEST_F(PlaceOrders, ALordRewardsHisPeopleOnceARound) {
  const Role &first = AddMember(home), &second = AddMember(village), &loyal = AddMember(village);
  // His loyalty is already at 100, so a reward would be wasted on him.
  Relations().Get(loyal, game.Player()).SetFeel(Loyalty::ToFeel(100));
  const int32_t money = Money(), loyalty = Loyalty::Of(first);
  for (const Place* place : {&home, &village}) {
    VMPlaceCmd& household = OpenHousehold(*place, kReward);
    Send(household, {first.tid, second.tid, loyal.tid});
    household.CmdOK();
    // Three are chosen but only two are paid, as the loyal one is left out. The sum stays the same
    // after the second pass, since nobody is rewarded twice, whichever place's window is used.
    EXPECT_EQ(Money(), money - 2 * ForceCommands::RewardPerRole());
    EXPECT_EQ(LastTip() == GameConfig::Text(5103), place == &village);
  }
  EXPECT_GT(Loyalty::Of(first), loyalty);
}

TEST_F(PlaceOrders, NobodyIsPutToDeathAfterTheFifth) {
  // With five dead the order stops before any question; with four the player is still asked
  // whether he means it.
  for (const int32_t dead : {5, 4}) {
    Role& captive = game.AddRole(kAble);
    home.prison->Add(captive);
    AllRoles().SetPlayerKill(dead);
    VMPlaceCmd& household = OpenHousehold(home, kExecute);
    Send(household, {captive.tid});
    game.questions.clear();
    household.CmdOK();
    EXPECT_EQ(game.questions.empty(), dead == 5);
  }
}

TEST_F(PlaceOrders, OnlyTheOneThatIsMeantIsCalledOff) {
  Role &first = AddMember(home), &second = AddMember(home), &third = AddMember(home);
  for (Role* role : {&first, &second, &third}) {
    ours.commands->Send(home, PlaceCmdType::RoleMove, {role}, village.tid);
  }
  const UIWindow& orders = GameWindows::Open("UIForceCmd", ours.tid);
  // The second row belongs to the second role, as the orders were sent in that order.
  orders.Get<ListCtrl>("items")->GetItem(1)->Get<ButtonCtrl>("remove")->Activate();
  EXPECT_TRUE(ours.commands->FindOf(second));  // he is asked
  game.Answer();
  EXPECT_FALSE(ours.commands->FindOf(second));

  // The same can be done from the window of the person himself, and it must end his order and no
  // other.
  UIWindow& member = GameWindows::Open("UIPlaceRole", third.tid);
  member.Get<TabCtrl>("tab")->SetCurSel(1);
  member.Get<ButtonCtrl>("BtnRemoveCmd")->Activate();
  game.Answer();
  EXPECT_FALSE(ours.commands->FindOf(third));
  EXPECT_TRUE(ours.commands->FindOf(first));
}

TEST_F(PlaceOrders, APlanAgainstSomebodySaysWhatHeGets) {
  home.ai->SetPhase(PlaceAiPhase::Prepare);
  UIWindow& window = GameWindows::Open("UIPlaceMgr", home.tid + ";2");
  auto& household = *window.Get<VMPlaceCmd>("household");
  // Without a target the tale has nobody to name. The next step gives it one and has the page read
  // again through CmdTab.
  EXPECT_EQ(household.Tale().find(theirs.Name()), std::string::npos);
  home.ai->SetPhase(PlaceAiPhase::Prepare, theirs.tid);
  household.CmdTab();
  EXPECT_NE(household.Tale().find(GameConfig::Format(76116, {theirs.Name()})), std::string::npos);
}

TEST_F(PlaceOrders, APlanOfWarEndsThePeaceWhenThatIsMeant) {
  ours.strategy->BeginPeace();
  // War is planned while peace still holds, so OK must ask before it breaks it, with the same text
  // as an attack that does so.
  home.ai->SetPhase(PlaceAiPhase::Fight, abroad.tid);
  UIWindow& window = GameWindows::Open("UIPlaceMgr", home.tid + ";2");
  window.Get<VMPlaceCmd>("household")->CmdOK();
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_EQ(game.questions.front().text, GameConfig::Text(85602));
}

// The player serves a lord.
class ServantsOrders : public GameWindows {
 protected:
  // The player is a plain member of a force that somebody else rules. The posts can be set only
  // after the members have joined, since SetPost looks them up in home.
  ServantsOrders() {
    for (Place* place : {&home, &other}) force.places->Join(*place);
    home.members->Join({&head, &game.Player(), &mate});
    other.members->Join(stranger);
    SetPost(head, 300);
  }
  void SetPost(const Role& role, int32_t post) { home.members->Find(role)->SetPositionKey(post); }

  // The order of these fields matters: the force is made from the lord, so he has to exist before
  // it.
  Role &lord = game.AddRole(kAble), &head = game.AddRole(kAble), &mate = game.AddRole(kAble),
       &stranger = game.AddRole(kAble);
  Place &home = game.AddPlace(R"({"type":1})"), &other = game.AddPlace(R"({"type":1})");
  Force& force = game.AddForce(lord);
};

TEST_F(ServantsOrders, AnOfficerSendsNobodyAboveHim) {
  SetPost(game.Player(), 200);
  auto& errands = dynamic_cast<VMPlaceCmd&>(*Open("UIPlaceHero", home.tid + ";1").ViewModel());
  errands.CmdRoles();
  // Left out are the head with the higher post, the player himself and the stranger from the other
  // place, so only the mate is offered.
  EXPECT_EQ(Offered(), Ids{mate.tid});
}

TEST_F(ServantsOrders, AHeadJudgesThoseOfHisPlaceAndChoosesNoAdviser) {
  // The player now holds the same post as the head of the place. He may judge its people, but not
  // those of the other place.
  SetPost(game.Player(), 300);
  OpenHousehold(home, kRelease).CmdRoles();
  EXPECT_TRUE(IsOffered(mate));
  EXPECT_FALSE(IsOffered(stranger));
  // Choosing an adviser is refused to him with a tip, even though the page itself opens.
  OpenHousehold(home, kAdviser).CmdOK();
  EXPECT_EQ(game.tips.back(), GameConfig::Text(84500));
}

}  // namespace
