/*
 * Keeps one copy of the entries and a row of child objects that show them. Entries come from
 * UpdateData or from a followed IObservableList, whose news ends in Insert and Remove. An item
 * goes from MakeItem through Add to SetupItem, and leaves through DestroyItem, which parks or
 * destroys it. Live items carry a tag and are the first children of the container, with parked
 * ones behind them; counting, finding and reusing items all rest on that order. The optimize level
 * decides whether items are made at once, step by step or just for the view.
 */
#include "ui/framework/lists/list_ctrl.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"
#include "engine/ui/scroll_view.h"
#include "framework/core/hears.h"
#include "ui/framework/binding/describe.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_system.h"

using engine::Rect;

// The result is of no use but to have the names added during static initialization.
static const auto names = [] {
  engine::EnumNames::Add<ListDirection>({{"none", ListDirection::None},
                                         {"horizontal", ListDirection::Horizontal},
                                         {"vertical", ListDirection::Vertical},
                                         {"grid", ListDirection::Grid}});
  engine::EnumNames::Add<OptimizeLevel>({{"none", OptimizeLevel::None},
                                         {"stepwise", OptimizeLevel::Level1},
                                         {"visible", OptimizeLevel::Level2}});
  return true;
}();
// ItemsSourceProperty and ItemsProperty are two names for one property. It goes in by address, as
// its value is set only further down.
static const auto type =
    engine::Register<ListCtrl, BaseCtrl>("ListCtrl")
        .Field("row", &ListCtrl::itemTemplates)
        .Fields<&ListCtrl::container, &ListCtrl::direction, &ListCtrl::useItemCache,
                &ListCtrl::defaultHandleEvent, &ListCtrl::optimize, &ListCtrl::optimizeCache,
                &ListCtrl::onItemSelect, &ListCtrl::onItemInit, &ListCtrl::onItemUpdate,
                &ListCtrl::onItemReset>()
        .Property<&ListCtrl::ItemsSource, &ListCtrl::SetItemsSource>()
        .Static("ItemsSourceProperty", &ListCtrl::ItemsSourceProperty)
        .Static("ItemsProperty", &ListCtrl::ItemsSourceProperty);

const Ref<DependencyProperty> ListCtrl::ItemsSourceProperty =
    Describe<Ref<IObservableList>>("ItemsSource");

// ---- life ----

void ListCtrl::Init() {
  BaseCtrl::Init();
  // These have to be added before UpdateChildren, whose SetupItem raises onItemInit; later the
  // items of the template would miss their OnInit.
  if (defaultHandleEvent) {
    onItemSelect.Add(Hears(this, &ListCtrl::OnListSelect));
    onItemInit.Add(Hears(this, &ListCtrl::OnListInit));
    onItemUpdate.Add(Hears(this, &ListCtrl::OnListUpdate));
    onItemReset.Add(Hears(this, &ListCtrl::OnListReset));
  }
  UpdateChildren();
  if (!oldData_) FollowSource(ItemsSource());  // set before the list was ever shown
}

void ListCtrl::Active() {
  BaseCtrl::Active();
  isActive_ = true;
}

// Stops following the source, which also takes its items away. Entries given by UpdateData without
// a source stay.
void ListCtrl::Remove() {
  BaseCtrl::Remove();
  FollowSource(nullptr);
}

void ListCtrl::Enter() {
  BaseCtrl::Enter();
  // A stepwise build that isn't finished is started again.
  if (creating_) StartCreateAll();
  ShowStart();
}

void ListCtrl::ShowStart() {
  if (auto* view = Owner()->Get<engine::ScrollView>()) view->SetNormalizedPosition({0, 1});
}

// What the items stand in. It is looked for when first needed, which can be before Init: a window
// fills the lists of pages that are not open yet.
ListCtrl::Node& ListCtrl::Container() {
  if (!container) container = FindContainer();
  if (!std::exchange(isPrepared_, true)) PrepareContainer();
  return *container;
}

ListCtrl::Node* ListCtrl::FindContainer() {
  const engine::ScrollView* view = Owner()->Get<engine::ScrollView>();
  if (!view) return Owner();
  if (const Rect* content = view->Content()) return content->Owner();
  // A scroll view without content gets a column of its own. If no direction was set,
  // PrepareContainer takes it from this layout, so such a list is vertical.
  Node* column = Node::Create("content", view->Viewport()->Owner());
  column->Add<engine::VerticalLayout>();
  Rect::Of(*column).Hang("top", {});
  column->MoveToBack();  // the scroll bars lie on top
  return column;
}

void ListCtrl::PrepareContainer() {
  const Rect::Parts& parts = Rect::Of(*container).parts;
  const engine::LineLayout* line = dynamic_cast<engine::LineLayout*>(parts.layout.get());
  if (direction == ListDirection::None && parts.layout) {
    direction = !line                ? ListDirection::Grid
                : line->IsVertical() ? ListDirection::Vertical
                                     : ListDirection::Horizontal;
  }
  // With Level2 the list places its items itself, and an active layout or fitter would move or
  // resize things against it.
  const bool placesItself = optimize == OptimizeLevel::Level2;
  if (parts.layout) parts.layout->SetEnabled(!placesItself);
  if (parts.fitter) parts.fitter->SetEnabled(!placesItself);
}

Rect& ListCtrl::ContainerRect() { return Rect::Of(Container()); }

// What the template has laid out in the container are the first items.
void ListCtrl::UpdateChildren() {
  // A window may have added items before Init, when the list's own handlers were not there yet.
  // They are set up again here and get their OnInit now.
  int index = 0;
  for (Node* child : Container().Children()) {
    const ListCtrlItem* item = child->Get<ListCtrlItem>();
    if (!IsItem(*child) && item && item->ItemType() >= 0) break;  // the parked ones
    child->SetTag(std::string(UISystem::ITEM_TAG));
    SetupItem(index++, *child);
  }
}

// ---- entries ----

void ListCtrl::UpdateData(Args entries) {
  // This empties data_ too, so it has to come before the new entries are stored.
  Remove(-1);
  bindMode_ = false;
  data_ = std::move(entries);
  if (optimize == OptimizeLevel::Level1) StartCreateAll();
  if (optimize == OptimizeLevel::Level2) updateViewDirty_ = true;
  if (optimize != OptimizeLevel::None) return;
  // Each item goes to the end, so its place is also the index of its entry, which SetupItem looks
  // up.
  for (int i = 0, count = DataCount(); i < count; ++i) Add(0);
}

IObservableList* ListCtrl::ItemsSource() const { return DATA().As<IObservableList>(); }

void ListCtrl::SetItemsSource(IObservableList* source) { SetDATA(source); }

void ListCtrl::OnPropertyChanged(const Args& args) {
  BaseCtrl::OnPropertyChanged(args);
  // The source is the DATA of the control, so a change of that one property is a change of source.
  if (!args.empty() && engine::ToText(args[0]) == PATH_DATA) FollowSource(ItemsSource());
}

void ListCtrl::FollowSource(IObservableList* source) {
  if (oldData_) {
    oldData_->OffItemAdded({this, &ListCtrl::OnAdd});
    oldData_->OffItemRemoved({this, &ListCtrl::OnRemove});
    oldData_->OffItemInserted({this, &ListCtrl::OnInsert});
    oldData_->OffCleared({this, &ListCtrl::OnClear});
  }
  // A source that has died can't be unsubscribed from, but its items still stand here and have to
  // go as well.
  if (oldData_ || oldData_.Expired()) Remove(-1);
  oldData_ = source;
  if (!source) return;
  // Set before the first Insert, because SetupItem binds an item to its entry only in this mode.
  bindMode_ = true;
  for (const Value& entry : source->Items()) Insert(-1, entry);
  source->OnItemAdded({this, &ListCtrl::OnAdd});
  source->OnItemRemoved({this, &ListCtrl::OnRemove});
  source->OnItemInserted({this, &ListCtrl::OnInsert});
  source->OnCleared({this, &ListCtrl::OnClear});
}

void ListCtrl::OnAdd(const Args& args) { Insert(-1, args[0]); }
void ListCtrl::OnInsert(const Args& args) { Insert(static_cast<int>(args[0].AsInt()), args[1]); }
void ListCtrl::OnClear(const Args& args) { Remove(-1); }

// The news brings the entry and not its index, so the first equal one goes; an entry that isn't in
// the copy is ignored.
void ListCtrl::OnRemove(const Args& args) {
  const auto found = std::find(data_.begin(), data_.end(), args[0]);
  if (found != data_.end()) Remove(static_cast<int>(found - data_.begin()));
}

// A position out of range means the end. The entry is stored first, since Add reads it by index.
// With Level1, 10 entries and 4 items so far, an insert at 2 makes its item now, while one at 7 is
// left to the stepwise build.
void ListCtrl::Insert(int position, const Value& entry) {
  if (position < 0 || position > DataCount()) position = DataCount();
  data_.insert(data_.begin() + position, entry);
  if (optimize == OptimizeLevel::Level2) {
    EntriesMoved(position, 1);
  } else if (optimize == OptimizeLevel::Level1 && position >= ItemCount()) {
    StartCreateAll();
  } else {
    Add(0, position);
  }
}

void ListCtrl::SetItemData(ListCtrlItem& item, const Value& entry) {
  if (IDataContext* context = dynamic_cast<IDataContext*>(entry.As<Object>())) {
    item.SetDataContext(context);
  } else {
    item.SetDATA(entry);
  }
}

// ---- finding items: they are the first children of the container, the parked ones come after ----

bool ListCtrl::IsItem(const Node& object) const {
  // The tag alone isn't enough: items of a list inside an item carry it too, but have another
  // parent.
  return object.Parent() == container && object.Tag() == UISystem::ITEM_TAG;
}

// Halves the range instead of counting, which works only while no untagged child stands among the
// items. With 3 items and 2 parked ones it tries child 2 (an item), 4 and 3 (both parked) and
// returns 3.
int ListCtrl::ItemCount() const {
  if (!container) return 0;
  int low = 0, high = container->ChildCount();
  while (low < high) {
    const int middle = (low + high) / 2;
    IsItem(*container->Child(middle)) ? low = middle + 1 : high = middle;
  }
  return low;
}

std::vector<ListCtrl::Node*> ListCtrl::Items() const {
  std::vector<Node*> items = container ? container->Children() : std::vector<Node*>();
  items.resize(static_cast<size_t>(ItemCount()));
  return items;
}

ListCtrl::Node* ListCtrl::Get(int index) const {
  if (optimize == OptimizeLevel::Level2) {
    const auto shown = viewItems_.find(index);
    return shown == viewItems_.end() ? nullptr : shown->second.get();
  }
  // An index past the items can still hit a parked child, hence the check.
  Node* object = container ? container->Child(index) : nullptr;
  return object && IsItem(*object) ? object : nullptr;
}

ListCtrlItem* ListCtrl::GetItem(int index) const { return Get<ListCtrlItem>(index); }

// Climbs from the object to the nearest tagged one. With Level2 the order of the children says
// nothing about entries, so the index is looked up among the shown items.
int ListCtrl::GetItemIndex(const Node* inside) const {
  const Node* object = inside;
  while (object && object->Tag() != UISystem::ITEM_TAG) object = object->Parent();
  if (!object) return -1;
  if (optimize != OptimizeLevel::Level2) return object->SiblingIndex();
  for (const auto& [index, shown] : viewItems_) {
    if (shown == object) return index;
  }
  return -1;
}

// ---- adding ----

ListCtrl::Node* ListCtrl::Add(int type, int position, const OnAddObject& placed, int index) {
  Node* object = MakeItem(type);
  return object ? Add(object, position, placed, index) : nullptr;
}

ListCtrl::Node* ListCtrl::Add(Node* object, int position, const OnAddObject& placed, int index) {
  if (!object || IsItem(*object)) return object;
  // The callbacks below may destroy the object; this reference keeps it in memory so that IsAlive
  // can still be asked at the end.
  const Ref<Node> keep(object);
  const int count = ItemCount();
  // The end means behind the last item but before the parked ones. The object is tagged only after
  // it has moved there, so the tagged children stay together.
  if (position < 0 || position > count) position = count;
  object->SetParent(&Container());
  object->SetSiblingIndex(position);
  object->SetTag(std::string(UISystem::ITEM_TAG));
  if (placed) placed(*object);
  SetupItem(index < 0 ? position : index, *object);

  // Bound texts show in this very frame. Before that, the window activates all it holds.
  ListCtrlItem* item = object->Get<ListCtrlItem>();
  if (item && isActive_ && object->IsActiveInScene()) item->DoActive(true);
  return object->IsAlive() ? object : nullptr;
}

ListCtrlItem* ListCtrl::AddItem(int type, int position, const OnAddItem& placed, int index) {
  // The item script is there by now: MakeItem adds it to a new object, and GetItemCache returns
  // none without it.
  const auto place = [&placed](Node& object) {
    if (placed) placed(*object.Get<ListCtrlItem>());
  };
  const Node* object = Add(type, position, place, index);
  return object ? object->Get<ListCtrlItem>() : nullptr;
}

ListCtrl::Node* ListCtrl::MakeItem(int type) {
  if (Node* parked = useItemCache ? GetItemCache(type) : nullptr) return parked;
  const bool isKnown = type >= 0 && type < static_cast<int>(itemTemplates.size());
  const Ref<engine::Template> source = isKnown ? itemTemplates[static_cast<size_t>(type)] : nullptr;
  if (!source) {
    Log::Error(CommonUtil::PathOf(Owner()) + " has no template for items of type " +
               std::to_string(type));
    return nullptr;
  }
  Node* object = source->Make(&Container(), false);
  object->SetName(std::to_string(type));
  // GetItemCache finds a parked object by this type, and DestroyItem keeps only objects that have
  // one.
  object->GetOrAdd<ListCtrlItem>()->SetItemType(type);
  object->SetActive(true);
  return object;
}

// Stores the entry before onItemInit is raised, so that handlers can read it. An index without an
// entry, as for items the template has laid out, leaves the data alone but still raises the event.
void ListCtrl::SetupItem(int index, Node& object) {
  ListCtrlItem& item = *object.GetOrAdd<ListCtrlItem>();
  item.list = this;
  if (index < DataCount()) {
    item.data = data_[static_cast<size_t>(index)];
    if (bindMode_) SetItemData(item, item.data);
  }
  onItemInit.Invoke(Owner(), {index, &object});
}

// ---- removing ----

void ListCtrl::Remove(int index) {
  if (index >= 0) {
    if (Node* object = Get(index)) return Remove(object);
    // An entry whose item is out of view, or still to come.
    if (index >= DataCount()) return;
    data_.erase(data_.begin() + index);
    if (optimize == OptimizeLevel::Level2) EntriesMoved(index, -1);
    return;
  }
  // Building stops first, so that no new items come while the old ones go.
  creating_ = false;
  StopTask("CreateAllCo");
  // Goes backwards because parking moves an object behind the others: of A, B, C, parking C leaves
  // A and B at 0 and 1. A reset handler may remove items itself, hence the second look at each
  // child.
  for (int i = ItemCount(); i-- > 0;) {
    Node* object = container->Child(i);
    if (object && IsItem(*object)) DestroyItem(*object);
  }
  // Cleared only after the loop, since ResetItem asks for the index of each item and Level2 finds
  // it here.
  viewItems_.clear();
  updateViewDirty_ = true;
  data_.clear();
}

void ListCtrl::Remove(Node* object) {
  if (!object || !IsItem(*object)) return;
  // Index and entry have to be read before DestroyItem: parking takes the tag off, and OnListReset
  // empties the item's data.
  const int index = GetItemIndex(object);
  // Code may have taken the entry from Data itself, and another one may look the same.
  const ListCtrlItem* item = object->Get<ListCtrlItem>();
  const auto isOwn = [item](const Value& entry) { return item && entry.IsSame(item->data); };
  // Tries the entry at the item's index first and then any that is the same as the item's own. If
  // code has already erased entry 2 from Data, the next one now stands at 2, isn't the item's own,
  // and stays.
  auto entry = data_.begin() + std::clamp(index, 0, DataCount());
  if (entry == data_.end() || !isOwn(*entry)) {
    entry = std::find_if(data_.begin(), data_.end(), isOwn);
  }
  if (entry != data_.end()) data_.erase(entry);

  DestroyItem(*object);
  updateVisibleDirty_ = true;
  if (optimize == OptimizeLevel::Level2) {
    viewItems_.erase(index);
    EntriesMoved(index, -1);
  }
}

void ListCtrl::RemoveItem(ListCtrlItem* item) {
  if (item) Remove(item->Owner());
}

void ListCtrl::DestroyItem(Node& object) {
  // Without the cache the object is destroyed right away and onItemReset is not raised.
  if (!useItemCache) return object.Destroy();
  PauseItem(object, true);
  const ListCtrlItem* item = object.Get<ListCtrlItem>();
  if (!item || item->ItemType() < 0) object.Destroy();  // nobody would ask for it again
}

// It has nothing to do with its entry any more.
void ListCtrl::ResetItem(Node& object) {
  onItemReset.Invoke(Owner(), {GetItemIndex(&object), &object});
  object.CancelCalls();
}

// The reset comes before the tag is taken off, because GetItemIndex looks for the tag. Moving the
// object to the last place keeps the items in front. Waking it only makes it active; Add gives it
// a place and the tag again.
void ListCtrl::PauseItem(Node& object, bool pause) {
  if (pause) {
    ResetItem(object);
    object.SetTag({});
    object.MoveToFront();
  }
  object.SetActive(!pause);
}

// The one that was parked last.
ListCtrl::Node* ListCtrl::GetItemCache(int type) {
  Node& all = Container();
  for (int i = all.ChildCount(); i-- > 0;) {
    Node& object = *all.Child(i);
    // From here on to the front there are only live items.
    if (IsItem(object)) break;
    const ListCtrlItem* item = object.Get<ListCtrlItem>();
    if (!item || item->ItemType() != type) continue;
    PauseItem(object, false);
    return &object;
  }
  return nullptr;
}

// ---- news for items ----

void ListCtrl::UpdateItem(int index, const Value& entry) {
  ListCtrlItem* item = GetItem(index);
  // Without an entry this is just the news. With one, the copy changes even if no item shows it
  // now, so an item made later gets the new entry.
  if (!entry.IsNone() && index >= 0 && index < DataCount()) {
    data_[static_cast<size_t>(index)] = entry;
    if (item) item->data = entry;
    if (item && bindMode_) SetItemData(*item, entry);
  }
  if (Node* object = Get(index)) onItemUpdate.Invoke(Owner(), {index, object});
}

void ListCtrl::UpdateAll() {
  // With Level2 the items stand for the entries from the start of the view: start 12 and 8 items
  // give 12 to 19.
  const int first = optimize == OptimizeLevel::Level2 ? view_.start : 0;
  for (int i = first; i < first + ItemCount(); ++i) UpdateItem(i);
}

// An item that has come to show another entry since the press has lost the selection.
void ListCtrl::OnItemSelect(Node& button) {
  if (!UISystem::CurrentSelectedSceneObject()) return;
  onItemSelect.Invoke(Owner(), {GetItemIndex(&button), &button});
}

// ---- the list's own part in the events ----

void ListCtrl::OnListSelect(int index, Node& button) {
  ListCtrlItem* item = GetItem(index);
  // The name of the button tells the item which of its buttons it was.
  if (item) item->OnSelect(button.Name());
}

// Comes each time an object takes up an entry, so OnInit runs again on a reused item and has to
// cope with what the last use left.
void ListCtrl::OnListInit(int index, Node& object) {
  ListCtrlItem* item = object.Get<ListCtrlItem>();
  if (!item) return;
  item->DoInit(true);  // an item of the template comes here before its own turn
  item->OnInit();
}

void ListCtrl::OnListUpdate(int index, Node& object) {
  if (ListCtrlItem* item = object.Get<ListCtrlItem>()) item->OnUpdate();
}

void ListCtrl::OnListReset(int index, Node& object) {
  ListCtrlItem* item = object.Get<ListCtrlItem>();
  if (!item) return;
  // OnReset can still read the entry; after that the parked item lets go of it.
  item->OnReset();
  item->data = {};
}
