// A list whose rows say what happens to them, and remove, insert and change themselves.
#include "engine/core/register.h"
#include "framework/debug/debug_console.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"

namespace {

// Fills a list and lets its rows report on themselves. TestListCtrl adds bare rows, removes one
// and then hands over three entries of this type. Each row is a TestListCtrlItem, which logs its
// events with its index, shows its entry in its labels, and answers its buttons by changing the
// list it stands in.
struct RowData : Object {
  RowData(int id, std::string text) : id(id), text(std::move(text)) {}
  int id;
  std::string text;
};

class TestListCtrl : public engine::Script {
 public:
  Weak<ListCtrl> listCtrl0;

 protected:
  void OnStarted() override {
    const std::vector<Ref<RowData>> data{Make<RowData>(1, "Rain over the ford"),
                                         Make<RowData>(2, "A letter without a name"),
                                         Make<RowData>(3, "Snow on the pass")};
    for (int i = 0; i < 20; ++i) listCtrl0->AddItem(0);
    listCtrl0->RemoveItem(listCtrl0->GetItem(0));
    // The list already has rows at this point, so the update is tried on a filled list and not on
    // an empty one.
    listCtrl0->UpdateData(data);
    Log::Info("_ListCtrl");
  }
};
const auto type = engine::Register<TestListCtrl, engine::Script>("TestListCtrl")
                      .Fields<&TestListCtrl::listCtrl0>();

class TestListCtrlItem : public ListCtrlItem {
 public:
  void OnInit() override {
    Print("OnInit");
    Write("time", DebugConsole::TimeOfDay().substr(3));  // from the minutes on
    ShowEntry();
  }
  void OnUpdate() override {
    Print("OnUpdate");
    // Replaces the time written by OnInit, so one can see which rows were updated and not made
    // anew.
    Write("time", "Updated!");
    ShowEntry();
  }
  void OnReset() override { Print("OnReset"); }
  void OnSelect(const std::string& button) override {
    Print("OnSelect[" + button + "]");
    const int index = Index();
    // Returns at once, because the row has just been taken out of its list. The other buttons use
    // the index read before any change: an insert from row 2 goes to 3, right below it.
    if (button == "btnRemove") return list->RemoveItem(this);
    if (button == "btnInsert") list->AddItem(0, index + 1);
    if (button == "btnUpdate") list->UpdateItem(index, Make<RowData>(999, "Updated"));
  }

 private:
  void Print(const std::string& event) const {
    Log::Info("TestListCtrlItem[" + std::to_string(Index()) + "] " + event);
  }
  void Write(std::string_view child, const std::string& text) {
    // A row without a label of this name is left as it is.
    if (TextCtrl* label = GetChild<TextCtrl>(child, true)) label->SetTextRaw(text);
  }
  void ShowEntry() {
    // Rows added without data have no entry. Their labels are emptied, so that no earlier text
    // stays in them.
    const RowData* row = Entry<RowData>();
    Write("id", row ? std::to_string(row->id) : "");
    Write("desc", row ? row->text : "");
  }
};
const auto itemType =
    engine::Register<TestListCtrlItem, ListCtrlItem>("Framework.TestListCtrlItem");

}  // namespace
