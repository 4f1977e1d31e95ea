/*
 * Makes a scroll view come to rest on whole pages. The size of the content divided by that of a
 * page gives the number of pages, and a chosen page is kept as a normalised target position.
 * SetCurPage, the wheel and the end of a drag set this target, and UpdateLogic glides towards it.
 * Listeners hear of a new page once the target stands for it, not when the glide arrives. Pages
 * have to be counted before one can be chosen, so SetCurPage runs Setup itself.
 */
#include "ui/framework/lists/page_ctrl.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/core/time.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"
#include "engine/ui/register_ui.h"
#include "engine/ui/scroll_view.h"
#include "ui/framework/binding/describe.h"
#include "ui/framework/lists/settled_size.h"

using engine::SceneObject;
using engine::Vec2;

static const auto type =
    engine::Register<PageCtrl, BaseCtrl>("PageCtrl")
        .Fields<&PageCtrl::scrollRect, &PageCtrl::initPageSize, &PageCtrl::moveSpeed,
                &PageCtrl::sensitivity, &PageCtrl::onPage>()
        .Property<&PageCtrl::Value, &PageCtrl::SetValue>()
        .Properties<&PageCtrl::Click>()
        .Static("ValueProperty", &PageCtrl::ValueProperty)
        .Static("ClickProperty", &PageCtrl::ClickProperty);

const Ref<DependencyProperty> PageCtrl::ValueProperty = Describe<int>("Value");
const Ref<DependencyProperty> PageCtrl::ClickProperty = Describe<void>("Click");

PageCtrl::PageCtrl()
    : EventReceiver(
          {engine::EventKind::BeginDrag, engine::EventKind::EndDrag, engine::EventKind::Scroll}) {}

void PageCtrl::Init() {
  BaseCtrl::Init();
  if (!scrollRect) scrollRect = Owner()->Get<engine::ScrollView>();
}

void PageCtrl::Active() {
  BaseCtrl::Active();
  Setup();
}

SceneObject* PageCtrl::Content() const {
  const engine::Rect* content = scrollRect ? scrollRect->Content() : nullptr;
  return content ? content->Owner() : nullptr;
}

SceneObject* PageCtrl::PageObject(int page) const {
  const SceneObject* content = Content();
  return content ? content->Child(page) : nullptr;
}

bool PageCtrl::Enabled() const { return scrollRect && scrollRect->IsEnabled(); }
void PageCtrl::SetEnabled(bool on) {
  if (scrollRect) scrollRect->SetEnabled(on);
}

// ---- measures ----

// A window may choose a page while it opens, so the first count can't wait for the layout.
void PageCtrl::Setup() {
  // Active and SetCurPage both come here, in either order; the first call does the work.
  if (std::exchange(setup_, true)) return;
  UpdatePageSize();
  UpdateTotal();
  if (const SceneObject* content = Content()) engine::Layout::RebuildNow(*content->GetRect());
  CountPages();
}

void PageCtrl::UpdatePageSize() {
  const Vec2 own = SettledSize(engine::Rect::Of(*Owner()));
  pageSize_ = {initPageSize.x == -1 ? own.x : initPageSize.x,
               initPageSize.y == -1 ? own.y : initPageSize.y};
  // target_ starts with y at 1, the top row. Without pages in that direction SetCurPage uses 0,
  // and this matches it.
  if (pageSize_.y == 0) target_.y = 0;
}

void PageCtrl::UpdateTotal() {
  SizePages();
  // The flag stays set until the count is done, so several calls within a frame start one task.
  if (!std::exchange(updateTotal_, true)) StartTask(UpdateTotalCo());
}

// A page that doesn't say how large it is fills the view.
void PageCtrl::SizePages() {
  const Vec2 own = engine::Rect::Of(*Owner()).Size();
  for (SceneObject* page : CommonUtil::ChildObjects(Content())) {
    engine::LayoutElement* element = page->GetOrAdd<engine::LayoutElement>();
    if (element->PreferredWidth() < 0) {
      // In a direction without pages pageSize_ is 0, and the control's own size serves instead.
      element->SetPreferredWidth(pageSize_.x > 0 ? pageSize_.x : own.x);
    }
    if (element->PreferredHeight() < 0) {
      element->SetPreferredHeight(pageSize_.y > 0 ? pageSize_.y : own.y);
    }
  }
}

Task<> PageCtrl::UpdateTotalCo() {
  co_await EndOfFrame();
  CountPages();
  updateTotal_ = false;
}

void PageCtrl::CountPages() {
  const SceneObject* content = Content();
  if (!content) return;
  const Vec2 size = CommonUtil::RectSize(content->GetRect());
  // Content 1500 wide with pages of 500 makes 3. A direction without pages keeps its initial total
  // of 1, so the product in TotalPage still holds.
  if (pageSize_.x > 0) pageTotal_.x = size.x / pageSize_.x;
  if (pageSize_.y > 0) pageTotal_.y = size.y / pageSize_.y;
}

int PageCtrl::TotalPageX() const { return engine::Round(pageTotal_.x); }
int PageCtrl::TotalPageY() const { return engine::Round(pageTotal_.y); }

// ---- choosing ----

// Where the page of that number stands between the first and the last one.
static float Share(int index, int count) {
  // Of 5 pages, number 2 stands at 2 / 4 = 0.5. A single page stands at 0, which also avoids a
  // division by zero.
  return count > 1 ? static_cast<float>(index) / static_cast<float>(count - 1) : 0;
}

void PageCtrl::SetCurPage(int page, bool move) {
  Setup();
  const int columns = TotalPageX();
  const int rows = TotalPageY();
  page = std::clamp(page, 0, std::max(0, TotalPage() - 1));
  // Rows count from the top, while the normalised y is 1 there, so the row is turned round. With 3
  // columns and 2 rows, page 4 is column 1 of row 1 and gives (0.5, 0); page 1 gives (0.5, 1).
  // Without columns the remainder could not be taken.
  target_ = columns == 0 ? Vec2()
                         : Vec2{Share(page % columns, columns),
                                rows > 1 ? Share(rows - 1 - page / columns, rows) : 0};
  if (!move && scrollRect) scrollRect->SetNormalizedPosition(target_);
}

int PageCtrl::GetCurPage() const {
  const auto index = [](float share, int count) {
    return engine::Round(share * static_cast<float>(count - 1));
  };
  // Undoes the sum in SetCurPage: with 3 columns and 2 rows, (0.5, 0) gives column 1 and row 2 - 1
  // - 0 = 1, so page 1 + 1 * 3 = 4. It reads the target, so the answer is the same throughout a
  // glide.
  const int column = pageSize_.x != 0 ? index(target_.x, TotalPageX()) : 0;
  const int row = pageSize_.y != 0 ? TotalPageY() - 1 - index(target_.y, TotalPageY()) : 0;
  return column + row * TotalPageX();
}

int PageCtrl::Value() const { return engine::ToInt(GetProperty(*ValueProperty)); }

void PageCtrl::SetValue(int page) {
  // Ends the circle with UpdateLogic, which reports a page chosen here by calling back with the
  // same number.
  if (page == Value()) return;
  SetProperty(*ValueProperty, page);
  SetCurPage(page, true);
}

// ---- moving ----

void PageCtrl::OnBeginDrag(engine::PointerData& data) {
  if (data.dragging && data.dragObject != Owner()) return;  // it was handed on
  dragging_ = true;
  if (scrollRect) startDragPosition_ = scrollRect->NormalizedPosition();
}

// A notch of the wheel turns a page.
void PageCtrl::OnScroll(engine::PointerData& data) {
  const float way = data.scroll.x - data.scroll.y;
  // A step before the first page or past the last one is clamped by SetCurPage.
  if (way != 0) SetCurSel(CurSel() + (way > 0 ? 1 : -1));
}

void PageCtrl::OnEndDrag(engine::PointerData& data) {
  dragging_ = false;
  MoveToNear();
}

void PageCtrl::MoveToNear() {
  if (!scrollRect) return;
  Vec2 position = scrollRect->NormalizedPosition();
  // The swing is added to where the drag was let go. With 3 pages, a drag from 0 to 0.2 and a
  // sensitivity of 1 give 0.4, which rounds to page 1; without it 0.2 rounds back to page 0.
  if (sensitivity > 0) position = position + (position - startDragPosition_) * sensitivity;
  const auto nearest = [](float position, int count, float size) {
    if (size <= 0 || count < 2) return 0.0f;
    const int index = engine::Round(position * static_cast<float>(count - 1));
    // The view may be pulled past an end, or the swing may reach beyond it.
    return std::clamp(Share(index, count), 0.0f, 1.0f);
  };
  target_ = {nearest(position.x, TotalPageX(), pageSize_.x),
             nearest(position.y, TotalPageY(), pageSize_.y)};
}

static bool IsNear(Vec2 a, Vec2 b) {
  constexpr float kNear = 0.0001f;
  return std::abs(a.x - b.x) <= kNear && std::abs(a.y - b.y) <= kNear;
}

bool PageCtrl::Moving() const {
  return scrollRect && !IsNear(scrollRect->NormalizedPosition(), target_);
}

void PageCtrl::Glide() {
  if (dragging_ || TotalPage() <= 0 || !Moving()) return;
  const Vec2 position = scrollRect->NormalizedPosition();
  // A share of the way that is left, so the glide slows down as it nears the page: 0.02 seconds at
  // a speed of 4 cover 0.08 of it. The limit of 1 keeps a long frame from overshooting.
  const float share = std::min(1.0f, engine::Time::RealDelta() * moveSpeed);
  const Vec2 next = position + (target_ - position) * share;
  // Close by, it lands exactly on the target, and Moving then ends the glide.
  scrollRect->SetNormalizedPosition(IsNear(next, target_) ? target_ : next);
}

void PageCtrl::UpdateLogic() {
  if (const SceneObject* content = Content()) {
    const Vec2 size = content->GetRect()->Size();
    if (std::exchange(lastContentSize_, size) != size) UpdateTotal();
  }
  Glide();
  const int page = GetCurPage();
  if (std::exchange(lastPage_, page) == page) return;
  // After a drag or a turn of the wheel, Value still gives the former page while these listeners
  // run. Click reads Value too, so its change is announced last.
  onPage.Invoke(Owner(), {page});
  SetValue(page);
  PC(ClickProperty->propertyName);
}
