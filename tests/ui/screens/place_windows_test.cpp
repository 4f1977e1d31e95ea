// Windows about a place that lose what they are about.
#include "engine/core/numbers.h"
#include "engine/core/random.h"
#include "engine/ui/button.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/toggle.h"
#include "framework/data/count_list.h"
#include "framework/data/game_config.h"
#include "game/buildings/construction.h"
#include "game/buildings/house.h"
#include "game/buildings/place_shop.h"
#include "game/buildings/study_hall.h"
#include "game/buildings/training_ground.h"
#include "game/buildings/workshop.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/world/force_places.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/input_dialogs.h"
#include "ui/screens/places/membership.h"
#include "ui/screens/places/ui_building.h"
#include "ui/screens/places/ui_place.h"
#include "ui/screens/roles/ui_dialog_appoint.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_thing_select.h"
#include "ui/screens/roles/vm_role_select.h"

namespace {

// Opens windows about places, buildings and forces by id, changes the game or presses a button,
// and checks what the window shows or what was saved. The fixture gives the player a force with
// two places, home_ where he is a member and colony_ where nobody is, so a test can loop over both
// and expect opposite answers. What a window asks lands in game.questions, and game.Answer()
// agrees to it. Several tests end by comparing faults with an empty list, because a window can
// close as wanted and still have failed on the way. GuestWindows, near the end, does without these
// places, for a player who serves another lord.
class PlaceWindows : public GameWindows {
 protected:
  // The members below are initialised before this body runs, so both places and the force exist by
  // the time they are joined.
  PlaceWindows() {
    force_.places->Join(home_);
    force_.places->Join(colony_);
    home_.members->Join(game.Player());
  }

  // Members are initialised in the order of their declaration: home_ is added first, then colony_,
  // then the force. Moving these lines changes the order in which the game gets its places.
  Place &home_ = game.AddPlace(), &colony_ = game.AddPlace();
  Force& force_ = game.AddForce(game.Player());
};

TEST_F(PlaceWindows, CloseWhenThePlaceIsLost) {
  App::UI()->Show("UIPlaceMgr", colony_.tid + ";1");
  App::UI()->Show("UIPlaceBag", colony_.self->RoleId());
  EXPECT_TRUE(Shows("UIPlaceMgr"));
  EXPECT_TRUE(Shows("UIPlaceBag"));

  // No frame is run between this and the checks, so the windows have to close on the change itself
  // and not at the next refresh.
  force_.places->Leave(colony_);

  EXPECT_FALSE(Shows("UIPlaceMgr"));
  EXPECT_FALSE(Shows("UIPlaceBag"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(PlaceWindows, SayWhereNobodyIsAtHome) {
  const auto saysSo = [this](const Place& place) {
    return Open("UIPlace", place.tid).Owner()->FindChild("nobody", true)->IsActive();
  };
  // Nobody has joined the colony, while the player is a member at home, so the same child is on in
  // one window and off in the other.
  EXPECT_TRUE(saysSo(colony_));
  EXPECT_FALSE(saysSo(home_));
}

// "Where there is more of it" leads from one place to the next, over what is open.
TEST_F(PlaceWindows, ShowAnotherPlaceAlsoWhileTheyAreOpen) {
  // 9005 is a building (a Workshop further down) and 1001 is not, so the list of buildings counts
  // one row although two things were added.
  colony_.self->GetRole().things->AddList("9005;1001");
  // Neither window is hidden between the turns. The home place comes first with 0 rows, so a
  // window that stuck to its first place would still show 0 where the colony needs 1.
  for (const Place* place : {&home_, &colony_}) {
    const int rows = place == &colony_ ? 1 : 0;
    const UIWindow& management = Open("UIPlaceMgr", place->tid);
    EXPECT_EQ(management.Get<ListCtrl>("listBuilding")->DataCount(), rows);
    const UIWindow& store = Open("UIPlaceBag", place->self->RoleId());
    EXPECT_EQ(store.Get<ListCtrl>("list")->DataCount(), rows);
  }
}

TEST_F(PlaceWindows, TellWhatTheForceHasAfterAWindowOverIt) {
  // Row of the force's list whose value is the money.
  constexpr int kCoin = 7;
  const UIWindow& window = Open("UIForce", force_.tid);
  UIWindow& place = Open("UIPlace", home_.tid);
  // The money changes while UIPlace lies over UIForce. UIForce is not opened again, so the new
  // amount can reach its row only by a refresh after the upper window has gone.
  game.Player().money->SetCount(4321);
  place.Hide();
  engine::MainLoop::RunFrame(0.01f);
  const ListCtrlItem& coin = *window.Get<ListCtrl>("list")->GetItem(kCoin);
  EXPECT_EQ(coin.Get<TextCtrl>("value")->Label()->Text(), "4321");
}

TEST_F(PlaceWindows, MakeRoomForWhatComesOfAJourney) {
  Open("UIForce", force_.tid);
  Open("UIPlace", home_.tid);
  // Nothing here hides the two windows by hand; opening this one has to do it for both.
  Open("UIUpdateRound", home_.tid);
  EXPECT_FALSE(Shows("UIForce"));
  EXPECT_FALSE(Shows("UIPlace"));
}

TEST_F(PlaceWindows, TellWhoLeavesWhatHeHasEarnedThere) {
  Place& house = game.AddPlace();
  game.AddForce(game.AddRole()).places->Join(house);
  // He leaves home first, so that the house is where he belongs when he is asked about leaving it.
  home_.members->Leave(game.Player());
  house.members->Join(game.Player());
  // At 0 the words must be missing and at 450 they must be there, so a text that names a
  // contribution in any case fails in the first turn. The last question is read because nothing
  // here empties the list between the turns.
  for (const int32_t earned : {0, 450}) {
    house.members->Find(game.Player())->SetContri(earned);
    Membership::AskToLeave(house);
    const std::string& asked = game.questions.back().text;
    EXPECT_EQ(asked.find("contribution of 450") != asked.npos, earned > 0) << asked;
  }
}

TEST_F(PlaceWindows, TellWhoJoinsAPlaceWhatBecomesOfHisCompanions) {
  Place& house = game.AddPlace();
  home_.members->Leave(game.Player());
  // Alone has to come first: the companion added in the second turn stays in the team.
  for (const bool isAlone : {true, false}) {
    if (!isAlone) game.Player().team->Add(game.AddRole());
    Membership::AskToEnter(house);
    const std::string& asked = game.questions.back().text;
    EXPECT_EQ(asked.find("walks with you") == asked.npos, isAlone) << asked;
  }
}

// Its shop sells them.
TEST_F(PlaceWindows, ShowAnimals) {
  home_.self->GetRole().things->Add("4001");
  game.Player().things->Add("4001");
  // Opens a window, turns to a tab and looks for the animal in the list's data, so it is found
  // even if its row would lie outside the view.
  const auto shows = [this](const char* name, const std::string& role, int tab) {
    const UIWindow& window = Open(name, role);
    window.Get<TabCtrl>("kinds")->SetCurSel(tab);
    return std::ranges::any_of(window.Get<ListCtrl>("list")->Data(),
                               [](const Value& entry) { return entry.As<Thing>()->tid == "4001"; });
  };
  // The same kind of thing lies on tab 2 of the store but on tab 1 of the bag, hence the index as
  // a parameter.
  EXPECT_TRUE(shows("UIPlaceBag", home_.self->RoleId(), 2));
  EXPECT_TRUE(shows("UIBag", "", 1));
}

TEST_F(PlaceWindows, CloseWhenTheMemberHasLeft) {
  Role& member = game.AddRole();
  home_.members->Join(member);
  App::UI()->Show("UIPlaceRole", member.tid);
  EXPECT_TRUE(Shows("UIPlaceRole"));

  home_.members->Leave(member);

  EXPECT_FALSE(Shows("UIPlaceRole"));
  // Asking for the page of somebody who has already left must end without a window and, by the
  // last check, without a fault.
  App::UI()->Show("UIPlaceRole", member.tid);
  EXPECT_FALSE(Shows("UIPlaceRole"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(PlaceWindows, CloseWhenTheForceIsNoMore) {
  Role& lord = game.AddRole();
  Force& other = game.AddForce(lord);
  Place& seat = game.AddPlace();
  other.places->Join(seat);
  App::UI()->Show("UIForce", other.tid);
  EXPECT_TRUE(Shows("UIForce"));

  // The seat is the other force's one place, so taking it over leaves that force with none. There
  // is no Leave before it: joining here has to be enough to end the other force's hold and close
  // its window.
  force_.places->Join(seat);

  EXPECT_FALSE(Shows("UIForce"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(PlaceWindows, KeepTheOrdersOfOtherForcesSecret) {
  Force& other = game.AddForce(game.AddRole());
  for (const Force* force : {&force_, &other}) {
    const UIWindow& window = Open("UIForce", force->tid);
    // The button for orders is on for the player's own force and off for the other one, though
    // both windows open.
    EXPECT_EQ(window.Owner()->FindChild("BtnCmd", true)->IsActive(), force == &force_);
  }
}

TEST_F(PlaceWindows, BuildingsSayWhereTheyRest) {
  for (Place* place : {&home_, &colony_}) {
    place->self->GetRole().things->Add("9002");
    const UIWindow& window = Open("UIPlaceBuilding", place->tid + ";9002");
    EXPECT_TRUE(window.IsShowing());
    const std::string text = window.Get<engine::Label>("desc")->Text();
    // The two sides must agree: the colony, where nobody lives, shows exactly text 86000, and the
    // home place, where the player lives, shows something else.
    EXPECT_EQ(text == GameConfig::Text(86000), place == &colony_) << text;
  }
}

TEST_F(PlaceWindows, ABuildingOnOfferSaysWhatItLacks) {
  Place& croft = game.AddPlace(R"({"land":2})");
  force_.places->Join(croft);
  // The player is moved there and made a member before the window opens, so that he manages the
  // croft from within.
  game.Player().location->SetPos(croft);
  croft.members->Join(game.Player());
  RoleThings& stock = *croft.self->GetRole().things;
  stock.Add("1154");
  const std::vector<BuildingPlan> plans = BuildingPlan::All();
  const auto yard = std::ranges::find(plans, BuildingType::Train, &BuildingPlan::Type);
  ASSERT_NE(yard, plans.end());
  // The counts below rest on this number. The croft has 2 land, so the yard fits exactly, and one
  // more building in the stock leaves too little.
  ASSERT_EQ(yard->Land(), 2);
  // The place of the plan in All() serves as the row of the list too, so the window has to list
  // the plans in that same order.
  const auto index = static_cast<int>(yard - plans.begin());
  auto& offers = *Open("UIPlaceMgr", croft.tid).Get<ListCtrl>("listBuild");

  // With progress 0 the question must contain text 84720, with progress 1 it must not. The
  // questions are emptied each time so that exactly one is expected.
  for (const bool isStudied : {false, true}) {
    croft.studies->SetProgress("1154", isStudied ? 1 : 0);
    game.questions.clear();
    offers.onItemSelect.Invoke(offers.Owner(), {index});
    ASSERT_EQ(game.questions.size(), 1u);
    const std::string& asked = game.questions.front().text;
    EXPECT_EQ(asked.find(GameConfig::Text(84720)) == asked.npos, isStudied) << asked;
  }

  // Fitting comes first, because the house added in the second turn stays in the stock. The window
  // is not opened again, so the row's terms must follow the stock: text 76593 while there is room,
  // 84721 afterwards, both with the price and the 2 land.
  for (const bool fits : {true, false}) {
    if (!fits) stock.Add("9002");
    EXPECT_EQ(offers.GetItem(index)->Get<TextCtrl>("terms")->Label()->Text(),
              GameConfig::Format(fits ? 76593 : 84721, {GameText::BigNumber(yard->Price()), 2}));
  }
}

TEST_F(PlaceWindows, AnOrderEndsWithItsRecipe) {
  RoleThings& stock = *home_.self->GetRole().things;
  // Of the two orders set below, 3101 has its recipe in the stock and 3102 has none.
  stock.AddList("9005;3101");
  auto& kitchen = dynamic_cast<Workshop&>(*stock.FindByKey("9005"));
  kitchen.SetOrders(ParseCountList("3102-2;3101-4"));
  // Saving without touching a field is what drops the order: 3102 goes from 2 to 0, while 3101
  // keeps its 4.
  dynamic_cast<UIPlaceBuilding&>(Open("UIPlaceBuilding", home_.tid + ";9005")).OnBtnPositive();
  EXPECT_EQ(kitchen.OrderOf("3101"), 4);
  EXPECT_EQ(kitchen.OrderOf("3102"), 0);
}

TEST_F(PlaceWindows, AStudentWhoHasLeftStudiesNoMoreOnceThatIsSaved) {
  RoleThings& stock = *home_.self->GetRole().things;
  stock.Add("9004");
  auto& hall = dynamic_cast<StudyHall&>(*stock.FindByKey("9004"));
  Role& student = game.AddRole();
  home_.members->Join(student);
  // The second parameter of a study hall is the id of its student, read back below by StudentId().
  hall.SetParam2(student.tid);
  // The first turn shows that saving keeps a student who is still a member. In the second he has
  // left, and the hall forgets him when the window, opened anew, is saved.
  for (const bool isThere : {true, false}) {
    if (!isThere) home_.members->Leave(student);
    auto& window = dynamic_cast<UIPlaceBuilding&>(Open("UIPlaceBuilding", home_.tid + ";9004"));
    window.OnBtnPositive();
    EXPECT_EQ(hall.StudentId(), isThere ? student.tid : "");
  }
}

TEST_F(PlaceWindows, WhatIsHalfWorkedOutTakesHalfAsMuch) {
  RoleThings& stock = *home_.self->GetRole().things;
  stock.AddList("9004;1154");
  // Level 1 is reached and half of the way to level 2 is done, so the other half is left to pay.
  home_.studies->SetProgress("1154", 1.5f);
  auto& hall = dynamic_cast<StudyHall&>(*stock.FindByKey("9004"));
  // Skill and student have to be set before the window opens, since the cost it shows depends on
  // both.
  hall.SetParam1("1154");
  hall.SetParam2(game.Player().tid);
  const auto& skill = dynamic_cast<const UpgradableThing&>(*stock.FindByKey("1154"));
  // The student's own factor, halved for the half that is left. Both costs are then taken at level
  // 1, the level he studies on from.
  const float half = hall.CostFactor(game.Player()) / 2;
  const std::string mind = GameText::BigNumber(skill.ItemCostAt(1, half)),
                    coin = GameText::BigNumber(skill.MoneyCostAt(1, half));
  const UIWindow& window = Open("UIPlaceBuilding", home_.tid + ";9004");
  EXPECT_EQ(window.Get<engine::Label>("studyCost")->Text(),
            GameConfig::Format(84719, {mind, coin}));
}

TEST_F(PlaceWindows, AnotherSkillIsTrainedOnceThatIsSaved) {
  RoleThings& stock = *home_.self->GetRole().things;
  stock.AddList("9003;1154;1156");
  for (const char* skill : {"1154", "1156"}) home_.studies->SetProgress(skill, 1);
  auto& ground = dynamic_cast<TrainingGround&>(*stock.FindByKey("9003"));
  ground.SetParam1("1154");
  // After this round the ground is ready with 1154. Saving an unchanged window and playing another
  // round must not begin the training anew.
  game.PlayRound();
  dynamic_cast<UIPlaceBuilding&>(Open("UIPlaceBuilding", home_.tid + ";9003")).OnBtnPositive();
  game.PlayRound();
  EXPECT_TRUE(ground.IsReady());  // nothing has changed
  // The choice that is not saved comes first, since it has to leave everything as it was: 1154 is
  // still trained and the ground still ready when the second turn begins.
  for (const bool isSaved : {false, true}) {
    auto& window = dynamic_cast<UIPlaceBuilding&>(Open("UIPlaceBuilding", home_.tid + ";9003"));
    game.questions.clear();  // news
    CommonUtil::GetChild<ButtonCtrl>(window.pages[2].get(), "BtnSelSkillAtk", true)->Activate();
    // Pressing the button asks something first; the picker opens after the answer.
    game.Answer();
    ASSERT_TRUE(Shows("UIThingSelect"));
    auto& picker = *App::UI()->GetWindow<UIThingSelect>();
    // Row 1 is the second skill, 1156, as the last turn shows when it is the one equipped.
    picker.list->GetItem(1)->OnSelect("");
    picker.OnBtnChoose();
    EXPECT_TRUE(stock.FindByKey("1154")->Equipped());  // the game may be left now
    // Up to here the choice lives in the window alone. Without this call, hiding the window drops
    // it.
    if (isSaved) window.OnBtnPositive();
    window.Hide();
    game.PlayRound();
    EXPECT_EQ(stock.FindByKey("1154")->Equipped(), !isSaved);
    EXPECT_EQ(stock.FindByKey("1156")->Equipped(), isSaved);
    // A newly saved skill starts from the beginning, so one round later the ground is not ready
    // yet.
    EXPECT_EQ(ground.IsReady(), !isSaved);
  }
}

TEST_F(PlaceWindows, WhatIsTypedForABuildingIsSaved) {
  struct Case {
    const char *building, *field;
    std::function<int32_t(const Building&)> saved;
  };
  // The house keeps a rate and not the typed percentage, so it is turned back: 40 typed is 0.4 of
  // the standard rate, and 0.4 * 100 is rounded to 40 to shed what the float division adds.
  const auto pay = [](const Building& building) {
    const float rate = dynamic_cast<const House&>(building).Rate();
    return engine::Round(rate / PlaceRules::StandardRate() * 100);
  };
  for (const Case& c :
       {Case{"9002", "inputPay", pay}, Case{"9003", "trainMoney", &Building::Money},
        Case{"9004", "studyMoney", &Building::Money}, Case{"9004", "studyMind", &Building::Mind}}) {
    // 9004 comes up twice in the table, so the window is opened with the key of the thing that Add
    // returned and not with the id.
    const Ref<Thing> building = home_.self->GetRole().things->Add(c.building);
    auto& window = dynamic_cast<UIPlaceBuilding&>(
        Open("UIPlaceBuilding", home_.tid + ";" + std::string(building->Key())));
    window.Get<engine::InputField>(c.field)->SetText("40");
    window.OnBtnPositive();
    EXPECT_EQ(c.saved(dynamic_cast<Building&>(*building)), 40) << c.field;
  }
}

// Who doesn't care for the player comes half of the time when he is paid, and else never.
TEST_F(PlaceWindows, GuestsArePaidToComeOnlyWhenThatIsTicked) {
  game.Player().money->SetCount(100'000'000);
  home_.self->GetRole().things->Add("9001");
  auto& window = dynamic_cast<UIPlaceBuilding&>(Open("UIPlaceBuilding", home_.tid + ";9001"));
  // The unpaid turn has to come first, because a guest who joins stays a member and would spoil
  // the count for the next turn.
  for (const bool isPaid : {false, true}) {
    // Each turn adds five people of a power of its own and types that same power into the dialog,
    // to pick among the new ones.
    const std::string power = isPaid ? "5000" : "500";
    for (int i = 0; i < 5; ++i) game.AddRole(R"({"place":2,"power":)" + power + "}");
    window.Get<engine::Toggle>("togMoney")->SetIsOn(isPaid);
    window.OnBtnPositive();
    auto& dialog = *App::UI()->GetWindow<UIDialogInput>();
    dialog.inputField->SetText(power);
    dialog.Get<ButtonCtrl>("BtnNeutral")->Activate();
    auto& picker = dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow("UIGuestSelect")->ViewModel());
    // The picker needs a frame before its rows can be read.
    game.Frames(1);
    const auto& guest = *picker.Items()->Items().front().As<SelectRow>();
    EXPECT_NE(guest.GetAs<std::string>("Name5"), "0");  // there is a fee at the door
    picker.CmdSel();
    engine::Random::Repeat(3);  // of those who are paid, four come
    picker.CmdOK();
    game.Frames(1);
    // The player himself is the one member at the start, so more than 1 means that a guest has
    // come.
    EXPECT_EQ(home_.members->Count() > 1, isPaid);
  }
}

TEST_F(PlaceWindows, TheCounterTradesAndChangesItsGoodsForMoney) {
  Role& chest = home_.self->GetRole();
  chest.money->SetCount(900'000);
  const Ref<Thing> thing = chest.things->Add("9007");
  auto& counter = dynamic_cast<PlaceShop&>(*thing);
  // The first part is the id of the goods on the counter, the ones that are counted after the
  // purchase.
  counter.SetParam1("3151;0;40;5;1");
  auto& window = dynamic_cast<UIPlaceBuilding&>(
      Open("UIPlaceBuilding", home_.tid + ";" + std::string(thing->Key())));
  // Selecting the goods opens the dialog for the number, and confirming it with 7 puts seven
  // pieces into the chest of the place.
  window.Get<ListCtrl>("shopGoods")->GetItem(0)->OnSelect("");
  auto& dialog = *App::UI()->GetWindow<UIDialogGive>();
  dialog.SetNum(7);
  dialog.OnBtnPositive();
  EXPECT_EQ(chest.things->Count("3151"), 7);

  // Read after the purchase, so that the difference below is the price of the change alone.
  const int32_t money = chest.money->Count(), left = counter.RefreshesLeft();
  window.OnBtnPositive();
  game.Answer();
  EXPECT_EQ(chest.money->Count(), money - GameConfig::GlobalInt(190));
  EXPECT_EQ(counter.RefreshesLeft(), left - 1);
}

// He sits at its head, and whatever it spends is put down to him.
TEST_F(PlaceWindows, BuildingsSayWhatTheyTakeFromThePlayersMerit) {
  home_.self->AddMoney(2000);
  const Ref<Thing> house = home_.self->GetRole().things->Add("9002");
  dynamic_cast<House&>(*house).SetFund(500);
  auto& window = dynamic_cast<UIPlaceBuilding&>(
      Open("UIPlaceBuilding", home_.tid + ";" + std::string(house->Key())));
  // The first save reports 500, the same as the fund set above. Then the place's money is spent,
  // and the second save has 0 to report and shows the other text.
  for (const int32_t merit : {500, 0}) {
    window.OnBtnPositive();
    EXPECT_EQ(game.tips.back(), GameConfig::Format(merit > 0 ? 86313 : 3688, {merit}));
    home_.self->SpendMoney(2000);
  }
}

TEST_F(PlaceWindows, APlaceMayBelongToNobody) {
  App::UI()->Show("UIPlace", game.AddPlace().tid);
  UIPlace* window = App::UI()->GetWindow<UIPlace>();
  ASSERT_TRUE(window);
  // Both buttons concern a force that this place doesn't have. Pressing them must leave the window
  // open, lead nowhere and cause no fault.
  window->OnBtnForce();
  window->OnBtnGive();

  EXPECT_TRUE(Shows("UIPlace"));
  EXPECT_FALSE(Shows("UIForce"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

// A row far away tells of somebody. To talk with him costs drinks, by the button beside it.
TEST_F(PlaceWindows, NobodyIsCourtedFromAfarUnlessHeServesThePlayer) {
  // This place is in no force, unlike the colony, so its people don't serve the player.
  Place& far = game.AddPlace();
  for (Place* place : {&colony_, &far}) place->members->Join(game.AddRole());
  for (Place* place : {&home_, &colony_, &far}) {
    // The player stands at home in every turn: its people are near, while those of the other two
    // places are far away.
    game->FlyPlace(home_.tid);
    App::UI()->Show("UIPlace", place->tid);
    // Somebody joins while the window is open, so the last row is the newcomer after the next
    // frame and not the player, who was there before him.
    if (place == &home_) home_.members->Join(game.AddRole());
    engine::MainLoop::RunFrame(0.01f);
    const auto* list = App::UI()->GetWindow<UIPlace>()->Get<ListCtrl>("list");
    list->GetItem(list->ItemCount() - 1)->OnSelect("");
    ASSERT_TRUE(Shows("UIDialogAppoint"));
    const auto* person = App::UI()->GetWindow<UIDialogAppoint>();
    // On at home, where he is near, and in the colony, whose people serve the player. It is off
    // for the far place, where neither holds.
    EXPECT_EQ(person->goInteract->IsActive(), place != &far);
    App::UI()->Hide("UIDialogAppoint");
  }
  EXPECT_EQ(faults, std::vector<std::string>());
}

// Of all people, whoever is about to leave.
TEST_F(PlaceWindows, TellOfSomebodyThatHeHasNoLoyaltyLeft) {
  Role& member = game.AddRole();
  home_.members->Join(member);
  // The record goes from the member to the player, since it is his regard that counts. ToFeel
  // turns loyalty 0 into the feeling that stands for it.
  Relations().Get(member, game.Player()).SetFeel(Loyalty::ToFeel(0));
  App::UI()->Show("UIPlace", home_.tid);
  engine::MainLoop::RunFrame(0.01f);
  const auto* list = App::UI()->GetWindow<UIPlace>()->Get<ListCtrl>("list");
  const std::string shown =
      list->GetItem(list->ItemCount() - 1)->Get<engine::Label>("desc")->Text();
  // Zero has to be written out like other numbers and not be left away as if there were nothing to
  // tell.
  EXPECT_NE(shown.find("Loyalty 0"), shown.npos) << shown;
  // The player joined first and has row 0. His own row begins with his health instead.
  const std::string own = list->GetItem(0)->Get<engine::Label>("desc")->Text();
  EXPECT_TRUE(own.starts_with("Health")) << own;
}

TEST_F(PlaceWindows, TheValleyShowsWhoseAPlaceIsAndWhatLandItIs) {
  game.AddRow("place_state", "snow", R"({"name":70401,"color":"#FFEEDD"})");
  Place& place = game.AddPlace(R"({"state":"snow"})");
  Force& force = game.AddForce(game.AddRole(), R"({"color":"#204060"})");
  const UIWindow& map = Open("UIWorldMap");
  const engine::SceneObject& region = *map.Owner()->FindChild("region", true);
  const engine::Image& shown = *region.FindChild(place.tid)->Get<engine::Image>();
  // The map is open already, so the picture of the place has to take the new owner's colour
  // without being opened again: #204060 becomes 0x20, 0x40, 0x60 with full alpha.
  force.places->Join(place);
  EXPECT_EQ(shown.GetColor(), (engine::Color{0x20, 0x40, 0x60, 255}));
  // The other mode colours by land, so the row added for snow counts, #FFEEDD, and the owner no
  // longer does.
  map.Get<TabCtrl>("mode")->SetCurSel(1);
  EXPECT_EQ(shown.GetColor(), (engine::Color{0xFF, 0xEE, 0xDD, 255}));
}

TEST_F(PlaceWindows, ProclaimHowAPlaceIsCalledAndTreatsStrangers) {
  const UIWindow& window = Open("UIPlaceMgr", home_.tid + ";1");
  window.Get<engine::InputField>("inputName")->SetText("Ladle");
  window.Get<engine::Dropdown>("dropGood")->SetValue(1);
  // Typing changes nothing yet. The button saves the name and the attitude together, where entry 1
  // of the dropdown is Bad.
  EXPECT_NE(home_.ConfigName(), "Ladle");
  window.Get<ButtonCtrl>("BtnModify")->Activate();
  EXPECT_EQ(home_.ConfigName(), "Ladle");
  EXPECT_EQ(home_.Attitude(), PlaceAttitude::Bad);
}

TEST_F(PlaceWindows, OfferToJoinOnlyWhatIsNotHis) {
  const auto way = [this](const Place& place) {
    const UIWindow& window = Open("UIPlace", place.tid);
    return window.Owner()->FindChild("BtnEnter", true)->Get<engine::Button>()->Caption();
  };
  // Captions are compared with each other, so the test holds whatever the words are: the same for
  // both of his places, another for one that is not his.
  EXPECT_EQ(way(colony_), way(home_));
  EXPECT_NE(way(game.AddPlace()), way(home_));
}

// Adds nothing of its own, so each test decides whom the player serves.
class GuestWindows : public GameWindows {};

// What a member of somebody else's force finds in his place.
TEST_F(GuestWindows, OfferWhatThePostAllows) {
  Role& lord = game.AddRole();
  Place& place = game.AddPlace(R"({"type":1})");
  game.AddForce(lord).places->Join(place);
  place.members->Join({&lord, &game.Player()});
  // Looks the button up in the window at each call, so it can be asked again after the post has
  // changed.
  const auto offers = [&](const char* button) {
    return App::UI()->GetWindow<UIPlace>()->Owner()->FindChild(button, true)->IsActive();
  };
  UIWindow& window = Open("UIPlace", place.tid);
  EXPECT_FALSE(offers("BtnSoldier"));
  EXPECT_FALSE(offers("BtnMgr"));
  EXPECT_TRUE(offers("BtnBag"));
  Open("UIPlaceRole", lord.tid);
  // He may look at his own page but not at that of his lord.
  EXPECT_FALSE(Shows("UIPlaceRole"));
  Open("UIPlaceRole", game.Player().tid);
  EXPECT_TRUE(Shows("UIPlaceRole"));

  // A higher post while the window stays open. After one frame it offers the soldiers, but the
  // management remains closed to him.
  place.members->Find(game.Player())->SetPositionKey(200);
  engine::MainLoop::RunFrame(0.01f);
  EXPECT_TRUE(offers("BtnSoldier"));
  EXPECT_FALSE(offers("BtnMgr"));
  // The hidden button is not the one barrier: asked for by name, the window must not open either.
  Open("UIPlaceMgr", place.tid);
  EXPECT_FALSE(Shows("UIPlaceMgr"));
  window.Hide();
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(GuestWindows, SayWhatAVictoryForHisLordCostsHim) {
  Role& lord = game.AddRole();
  Place &place = game.AddPlace(R"({"name":"Mill"})"), &other = game.AddPlace();
  game.AddForce(lord).places->Join(place);
  place.members->Join({&lord, &game.Player()});
  place.members->Find(game.Player())->SetContri(450);
  const std::string question = UIPlace::AttackQuestion(other, {&game.Player()});
  // The question has to name both things at stake, the place he belongs to and the 450 he has
  // earned there.
  for (const char* lost : {"Mill", "450"}) EXPECT_NE(question.find(lost), question.npos);
  // The lord himself has nothing of this to lose. A brace would mean that a placeholder of the
  // text was left unfilled.
  EXPECT_EQ(UIPlace::AttackQuestion(other, {&lord}).find('{'), question.npos);
}

}  // namespace
