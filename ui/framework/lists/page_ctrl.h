// Pages side by side or one below the other: a drag moves on to the next one.
//
//   <Pager name="guide"> <Row> <Group> … </Group> <Group> … </Group> </Row> </Pager>
#pragma once

#include "engine/core/geometry.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"

namespace engine {
class ScrollView;
}

class PageCtrl : public BaseCtrl, public engine::EventReceiver {
 public:
  PageCtrl();

  // ---- settings ----
  Weak<engine::ScrollView> scrollRect;  // none: the one on the same object
  // -1: as large as the control. A direction of 0 has no pages.
  engine::Vec2 initPageSize{-1, 0};
  float moveSpeed = 4;           // the share of the way that it glides in a second
  float sensitivity = 0;         // how far the swing of a drag carries
  engine::TemplateEvent onPage;  // with the number of the page; the first one is not told of

  // ---- the page that it stands at or glides to, row by row from the top left ----
  int CurSel() const { return GetCurPage(); }
  void SetCurSel(int page) { SetCurPage(page, true); }
  virtual void SetCurPage(int page, bool move);  // glides, or jumps at once
  virtual int GetCurPage() const;
  int Value() const;  // the page told of last
  void SetValue(int page);
  ::Value Click() const { return Value(); }
  static const Ref<DependencyProperty> ValueProperty;
  static const Ref<DependencyProperty> ClickProperty;

  int TotalPageX() const;
  int TotalPageY() const;
  int TotalPage() const { return TotalPageX() * TotalPageY(); }
  template <class T>
  T* GetPage(int page) const {
    const engine::SceneObject* object = PageObject(page);
    return object ? object->Get<T>() : nullptr;
  }

  bool Enabled() const;  // whether the player can move it
  void SetEnabled(bool on);
  bool Moving() const;

  void OnBeginDrag(engine::PointerData& data) override;
  void OnEndDrag(engine::PointerData& data) override;
  void OnScroll(engine::PointerData& data) override;
  void Init() override;
  void Active() override;

 private:
  void Setup();
  void UpdatePageSize();
  void SizePages();
  void UpdateTotal();
  Task<> UpdateTotalCo();
  void CountPages();
  void MoveToNear();
  void Glide();
  void UpdateLogic() override;
  engine::SceneObject* Content() const;
  engine::SceneObject* PageObject(int page) const;

  engine::Vec2 target_{0, 1};  // the normalised position of the chosen page
  engine::Vec2 pageTotal_{1, 1};
  engine::Vec2 pageSize_{-1, 0};
  engine::Vec2 startDragPosition_;
  engine::Vec2 lastContentSize_;
  int lastPage_ = 0;
  bool dragging_ = false;
  bool setup_ = false;
  bool updateTotal_ = false;  // a count is due at the end of the frame
};
