// What somebody wears, throws, sells and uses up.
#include "engine/ui/label.h"
#include "framework/data/game_config.h"
#include "framework/data/var_object.h"
#include "game/roles/role_body.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/upgradable_thing.h"
#include "game/world/force_members.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/roles/thing_actions.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_page_bag.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

using GearWindow = GameWindows;

// What a companion wears comes out of the player's bag, and goes back there.
TEST_F(GearWindow, DressesACompanionInTheBestThatFitsHim) {
  // The companion's level of 10 is the limit for what he can put on. Of the five swords made
  // below, one is on him already, one is on the player and one needs level 11. Of the two that are
  // left, with 2000 and 4000, the stronger must win.
  Role &player = game.Player(), &companion = game.AddRole(R"({"level":10})");
  game.AddForce(player).members->Join(companion);
  player.team->Add(companion);
  // Each sword is the same thing, 2001, so only its level, its "atk" and who wears it can decide
  // between them.
  const auto add = [](Role& owner, int32_t level, int32_t strength) {
    const Ref<Thing> sword = owner.things->Add("2001");
    dynamic_cast<UpgradableThing&>(*sword).SetLevel(level);
    sword->SetAttr("atk", strength);
    return sword;
  };
  const Ref<Thing> worn = add(companion, 5, 1000);
  // The player's own sword has 6000, more than the 4000 that is expected to win, but he wears it,
  // so the button must not take it from him.
  for (const Ref<Thing>& sword : {worn, add(player, 5, 6000)}) sword->SetEquipped(true);
  add(player, 5, 2000);
  const Ref<Thing> best = add(player, 5, 4000);
  // This is the strongest one, and one level too high for a companion of level 10.
  add(player, 11, 8000);
  const UIWindow& window = Open("UIRole", companion.tid + ";1");
  for (int i = 0; i < 2; ++i) {  // the second time there is nothing better
    window.Get<ButtonCtrl>("BtnOn")->Activate();
    EXPECT_EQ(companion.gear->FindEquip(EquipSlot::Weapon), best);
  }
  EXPECT_EQ(worn->FindOwner(), &player);
}

// The first hat goes to an empty place, so the press leads straight to the picker. With a hat
// already there, the press shows that hat first, and its positive button leads on to the picker.
// The negative button, used at the end, takes the hat off.
TEST_F(GearWindow, APlaceOnTheBodyTakesWhatIsChosenForIt) {
  RoleThings& things = *game.Player().things;
  const Ref<Thing> hats[] = {things.Add("2021"), things.Add("2022")};
  things.Add("2001");
  ListCtrl& places = *Open("UIRole", ";1").Get<ListCtrl>("slots");
  // The press is made by raising the list's own event with 2, the number that the offers' SubKind
  // is compared with below.
  const auto press = [&places] { places.onItemSelect.Invoke(places.Owner(), {2}); };
  for (const Ref<Thing>& hat : hats) {
    press();
    if (hat != hats[0]) {  // there is one already
      dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIPropertyEquip")).OnBtnPositive();
    }
    const UIWindow& picker = *App::UI()->GetWindow("UIThingSelect");
    for (UIThingSelItem* offer : ThingSelection::AllOf(*picker.Get<ListCtrl>("list"))) {
      // The bag also holds a 2001, so this tests that the picker filters, which a bag of hats
      // alone would not show.
      EXPECT_EQ(offer->GetThing()->SubKind(), 2);
      if (offer->GetThing() == hat) offer->OnSelect("");
    }
    picker.Get<ButtonCtrl>("BtnChoose")->Activate();
    EXPECT_TRUE(hat->Equipped());
  }
  press();
  dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIPropertyEquip")).OnBtnNegative();
  EXPECT_FALSE(hats[1]->Equipped());
}

TEST_F(GearWindow, PutsOnWhatThePlayerHasGrownInto) {
  // The player starts at level 1. The hat of level 2 comes first and is refused, so the place is
  // still empty when the hat of level 1 is tried.
  for (const int32_t level : {2, 1}) {
    const Ref<Thing> hat = game.Player().things->Add("2021");
    dynamic_cast<UpgradableThing&>(*hat).SetLevel(level);
    ThingActions::Toggle(*hat);
    dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIPropertyEquip")).OnBtnPositive();
    EXPECT_EQ(hat->Equipped(), level == 1);
  }
}

TEST_F(GearWindow, TheSmithKeepsWhatIsLocked) {
  auto& sword = dynamic_cast<EquipThing&>(*game.Player().things->Add("2006"));
  sword.SetLevel(RoleGrowth::MaxLevel());
  // Which attribute is locked does not matter here, so the first name in the list will do.
  const std::string rate = VarObject::SubAttrs().front();
  constexpr int32_t kMore = 100'000;  // than he would make by himself
  sword.SetAttr(rate, kMore);
  game.Player().money->SetCount(100'000'000);
  const UIWindow& window = Open("UIPropertyEquip", &sword);
  for (auto* row : window.Get<ListCtrl>("values")->Owner()->GetAll<UIPropertyLockItem>()) {
    if (row->Key() == rate) row->ToggleLock();
  }
  // The lock is set once, before both turns, so the second turn also shows that it outlasts an
  // upgrade. The press only asks a question, and the level rises after Answer has replied.
  for (int i = 1; i <= 2; ++i) {
    window.Get<ButtonCtrl>("BtnUp")->Activate();
    game.Answer();
    EXPECT_EQ(sword.Level(), RoleGrowth::MaxLevel() + i);
    EXPECT_EQ(sword.BaseAttrOr(rate, 0), kMore);
  }
}

TEST_F(GearWindow, SellsAPieceWithWhatWasChosenBesideIt) {
  RoleThings& things = *game.Player().things;
  // The references are held here so that a piece can still be asked for its key and tid after it
  // has left the bag.
  const Ref<Thing> sword = things.Add("2001"), chosen = things.Add("2002"),
                   other = things.Add("2003");
  const UIWindow& window = Open("UIDialogEquip", sword->Key());
  for (UIThingSelItem* item : ThingSelection::AllOf(*window.Get<ListCtrl>("listThings"))) {
    if (item->GetThing() == chosen) item->OnSelect("");
  }
  window.Get<ButtonCtrl>("BtnSell")->Activate();
  game.Answer();
  for (const Ref<Thing>& piece : {sword, chosen, other}) {
    // Both sides must agree: for a sold piece the search finds nothing and the piece is not the
    // third one, so false meets false.
    EXPECT_EQ(things.FindByKey(piece->Key()) != nullptr, piece == other) << piece->tid;
  }
}

TEST_F(GearWindow, SellsAllPiecesOfAQualityButWhatIsWorn) {
  RoleThings& things = *game.Player().things;
  std::vector<Ref<Thing>> pieces;
  for (const int32_t quality : {2, 2, 1, 3}) {
    pieces.push_back(things.Add("2001"));
    pieces.back()->SetQuality(quality);
  }
  pieces[0]->SetEquipped(true);
  // The buttons count down from the fifth quality, so 3 stands for 5 - 3 = 2. Two of the four
  // pieces have that quality, but the first of them is worn, so only pieces[1] goes.
  Open("UIBag").Get<UIPageBag>("page")->OnBtnSell(3);  // the first button sells the fifth quality
  game.Answer();
  for (const Ref<Thing>& piece : pieces) {
    EXPECT_EQ(things.FindByKey(piece->Key()) == nullptr, piece == pieces[1]) << piece->Quality();
  }
}

TEST_F(GearWindow, TheBagShowsWhatIsLeft) {
  RoleThings& things = *game.Player().things;
  things.AddList("3001-2;3002");
  const UIWindow& bag = Open("UIBag");
  bag.Get<UIPageBag>("page")->OnTab(1);
  const ListCtrl& list = *bag.Get<ListCtrl>("list");
  const int rows = list.ItemCount();
  // The steps below rest on 3001 being the first row, so the test stops here if it is not.
  ASSERT_EQ(list.GetItem(0)->Entry<Thing>()->tid, "3001");
  things.Remove("3001", 1);
  // The window is not opened again and no frame is run, so the row has to follow the bag at once.
  // Only the end of the text is compared, which leaves room for a sign before the number.
  EXPECT_TRUE(list.GetItem(0)->Get<TextCtrl>("num")->Label()->Text().ends_with('1'));
  things.Remove("3001", 1);
  // When the last 3001 is gone its row goes too, and 3002 moves up into its place.
  EXPECT_EQ(list.ItemCount(), rows - 1);
  EXPECT_EQ(list.GetItem(0)->Entry<Thing>()->tid, "3002");
}

TEST_F(GearWindow, ThrowsOnceARoundWhatWasChosenLast) {
  Role &player = game.Player(), &target = game.AddRole();
  player.things->AddList("2281-3;2282-3;1011");
  // The round does not advance between the two turns, so the second attack must spend nothing.
  for (int i = 0; i < 2; ++i) {
    const UIWindow& window = Open("UIRoleAttack", target.tid);
    const auto weapons = ThingSelection::AllOf(*window.Get<ListCtrl>("listThings"));
    ASSERT_EQ(weapons.size(), 2u);
    for (UIThingSelItem* weapon : weapons) weapon->OnSelect("");
    // Both weapons were pressed in turn, and pressing the second has to release the first.
    EXPECT_EQ(std::ranges::count_if(weapons, &UIThingSelItem::Sel), 1);
    window.Get<ButtonCtrl>("BtnAttack")->Activate();
  }
  EXPECT_EQ(player.things->Count("2281"), 3);
  // Only the weapon pressed last is thrown, and only in the first turn: 3 - 1 = 2, where a second
  // throw would leave 1.
  EXPECT_EQ(player.things->Count("2282"), 2);
}

TEST_F(GearWindow, ACompanionGetsAsManySpoonsAsWereChosen) {
  Role &player = game.Player(), &companion = game.AddRole();
  player.team->Add(companion);
  // Both start well below their maximum, so that healing can be seen on whoever gets the soup.
  for (Role* role : {&player, &companion}) {
    role->body->SetHpMax(5000);
    role->body->SetHp(1000);
  }
  const Ref<Thing> soup = player.things->Add("3001", 5);
  ThingActions::Use(*soup);
  auto& howMany = dynamic_cast<UIDialogGive&>(*App::UI()->GetWindow("UIDialogGive"));
  howMany.SetNum(2);
  howMany.OnBtnPositive();
  const UIWindow& whom = *App::UI()->GetWindow("UIThingSelect");
  for (UIThingSelItem* person : ThingSelection::AllOf(*whom.Get<ListCtrl>("list"))) {
    person->OnSelect("");  // one has it, the last of those who were pressed
  }
  whom.Get<ButtonCtrl>("BtnChoose")->Activate();
  EXPECT_GT(companion.body->Hp(), 1000);
  EXPECT_EQ(player.body->Hp(), 1000);
  EXPECT_EQ(soup->Count(), 3);
}

TEST_F(GearWindow, TakesNoMoreThanARoundAllows) {
  // A thing of the test's own, with a "use_max" of 2, so that the result does not hang on the
  // shipped tables.
  game.AddRow("thing", "3900",
              R"({"type":3,"use":1,"use_max":2,"multi":1,"param0":0,"param1":"life","param2":1})");
  const Ref<Thing> nap = game.Player().things->Add("3900", 5);
  ThingActions::UseTimes(*nap, 4, nullptr);
  // Four were asked for, but the limit of 2 cuts that down, so 5 - 2 = 3 are left.
  EXPECT_EQ(nap->Count(), 3);
  ThingActions::Use(*nap);
  // With the limit used up, the dialog that asks how many must not open, and a tip says why.
  EXPECT_FALSE(Shows("UIDialogGive"));
  EXPECT_EQ(game.tips.back(), GameConfig::Text(4116));
}

}  // namespace
