// A step of the new player's guide: a frame around what he is to use, and what it is good for.
// Nothing else can be pressed meanwhile.
#include <algorithm>
#include <typeinfo>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/rect.h"
#include "engine/ui/scroll_view.h"
#include "framework/core/app.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/core/screen_windows.h"
#include "game/log/guide_step.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "ui/framework/binding/bound.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

namespace {

// ---- what a step points at ----

// Among those who can be met, or who expect the player.
engine::Rect* RowOf(ListCtrl& list, std::string_view roleId) {
  for (int i = 0; i < list.DataCount(); ++i) {
    const Value& entry = list.Data()[static_cast<size_t>(i)];
    const auto* appoint = entry.As<AppointRecord>();
    const Role* role = appoint ? appoint->FindRole() : entry.As<Role>();
    if (role && role->tid == roleId) return CommonUtil::GetChild<engine::Rect>(list.Get(i), "btn");
  }
  return nullptr;
}

engine::Rect* FindTarget(const GuideStepRecord& step) {
  const std::vector<std::string> windows = step.WindowNames(), path = step.TargetPath();
  if (windows.empty() || path.empty() || !App::UI()) return nullptr;
  const UIWindow* window = App::UI()->GetWindow(windows[0]);
  const engine::SceneObject* node =
      window ? CommonUtil::GetChild(window->Owner(), path[0], true) : nullptr;
  if (node && path.size() > 1) {
    node = node->FindPath(engine::text::Join({path.begin() + 1, path.end()}, "/"));
  }
  if (!node) return nullptr;
  const std::string_view roleId = step.RoleId();
  return roleId.empty() ? node->GetRect() : RowOf(*node->Get<ListCtrl>(), roleId);
}

const bool isFilled = [] {
  Screen::guideTarget = &FindTarget;
  return true;
}();

// ---- the window ----

class VMGuide : public ViewModelBase {
 public:
  Bound<std::string> Tip{*this, "Tip"}, Title{*this, "Title"};
  Bound<bool> ShowTip{*this, "ShowTip"}, ShowTitle{*this, "ShowTitle"};

  // ---- parts, from the template ----
  Weak<engine::Rect> mask, effect;
  Weak<engine::SceneObject> btnHide;    // takes a touch anywhere when there is nothing to use
  std::vector<Weak<engine::Rect>> pos;  // where the tip can stand
  Weak<engine::Rect> tranTip;

  void OnViewShow(const Value& param) override {
    ViewModelBase::OnViewShow(param);
    step_ = param.As<GuideStepRecord>();
    if (!step_ || !step_->Row()) return;
    const JsonObject& row = *step_->Row();
    Highlight(step_->FindTarget());
    SetTip(ConfigText::ResolveText(row.Text("tip")), static_cast<size_t>(row.Int("tip_pos")),
           ConfigText::ResolveText(row.Text("title")));
  }

  // The story of a life may cover it.
  void OnViewHide() override {
    ViewModelBase::OnViewHide();
    if (step_) step_->PutAway();
  }

  // What was pressed has its effect first: the next step may point into the window that opens.
  void CmdTest() { StartTask(EndStep(), "end"); }

  // Reads on. What is to be used can wait: then the guide goes on as after a break. A step that can
  // be taken up again stays away until there is one.
  void GoBack() {
    if (btnHide->IsActive()) return CmdTest();
    step_ = nullptr;
    View()->Hide();
    DataSystem::hooks.guide.init();
  }

 private:
  void Highlight(engine::Rect* target) {
    btnHide->SetActive(!target);
    mask->Owner()->SetActive(target);
    effect->Owner()->SetActive(target && step_->IsEffect());
    if (!target) return;
    ScrollTo(*target);
    mask->Match(*target);
    effect->Match(*target);
  }

  void SetTip(const std::string& tip, size_t place, const std::string& title) {
    ShowTip = !tip.empty();
    Tip = tip;
    ShowTitle = !title.empty();
    Title = title;
    if (place < pos.size()) tranTip->SetAnchoredPosition(pos[place]->AnchoredPosition());
  }

  // A row may lie below the end of its list, and only get there after a frame.
  static void ScrollTo(const engine::Rect& target) {
    for (engine::SceneObject* at = target.Owner(); at; at = at->Parent()) {
      if (engine::ScrollView* list = at->Get<engine::ScrollView>()) return list->ScrollTo(target);
    }
  }

  // News are read first, and an advert is watched or declined.
  static bool IsMessageOpen() {
    if (App::UI()->IsShowing("UIShowAds")) return true;
    return std::ranges::any_of(App::UI()->ShowingWindows(), [](const UIWindow* window) {
      return window && typeid(*window) == typeid(UIDialog);
    });
  }

  // The target may move, and come a little later than its window.
  void UpdateLogic() override {
    if (View()) View()->Render(!IsMessageOpen());
    if (step_ && step_->Showing() && step_->IsEffect()) Highlight(step_->FindTarget());
  }

  Task<> EndStep() {
    const Ref<GuideStepRecord> step = step_;
    co_await EndOfFrame();
    if (step) App::Data()->GuideEnd(static_cast<int32_t>(engine::ParseLong(step->tid).value_or(0)));
  }

  Ref<GuideStepRecord> step_;
};
const auto type = engine::Register<VMGuide, ViewModelBase>("VMGuide")
                      .Fields<&VMGuide::Tip, &VMGuide::Title, &VMGuide::ShowTip,
                              &VMGuide::ShowTitle, &VMGuide::mask, &VMGuide::effect,
                              &VMGuide::btnHide, &VMGuide::pos, &VMGuide::tranTip>()
                      .Methods<&VMGuide::CmdTest>();

class UIGuide : public UIWindow {
 public:
  void OnCancel() override { Owner()->Get<VMGuide>()->GoBack(); }
};
const auto windowType = engine::Register<UIGuide, UIWindow>("UIGuide");

}  // namespace
