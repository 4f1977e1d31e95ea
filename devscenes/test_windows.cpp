// Windows that try what the framework gives them: buttons that call by name, and bindings.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app_util.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/observable_list.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

namespace {

class UITestCtrl : public UIWindow {
 public:
  // One handler can serve many buttons, because it asks which object is selected instead of being
  // told. With nothing selected the name stays empty.
  void OnButtonCtrl() {
    const engine::SceneObject* selected = UISystem::CurrentSelectedSceneObject();
    Log::Info("this is " + (selected ? selected->Name() : ""));
  }

 private:
  void UpdateLogic() override {
    if (AppUtil::ButtonDown("Fire1")) Log::Info("Fire1 down");
  }
};
const auto ctrlType = engine::Register<UITestCtrl, UIWindow>("FrameworkTest.UITestCtrl")
                          .Methods<&UITestCtrl::OnButtonCtrl>();

// Adds nothing to UIWindow but a registered name of its own.
class UITestFW : public UIWindow {};
const auto windowType = engine::Register<UITestFW, UIWindow>("UITestFW");

class UITestFramework : public UIWindow {};
const auto frameworkType = engine::Register<UITestFramework, UIWindow>("UITestFramework");

class VMTestFWItem : public DataContext {
 public:
  const std::string& Name() const { return name_; }
  void SetName(const std::string& name) {
    // Stored before PC runs, so that whoever reads Name() because of it gets the new text. The
    // string has to be the name of the property as it is registered below.
    name_ = name;
    PC("Name");
  }
  // Carries the name of the row, so the log tells which of the rows was pressed.
  void CmdTest() { Log::Info("this is VMTestFWItem.CmdTest-" + name_); }

 private:
  std::string name_;
};
const auto itemType = engine::Register<VMTestFWItem, DataContext>("VMTestFWItem")
                          .Property<&VMTestFWItem::Name, &VMTestFWItem::SetName>()
                          .Methods<&VMTestFWItem::CmdTest>();

class VMTestFW : public ViewModelBase {
 public:
  using Rows = ObservableList<Ref<VMTestFWItem>>;

  const std::string& Name() const { return name_; }
  void SetName(const std::string& name) {
    name_ = name;
    PC("Name");
  }
  // Hands out the list itself behind its interface, so rows added later are seen by those who
  // already hold it.
  Ref<IObservableList> Items() const { return items_; }

  void CmdTest() { Log::Info("this is CmdTest"); }

  void OnViewShow(const Value& param) override {
    ViewModelBase::OnViewShow(param);
    SetName("this is Name");
    for (int i = 0; i < 3; ++i) {
      const Ref<VMTestFWItem> row = Make<VMTestFWItem>();
      // The row joins the list while still unnamed and gets its name, "0" to "2", afterwards. So
      // the name arrives as a change to a row that is already listed, which tries the binding of a
      // single row as well as that of the list.
      items_->Add(row);
      row->SetName(std::to_string(i));
    }
  }

 private:
  std::string name_;
  // The reference is const: the contents change, but the list is not exchanged for another, which
  // is why Items has no setter and no PC.
  const Ref<Rows> items_ = Make<Rows>();
};
const auto type = engine::Register<VMTestFW, ViewModelBase>("VMTestFW")
                      .Property<&VMTestFW::Name, &VMTestFW::SetName>()
                      .Properties<&VMTestFW::Items>()
                      .Methods<&VMTestFW::CmdTest>();

}  // namespace
