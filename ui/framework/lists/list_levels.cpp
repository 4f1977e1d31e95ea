// How lists make do with fewer items than they have entries.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "engine/ui/rect.h"
#include "engine/ui/scroll_view.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/settled_size.h"

using engine::Area;
using engine::Rect;
using engine::Vec2;

void ListCtrl::AfterUpdateLogic() {
  if (optimize == OptimizeLevel::None) return Script::OnAfterFrame();  // not called again
  optimize == OptimizeLevel::Level1 ? UpdateVisibleItem() : CheckUpdateView();
}

// ---- Level1: all items, made one by one, and empty while they are out of view ----

void ListCtrl::StartCreateAll() {
  // A run that is still going takes in new entries by itself, as its loop reads DataCount anew
  // each time. A new one starts only when creating_ is unset or its task is gone.
  const bool isRunning = creating_ && HasTask("CreateAllCo");
  creating_ = true;
  if (!isRunning) StartTask(CreateAllCo(), "CreateAllCo");
}

// The item itself stays, or the layout would close its place.
static void ShowItem(const ListCtrl::Node& object, bool shown) {
  if (ListCtrl::Node* content = object.Child(0)) content->SetActive(shown);
}

Task<> ListCtrl::CreateAllCo() {
  while (ItemCount() < DataCount()) {
    // Held weakly, since the item may be destroyed during the wait for the end of the frame.
    const Weak<Node> item(Add(0));
    if (!item) break;
    co_await EndOfFrame();
    if (item) ShowItem(*item, IsItemVisible(*item));
  }
  creating_ = false;
}

bool ListCtrl::IsItemVisible(const Node& object) const {
  const Area view = Rect::Of(*Owner()).WorldArea();
  const Area item = object.GetRect()->WorldArea();
  // Areas that merely touch count as visible.
  return item.max.x >= view.min.x && item.min.x <= view.max.x && item.max.y >= view.min.y &&
         item.min.y <= view.max.y;
}

void ListCtrl::UpdateVisibleItem() {
  const engine::Vec3 position = Container().LocalPosition();
  const bool isDirty = std::exchange(updateVisibleDirty_, false);
  // The areas compared below come from the layout, so it has to be rebuilt before the items are
  // judged.
  if (isDirty) engine::Layout::RebuildNow(ContainerRect());
  if (std::exchange(lastPos_, position) == position && !isDirty) return;
  for (const Node* object : Items()) ShowItem(*object, IsItemVisible(*object));
}

// ---- Level2: measures ----

Vec2 ListCtrl::ViewSize() const {
  const engine::ScrollView* view = Owner()->Get<engine::ScrollView>();
  return view ? CommonUtil::RectSize(view->Viewport()) : Vec2();
}

// The first item is made for it, and parked.
Vec2 ListCtrl::GetItemSize(int type) {
  const Rect& around = ContainerRect();
  if (direction == ListDirection::Grid) {
    const engine::GridLayout* grid = dynamic_cast<engine::GridLayout*>(around.parts.layout.get());
    if (grid) return grid->CellSize();
  }
  if (itemSize_ != Vec2()) return itemSize_;
  Node* item = MakeItem(type);
  if (!item) {
    Log::Error("GetItemSize[" + std::to_string(type) + "] not found.");
    return {1, 1};
  }
  Rect& rect = Rect::Of(*item);
  // Across its direction an item gets the container's extent; only its length along the list is
  // asked of the layout.
  const Vec2 size =
      VerticalAlign() ? Vec2{around.Width(), engine::Layout::PreferredHeight(rect, around.Width())}
                      : Vec2{engine::Layout::PreferredWidth(rect), around.Height()};
  item->SetActive(false);
  return size;
}

Vec2 ListCtrl::GetItemSpacing() {
  if (const engine::LayoutGroup* layout = ContainerRect().parts.layout) return layout->Spacing();
  Log::Error("GetItemSpacing but LayoutGroup not found.");
  return {};
}

int ListCtrl::ItemsInLine() {
  if (direction != ListDirection::Grid) return 1;
  // The last item in a line has no spacing after it, so one spacing is added to the width: with
  // 320 wide, cells of 100 and spacing of 10, 330 / 110 gives 3, where 320 / 110 would give 2. The
  // result is at least 1, because other methods divide by it.
  const float step = std::max(1.0f, itemSize_.x + itemSpacing_.x);
  return std::max(1, engine::Floor((ContainerRect().Width() + itemSpacing_.x) / step));
}

void ListCtrl::UpdateSize() {
  // The order matters: ItemsInLine reads the size and spacing that are set just before it.
  itemSize_ = GetItemSize(0);
  itemSpacing_ = GetItemSpacing();
  itemsInLine_ = ItemsInLine();
  // Rounds up, so that a line begun counts as a whole one: 10 entries with 3 in a line make (10 +
  // 2) / 3 = 4 lines. With a size of 50 and spacing of 10 along the list, the length is 4 * 60 -
  // 10 = 230.
  const int lines = (DataCount() + itemsInLine_ - 1) / itemsInLine_;
  const float step = Along(itemSize_) + Along(itemSpacing_);
  const float length = lines > 0 ? static_cast<float>(lines) * step - Along(itemSpacing_) : 0;
  Rect& rect = ContainerRect();
  rect.SetSize(VerticalAlign() ? Vec2{rect.Width(), length} : Vec2{length, rect.Height()});

  // It may have become shorter than it was scrolled.
  const float beyond = Scrolled() - std::max(0.0f, length - Along(ViewSize()));
  if (beyond <= 0) return;
  // Scrolling on raises y in a vertical list but lowers x in a sideways one, hence the opposite
  // signs. With a length of 230, a view of 100 and 200 scrolled, the limit is 130, so the
  // container goes back by 70.
  const engine::Vec3 back =
      VerticalAlign() ? engine::Vec3{0, -beyond, 0} : engine::Vec3{beyond, 0, 0};
  container->SetLocalPosition(container->LocalPosition() + back);
}

// How far the start of the content has moved out of the view.
float ListCtrl::Scrolled() {
  const Rect& content = ContainerRect();
  const Rect* view = content.ParentRect();
  if (!view) return 0;
  const engine::Vec3 position = container->LocalPosition();
  return VerticalAlign() ? position.y + content.LocalArea().max.y - view->LocalArea().max.y
                         : view->LocalArea().min.x - position.x - content.LocalArea().min.x;
}

// ---- Level2: what is in view ----

ListCtrl::View ListCtrl::GetView() {
  // A step of at least 1 keeps the divisions below valid. With a step of 60, 130 scrolled, a view
  // of 200 and 2 items in a line, the start is 2 * 2 = 4 and the count 4 * 2 = 8.
  const float step = std::max(1.0f, Along(itemSize_) + Along(itemSpacing_));
  return {std::max(0, engine::Floor(Scrolled() / step)) * itemsInLine_,
          engine::Ceil(Along(ViewSize()) / step) * itemsInLine_};
}

// With some more on both sides.
ListCtrl::View ListCtrl::GetViewCache() {
  const View view = GetView();
  const int more = optimizeCache * itemsInLine_;
  // With start 4, count 8, one more line of 2 on each side and 20 entries, this gives start 2 and
  // count 12. An empty list gives 0 and 0.
  const int start = std::clamp(view.start - more, 0, DataCount());
  return {start, std::clamp(view.count + 2 * more, 0, DataCount() - start)};
}

void ListCtrl::CheckUpdateView() {
  if (lastViewSize_.x < 0) SettledSize(Rect::Of(*Owner()));  // it opens in this frame
  const Vec2 viewSize = ViewSize();
  const bool resized = std::exchange(lastViewSize_, viewSize) != viewSize;
  const bool refill = std::exchange(updateViewDirty_, false) || resized;
  // UpdateSize may move the container back, so the position is read only after it.
  if (refill) UpdateSize();
  const engine::Vec3 position = Container().LocalPosition();
  if (std::exchange(lastPos_, position) == position && !refill) return;
  const View view = GetViewCache();
  // A scroll that leaves the range of entries as it was needs no work on the items.
  if (refill || view != view_) ShowView(view, refill);
}

void ListCtrl::ShowView(View view, bool refill) {
  // Has to be set before the loop, as GetFreeItem judges by view_ which items are free.
  view_ = view;
  for (int i = view.start; i < view.start + view.count && i < DataCount(); ++i) {
    ShowViewItem(i, refill);
  }
}

// All at once: a list has to be there in the frame in which it opens.
void ListCtrl::ShowViewItem(int index, bool refill) {
  Node* object = Get(index);
  // While scrolling, an item that already shows its entry is left alone; a refill places it and
  // sets it up again.
  if (object && !refill) return;
  if (!object) object = GetFreeItem();
  if (!object) {
    const auto file = [this, index](Node& made) {
      viewItems_[index] = &made;
      PlaceViewItem(index, made);
    };
    Add(0, -1, file, index);
    return;
  }
  viewItems_[index] = object;
  PlaceViewItem(index, *object);
  SetupItem(index, *object);
}

// An item that served an entry out of view.
ListCtrl::Node* ListCtrl::GetFreeItem() {
  const auto isFree = [this](const auto& shown) {
    return shown.first < view_.start || shown.first >= view_.start + view_.count;
  };
  const auto free = std::find_if(viewItems_.begin(), viewItems_.end(), isFree);
  if (free == viewItems_.end()) return nullptr;
  // Both are copied out first, because erasing the entry makes the iterator invalid.
  const int index = free->first;
  const Weak<Node> object = free->second;
  if (object) ResetItem(*object);
  viewItems_.erase(index);
  // The item was destroyed elsewhere and left only its entry behind. Each further call has one
  // entry less to search, so this comes to an end.
  if (!object) return GetFreeItem();
  // Enter must not press what it shows next.
  engine::EventSystem* events = engine::EventSystem::Current();
  const Node* selected = events ? events->Selected() : nullptr;
  if (selected && selected->IsBelow(*object)) events->SetSelected(nullptr);
  return object;
}

void ListCtrl::PlaceViewItem(int index, Node& object) {
  const Vec2 step = itemSize_ + itemSpacing_;
  const int line = index / itemsInLine_;
  const float along = static_cast<float>(line) * Along(step);
  Rect& rect = Rect::Of(object);
  if (!VerticalAlign()) {
    rect.Place({0, 0}, {0, 1}, {along, 0}, {along + itemSize_.x, 0});
  } else if (direction == ListDirection::Vertical) {
    rect.Place({0, 1}, {1, 1}, {0, -along - itemSize_.y}, {0, -along});
  } else {
    const float across = static_cast<float>(index % itemsInLine_) * step.x;
    rect.Place({0, 1}, {0, 1}, {across, -along - itemSize_.y}, {across + itemSize_.x, -along});
  }
}

// Items stay with their entries when others come or go before them.
void ListCtrl::EntriesMoved(int from, int by) {
  updateViewDirty_ = true;
  // Nothing shown lies at or behind the change, so the keys can stay.
  if (viewItems_.empty() || viewItems_.rbegin()->first < from) return;
  std::map<int, Weak<Node>> moved;
  // With items at 3, 4 and 5, a call with from 4 and by 2 files them under 3, 6 and 7. They get
  // their new places with the refill marked above.
  for (const auto& [index, shown] : viewItems_) moved[index < from ? index : index + by] = shown;
  viewItems_ = std::move(moved);
}
