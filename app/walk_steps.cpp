/*
 * Teaches walk-throughs their steps: named functions that get the walk and the words of a step,
 * where word 0 is the step's own name. Some work the windows by taps and waits as a player would,
 * others reach into the game directly to set up a situation. A step fails by throwing
 * WalkThrough::Failure with what was wanted and what was found. AddWalkSteps registers them and
 * must run before a walk is played.
 */
#include "app/walk_steps.h"

#include <algorithm>
#include <mutex>

#include "app/walk_server.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/rect.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/value_convert.h"
#include "framework/debug/walk_through.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_system.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/goals/achieve_system.h"
#include "game/goals/task_system.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_self.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "net/net_system.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_tip.h"

using Words = WalkThrough::Words;

// The items of a list go by their numbers: UIBell/guests/3.
static std::string NameOf(const engine::SceneObject& object) {
  const ListCtrlItem* item = object.Get<ListCtrlItem>();
  return item && item->list ? std::to_string(item->Index()) : object.Name();
}

// A notice is a dialog whose neutral button is active; a question with a positive button alone is
// passed over and left to the step agree.
static UIDialog* FindNotice() {
  for (UIWindow* window : App::UI()->ShowingWindows()) {
    auto* dialog = dynamic_cast<UIDialog*>(window);
    if (dialog && dialog->btnNeutral && dialog->btnNeutral->IsActive()) return dialog;
  }
  return nullptr;
}

// ---- a player who presses whatever he sees ----

namespace {

// Presses random controls and fails once an error is logged. Its own random numbers, apart from
// the game's, make the choices depend on the seed and on what is on screen.
class Wanderer {
 public:
  Wanderer(WalkThrough& walk, uint32_t seed) : walk_(walk), whim_(seed) {
    // The hook holds this, so the destructor must take it out again. The lock covers lines logged
    // from other threads. The first error is kept, as later ones may just follow from it.
    hook_ = engine::Log::AddHook([this](const engine::LogLine& line) {
      const std::lock_guard guard(lock_);
      if (line.level >= engine::LogLevel::Error && fault_.empty()) fault_ = line.text + line.stack;
    });
  }
  ~Wanderer() { engine::Log::RemoveHook(hook_); }

  void Press() {
    engine::SceneObject* target = nullptr;
    // Chooses anew at each try, so target belongs to the moment when the wait ended. If nothing
    // can be pressed, Escape gets one chance before the failure.
    const auto hasTarget = [&] { return (target = Choose()) != nullptr; };
    if (!walk_.WaitUntil(hasTarget)) walk_.Play("key Escape");  // some windows have no button
    if (!walk_.WaitUntil(hasTarget)) {
      throw WalkThrough::Failure("something to press", "nothing" + Way());
    }
    // Noted before the press, so that a fault names the control that led to it; afterwards the
    // object may be gone.
    trail_.push_back(target->Path());
    const engine::Vec2 at = target->GetRect()->WorldArea().Center();
    using Kind = engine::InputEvent::Kind;
    for (const Kind kind : {Kind::PointerMove, Kind::PointerDown, Kind::PointerUp}) {
      engine::Window::Inject({.kind = kind, .position = at});
      engine::MainLoop::RunFrame(0.03f);
    }
    // A random pause of up to 0.4 lets some presses come in the middle of a change and others
    // after it. Faults logged meanwhile are found right below.
    walk_.Wait(whim_.Range(0.f, 0.4f));
    const std::lock_guard guard(lock_);
    if (!fault_.empty()) throw WalkThrough::Failure("no fault", fault_ + Way());
  }

 private:
  // Any control that a press reaches, but for the way out of the program.
  engine::SceneObject* Choose() {
    std::vector<engine::SceneObject*> reached;
    for (engine::Control* control : engine::SceneManager::Root().GetAll<engine::Control>()) {
      engine::SceneObject& object = *control->Owner();
      if (!object.IsActive() || !control->IsInteractable() || !object.GetRect()) continue;
      if (std::ranges::count(kWaysOut, object.Name())) continue;
      // The foremost thing at its centre must belong to the control, so one that lies under
      // another window isn't chosen.
      const auto hits = engine::Canvas::HitTest(object.GetRect()->WorldArea().Center());
      if (!hits.empty() && hits.front()->IsBelow(object)) reached.push_back(&object);
    }
    if (reached.empty()) return nullptr;
    return reached[static_cast<size_t>(whim_.Range(0, static_cast<int32_t>(reached.size())))];
  }

  std::string Way() const {
    std::string way;
    // The last 12 presses: of 30 it begins at index 18, of 5 at index 0, since the min keeps the
    // unsigned difference from wrapping.
    for (size_t i = trail_.size() - std::min<size_t>(trail_.size(), 12); i < trail_.size(); ++i) {
      way += "\n    " + trail_[i];
    }
    return way;
  }

  static constexpr std::string_view kWaysOut[] = {"BtnQuit", "BtnExit"};

  WalkThrough& walk_;
  engine::Random whim_;
  std::vector<std::string> trail_;
  std::mutex lock_;
  std::string fault_;
  int hook_ = 0;
};

}  // namespace

static void TellServer(WalkThrough& walk, const Words& words) {
  // Static, so one server outlives the steps that command it and is killed when the program exits.
  static WalkServer server;
  const std::string& what = words.at(1);
  NetSystem& net = *App::Net();
  if (what == "start") return net.SetAddr(server.Start(), "127.0.0.1");
  if (what == "deaf") return net.SetAddr(server.StartDeaf(), "127.0.0.1");
  if (what == "sleeps" || what == "wakes") return server.Sleep(what == "sleeps");
  if (what == "dies") return server.Kill();
  // Other words than those above come here and wait until the send queue is empty and NetMsgRef is
  // inactive.
  const bool answers = walk.WaitOutside(
      [&net] { return net.SendQueue().empty() && !App::Data()->NetMsgRef().IsActive(); });
  if (!answers) throw WalkThrough::Failure("an answer", "none");
}

// For "?" the weakest first: who lives still is a matter of chance.
static RoleList RolesOf(const Words& words) {
  RoleList roles;
  // Leaves out who is already in roles, so "? ?" gives two different people. People given by id
  // aren't checked.
  const auto isFree = [&roles](const Role& role) {
    return !Force::Of(role) && !role.location->IsInPrison() && !Player::InTeam(role) &&
           std::ranges::find(roles, &role) == roles.end();
  };
  const auto findAnybody = [&isFree]() -> Role& {
    for (const JsonObject* row : AllRoles().rows->Humans()) {
      Role* role = Role::Find(row->Text("id"));
      if (role && isFree(*role)) return *role;
    }
    throw WalkThrough::Failure("somebody who serves nobody", "nobody");
  };
  // Word 0 is skipped, so callers whose people begin later pass the words from one further on: of
  // "bond friend ? 12" RolesOf gets "friend ? 12".
  for (size_t i = 1; i < words.size(); ++i) {
    roles.push_back(words[i] == "?" ? &findAnybody() : &Role::Get(words[i]));
  }
  return roles;
}

// What two people are to each other: he to the player, and the player to him.
struct Bond {
  std::string_view name;
  int32_t his, players;
};
// Teacher and pupil mirror each other, and a child's counterpart is a parent; the rest are the
// same on both sides.
static constexpr Bond kBonds[] = {
    {"friend", kFriend, kFriend},
    {"lover", kLover, kLover},
    {"teacher", kMasterTeacher, kMaster | kMasterStudent},
    {"pupil", kMaster | kMasterStudent, kMasterTeacher},
    {"brother", kRelative | kRelativeBro, kRelative | kRelativeBro},
    {"child", kRelative | kRelativeChild, kRelative | kRelativeParent},
    {"enemy", kHatred, kHatred}};

static void AddWindowSteps() {
  WalkThrough::AddStep("open", [](WalkThrough& walk, const Words& words) {
    const std::string& window = words.at(1);
    App::UI()->Show(window, words.size() > 2 ? Value(words[2]) : Value());
    walk.Find(window);
  });
  WalkThrough::AddStep("close", [](WalkThrough&, const Words& words) {  //
    App::UI()->Hide(words.at(1));
  });
  WalkThrough::AddStep("language", [](WalkThrough&, const Words& words) {
    const bool isChinese = words.at(1) == "zh";
    // The language is set before the event goes out, so listeners already read the new one. Words
    // other than zh mean English.
    AppUtil::SetLanguage(isChinese ? LanguageCode::ChineseSimplified : LanguageCode::English);
    AppUtil::EmitEvent(ConfigSystem::EVENT_LANG_CHANGE);
  });
  // "pick PATH 0 2" taps PATH, waits for one of the four pickers, taps its items 0 and 2 and then
  // BtnOK. With PATH alone BtnSel is tapped instead of items. The last wait keeps the next step
  // from tapping while the picker is still open.
  WalkThrough::AddStep("pick", [](WalkThrough& walk, const Words& words) {
    constexpr double kIsShown = 0.3;
    const auto tap = [&walk](const std::string& path) { walk.Play("tap " + path); };
    tap(words.at(1));
    std::string picker;
    const bool isOpen = walk.WaitUntil([&] {
      for (const char* name : {"UIRoleSelect", "UIPlaceSelect", "UIForceSelect", "UIGuestSelect"}) {
        if (App::UI()->IsShowing(name)) picker = name;
      }
      return !picker.empty();
    });
    if (!isOpen) throw WalkThrough::Failure("a picker", "none");
    walk.Wait(kIsShown);
    if (words.size() == 2) tap(picker + "/BtnSel");
    for (size_t i = 2; i < words.size(); ++i) tap(picker + "/items/" + words[i]);
    tap(picker + "/BtnOK");
    walk.WaitUntil([&] { return !App::UI()->IsShowing(picker); });
  });
  WalkThrough::AddStep("agree", [](WalkThrough& walk, const Words&) {
    UIDialog* dialog = nullptr;
    const auto isThere = [&dialog] {
      // The loop runs on after a match, so with several questions the last in ShowingWindows is
      // answered.
      for (UIWindow* window : App::UI()->ShowingWindows()) {
        auto* shown = dynamic_cast<UIDialog*>(window);
        if (shown && shown->btnPositive && shown->btnPositive->IsActive()) dialog = shown;
      }
      return dialog != nullptr;
    };
    if (!walk.WaitUntil(isThere)) throw WalkThrough::Failure("a question", "none");
    dialog->OnBtnPositive();
  });
  WalkThrough::AddStep("expect-rows", [](WalkThrough& walk, const Words& words) {
    const ListCtrl* list = walk.Find(words.at(1)).Get<ListCtrl>();
    // Takes the larger count, so a list that has items but no data passes too. No ListCtrl counts
    // as 0 rows. The comparison is by text, so the number must be written plainly, 7 and not 07.
    const auto rows = [list] {
      return std::to_string(list ? std::max(list->DataCount(), list->ItemCount()) : 0);
    };
    if (!walk.WaitUntil([&] { return rows() == words.at(2); })) {
      throw WalkThrough::Failure(words[2] + " rows", rows());
    }
  });
  WalkThrough::AddStep("expect-tip", [](WalkThrough& walk, const Words& words) {
    // The quotes tell an empty tip, shown as "", from the words no tip in the failure.
    std::string seen = "no tip";
    const bool found = walk.WaitUntil([&] {
      for (const UIWindow* window : App::UI()->ShowingWindows()) {
        if (!dynamic_cast<const UITip*>(window)) continue;
        seen = "\"" + WalkThrough::TextOf(*window->Owner()) + "\"";
        if (seen == "\"" + words.at(1) + "\"") return true;
      }
      return false;
    });
    if (!found) throw WalkThrough::Failure("the tip \"" + words[1] + "\"", seen);
  });
  WalkThrough::AddStep("wander", [](WalkThrough& walk, const Words& words) {
    // "wander 200 7" presses 200 times with seed 7. A word that is no number counts as 1, but a
    // missing one makes at() throw.
    const auto number = [&words](size_t i) { return engine::ParseLong(words.at(i)).value_or(1); };
    Wanderer wanderer(walk, static_cast<uint32_t>(number(2)));
    for (int64_t left = number(1); left > 0; --left) wanderer.Press();
  });
}

static void AddGameSteps() {
  // "life 2" begins a game in mode 2, and life alone in mode 1. The user's data is set before
  // UIGame opens, with the guide marked as over so that it doesn't get in the way. The wait ends
  // when the game exists and its round is 0 or more.
  WalkThrough::AddStep("life", [](WalkThrough& walk, const Words& words) {
    const std::string mode = words.size() > 1 ? words[1] : "1";
    constexpr int kGuideIsOver = 601;
    DataSystem& data = *App::Data();
    data.SetUserName("Frost Rowan");
    data.SetUserIcon("1");
    data.SetUserMode(ValueConvert::ToInt(mode));
    data.SetGuideStep(kGuideIsOver);
    walk.Find("UIStart");
    App::UI()->Hide("UIStart");
    App::UI()->Show("UIGame", ";" + mode);
    walk.WaitUntil([] { return FindGame() && FindGame()->Round() >= 0; });
  });
  WalkThrough::AddStep("read", [](WalkThrough& walk, const Words& words) {
    constexpr double kNextMayCome = 0.3;
    // Clears what comes up until no round is going on. Notices go first, adverts are closed, a
    // question gets answer 0, and otherwise the battle is hidden. The wait before each look lets
    // the next window come. "read advert" and "read question" stop with that window open, for a
    // walk that wants to use it.
    while (true) {
      walk.Wait(kNextMayCome);
      if (UIDialog* notice = FindNotice()) {
        notice->OnBtnNeutral();
      } else if (App::UI()->IsShowing("UIShowAds")) {
        if (words.size() > 1 && words[1] == "advert") return;
        App::UI()->Hide("UIShowAds");
      } else if (App::UI()->IsShowing("UIEventChoice")) {
        if (words.size() > 1 && words[1] == "question") return;
        App::UI()->Hide("UIEventChoice");
        Screen::Answer(0);
      } else if (!FindGame() || !FindGame()->IsInRound()) {
        return;
      } else {
        App::UI()->Hide("UIBattle");
      }
    }
  });
  WalkThrough::AddStep("event", [](WalkThrough&, const Words& words) {
    AppUtil::EmitEvent(words.at(1), Args(words.begin() + 2, words.end()));
  });
  WalkThrough::AddStep("happen", [](WalkThrough&, const Words& words) {
    if (!Events().Run(words.at(1))) throw WalkThrough::Failure("the event " + words[1], "none");
  });
  WalkThrough::AddStep("task", [](WalkThrough&, const Words& words) { Tasks().Add(words.at(1)); });
  WalkThrough::AddStep("achieve", [](WalkThrough&, const Words& words) {
    if (AchieveEntry* entry = Achievements().Find(words.at(1))) {
      // Counts the whole target at once, so one step is enough.
      Achievements().Count(*entry, entry->Target());
    }
  });
  WalkThrough::AddStep("set", [](WalkThrough&, const Words& words) {
    EventVarScript::SetValue(words.at(1), words.at(2));
  });
  WalkThrough::AddStep("expect-value", [](WalkThrough& walk, const Words& words) {
    const auto value = [&words] { return EventVarScript::GetValue(words.at(1)); };
    if (!walk.WaitUntil([&] { return value() == words.at(2); })) {
      throw WalkThrough::Failure(words[2], value());
    }
  });
  WalkThrough::AddStep("server", TellServer);
}

static void AddPeopleSteps() {
  WalkThrough::AddStep("gain", [](WalkThrough&, const Words& words) {
    Player::Get().ChangeAttr(words.at(1), ValueConvert::ToInt(words.at(2)));
  });
  WalkThrough::AddStep("use", [](WalkThrough&, const Words& words) {
    const Ref<Thing> thing = Player::Get().things->Find(words.at(1));
    if (!thing) throw WalkThrough::Failure(words[1] + " among the player's things", "none");
    thing->Use(Player::Get());
  });
  WalkThrough::AddStep("follow", [](WalkThrough&, const Words& words) {
    for (Role* role : RolesOf(words)) Player::Get().team->Add(*role);
  });
  WalkThrough::AddStep("bond", [](WalkThrough&, const Words& words) {
    const Bond* bond = std::ranges::find(kBonds, words.at(1), &Bond::name);
    if (bond == std::end(kBonds)) throw WalkThrough::Failure("a bond", words[1]);
    for (Role* role : RolesOf({words.begin() + 1, words.end()})) {
      Relations().Get(*role, Player::Get()).SetKind(bond->his);
      Relations().Get(Player::Get(), *role).SetKind(bond->players);
    }
  });
  WalkThrough::AddStep("feel", [](WalkThrough&, const Words& words) {
    const int32_t feel = ValueConvert::ToInt(words.at(2));
    // His side alone is set: what the player feels for him isn't touched.
    Relations().Get(Role::Get(words.at(1)), Player::Get()).SetFeel(feel);
  });
  WalkThrough::AddStep("fight", [](WalkThrough& walk, const Words& words) {
    const RoleList others = RolesOf(words);
    for (Role* role : others) role->SetAttr("evd", 0);
    // The player stands alone in the first group, without his team, and the callback does nothing
    // with the result.
    const GroupList groups{Make<BattleGroup>(RoleList{&Player::Get()}), Make<BattleGroup>(others)};
    Battles().Start(Make<BattleRecord>(BattleTexts(), groups), [](int32_t) {});
    walk.Find("UIBattle");
  });
}

static void AddPlaceSteps() {
  WalkThrough::AddStep("fly", [](WalkThrough&, const Words& words) {  //
    Game().FlyPlace(words.at(1));
  });
  WalkThrough::AddStep("rule", [](WalkThrough&, const Words& words) {
    Place* place = Place::Find(words.at(1));
    Force* force = place ? Force::Of(*place) : nullptr;
    if (!force) throw WalkThrough::Failure("a place that somebody holds", words[1]);
    Role& player = Player::Get();
    place->members->Join(player);
    Game().FlyPlace(words[1]);
    // The office is read while the old leader still holds it; after SetLeader the player is put in
    // it.
    const int32_t office = force->positions->OfLeader();
    force->SetLeader(player);
    force->positions->Set(office, player.tid);
  });
  WalkThrough::AddStep("stock", [](WalkThrough&, const Words& words) {
    Place::Get(words.at(1)).self->GetRole().things->AddList(words.at(2));
  });
  WalkThrough::AddStep("jail", [](WalkThrough&, const Words& words) {
    Role& role = *RolesOf({words.begin() + 1, words.end()}).at(0);
    // His force is asked for before he leaves home, since it may not be found through him
    // afterwards. It keeps him as a wanderer.
    Force* force = Force::Of(role);
    if (Place* home = Place::Of(role)) home->members->Remove(role);
    if (force) force->members->AddWanderer(role);
    Place::Get(words.at(1)).prison->Add(role);
  });
  WalkThrough::AddStep("take", [](WalkThrough&, const Words& words) {
    Force::Get(words.at(1)).places->Join(Place::Get(words.at(2)));
  });
  WalkThrough::AddStep("attack", [](WalkThrough&, const Words& words) {
    Place& place = Place::Get(words.at(1));
    // "attack 3 5 900" sends those present in place 3, but for the player's team, against place 5.
    // The word 900 goes into four attributes; without it they stay as they are, while speed
    // becomes 1000 either way.
    RoleList army;
    for (const PlaceMember* member : place.members->Present()) {
      if (!Player::InTeam(member->GetRole())) army.push_back(&member->GetRole());
    }
    if (army.empty()) throw WalkThrough::Failure("somebody in place " + words[1], "nobody");
    for (Role* role : army) {
      if (Force* force = Force::Of(place)) force->commands->EndOf(*role);  // what he was out for
      role->SetAttr("speed", 1000);
      for (const char* key : {"atk", "atk_m", "def", "def_m"}) {
        if (words.size() > 3) role->SetAttr(key, ValueConvert::ToInt(words[3]));
      }
    }
    place.commands->FightPlace(army, Place::Get(words.at(2)));
  });
}

void AddWalkSteps() {
  // Set before a walk looks up its first path, since paths name the items of lists by number.
  WalkThrough::nameOf = NameOf;
  AddWindowSteps();
  AddGameSteps();
  AddPeopleSteps();
  AddPlaceSteps();
  AddDungeonSteps();
}
