// Every list and grid of the windows: shows an item for each of its entries, made from a template.
//
//   <List name="guests" items="{Guests}" row="UIBellGuest"/>   follows an ObservableList
//   <List name="bag" row="UIThingItem"> <Grid cell="84 84" gap="11"/> </List>
//
//   window->Get<ListCtrl>("bag")->UpdateData(role.things->All());
//
// What an item shows and does is told by its script, which derives from ListCtrlItem.
#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/scene/template.h"
#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"
#include "ui/framework/binding/observable_list.h"

class ListCtrlItem;

enum class ListDirection { None = 0, Horizontal = 1, Vertical = 2, Grid = 3 };

// None makes all items at once. Level1 makes them one a frame and empties those out of view. Level2
// has only the items in view; they serve other entries when the list is scrolled, so that its
// length doesn't matter. In templates: none, stepwise, visible.
enum class OptimizeLevel { None = 0, Level1 = 1, Level2 = 2 };

class ListCtrl : public BaseCtrl {
 public:
  using Node = engine::SceneObject;

  // ---- settings ----
  std::vector<Ref<engine::Template>> itemTemplates;  // by item type; entries are of type 0
  Weak<Node> container;  // of the items; none: what scrolls on this object, else the object itself
  ListDirection direction = ListDirection::None;  // none: that of the container's layout
  bool useItemCache = true;                       // removed items are parked and used again
  bool defaultHandleEvent = true;                 // items are told of the events below
  OptimizeLevel optimize = OptimizeLevel::None;
  int optimizeCache = 2;  // Level2: so many lines more on both sides of the view

  // ---- events: the index of the item and its object; onItemSelect brings the pressed button ----
  engine::TemplateEvent onItemSelect, onItemInit, onItemUpdate, onItemReset;

  // ---- entries ----

  // Shows these instead of what was there. The list keeps a copy.
  void UpdateData(Args entries);
  template <class T>
  void UpdateData(const std::vector<T>& entries) {
    UpdateData(Args(entries.begin(), entries.end()));
  }
  // The copy itself; changing it changes no item.
  Args& Data() { return data_; }
  void SetData(Args entries) { data_ = std::move(entries); }
  int DataCount() const { return static_cast<int>(data_.size()); }

  // Follows this list from now on.
  IObservableList* ItemsSource() const;
  void SetItemsSource(IObservableList* source);
  static const Ref<DependencyProperty> ItemsSourceProperty;

  // ---- items ----

  // A new item of a type, or an object as it is, at a place among the items (-1: the last one).
  // `placed` is called before the item is told of its entry. The events report `index`, which is
  // the place unless another one is given.
  using OnAddObject = std::function<void(Node&)>;
  using OnAddItem = std::function<void(ListCtrlItem&)>;
  Node* Add(int type, int position = -1, const OnAddObject& placed = {}, int index = -1);
  Node* Add(Node* object, int position = -1, const OnAddObject& placed = {}, int index = -1);
  ListCtrlItem* AddItem(int type = 0, int position = -1, const OnAddItem& placed = {},
                        int index = -1);

  // Takes items away with their entries; -1 all of them.
  void Remove(int index);
  void Remove(Node* object);
  void RemoveItem(ListCtrlItem* item);

  // Another entry, if one is given, and the news that the item has to show it.
  void UpdateItem(int index, const Value& entry = {});
  void UpdateAll();

  // By the index of the entry. With Level2 there are none for entries out of view.
  Node* Get(int index) const;
  template <class T>
  T* Get(int index) const {
    const Node* object = Get(index);
    return object ? object->Get<T>() : nullptr;
  }
  using BaseCtrl::Get;
  ListCtrlItem* GetItem(int index) const;
  std::vector<Node*> Items() const;
  int ItemCount() const;
  int GetItemIndex(const Node* inside) const;  // of the item around an object; -1: none

  // Scrolls back to the first item. A list that opens again begins there too.
  void ShowStart();

  // Gives a bound entry to an item: as its data context if it is one, else as its DATA.
  static void SetItemData(ListCtrlItem& item, const Value& entry);

  // A button inside an item was pressed.
  void OnItemSelect(Node& button);
  virtual void OnListSelect(int index, Node& button);
  virtual void OnListInit(int index, Node& object);
  virtual void OnListUpdate(int index, Node& object);
  virtual void OnListReset(int index, Node& object);

  // ---- what the levels do; see list_levels.cpp ----
  bool Creating() const { return creating_; }  // Level1: some items are still to come
  void UpdateSize();                           // Level2: the content's length, from the entries

  void Init() override;
  void Active() override;
  void Remove() override;
  void Enter() override;
  void OnPropertyChanged(const Args& args) override;

 private:
  void AfterUpdateLogic() override;

  Node& Container();
  Node* FindContainer();
  void PrepareContainer();
  engine::Rect& ContainerRect();
  void UpdateChildren();
  bool IsItem(const Node& object) const;

  // Entries come and go, and the items follow.
  void Insert(int position, const Value& entry);
  void FollowSource(IObservableList* source);
  void OnAdd(const Args& args);
  void OnRemove(const Args& args);
  void OnInsert(const Args& args);
  void OnClear(const Args& args);

  Node* MakeItem(int type);
  void SetupItem(int index, Node& object);
  void ResetItem(Node& object);
  void DestroyItem(Node& object);
  void PauseItem(Node& object, bool pause);
  Node* GetItemCache(int type);

  // Level1
  void StartCreateAll();
  Task<> CreateAllCo();
  void UpdateVisibleItem();
  bool IsItemVisible(const Node& object) const;

  // Level2
  struct View {  // a part of the entries
    int start = 0, count = 0;
    bool operator==(const View&) const = default;
  };
  bool VerticalAlign() const { return direction >= ListDirection::Vertical; }
  float Along(engine::Vec2 size) const { return VerticalAlign() ? size.y : size.x; }
  engine::Vec2 ViewSize() const;
  engine::Vec2 GetItemSize(int type);
  engine::Vec2 GetItemSpacing();
  int ItemsInLine();
  float Scrolled();
  View GetView();
  View GetViewCache();
  void CheckUpdateView();
  void ShowView(View view, bool refill);
  void ShowViewItem(int index, bool refill);
  Node* GetFreeItem();
  void PlaceViewItem(int index, Node& object);
  void EntriesMoved(int from, int by);

  Args data_;
  Weak<IObservableList> oldData_;
  bool bindMode_ = false;    // items are bound to their entries
  bool isPrepared_ = false;  // the container is
  bool isActive_ = false;

  bool creating_ = false;
  bool updateVisibleDirty_ = false;

  bool updateViewDirty_ = false;
  engine::Vec3 lastPos_;
  engine::Vec2 lastViewSize_{-1, -1};
  engine::Vec2 itemSize_, itemSpacing_;
  int itemsInLine_ = 1;
  View view_;
  std::map<int, Weak<Node>> viewItems_;  // by the index of the entry
};
