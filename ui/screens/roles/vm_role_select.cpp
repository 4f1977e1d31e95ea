/*
 * Runs a sortable table of people from which the player picks some. Show wraps the Param in an
 * object for the window; OnViewShow unpacks it, and Setup makes one row per id with just the name,
 * leaving the other columns to UpdateLogic. Clicks on a row come back through its picker_ to
 * OnClick, which keeps the row's Sel and selected_ in step, and CmdOK reports the ids in that
 * order. Whatever reorders or outdates rows sets filled_ back to 0, so that UpdateLogic walks the
 * list again.
 */
#include "ui/screens/roles/vm_role_select.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/var_object.h"
#include "game/core/game_text.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/world/force.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_appoint.h"

static const auto rowType = engine::Register<SelectRow, DataContext>("VMRoleSelect.VMItem")
                                .Fields<&SelectRow::Sel>()
                                .Methods<&SelectRow::CmdClick>();
static const auto type =
    engine::Register<VMRoleSelect, ViewModelBase>("VMRoleSelect")
        .Fields<&VMRoleSelect::Title, &VMRoleSelect::NameParam, &VMRoleSelect::Choosing>()
        .Properties<&VMRoleSelect::Items>()
        .Methods<&VMRoleSelect::CmdName0, &VMRoleSelect::CmdName1, &VMRoleSelect::CmdName2,
                 &VMRoleSelect::CmdName3, &VMRoleSelect::CmdName4, &VMRoleSelect::CmdName5,
                 &VMRoleSelect::CmdSel, &VMRoleSelect::CmdUnsel, &VMRoleSelect::CmdOK>();

namespace {

constexpr engine::Color kUp{0x7f, 0xdc, 0x95, 0xff}, kDown{0xff, 0x84, 0x71, 0xff};
constexpr engine::Color kUnsorted{0xa8, 0x97, 0x7c, 0xff};

std::string NameOf(int column) { return "Name" + std::to_string(column); }

// What a window is shown with.
class ParamHolder : public Object {
 public:
  explicit ParamHolder(VMRoleSelect::Param given) : param(std::move(given)) {}
  VMRoleSelect::Param param;
};

}  // namespace

void VMRoleSelect::Show(Param param, const std::string& window) {
  GameHelper::ShowWindow(window, Make<ParamHolder>(std::move(param)));
}

void VMRoleSelect::Browse(Ids ids) {
  // Without onChosen, Setup turns Choosing off; with maxSel 1 the mark just moves to the row
  // touched last.
  Show({.ids = std::move(ids), .maxSel = 1, .onClick = [](const SelectRow& row) {
          if (Role* role = Role::Find(row.tid)) UIDialogAppoint::ShowOnly(*role);
        }});
}

void VMRoleSelect::Init() {
  for (int i = 0; i < kColumns; ++i) Set(NameOf(i), "");  // there before the template binds them
  ShowSorting();
  ViewModelBase::Init();
  Handle("role_set_power", Hears(this, &VMRoleSelect::OnPower));
}

// Who is looked at closer can be dressed there.
void VMRoleSelect::OnPower(const Role& role) {
  // A hidden window can ignore this, since the next OnViewShow builds all rows anew.
  if (!View()->IsShowing()) return;
  const auto row = std::ranges::find(*items_, role.tid, &SelectRow::tid);
  if (row == items_->end()) return;
  (*row)->filled_ = false;
  // UpdateLogic passes over rows whose own flag is still set, so this row alone is fetched again.
  // The order stays, even when the table is sorted by power.
  filled_ = 0;
}

void VMRoleSelect::OnViewShow(const Value& param) {
  GameHelper::PopIn(*View()->Owner());
  // A param of another kind leaves param_ alone, and the table is built from the previous one.
  if (const auto* holder = param.As<ParamHolder>()) param_ = holder->param;
  Setup();
  UIBackground::Display(*View(), true);
}

void VMRoleSelect::OnViewHide() { UIBackground::Display(*View(), false); }

void VMRoleSelect::Setup() {
  fields_ = param_.fields;
  for (const std::string& field : DefaultParam().fields) {
    if (std::ranges::find(fields_, field) == fields_.end()) fields_.push_back(field);
  }
  // Asked-for fields push the last usual ones out: {"loyalty"} with the plain defaults makes six,
  // and "power" is dropped.
  fields_.resize(kColumns - 1);

  Set(NameOf(0), S(5002));
  for (int i = 1; i < kColumns; ++i) Set(NameOf(i), GetFieldName(fields_[i - 1]));
  // With -1 the next SortBy sees a new column whichever it is, so isFirstWay_ needs no reset.
  sortedBy_ = -1;
  ShowSorting();

  Choosing = static_cast<bool>(param_.onChosen);
  Title = S(Choosing ? 78730 : 78615);
  items_->Clear();
  selected_.clear();
  filled_ = 0;
  for (const std::string& id : param_.ids) {
    const Ref<SelectRow> row = Make<SelectRow>();
    row->tid = id;
    row->picker_ = Weak<VMRoleSelect>(this);
    row->Set(NameOf(0), GetFieldValue(id, "name"));
    row->Sel = std::ranges::find(param_.sel, id) != param_.sel.end();
    if (row->Sel) selected_.push_back(row);
    items_->Add(row);
  }
  // The loop above collected them in table order, but OnClick drops the front as the oldest
  // choice. With ids a, b, c and sel c, a, this turns a, c into c, a.
  std::ranges::sort(selected_, {}, [this](const Ref<SelectRow>& row) {  // as they were chosen
    return std::ranges::find(param_.sel, row->tid) - param_.sel.begin();
  });
  ShowCount();
}

// Some rows each frame get their values: people are made when they are first asked.
void VMRoleSelect::UpdateLogic() {
  constexpr int kAtOnce = 20;
  // Only rows really fetched count towards the limit; those already filled are passed in the same
  // frame.
  for (int count = 0; filled_ < items_->Count() && count < kAtOnce; ++filled_) {
    SelectRow& row = *items_->GetAt(filled_);
    if (std::exchange(row.filled_, true)) continue;
    for (int i = 1; i < kColumns; ++i) {
      row.Set(NameOf(i), GetFieldValue(row.tid, fields_[i - 1]));
    }
    ++count;
  }
}

// ---- columns ----

VMRoleSelect::Defaults VMRoleSelect::DefaultParam() const {
  if (Type() == kInvite) return {{"loyalty", "force_name", "place_name", "hp", "power"}, 5};
  return {{"force", "wisdom", "cmd", "politics", "power"}, 5};
}

std::string VMRoleSelect::GetFieldName(const std::string& field) const {
  return VarObject::AttrDisplayName(field);
}

std::string VMRoleSelect::GetFieldValue(const std::string& id, const std::string& field) const {
  // Answered before Role::Find, so Setup can name every row without looking up the people.
  if (field == "name") return Role::NameOf(id);
  const Role* role = Role::Find(id);
  if (!role) return "";
  if (field == "force_name") return Force::Of(*role) ? Force::NameOf(*role) : S(3209);
  if (field == "cell_name") {
    return role->location->IsInPrison() ? Place::NameOf(role->location->PrisonId()) : "";
  }
  if (field == "place_name") return Place::NameOf(role->location->PosId());
  return GameText::BigNumber(ValueOf(*role, field));
}

// Equipment counts in the power already.
int32_t VMRoleSelect::ValueOf(const Role& role, std::string_view field) {
  return field == "power" ? role.Power() : role.GetAttr(field);
}

VMRoleSelect::SortKey VMRoleSelect::GetFieldValueSort(const std::string& id,
                                                      const std::string& field) const {
  if (field == "name" || field.ends_with("_name")) return {.text = GetFieldValue(id, field)};
  const Role* role = Role::Find(id);
  // An unknown id sorts as the number 0.
  if (!role) return {};
  return {.number = ValueOf(*role, field)};
}

// ---- sorting ----

void VMRoleSelect::ShowSorting() {
  for (int i = 0; i < kColumns; ++i) {
    const engine::Color color = i != sortedBy_ ? kUnsorted : isFirstWay_ ? kUp : kDown;
    Set("Color" + std::to_string(i), engine::ValueTraits<engine::Color>::From(color));
  }
}

void VMRoleSelect::SortBy(int column) {
  // Must come before sortedBy_ changes. Column 2 touched three times gives true, false, true;
  // column 4 after that starts with true.
  isFirstWay_ = column != sortedBy_ || !isFirstWay_;
  sortedBy_ = column;
  ShowSorting();

  struct Entry {
    SortKey key;
    Ref<SelectRow> row;
  };
  // Keys are worked out once per row, not at each comparison, and the Refs keep the rows alive
  // while items_ is cleared.
  std::vector<Entry> entries;
  for (const Ref<SelectRow>& row : *items_) {
    entries.push_back(
        {GetFieldValueSort(row->tid, column == 0 ? "name" : fields_[column - 1]), row});
  }
  const auto comesFirst = [](const Entry& a, const Entry& b) {
    if (a.key.text.empty() && b.key.text.empty()) return a.key.number > b.key.number;
    return AppUtil::CompareSortKeys(a.key.text, b.key.text) < 0;
  };
  // The other way swaps the arguments instead of negating the result: negated, equal rows would
  // each come before the other, which a sort does not allow. Being stable, it leaves ties in the
  // order of the previous sort.
  std::ranges::stable_sort(entries, [&](const Entry& a, const Entry& b) {
    return isFirstWay_ ? comesFirst(a, b) : comesFirst(b, a);
  });
  items_->Clear();
  for (const Entry& entry : entries) items_->Add(entry.row);
  // Rows without values may now stand near the top; starting over fills those first.
  filled_ = 0;
  View()->Get<ListCtrl>("items")->ShowStart();
}

// ---- choosing ----

int32_t VMRoleSelect::SelMax() const {
  return param_.maxSel == -1 ? DefaultParam().maxSel : param_.maxSel;
}

void SelectRow::CmdClick() {
  // Keeps the row alive through the call, as onClick could lead to a new Setup, which clears the
  // lists holding it.
  const Ref<SelectRow> self(this);
  if (picker_) picker_->OnClick(*this);
}

void VMRoleSelect::OnClick(SelectRow& row) {
  row.Sel = !row.Sel();
  if (row.Sel) {
    selected_.emplace_back(&row);
    // With a limit of 1 and a chosen, a click on b makes two, so a loses its mark and b stays.
    if (std::ssize(selected_) > SelMax()) {
      selected_.front()->Sel = false;
      selected_.erase(selected_.begin());
    }
  } else {
    std::erase(selected_, Ref<SelectRow>(&row));
  }
  ShowCount();
  if (param_.onClick) param_.onClick(row);
}

void VMRoleSelect::CmdSel() {
  for (const Ref<SelectRow>& row : *items_) {
    // Unlike a click, this pushes nobody out: with a limit of 5 and two chosen, the first three
    // unmarked rows in the current order join them.
    if (std::ssize(selected_) >= SelMax()) break;
    if (row->Sel) continue;
    row->Sel = true;
    selected_.push_back(row);
  }
  ShowCount();
}

void VMRoleSelect::CmdUnsel() {
  for (const Ref<SelectRow>& row : std::exchange(selected_, {})) row->Sel = false;
  ShowCount();
}

void VMRoleSelect::ShowCount() { NameParam = F(3359, {std::ssize(selected_), SelMax()}); }

// It hides first: who hears of the choice may offer the next one.
void VMRoleSelect::CmdOK() {
  Ids ids;
  for (const Ref<SelectRow>& row : selected_) ids.push_back(row->tid);
  // Copied, like the ids, before anything is told: a listener may show this picker again, which
  // replaces param_ and clears selected_. With nobody chosen, both still get an empty list.
  const auto onChosen = param_.onChosen;
  View()->Hide();
  EMIT("eRoleSelect", {engine::ValueTraits<Ids>::From(ids)});
  if (onChosen) onChosen(ids);
}
