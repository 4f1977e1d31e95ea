// What a force's people are under way for; its leader can call them back.
#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/mover.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"
#include "ui/framework/binding/bound.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/observable_list.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// Named ahead because a row points back to its list; CmdRemove is defined at the end, where the
// class is complete.
class VMForceCmd;

// One command as the view sees it. It carries the command and the list it came from, so that a
// click can be handed on to Cancel.
class CommandRow : public DataContext {
 public:
  Bound<std::string> Name{*this, "Name"};
  Bound<std::string> Rounds{*this, "Rounds"};  // that are left until he is there
  void CmdRemove();

  // Keeps the command alive after it has ended, so that Cancel can still ask whether the force has
  // it.
  Ref<PlaceCmd> command;
  // Weak, because the list already owns its rows and a Ref back would keep both alive for good.
  Weak<VMForceCmd> list;
};
const auto rowType = engine::Register<CommandRow, DataContext>("VMForceCmd.VMItem")
                         .Fields<&CommandRow::Name, &CommandRow::Rounds>()
                         .Methods<&CommandRow::CmdRemove>();

// Its parameter is the force's id.
class VMForceCmd : public ViewModelBase {
 public:
  Bound<bool> Nobody{*this, "Nobody"};  // is under way
  Ref<IObservableList> Items() const { return items_; }

  void Init() override {
    ViewModelBase::Init();
    for (const char* event : {"cmd_add", "cmd_rm"}) {
      // Commands of other forces call this too; it then rebuilds the same rows, or does nothing
      // while no force is set.
      Handle(event, Hears(this, &VMForceCmd::Refresh));
    }
  }
  void OnViewShow(const Value& param) override {
    GameHelper::PopIn(*View()->Owner());
    force_ = Force::Find(engine::ToText(param));
    Refresh();
  }
  void OnViewHide() override { force_ = nullptr; }

  // Asks first; the command may have come to its end meanwhile.
  void Cancel(const Ref<PlaceCmd>& command) {
    // Anybody may look at the list, but only the player who leads the force gets the question.
    if (!force_ || force_->LeaderId() != kPlayerId) return;
    constexpr size_t kMostNames = 4;
    Screen::Ask({.text = F(5222, {GameText::People(command->Followers(), kMostNames)}),
                 .no = "",
                 .onYes = [command, force = force_] {
                   // Runs when the question is answered, perhaps much later: the force may be gone
                   // or the command finished, and then nothing is ended and no tip is shown.
                   if (!force || !force->commands->Has(*command)) return;
                   force->commands->End(*command);
                   Screen::Tip(3838);
                 }});
  }

 private:
  void Refresh() {
    if (!force_) return;
    items_->Clear();
    for (const Ref<PlaceCmd>& command : force_->commands->All()) {
      const Role* leader = command->FindLeader();
      // A command whose leader can't be found gets no row, so Nobody can be true although the
      // force still has commands.
      if (!leader) continue;
      const Ref<CommandRow> row = Make<CommandRow>();
      row->command = command;
      row->list = Weak<VMForceCmd>(this);
      row->Name = F(78624, {leader->Name(), command->Text()});
      // Without a mover on the map the rounds stay blank.
      if (const Mover* mover = World().FindMover(*leader)) {
        row->Rounds = F(76205, {mover->RoundsLeft()});
      }
      items_->Add(row);
    }
    Nobody = items_->Count() == 0;
  }

  // The same list object serves for the whole life of the view model; Refresh changes only its
  // contents, so whoever got it from Items() keeps seeing the current rows.
  const Ref<ObservableList<Ref<CommandRow>>> items_ = Make<ObservableList<Ref<CommandRow>>>();
  Weak<Force> force_;
};
const auto type = engine::Register<VMForceCmd, ViewModelBase>("VMForceCmd")
                      .Fields<&VMForceCmd::Nobody>()
                      .Properties<&VMForceCmd::Items>();

void CommandRow::CmdRemove() {
  if (list) list->Cancel(command);
}

}  // namespace
