// A bound list that grows by a thousand rows at a press, and stays quick.
#include "engine/core/register.h"
#include "engine/ui/debug_gui.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/observable_list.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/lists/list_ctrl.h"

namespace {

// Offers an observable list to a bound list control and changes it through debug buttons. SetData
// appends items and Clear empties the list, while the control is addressed directly only for
// UpdateSize. An item that is to be removed finds the list through the static active, which Init
// sets, so Init must have run before rows can remove themselves.
class TestListCtrlOpt : public ViewModelBase {
 public:
  class VMItem : public DataContext {
   public:
    const std::string& Name() const { return name_; }
    void SetName(const std::string& name) {
      name_ = name;
      PC("Name");
    }
    void Remove() {
      // The reference is weak: once the view model is gone, the call does nothing.
      if (active) active->items_->Remove(Ref<VMItem>(this));
    }

   private:
    std::string name_;
  };

  static inline Weak<TestListCtrlOpt> active;
  Weak<ListCtrl> list;

  Ref<IObservableList> Items() const { return items_; }

  void Init() override {
    ViewModelBase::Init();
    active = this;
  }

 private:
  void UpdateLogic() override {
    using engine::DebugGui;
    const auto pressed = [](float top, std::string_view text) {
      // Given as two corners, so each button is 150 wide and 50 high.
      return DebugGui::Button({{10, top}, {160, top + 50}}, text);
    };
    // All four are called before any result is used, since a button is drawn by its call. An early
    // return would make those below it vanish for that frame.
    const bool nothing = pressed(100, "zzz");
    const bool size = pressed(200, "UpdateSize");
    const bool more = pressed(500, "SetData");
    const bool none = pressed(600, "Clear");
    if (nothing) return;
    if (size) return list->UpdateSize();
    if (more) return SetData();
    if (none) items_->Clear();
  }

  void SetData() {
    // Adds to what is there: two presses give 2000 rows, with the names 1 to 1000 twice.
    for (int i = 1; i <= 1000; ++i) {
      const Ref<VMItem> item = Make<VMItem>();
      item->SetName(std::to_string(i));
      items_->Add(item);
    }
  }

  // The list itself is never exchanged, only its contents, so whoever got it from Items keeps the
  // right one.
  const Ref<ObservableList<Ref<VMItem>>> items_ = Make<ObservableList<Ref<VMItem>>>();
};
const auto itemType =
    engine::Register<TestListCtrlOpt::VMItem, DataContext>("TestListCtrlOpt.VMItem")
        .Property<&TestListCtrlOpt::VMItem::Name, &TestListCtrlOpt::VMItem::SetName>()
        .Methods<&TestListCtrlOpt::VMItem::Remove>();
const auto type = engine::Register<TestListCtrlOpt, ViewModelBase>("TestListCtrlOpt")
                      .Fields<&TestListCtrlOpt::list>()
                      .Properties<&TestListCtrlOpt::Items>();

}  // namespace
