// Windows about what somebody owns and can do.
#include <utility>

#include "engine/core/numbers.h"
#include "engine/ui/button.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/toggle.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/deeds/trade.h"
#include "game/goals/inherit_system.h"
#include "game/goals/task_system.h"
#include "game/log/guide_step.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_visitors.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/equip_thing.h"
#include "game/things/shop_system.h"
#include "game/things/skill_record.h"
#include "game/things/special_skill.h"
#include "game/things/upgradable_thing.h"
#include "game/world/force_members.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/outings.h"
#include "ui/screens/roles/buy_several.h"
#include "ui/screens/roles/gifts.h"
#include "ui/screens/roles/thing_actions.h"
#include "ui/screens/roles/ui_dialog_appoint.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_shop.h"
#include "ui/screens/roles/ui_skill_up.h"
#include "ui/screens/roles/ui_thing_info.h"
#include "ui/screens/roles/ui_thing_sel_item.h"
#include "ui/screens/roles/vm_role_select.h"

namespace {

// Works the windows in which the player learns, gives, wears and buys things or deals with other
// people, and checks what they say as well as what became of the things. A test usually puts
// things into somebody's stock by id, opens a window by name with its arguments parted by
// semicolons, and presses a button found by name. Frames are run where a list has to be filled or
// refreshed before it is read. Questions wait in game.questions until Answer() is called, so a
// test can look at the game before and after. SkillWindow adds helpers for giving up skills; the
// other groups are aliases of GameWindows.
class SkillWindow : public GameWindows {
 protected:
  // On the page where skills are given up for the next star.
  UIWindow& OpenStars(const std::string& skills, int32_t star = 5) {  // which wants many more
    // In such a list an id may be followed by a dash and a count: "1103-3" is three copies, "1104"
    // is one.
    game.Player().things->AddList(skills);
    // The star is set before the window opens, as it decides how much practice the page asks for.
    dynamic_cast<SkillRecord&>(*game.Player().things->Find("1102")).SetStar(star);
    UIWindow& window = Open("UISkillUp", "1102;99998");
    window.Get<TabCtrl>("tab")->SetCurSel(1);
    // The list of what can be given up is read right after this, so it needs a frame to be filled.
    engine::MainLoop::RunFrame();
    return window;
  }
  // The rows belong to the list, so the tests fetch them anew instead of keeping them over a
  // change.
  static std::vector<UIThingSelItem*> Offers(const UIWindow& window) {
    return ThingSelection::AllOf(*window.Get<ListCtrl>("listFeed"));
  }
};

TEST_F(SkillWindow, ChoosesOnlySpareCopiesByItself) {
  const UIWindow& window = OpenStars("1102;1103-3;1104");
  // The skill that is to rise, 1102, is not among the offers itself, which leaves the other two.
  ASSERT_EQ(Offers(window).size(), 2u);
  window.Get<ButtonCtrl>("BtnSelect")->Activate();
  for (const UIThingSelItem* offer : Offers(window)) {
    // Of three copies of 1103 one stays with the player, so two are chosen. 1104 has a single
    // copy, so it is not chosen and its number rests at 1.
    const bool isSpare = offer->GetThing()->tid == "1103";
    EXPECT_EQ(offer->Sel(), isSpare) << offer->GetThing()->tid;
    EXPECT_EQ(offer->Number(), isSpare ? 2 : 1);
  }
}

TEST_F(SkillWindow, GoesWithWhoeverKnewTheSkill) {
  Role& companion = game.AddRole();
  companion.things->Add("1102");
  const UIWindow& window = Open("UISkillUp", "1102;" + companion.tid);
  ASSERT_TRUE(window.IsShowing());
  // The window shows a skill of somebody who is gone after this. It has to notice that by itself
  // within the next frames and close.
  AllRoles().Remove(companion);
  game.Frames(3);
  EXPECT_FALSE(window.IsShowing());
}

TEST_F(SkillWindow, TakesOneCopyForACompanion) {
  Role& companion = game.AddRole();
  // He is in the player's force and in his team before the player may teach him.
  game.AddForce(game.Player()).members->Join(companion);
  game.Player().team->Add(companion);
  game.Player().things->Add("1107", 5);
  dynamic_cast<UpgradableThing&>(*game.Player().things->Add("1108")).SetLevel(1);  // his only one
  const UIWindow& window = Open("UIRole", companion.tid + ";2");
  for (int i = 0; i < 2; ++i) {  // the second time he knows it already
    window.Get<ButtonCtrl>("BtnNew")->Activate();
    // When there is nothing left to teach, the picker doesn't open and the turn ends here. A
    // second copy handed over would show in the counts below, which allow for one: 5 - 1 = 4.
    if (!Shows("UIThingSelect")) continue;
    const UIWindow& picker = *App::UI()->GetWindow("UIThingSelect");
    picker.Get<ButtonCtrl>("BtnChoose")->Activate();  // before there is a choice
    EXPECT_TRUE(Shows("UIThingSelect"));
    const auto offers = ThingSelection::AllOf(*picker.Get<ListCtrl>("list"));
    // Of the two skills 1107 alone is offered. 1108 has one copy, which the player has practised
    // himself.
    EXPECT_EQ(offers.size(), 1u);
    offers.front()->OnSelect("");
    picker.Get<ButtonCtrl>("BtnChoose")->Activate();
    engine::MainLoop::RunFrame();
    // Choosing leads on to the window for practice. It is hidden so that the next turn starts from
    // the page of the companion.
    App::UI()->GetWindow("UISkillUp")->Hide();
  }
  EXPECT_EQ(game.Player().things->Count("1107"), 4);
  EXPECT_EQ(companion.things->Count("1107"), 1);
}

TEST_F(SkillWindow, WhoTakesUpASkillTakesUpItsWeaponsBasicOne) {
  RoleThings& things = *game.Player().things;
  things.AddList("1001;1102");
  for (const bool on : {true, false}) {
    // One call switches both skills, though 1001 is not named: on together in the first turn, off
    // together in the second.
    ThingActions::Toggle(*things.Find("1102"));
    EXPECT_EQ(things.Find("1102")->Equipped(), on);
    EXPECT_EQ(things.Find("1001")->Equipped(), on);
  }
}

TEST_F(SkillWindow, AThrowIsTriedAsOftenAsThePlayerSays) {
  const auto& skill = dynamic_cast<SpecialSkill&>(*game.Player().things->Add("1014"));
  const UIWindow& window = Open("UISkillUp", "1014");
  // What is typed counts out of 1000: 250 gives 0.25, 1500 would give 1.5 and is held at 1, and a
  // word that is no number gives 0.
  for (const auto& [typed, ratio] : {std::pair("250", 0.25f), {"1500", 1}, {"often", 0}}) {
    // Takes the place of the dialog and hands the typed text straight to whoever asked.
    Screen::hooks.askText = [typed](const auto& question) { question.onText(typed); };
    window.Get<ButtonCtrl>("btnSet")->Activate();
    EXPECT_FLOAT_EQ(skill.UseRatio(), ratio) << typed;
  }
}

// A stranger teaches it first. What one knows oneself is one's own to practise.
TEST_F(SkillWindow, IsForOwnSkillsAndThoseOfCompanions) {
  Role &player = game.Player(), &teacher = game.AddRole(R"({"drop_old":"1102-100"})");
  // Learning from a stranger has its price, so the purse is filled beforehand.
  player.money->SetCount(10'000);
  const Ref<Thing> skill = teacher.things->Add("1102");
  dynamic_cast<UpgradableThing&>(*skill).SetLevel(1);
  // Presses the learn button on the teacher's copy and returns the skill that opens for practice,
  // or null when no such window came up.
  const auto practised = [&]() -> const Thing* {
    UIThingInfo::ShowThing(*skill);
    App::UI()->GetWindow("UIThingInfo")->Get<ButtonCtrl>("BtnLearn")->Activate();
    if (!Shows("UISkillUp")) return nullptr;
    return dynamic_cast<UISkillUp&>(*App::UI()->GetWindow("UISkillUp")).Skill();
  };
  // The first press makes the player learn the skill, so no practice window opens but a copy of
  // his own turns up.
  EXPECT_EQ(practised(), nullptr);
  const Ref<Thing> learned = player.things->Find("1102");
  ASSERT_TRUE(learned);
  // The same press on the same copy of the teacher now leads to the player's own one.
  EXPECT_EQ(practised(), learned);
  player.team->Add(teacher);
  // Once the teacher walks along, his copy is the one that is practised, even though the player
  // has one too.
  EXPECT_EQ(practised(), skill);
}

TEST_F(SkillWindow, ListsWhatThePlayerHasLearnedWithTheChosenWeapon) {
  game.Player().things->AddList("1102;1107;1122;1108");  // the third is of another weapon
  for (const char* id : {"1102", "1107", "1122"}) {
    // A level is what makes a skill learned. 1108 gets none, so it is missing from the list like
    // the skill of another weapon, and two of the four are left.
    dynamic_cast<UpgradableThing&>(*game.Player().things->Find(id)).SetLevel(1);
  }
  const UIWindow& window = Open("UIRole", ";2");
  window.Get<TabCtrl>("types")->SetCurSel(1);
  const ListCtrl& skills = *window.Get<ListCtrl>("skills");
  ASSERT_EQ(skills.ItemCount(), 2);
  EXPECT_EQ(skills.GetItem(0)->Entry<Thing>()->tid, "1107");  // the stronger one
}

TEST_F(SkillWindow, ChoosesEnoughAndNoMore) {
  const UIWindow& window = OpenStars("1102;1117-30;1118-2");  // of another weapon, two count as one
  window.Get<ButtonCtrl>("BtnSelect")->Activate();
  // There are far more copies of 1117 to spare, but the choice stops as soon as the 9 are reached.
  EXPECT_EQ(window.Get<TextCtrl>("textStarExp")->Label()->Text(), "Practice 9 of 9");
  EXPECT_EQ(Offers(window).front()->Number(), 16);  // eight, and one of the other makes nine
}

TEST_F(SkillWindow, LeavesOutWhatABetterOneMakesNeedless) {
  // Two copies of each means one to spare of each. The one of 1107 is enough for this star, so
  // 1117 must stay unchosen although it could be given.
  const UIWindow& window = OpenStars("1102;1117-2;1107-2", 2);
  window.Get<ButtonCtrl>("BtnSelect")->Activate();
  for (const UIThingSelItem* offer : Offers(window)) {
    EXPECT_EQ(offer->Sel(), offer->GetThing()->tid == "1107") << offer->GetThing()->tid;
  }
}

TEST_F(SkillWindow, AsksBeforeAPractisedSkillIsForgotten) {
  Role& player = game.Player();
  UIWindow& window = OpenStars("1102;1107-30", 0);
  auto &skill = dynamic_cast<UpgradableThing&>(*player.things->Find("1102")),
       &old = dynamic_cast<UpgradableThing&>(*player.things->Find("1107"));
  // Money and mind are plentiful and the level is at its cap, so that nothing but the question can
  // stand between the button and the next star.
  player.money->SetCount(100'000'000);
  player.mind->SetTotal(100'000'000);
  skill.SetLevel(skill.LevelCap());
  old.SetLevel(8);
  // Giving 29 of 30 leaves a copy, so it happens without a question and 1 remains. Giving all 30
  // would lose a skill of level 8, so it is asked about, and until there is an answer all 30 are
  // still there.
  for (const int32_t given : {29, 30}) {
    old.SetCount(30);
    for (UIThingSelItem* offer : Offers(window)) {
      if (offer->GetThing() != &old) continue;
      offer->OnSelect("");
      // Sends the number that the give dialog would send, without working through the dialog.
      AppUtil::EmitEvent("give_thing", {"1107", given});
    }
    window.Get<ButtonCtrl>("BtnStar")->Activate();
    EXPECT_EQ(game.questions.size(), given == 30 ? 1u : 0u);
    EXPECT_EQ(old.Count(), given == 30 ? 30 : 1);
  }
}

TEST_F(SkillWindow, BreaksDownWhatWasChosenOnceTheOtherCanRise) {
  RoleThings& things = *game.Player().things;
  things.AddList("1102;1103;1104;1105");
  const auto skill = [&things](const std::string& id) -> UpgradableThing& {
    return dynamic_cast<UpgradableThing&>(*things.Find(id));
  };
  for (const char* id : {"1103", "1104", "1105"}) skill(id).SetLevel(2);
  // An equipped skill is not offered for breaking down, so two of the three practised ones are
  // left.
  skill("1105").SetEquipped(true);
  skill("1102").SetLevel(4);  // the next one asks more of him
  const UIWindow& window = Open("UISkillUp", "1102");
  window.Get<TabCtrl>("tab")->SetCurSel(2);
  engine::MainLoop::RunFrame();
  const auto offers = ThingSelection::AllOf(*window.Get<ListCtrl>("listPractised"));
  ASSERT_EQ(offers.size(), 2u);
  // Taken from the list and not assumed, so the test doesn't depend on the order of the rows.
  const std::string chosen = offers.front()->GetThing()->tid;
  offers.front()->OnSelect("");
  // At level 4 the skill can't rise, and pressing the button must not cost the chosen one its
  // levels. Lowered to 2 it can, and then the chosen one alone falls from 2 to 0. The choice
  // itself is made once and has to last over both presses.
  for (const bool canRise : {false, true}) {
    if (canRise) skill("1102").SetLevel(2);
    window.Get<ButtonCtrl>("BtnAbsorb")->Activate();
    for (const char* id : {"1103", "1104", "1105"}) {
      EXPECT_EQ(skill(id).Level(), canRise && id == chosen ? 0 : 2) << id;
    }
  }
}

TEST_F(SkillWindow, TakesNoCopyThatAddsNothing) {
  const UIWindow& window = OpenStars("1102-2;1117-4", 3);  // of another weapon, three count as one
  window.Get<ButtonCtrl>("BtnSelect")->Activate();
  EXPECT_EQ(window.Get<TextCtrl>("textStarExp")->Label()->Text(), "Practice 4 of 4");
  for (const UIThingSelItem* offer : Offers(window)) {
    // 1117 has three copies to spare, yet one from each row makes the 4, so the other two would be
    // given for nothing.
    EXPECT_EQ(offer->Number(), 1) << offer->GetThing()->tid;
  }
}

TEST_F(SkillWindow, HearsNoNumbersWhenItIsClosed) {
  UIWindow& window = OpenStars("1102;1103-3");
  window.Get<ButtonCtrl>("BtnSelect")->Activate();
  window.Hide();
  // The copies chosen before are gone now. A closed window that still listened would set a number
  // on a row whose thing no longer exists.
  game.Player().things->Remove("1103", 3);
  AppUtil::EmitEvent("give_thing", {"1103", 2});  // of a gift
  EXPECT_EQ(faults, std::vector<std::string>());
}

using PersonWindow = GameWindows;

TEST_F(PersonWindow, AsksForTheBondOnWhosePageSomebodyStands) {
  Relations().Get(game.Player(), game.AddRole(R"({"sex":1})")).SetKind(kRelative);
  const UIWindow& people = Open("UIRelation", "4");
  engine::MainLoop::RunFrame();
  CommonUtil::GetChild<ListCtrl>(people.Owner(), "list", true)->GetItem(0)->OnSelect("mgr");
  const auto& bond =
      *App::UI()->GetWindow("UIRelationMgr")->Get<engine::Dropdown>("dropRelationType");
  // The value of a dropdown is an index into its options, so the text behind it is compared. A
  // position alone wouldn't say which bond is meant.
  EXPECT_EQ(bond.options.at(static_cast<size_t>(bond.Value())).text, GameConfig::Text(3141));
}

// What is told of a gift leads to the shop.
TEST_F(PersonWindow, OffersTheGiftsThatWereBoughtMeanwhile) {
  Role &player = game.Player(), &other = game.AddRole();
  player.money->SetCount(100);
  player.things->Add("3001");
  const UIWindow& window = Open("UIRelationMgr", other.tid + ";0");
  const ListCtrl& gifts = *window.Get<ListCtrl>("listThings");
  const auto countOf = [&gifts](int gift) {
    return gifts.GetItem(gift)->Get<TextCtrl>("count")->Label()->Text();
  };
  // Row 0 is the money, so this is the 3001.
  gifts.GetItem(1)->OnSelect("");
  const int before = gifts.ItemCount();
  player.money->SetCount(40);
  player.things->Add("3002");
  // After this frame the new 3002 has row 1 and has pushed the chosen gift down to row 2. The
  // choice has to move along with the thing instead of staying at its row, and the money row
  // follows the purse from 100 to 40.
  engine::MainLoop::RunFrame();
  ASSERT_EQ(gifts.ItemCount(), before + 1);
  EXPECT_EQ(countOf(0), "40");
  EXPECT_EQ(countOf(1), "1");      // dearer than
  EXPECT_EQ(countOf(2), "1 / 1");  // the one on the table
}

// What lay in a letter may come late, while he is asked how many he gives.
TEST_F(PersonWindow, LaysNoOtherGiftOnTheTableThanTheChosenOne) {
  Role &player = game.Player(), &other = game.AddRole();
  player.things->Add("3001", 5);
  const UIWindow& window = Open("UIRelationMgr", other.tid + ";0");
  const ListCtrl& gifts = *window.Get<ListCtrl>("listThings");
  // With five copies the window asks how many, so the choice is still open when the other gift
  // arrives.
  gifts.GetItem(0)->OnSelect("");
  player.things->Add("3002", 5);  // dearer: it takes the row
  engine::MainLoop::RunFrame();
  dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIDialogGive")).OnBtnPositive();
  // Row 0 is the 3002 by now. A plain 5, without a chosen number and a slash before it, means that
  // the confirmed gift did not land here.
  EXPECT_EQ(gifts.GetItem(0)->Get<TextCtrl>("count")->Label()->Text(), "5");
}

TEST_F(PersonWindow, SaysWhatTheChosenGiftsBring) {
  Role& friendly = game.AddRole(R"({"feel_ratio":1,"level":20,"like":"3303-3"})");
  game.Player().things->AddList("3303");
  game.Player().money->SetCount(5000);
  UIWindow& window = Open("UIRoleGive", friendly.tid);
  for (UIThingSelItem* item : ThingSelection::AllOf(*window.Get<ListCtrl>("listThings"))) {
    // Every row is selected, the money included; the event below then settles the sum at 700.
    item->OnSelect("");
  }
  AppUtil::EmitEvent("give_thing", {kMoneyId, 700});
  // Kept before the gifts are given, because the promise has to be compared with what comes of it.
  const std::string told = window.Get<TextCtrl>("textMost")->Label()->Text();
  EXPECT_EQ(Relations().Find(friendly, game.Player()), nullptr);  // a first regard would fade
  window.Get<ButtonCtrl>("BtnGive")->Activate();

  const int32_t feel = Relations().Feel(friendly, game.Player());
  EXPECT_GT(feel, 0);
  // The number that was told beforehand must be the very feeling he has afterwards.
  EXPECT_TRUE(told.starts_with("These bring feeling +" + std::to_string(feel) + ".")) << told;
  // Exactly the chosen sum is paid, not the whole purse.
  EXPECT_EQ(game.Player().money->Count(), 5000 - 700);
}

// Else whoever gives all copies of a skill away has forgotten it.
TEST_F(PersonWindow, KeepsThePlayersOwnCopyOfASkill) {
  const Ref<Thing> skill = game.Player().things->Add("1014", 6);
  // With level 0 he hasn't learned the skill and may give all 6. With level 4 one copy is held
  // back, which leaves 5.
  for (const int32_t level : {0, 4}) {
    dynamic_cast<UpgradableThing&>(*skill).SetLevel(level);
    auto& dialog = dynamic_cast<UIDialogGive&>(Open("UIDialogGive", skill->Key()));
    dialog.OnBtnMax();
    // One more press at the maximum, to see that adding doesn't go past the limit either.
    dialog.OnBtnAdd();
    EXPECT_EQ(dialog.Num(), level > 0 ? 5 : 6);
  }
  // So that it is the learned skill that holds the last copy back and not its being worn.
  skill->SetEquipped(false);
  for (const int32_t copies : {2, 1}) {
    skill->SetCount(copies);
    const ThingList gifts = Gifts::Of(game.Player());
    // Counts entries of the list, not copies: with 2 copies the skill is listed once, with its
    // last one it isn't listed.
    EXPECT_EQ(std::ranges::count(gifts, skill), copies - 1);
  }
}

TEST_F(PersonWindow, GivesTheWeakestOfSeveralPiecesAndNoneThatIsWorn) {
  RoleThings& things = *game.Player().things;
  std::vector<Ref<Thing>> swords;
  // The weakest piece, 1000, is the one that gets worn below. So the weakest that can be given is
  // the one with 2000, the first.
  for (const int32_t strength : {2000, 3000, 1000}) {
    swords.push_back(things.Add("2001"));
    swords.back()->SetAttr("atk", strength);
  }
  swords.back()->SetEquipped(true);
  const UIWindow& window = Open("UIRoleGive", game.AddRole().tid);
  for (UIThingSelItem* item : ThingSelection::AllOf(*window.Get<ListCtrl>("listThings"))) {
    // The piece with 3000 is pressed, but the one that leaves has to be the one with 2000.
    if (item->GetThing() == swords[1]) item->OnSelect("");
  }
  dynamic_cast<UIDialogGive&>(*App::UI()->GetWindow("UIDialogGive")).OnBtnPositive();
  window.Get<ButtonCtrl>("BtnGive")->Activate();
  for (const Ref<Thing>& sword : swords) {
    // A key that can't be found any more means that the piece was given away, which must be so for
    // the first sword and for no other.
    EXPECT_EQ(things.FindByKey(sword->Key()) == nullptr, sword == swords[0]) << sword->Power();
  }
}

// What people leave behind has one id, whether it is an oar or a pair of boots.
TEST_F(PersonWindow, TakesThePieceThatWasChosen) {
  RoleThings& things = *game.Player().things;
  // The three pieces share an id and differ by name alone, so whatever groups them by id would
  // throw the oar in with the boots.
  for (const char* name : {"Boots", "Oar", "Boots"}) things.Add("2091")->SetConfigName(name);
  // Presses the first row of that name and returns how many rows of that name are chosen
  // afterwards.
  const auto choose = [&](const UIWindow& window, std::string_view name) {
    std::vector<UIThingSelItem*> items = ThingSelection::AllOf(*window.Get<ListCtrl>("listThings"));
    std::erase_if(items, [&](const auto* item) { return item->GetThing()->ConfigName() != name; });
    items.front()->OnSelect("");
    return std::ranges::count_if(items, &UIThingSelItem::Sel);
  };
  for (UIWindow* window : {&Open("UIRoleGive", game.AddRole().tid),
                           &Open("UIDialogEquip", things.Add("2001")->Key())}) {
    // There is a single oar, so it is chosen at once without a question about the number.
    EXPECT_EQ(choose(*window, "Oar"), 1);
    EXPECT_FALSE(Shows("UIDialogGive"));
    choose(*window, "Boots");
    ASSERT_TRUE(Shows("UIDialogGive"));
    auto& dialog = dynamic_cast<UIDialogGive&>(*App::UI()->GetWindow("UIDialogGive"));
    // Two pairs of boots. Counted by id it would be 3, with the oar among them.
    EXPECT_EQ(dialog.MaxNum(), 2);
    dialog.Hide();
  }
}

// Else the next press gives it away.
TEST_F(PersonWindow, LeavesUnchosenWhatIsCancelled) {
  RoleThings& things = *game.Player().things;
  // A stack of five and two single pieces of one id: both kinds have to ask for a number, since
  // there is more than one to give.
  for (const char* list : {"3001-5", "2002", "2002"}) things.AddList(list);
  for (const UIWindow* window : {&Open("UIRoleGive", game.AddRole().tid),
                                 &Open("UIDialogEquip", things.Add("2001")->Key())}) {
    for (UIThingSelItem* item : ThingSelection::AllOf(*window->Get<ListCtrl>("listThings"))) {
      item->OnSelect("");
      ASSERT_TRUE(Shows("UIDialogGive"));
      // Going back stands for cancelling the number. The row has to lose its mark along with the
      // dialog.
      Screen::GoBack();
      EXPECT_FALSE(item->Sel()) << item->GetThing()->Key();
      EXPECT_FALSE(Shows("UIDialogGive"));
    }
  }
}

// The best one of the same name, that he has raised himself, stays.
TEST_F(PersonWindow, PutsThePiecesIntoAnotherThatWerePressed) {
  RoleThings& things = *game.Player().things;
  // The levels are 10, 0 and 20, so each piece can be told from the others by what was put into
  // it.
  const Ref<Thing> better = things.Add("2001"), poor = things.Add("2001"),
                   best = things.Add("2001");
  dynamic_cast<UpgradableThing&>(*better).SetLevel(10);
  dynamic_cast<UpgradableThing&>(*best).SetLevel(20);
  const UIWindow& window = Open("UIDialogEquip", things.Add("2002")->Key());
  const std::vector<UIThingSelItem*> items =
      ThingSelection::AllOf(*window.Get<ListCtrl>("listThings"));
  Ids chosen;
  // The better one is pressed first. Taking the weakest of its name instead, as is done with
  // gifts, would mark the poor one and fail here.
  for (const Ref<Thing>& pressed : {better, poor}) {
    for (UIThingSelItem* item : items) {
      if (item->GetThing() == pressed.get()) item->OnSelect("");
    }
    ASSERT_TRUE(Shows("UIDialogGive"));
    dynamic_cast<UIDialogGive&>(*App::UI()->GetWindow("UIDialogGive")).OnBtnPositive();
    chosen.push_back(pressed->Key());
    for (const UIThingSelItem* item : items) {
      const std::string& key = item->GetThing()->Key();
      // After each press the marked rows must be exactly the ones pressed so far: first one, then
      // two, and not the best one, which isn't pressed at all.
      EXPECT_EQ(item->Sel(), std::ranges::find(chosen, key) != chosen.end());
    }
  }
}

TEST_F(PersonWindow, AsksBeforeAPieceBecomesTooGoodForThePlayer) {
  Role& player = game.Player();
  player.growth->SetLevel(8);
  player.money->SetCount(100'000);
  const auto& piece = dynamic_cast<UpgradableThing&>(*player.things->Add("2002"));
  player.things->Add("2002");  // both as good as he is
  const UIWindow& window = Open("UIDialogEquip", piece.Key());
  const auto upgrade = [&window] {
    ThingSelection::AllOf(*window.Get<ListCtrl>("listThings")).front()->OnSelect("");
    window.Get<ButtonCtrl>("BtnUpgrade")->Activate();
  };
  // The button only asks this time, so the piece stays at level 8, the level of the player.
  upgrade();
  EXPECT_EQ(piece.Level(), 8);
  ASSERT_EQ(game.questions.size(), 1u);
  // A copy, because the question is gone from the list once it is answered.
  const std::string asked = game.questions.front().text;
  // Fodder for the second upgrade, as the first one uses up what is there.
  player.things->Add("2002");
  game.Answer();
  const int32_t level = piece.Level();
  EXPECT_GT(level, 8);
  // The question must name the level that the piece really reaches, so it is compared after the
  // fact.
  EXPECT_NE(asked.find("level " + std::to_string(level)), asked.npos) << asked;

  upgrade();  // he knows already that he has to wait for it
  EXPECT_TRUE(game.questions.empty());
  EXPECT_GT(piece.Level(), level);
}

TEST_F(PersonWindow, NamesTheBestOfTheManyPiecesThatAreSold) {
  std::vector<Ref<EquipThing>> pieces;
  for (const char* id : {"2101", "2111", "2108", "2121"}) {
    pieces.emplace_back(&dynamic_cast<EquipThing&>(*game.Player().things->Add(id)));
  }
  ThingActions::AskToSell(pieces);
  ASSERT_EQ(game.questions.size(), 1u);
  const std::string asked = game.questions.front().text;
  EXPECT_NE(asked.find("4 things"), asked.npos) << asked;
  // The best of them is the third of four, so a text that simply names the first or the last piece
  // fails.
  EXPECT_NE(asked.find(pieces[2]->ConfigName()), asked.npos) << asked;
}

// Friends go out together every round.
TEST_F(PersonWindow, AsksBeforeADayOutOnlyWhenItIsFeltInThePurse) {
  Role &player = game.Player(), &partner = game.AddRole(R"({"level":30})");
  const int64_t price = Acts::PriceOfDay(player, partner).most;
  // At a price of 0 both purses below would be empty and the turns would be the same.
  ASSERT_GT(price, 0);
  // With nine times the price in his purse he is asked, and as nobody answers, the day isn't
  // spent. With ten times, where it costs a tenth, it happens without a question.
  for (const int64_t part : {9, 10}) {
    // The product is computed in 64 bits; Saturate brings it into the range of the purse instead
    // of letting it wrap around.
    player.money->SetCount(engine::Saturate(part * price));
    Outings::SpendDay({&partner});
    EXPECT_EQ(game.questions.size(), part == 9 ? 1u : 0u);
    EXPECT_EQ(Relations().marks->Has(RoundMark::Play, partner), part == 10);
    game.questions.clear();
  }
}

// Where he lives he lets the player in.
TEST_F(PersonWindow, AsksBeforeAFriendLeavesHisHouse) {
  Place &home = game.AddPlace(), &elsewhere = game.AddPlace();
  game.AddForce(game.AddRole(), R"({"place":"1"})");
  game.AddForce(game.AddRole(), R"({"place":"2"})");
  Role& other = game.AddRole();
  home.members->Join(game.Player());
  elsewhere.members->Join(other);
  for (const bool isFriend : {false, true}) {
    if (isFriend) Relations().Get(game.Player(), other).SetKind(kFriend);
    bool comesAlong = false;
    // The callback runs at once when there is nothing to ask. Otherwise it waits for an answer, so
    // for the friend the flag stays false and a question is there instead.
    Outings::TakeAlong({&other}, [&] { comesAlong = true; });
    EXPECT_EQ(comesAlong, !isFriend);
    EXPECT_EQ(game.questions.size(), isFriend ? 1u : 0u);
  }

  Force::Of(game.Player())->SetLeader(game.Player());  // who asks at no door any more
  game.questions.clear();
  Outings::TakeAlong({&other}, [] {});
  EXPECT_TRUE(game.questions.empty());
}

TEST_F(PersonWindow, AsksBeforeOwnPeopleLeaveTheirPosts) {
  Place &home = game.AddPlace(), &village = game.AddPlace();
  game.AddForce(game.Player(), R"({"place":"1;2"})");
  Role& guard = game.AddRole(R"({"name":"Pike Late"})");
  home.members->Join(game.Player());
  bool comesAlong = false;
  // Puts the guard back into the village, stands him at the given post and calls him along.
  // Joining is repeated because an earlier call may have taken him away from there.
  const auto call = [&](Place& post) {
    game.questions.clear();
    village.members->Join(guard);
    guard.location->SetPos(post);
    Outings::TakeAlong({&guard}, [&] { comesAlong = true; });
  };
  call(home);
  // Reads the flag and resets it in one step, so the next call starts from false.
  EXPECT_TRUE(std::exchange(comesAlong, false));  // he is here
  call(village);
  EXPECT_FALSE(comesAlong);
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_NE(game.questions[0].text.find(guard.Name()), std::string::npos);
  // The sentence that the village would be left without anybody, filled with its name.
  const std::string empty = GameConfig::Format(85612, {village.Name()});
  EXPECT_NE(game.questions[0].text.find(empty), std::string::npos);
  game.Answer();
  EXPECT_TRUE(std::exchange(comesAlong, false));

  // Now somebody else remains in the village. The guard is still asked about, but the warning of
  // an empty place has to go.
  Role& other = game.AddRole();
  village.members->Join(other);
  other.location->SetPos(village);
  call(village);
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_EQ(game.questions[0].text.find(empty), std::string::npos);
}

TEST_F(PersonWindow, NamesWhoWouldFightAtHisSide) {
  Role &leader = game.AddRole(), &member = game.AddRole();
  const auto company = [&](const Role& role) {
    return Open("UIDialogAppoint", role.tid).Get<TextCtrl>("textCompany");
  };
  // Somebody who leads nobody has no company to name, so the whole line is off.
  EXPECT_FALSE(company(leader)->Owner()->IsActive());
  leader.team->Add(member);
  // Widened before adding, since two powers of 32 bits could overflow together.
  const std::string power = GameText::BigNumber(int64_t{leader.Power()} + member.Power());
  EXPECT_EQ(company(leader)->Label()->Text(), "With " + member.Name() + ": " + power);
  // The line belongs to the one who leads. Being in his team doesn't make the member a leader of
  // it.
  EXPECT_FALSE(company(member)->Owner()->IsActive());
}

TEST_F(PersonWindow, LetsThePlayerDressOnlyHisOwn) {
  Place& place = game.AddPlace(R"({"type":1})");
  Role &lord = game.AddRole(), &companion = game.AddRole();
  game.AddForce(lord, R"({"place":"1"})");
  // All three live in one place, so that alone must not decide it. What sets the companion apart
  // from the lord is that he walks in the player's team.
  place.members->Join({&lord, &companion, &game.Player()});
  game.Player().team->Add(companion);
  const auto mayDress = [&](const Role& role) {
    UIWindow& window = Open("UIRole", role.tid + ";1");
    const bool mayHe = CommonUtil::GetChild(window.Owner(), "BtnOn", true)->IsActive();
    window.Hide();
    return mayHe;
  };
  EXPECT_FALSE(mayDress(lord));
  EXPECT_TRUE(mayDress(companion));
  EXPECT_TRUE(mayDress(game.Player()));
}

TEST_F(PersonWindow, ShowsAtOnceHowStrongSoupMakes) {
  Role& companion = game.AddRole(R"({"level":20})");
  // The maximum is raised first, so that there is room for the 5000 that he gets later.
  companion.body->SetHpMax(5000);
  companion.body->SetHp(500);
  const UIWindow& window = Open("UIRole", companion.tid + ";0");
  companion.body->SetHp(5000);
  engine::MainLoop::RunFrame(0.01f);
  const auto* power = CommonUtil::GetChild(window.Owner(), "power", true)->Get<TextCtrl>();
  // Compared with his power as it is now. The one from the opening, at 500 of 5000 health, would
  // be out of date.
  EXPECT_EQ(power->Label()->Text(), std::to_string(companion.Power()));
}

TEST_F(PersonWindow, ARestTurnsInnerForceIntoStaminaAsFarAsHealthGoes) {
  RoleBody& body = *game.Player().body;
  ButtonCtrl& rest = *Open("UIRoleAction").Get<ButtonCtrl>("BtnRelax");
  // There are 25 of inner force to use. Lacking 40, he gets all of them and still lacks 15, with 0
  // left. Lacking 10, he takes just these, stops at his health and keeps 15.
  for (const auto& [lack, lackAfter, fpAfter] : {std::tuple(40, 15, 0), {10, 0, 15}}) {
    body.SetSp(body.Hp() - lack);
    body.SetFp(25);
    rest.Activate();
    EXPECT_EQ(body.Sp(), body.Hp() - lackAfter);
    EXPECT_EQ(body.Fp(), fpAfter);
  }
}

TEST_F(PersonWindow, AsksBeforeItUnpacksForTheNextLife) {
  InheritThing& echo = *Heirs().GetSouls(InheritThing::Kind::Property).front();
  echo.SetOwned(true);
  Open("UISoul").Get<ButtonCtrl>("BtnReset")->Activate();
  EXPECT_TRUE(echo.Owned());
  // Only the answer takes the thing back; pressing the button has left it owned.
  game.Answer();
  EXPECT_FALSE(echo.Owned());
}

TEST_F(PersonWindow, LeadsFromOneToTheNextOfACompany) {
  Role &leader = game.AddRole(R"({"name":"Oar"})"), &first = game.AddRole(R"({"name":"Pike"})"),
       &last = game.AddRole(R"({"name":"Plum"})");
  for (Role* member : {&first, &last}) leader.team->Add(*member);
  const UIWindow& window = Open("UIRole", leader.tid);
  const ButtonCtrl& back = *window.Get<ButtonCtrl>("BtnLeft");
  ButtonCtrl& on = *window.Get<ButtonCtrl>("BtnRight");
  // The arrows follow the order of the company: the leader, then the members as they were added.
  // At each end the arrow that would lead out of it is off, and the last turn presses nothing.
  for (const Role* shown : {&leader, &first, &last}) {
    EXPECT_EQ(window.Get<TextCtrl>("title")->Label()->Text(), shown->Name());
    EXPECT_EQ(back.Owner()->IsActive(), shown != &leader);
    EXPECT_EQ(on.Owner()->IsActive(), shown != &last);
    if (shown != &last) on.Activate();
  }
  // Of strangers there is one page to see.
  EXPECT_EQ(window.Get<TabCtrl>("tab")->Owner()->GetAll<engine::Toggle>().size(), 1u);
}

TEST_F(PersonWindow, ShowsSomebodyAlsoWhileItIsOpenForAnother) {
  // The window isn't hidden between the two, so the second has to replace the figures of the
  // first. Their levels, 20 and 5, keep the powers apart.
  for (const char* columns : {R"({"level":20})", R"({"level":5})"}) {
    const Role& role = game.AddRole(columns);
    const UIWindow& window = Open("UIRole", role.tid);
    const auto* power = CommonUtil::GetChild(window.Owner(), "power", true)->Get<TextCtrl>();
    EXPECT_EQ(power->Label()->Text(), std::to_string(role.Power()));
  }
}

TEST_F(PersonWindow, SomebodyWhoBecomesAFriendCanBeTakenAlongAtOnce) {
  Role& role = game.AddRole();
  const UIWindow& window = Open("UIDialogAppoint", role.tid);
  ASSERT_FALSE(window.Get<ButtonCtrl>("BtnTeam")->Owner()->IsActive());
  // His feeling towards the player is what counts here, so the record runs from him. The window is
  // already open and has to change its buttons with no frame in between.
  Relations().Get(role, game.Player()).SetFeel(RelationRecord::bands.good);
  EXPECT_TRUE(window.Get<ButtonCtrl>("BtnTeam")->Owner()->IsActive());
  EXPECT_FALSE(window.Get<ButtonCtrl>("BtnInvite")->Owner()->IsActive());
}

TEST_F(PersonWindow, NamesThePriceBeforeANight) {
  Role &player = game.Player(), &lover = game.AddRole(R"({"sex":1,"age":20,"level":5})");
  // Enough to pay for the night, so that a lack of it can't be the reason for what follows.
  player.mind->SetTotal(1'000'000);
  Relations().Get(player, lover).SetKind(kLover);
  const Acts::NightPrice price = Acts::PriceOfNight(player, lover).value();
  // Both windows have such a button, and each has to ask by itself. The questions are emptied in
  // between so that the second one is seen to do it too.
  for (const auto& [name, shown] :
       {std::pair("UIRelation", std::string("3")), {"UIDialogAppoint", lover.tid}}) {
    game.questions.clear();
    const UIWindow& window = Open(name, shown);
    game.Frames(2);
    window.Get<ButtonCtrl>("BtnLove")->Activate();
    ASSERT_EQ(game.questions.size(), 1u) << name;
    const std::string& asked = game.questions[0].text;
    EXPECT_NE(asked.find(GameText::BigNumber(price.mind)), asked.npos) << asked;
    // Until there is an answer nothing has happened, which the mark of this round shows.
    EXPECT_FALSE(Relations().marks->Has(RoundMark::MakeLove, lover));
  }
  game.Answer();
  EXPECT_TRUE(Relations().marks->Has(RoundMark::MakeLove, lover));
}

TEST_F(PersonWindow, SaysWhatFriendsCostBeforeTheyComeAlong) {
  Role &player = game.Player(), &other = game.AddRole();
  game.AddForce(player);
  Relations().Get(player, other).SetKind(kFriend);
  // He is a friend and well disposed, so he would come. What holds the button back is the question
  // about the cost.
  Relations().Get(other, player).SetFeel(RelationRecord::bands.good);
  const UIWindow& window = Open("UIRelation", "1");
  game.Frames(2);
  window.Get<ButtonCtrl>("BtnTeam")->Activate();
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_FALSE(player.team->Has(other.tid));
  game.Answer();
  EXPECT_TRUE(player.team->Has(other.tid));
}

TEST_F(PersonWindow, DrillsACompanyOnceARound) {
  Role &player = game.Player(), &companion = game.AddRole(R"({"force":55})");
  player.team->Add(companion);
  // From 0, any gain in morale can be seen.
  for (Role* role : {&player, &companion}) role->body->SetMorale(0);
  const UIWindow& window = Open("UIRelation", "0");
  game.Frames(2);
  ButtonCtrl& drill = *window.Get<ButtonCtrl>("BtnTrain");
  ASSERT_TRUE(drill.Owner()->IsActive());
  drill.Activate();
  for (const Role* role : {&player, &companion}) EXPECT_GT(role->body->Morale(), 0);
  // Once drilled, they can't be drilled again in this round, so the button has to vanish without
  // the window being opened again.
  EXPECT_FALSE(drill.Owner()->IsActive());
}

TEST_F(PersonWindow, WhoIsCloseComesAlongAndOnlyALoverStaysTheNight) {
  Role &player = game.Player(), &relative = game.AddRole(), &lover = game.AddRole(R"({"sex":1})");
  Relations().Get(player, relative).SetKind(kRelative);
  Relations().Get(player, lover).SetKind(kLover);
  // Both can be taken along and are in the team right after the press. The button for the night is
  // there for the lover alone.
  for (const Role* role : {&relative, &lover}) {
    const UIWindow& window = Open("UIDialogAppoint", role->tid);
    EXPECT_EQ(window.Get<ButtonCtrl>("BtnLove")->Owner()->IsActive(), role == &lover);
    window.Get<ButtonCtrl>("BtnTeam")->Activate();
    EXPECT_TRUE(player.team->Has(*role));
  }
}

TEST_F(PersonWindow, NobodyVisitsOutOfACell) {
  game.AddPlace(R"({"name":"Here"})");
  Place& fallen = game.AddPlace(R"({"name":"Fallen"})");
  Role& captive = game.AddRole();
  Relations().Get(game.Player(), captive).SetKind(kFriend);
  fallen.members->Join(captive);
  game->FlyPlace("1");
  game->FindPlace()->visitors->Add(captive);  // drawn before the round in which his home fell
  // Now he is listed in two places at once, as a visitor here and as a captive there. The prison
  // has to win.
  fallen.prison->Add(captive);
  const auto* list =
      CommonUtil::GetChild(Open("UIRelation", "1").Owner(), "list", true)->Get<ListCtrl>();
  // His row names the place of his cell, and he must no longer be found among the visitors where
  // the player is.
  EXPECT_EQ(list->GetItem(0)->Get<TextCtrl>("textPos")->Label()->Text(),
            GameText::PlaceName("Fallen"));
  EXPECT_TRUE(game->FindPlace()->visitors->Roles().empty());
}

// Else it points at a button that isn't there, and nothing else can be pressed.
TEST_F(PersonWindow, IsNoPlaceForTheGuideToGiftsWhereNoneCanBeGiven) {
  const auto* guide = engine::SceneObject::Create("guide")->Add<GuideSystem>();
  App::Data()->SetGuideStep(301);
  game.Player().money->SetCount(50'000);
  Role& other = game.AddRole();
  // Shown this way the window offers no gifts, so the guide finds nothing to point at although its
  // step is set and the money is there.
  UIDialogAppoint::ShowOnly(other);
  engine::MainLoop::RunFrame();
  EXPECT_EQ(guide->FindCurrent(), nullptr);
  App::UI()->Hide("UIDialogAppoint");
  // The same person shown for dealing with him: now the button exists, and the same step finds its
  // target.
  UIDialogAppoint::ShowInteract(other);
  engine::MainLoop::RunFrame();
  EXPECT_NE(guide->FindCurrent(), nullptr);
}

TEST_F(PersonWindow, IsLeftInPeaceByTheGuideOnceThatWasPutOff) {
  Screen::hooks.show = {};
  Screen::hooks.hide = {};
  engine::SceneObject::Create("guide")->Add<GuideSystem>();
  App::Data()->SetGuideStep(301);
  game.Player().money->SetCount(50'000);
  Role& other = game.AddRole();
  for (const bool isFirst : {true, false}) {
    UIDialogAppoint::ShowInteract(other);
    engine::MainLoop::RunFrame();
    EXPECT_EQ(Shows("UIGuide"), isFirst);
    // Putting the guide off has to last: the same window is opened again with the step unchanged,
    // and this time the guide must not show.
    if (isFirst) App::UI()->GetWindow("UIGuide")->OnCancel();
    App::UI()->Hide("UIDialogAppoint");
  }
}

// Others come and go while the player reads.
TEST_F(PersonWindow, IsPointedAtByTheGuideInWhicheverRow) {
  game.AddPlace();
  game->FlyPlace("1");
  game.AddRow("role", "106016", R"({"level":5,"life":"30"})");
  // The role from the row added above, with level 5. The two visitors who arrive have levels 1 and
  // 90, one on either side of it.
  Role& post = Role::Get("106016");
  auto* guide = engine::SceneObject::Create("guide")->Add<GuideSystem>();
  Open("UIGame");
  App::Data()->SetGuideStep(103);
  App::Data()->GuideStart(103);
  for (const char* other : {R"({"level":1})", R"({"level":90})"}) {
    game->FindPlace()->visitors->Add(game.AddRole(other));
    game.Frames(2);
    ASSERT_NE(guide->FindCurrent(), nullptr);
    const engine::Rect* target = guide->FindCurrent()->FindTarget();
    ASSERT_NE(target, nullptr);
    // From the spot that the guide points at, the row around it is looked up. It must still be
    // that of the same person after each arrival, whatever its number has become.
    EXPECT_EQ(target->Owner()->GetAbove<ListCtrlItem>()->Entry<Role>(), &post);
  }
}

TEST_F(PersonWindow, SaysWhoWillBeTheHeirsMother) {
  Role &child = game.AddRole(), &mother = game.AddRole(R"({"sex":1,"name":"Plum Late"})");
  Relations().SetHeir(child);
  Relations().Get(child, mother).SetKind(kRelative | kRelativeChild);
  // Copied, because the role it belongs to need not outlast the end of this game; the next one is
  // asked for the person by id.
  const std::string id = mother.tid;
  game->GameOver("age");
  game.Frames(3);
  // Starting is not done at once: frames are run until the game is out of the round, and only then
  // can the window be opened.
  game->StartGame();
  while (game->IsInRound()) game.Frames(1);
  const UIWindow& window = Open("UIDialogAppoint", id);
  EXPECT_EQ(window.Get<TextCtrl>("textTitle")->Label()->Text(),
            "Plum Late, who will be your mother");
}

TEST_F(PersonWindow, NobodyIsAskedToJoinInVain) {  // which would cost the round's order
  game.AddForce(game.Player());
  const Role& role = game.AddRole();
  // With politics 0 the button can't be pressed and the line adds that a friend would come. With
  // 100 he can be asked, so the hint is missing.
  for (const int32_t politics : {0, 100}) {
    game.Player().traits->SetPolitics(politics);
    const UIWindow& window = Open("UIDialogAppoint", role.tid);
    EXPECT_EQ(window.Get<engine::Button>("BtnInvite")->IsInteractable(), politics > 0);
    const std::string answer = window.Get<TextCtrl>("textInvite")->Label()->Text();
    EXPECT_EQ(answer.ends_with("A friend would."), politics == 0) << answer;
  }
  game.Player().traits->SetPolitics(0);
  const Role& child = game.AddRole(R"({"age":8})");  // walks along with nobody
  const UIWindow& window = Open("UIDialogAppoint", child.tid);
  // Here a friendship wouldn't help, so the line has to end with the 0% and must not hold out
  // hope.
  EXPECT_EQ(window.Get<TextCtrl>("textInvite")->Label()->Text(), "Would join you: 0%");
}

TEST_F(PersonWindow, APickerBeginsWithItsFirstRows) {
  Ids people;
  // Enough people that the list has somewhere to scroll to.
  for (int i = 0; i < 30; ++i) people.push_back(game.AddRole().tid);
  VMRoleSelect::Browse(people);
  auto& picker = dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow("UIRoleSelect")->ViewModel());
  engine::ScrollView& list = *picker.View()->Get<engine::ScrollView>("items");
  // Scrolls to the end, takes the step and returns where the list stands a frame later: 1 is the
  // top, 0 the bottom. The first frame lets the rows appear, as a position means little before
  // that.
  const auto scrolledAfter = [&list](const auto& step) {
    engine::MainLoop::RunFrame();
    list.SetNormalizedPosition({0, 0});
    step();
    engine::MainLoop::RunFrame();
    return list.NormalizedPosition().y;
  };
  // Sorting by another column puts other people on top, so the list has to go back there.
  EXPECT_FLOAT_EQ(scrolledAfter([&] { picker.CmdName5(); }), 1);
  const auto openAgain = [&] {
    picker.View()->Hide();
    VMRoleSelect::Browse(people);
  };
  EXPECT_FLOAT_EQ(scrolledAfter(openAgain), 1);
}

TEST_F(PersonWindow, APickerSelectsAsManyAsGo) {
  const Ids people{game.AddRole().tid, game.AddRole().tid, game.AddRole().tid};
  Ids chosen;
  VMRoleSelect::Show(
      {.ids = people, .maxSel = 2, .sel = {people[1]}, .onChosen = [&chosen](const Ids& ids) {
         chosen = ids;
       }});
  auto& picker = dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow("UIRoleSelect")->ViewModel());
  // One of two is chosen already, so selecting fills the one free place with the first person who
  // isn't chosen yet and leaves out the third.
  picker.CmdSel();
  picker.CmdOK();
  // The one chosen beforehand keeps the first place in the result, though he comes second among
  // the people.
  EXPECT_EQ(chosen, (Ids{people[1], people[0]}));
}

// Who is looked at closer can be dressed there.
TEST_F(PersonWindow, APickerTellsThePowerThatSomebodyHasNow) {
  Role& role = game.AddRole(R"({"level":1})");
  VMRoleSelect::Browse({role.tid});
  engine::MainLoop::RunFrame();
  // His power changes while the picker is open, and the row has to show the new one after a frame.
  role.ChangeAttr("atk", 1000);
  engine::MainLoop::RunFrame();
  const auto& picker =
      dynamic_cast<VMRoleSelect&>(*App::UI()->GetWindow("UIRoleSelect")->ViewModel());
  const auto* row = picker.Items()->Items().front().As<SelectRow>();
  EXPECT_EQ(engine::ToText(row->Get("Name5")), GameText::BigNumber(role.Power()));
}

using ShopWindow = GameWindows;

TEST_F(ShopWindow, LetsNobodyDrinkWhatATaskAsksFor) {
  Role& player = game.Player();
  player.body->SetHpMax(5000);
  player.money->Add(10'000);
  const Ref<Thing> soup = Shop().Goods("3001");
  // Without a task the three soups are drunk at once and 0 are left. The task asks for 3 of them,
  // so in the second turn all three have to stay.
  for (const int32_t kept : {0, 3}) {
    if (kept > 0) {
      game.AddRow("task", "900",
                  R"({"type":1,"com_type":1,"param0":"3001","target":3,"get_num":1})");
      Tasks().Add("900");
    }
    // Hungry again each time. After the soups of the first turn the second one might otherwise
    // keep them for want of need.
    player.body->SetHp(1000);
    BuySeveral::Buy(*soup, 3);
    EXPECT_EQ(player.things->Count("3001"), kept);
  }
}

TEST_F(ShopWindow, WhoeverItWasOpenedForHasTheSoup) {
  Role &player = game.Player(), &companion = game.AddRole();
  for (Role* role : {&player, &companion}) {
    role->body->SetHpMax(5000);
    role->body->SetHp(1000);
  }
  player.money->SetCount(10'000);
  Relations().Get(player, companion).SetKind(kRelative);
  Open("UIRole", companion.tid).Get<ButtonCtrl>("BtnHealth")->Activate();
  // The other answer to the question leads to the shop, and the shop must remember for whom it was
  // opened.
  game.questions.front().onOther();
  ASSERT_TRUE(Shows("UIShop"));
  BuySeveral::Buy(*Shop().Goods("3001"), 3);
  // Three soups of 100 health each: 1000 becomes 1300 for the companion, and the player beside him
  // gains nothing.
  EXPECT_EQ(companion.body->Hp(), 1300);
  EXPECT_EQ(player.body->Hp(), 1000);

  // Opened again without anybody named, the shop has to forget the companion, so the next three go
  // to the player.
  Open("UIShop");  // from the home page
  BuySeveral::Buy(*Shop().Goods("3001"), 3);
  EXPECT_EQ(player.body->Hp(), 1300);
}

TEST_F(ShopWindow, KeepsWhatDoesHimNoGoodNow) {
  Role& player = game.Player();
  player.money->Add(100'000);
  // Morale and level are both at their limit, so neither thing could do anything for him. Each is
  // bought and kept instead of being used up.
  player.body->SetMorale(RoleBody::MoraleMax());
  player.growth->SetLevel(RoleGrowth::MaxLevel());
  for (const char* id : {"3007", "3022"}) {  // a tune, and experience
    BuySeveral::Buy(*Shop().Goods(id), 1);
    EXPECT_EQ(player.things->Count(id), 1) << id;
  }
}

// Years of life, say.
TEST_F(ShopWindow, AsksWhoBuysMoreThanHeMayUse) {
  Role& player = game.Player();
  game.AddRow(
      "thing", "3900",
      R"({"type":3,"use":1,"use_max":2,"price":500,"param0":0,"param1":"life","param2":1})");
  // Far more than the price of 500, so that no question about the size of the purse can mix in.
  player.money->SetCount(1'000'000);
  const Ref<Thing> nap = Shop().Goods("3900");
  // Two may be used, as use_max says, so two are bought without a question. The third one asks,
  // and the money stays where it is until there is an answer.
  for (int bought = 0; bought < 2; ++bought) BuySeveral::AskForOne(*nap);
  EXPECT_TRUE(game.questions.empty());
  const int32_t money = player.money->Count();
  BuySeveral::AskForOne(*nap);
  EXPECT_EQ(game.questions.size(), 1u);
  EXPECT_EQ(player.money->Count(), money);
}

TEST_F(ShopWindow, UsesNothingAtOnceWhenThatIsSwitchedOff) {
  Role& player = game.Player();
  player.body->SetHpMax(5000);
  player.body->SetHp(1000);
  player.money->SetCount(10'000);
  UIShop::autoUse = false;
  BuySeveral::Buy(*Shop().Goods("3001"), 3);
  // The switch is static and would carry over into the tests that run after this one.
  UIShop::autoUse = true;
  // He lacks health and has no task for them, so it is the switch alone that keeps the three soups
  // from being drunk.
  EXPECT_EQ(player.things->Count("3001"), 3);
}

TEST_F(ShopWindow, AsksWhoSpendsMuchOfHisPurseAtOnce) {
  Role& player = game.Player();
  game.AddRow("thing", "3900", R"({"type":3,"price":100000})");
  const Ref<Thing> bell = Shop().Goods("3900");
  const int32_t price = Trade::PriceOf(*bell);
  // With the price of one in his purse he would spend everything, so he is asked and gets nothing
  // yet. With a hundred times as much it is bought at once.
  for (const int32_t affordable : {1, 100}) {
    game.questions.clear();
    player.money->SetCount(affordable * price);
    BuySeveral::AskForOne(*bell);
    EXPECT_EQ(game.questions.size(), affordable == 1 ? 1u : 0u);
    EXPECT_EQ(player.things->Count("3900"), affordable == 1 ? 0 : 1);
  }
}

TEST_F(ShopWindow, SellsNoMoreThanThereIsAndHeCanPay) {
  const Ref<Thing> gift = Shop().Goods("3303");
  const int32_t price = Trade::PriceOf(*gift), stock = Shop().Count("3303");
  // Each turn lets another limit decide: first the purse, which is enough for one, then the stock,
  // as he could pay for one more than there is.
  for (const int32_t affordable : {1, stock + 1}) {
    game.Player().money->SetCount(affordable * price);
    BuySeveral::Ask(*gift);
    ASSERT_TRUE(Shows("UIDialogGive"));
    auto& dialog = dynamic_cast<UIDialogGive&>(*App::UI()->GetWindow("UIDialogGive"));
    EXPECT_EQ(dialog.MaxNum(), std::min(affordable, stock));
    dialog.Hide();
  }
}

TEST_F(ShopWindow, PeopleKeepTheirBestAndSellToFriendsForLess) {
  Role& seller = game.AddRole();
  game.AddRow("thing", "3900", R"({"type":3,"price":1000,"level":3})");
  game.AddRow("thing", "3901", R"({"type":3,"price":1000,"level":4})");
  seller.things->AddList("3900;3901;1102;3303");  // of the last one the shop has few
  Open("UIDialogAppoint", seller.tid).Get<ButtonCtrl>("BtnBuy")->Activate();
  ListCtrl& goods = *App::UI()->GetWindow("UIRoleShop")->Get<ListCtrl>("list");
  // Of four things one is for sale. 3901 costs the same as 3900 and differs in its higher level,
  // so it is the best that he keeps.
  ASSERT_EQ(goods.DataCount(), 1);
  const auto& thing = *goods.Data()[0].As<Thing>();
  EXPECT_EQ(thing.tid, "3900");
  const int32_t price = Trade::PriceOf(thing);
  // The seller's regard for the player is what lowers the price, and it does so for the same thing
  // that was priced a moment ago.
  Relations().Get(seller, game.Player()).SetFeel(RelationRecord::bands.good);
  EXPECT_LT(Trade::PriceOf(thing), price);
}

using ItemWindow = GameWindows;

TEST_F(ItemWindow, ARiddleThatWasPutOffIsAskedAgain) {
  game.AddRow("thing", "3900",
              R"({"type":3,"unique":1,"param0":3,"param1":6,"param2":"egg","param3":"0"})");
  const Ref<Thing> riddle = game.Player().things->Add("3900", 1);
  // Both ways out of the dialog are tried, saying no and closing it. After either one the riddle
  // must be ready to ask again.
  for (const auto& putOff : {&UIDialog::OnBtnNegative, &UIDialog::OnBtnHide}) {
    riddle->Use(game.Player());
    ASSERT_TRUE(Shows("UIDialogInput"));
    (dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIDialogInput")).*putOff)();
  }
  riddle->Use(game.Player());
  EXPECT_TRUE(Shows("UIDialogInput"));
}

TEST_F(ItemWindow, AsksForTheWorkOfARoundOnce) {
  game.Player().money->SetCount(1000);
  const Ref<Thing> project = game.Player().things->Add("3075");
  ThingActions::Use(*project);
  ASSERT_EQ(game.questions.size(), 1u);
  // Agreeing uses up the work of this round. The second attempt then asks nothing and gives a tip
  // instead.
  game.Answer();
  ThingActions::Use(*project);
  EXPECT_TRUE(game.questions.empty());
  EXPECT_EQ(game.tips.back(), GameConfig::Text(3081));
}

}  // namespace
