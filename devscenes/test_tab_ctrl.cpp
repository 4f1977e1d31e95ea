// Tabs whose pages are found by a script.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/common_util.h"
#include "framework/core/hears.h"
#include "ui/framework/lists/tab_ctrl.h"

namespace {

class TestTabCtrl : public engine::Script {
 public:
  Weak<TabCtrl> tabCtrl;

 protected:
  void OnStarted() override {
    // Drops the pages set beforehand, so that the numbers of the tabs follow the children of
    // "page" in the order ChildObjects gives them.
    tabCtrl->pages.clear();
    for (engine::SceneObject* page : CommonUtil::ChildObjects(Owner()->FindChild("page"))) {
      tabCtrl->pages.push_back(page);
    }
    // Comes before the first selection, so that a change announced by SetCurSel would reach the
    // log too.
    tabCtrl->onSelectChanged.Add(Hears(this, &TestTabCtrl::OnSelectChanged));
    tabCtrl->SetCurSel(0);
    tabCtrl->ShowPage(0, true);
  }

 private:
  void OnSelectChanged(int page) {
    // The value belongs to the class, not to one tab control, so it is read here, while the change
    // is being told.
    Log::Info("tab sel:" + std::to_string(page) + ", " +
              (TabCtrl::currentValue ? "True" : "False"));
  }
};
const auto type =
    engine::Register<TestTabCtrl, engine::Script>("TestTabCtrl").Fields<&TestTabCtrl::tabCtrl>();

}  // namespace
