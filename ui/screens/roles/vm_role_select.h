// The picker: people in a table that can be sorted, of whom the player chooses some. Pickers of
// places and forces derive from it and tell what their columns mean.
//
//   VMRoleSelect::Show({.ids = ids, .fields = {"loyalty"}, .maxSel = 1, .onChosen = {...}});
#pragma once

#include <string>

#include "game/core/kinds.h"
#include "ui/framework/binding/bound.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/observable_list.h"
#include "ui/framework/binding/view_model_base.h"

class Role;
class VMRoleSelect;

// A row: a name, and five values. Templates bind them as Name0 to Name5.
class SelectRow : public DataContext {
 public:
  Bound<bool> Sel{*this, "Sel"};
  void CmdClick();

  std::string tid;  // of whom, or what, it shows

 private:
  friend class VMRoleSelect;
  Weak<VMRoleSelect> picker_;
  bool filled_ = false;  // the values are there
};

class VMRoleSelect : public ViewModelBase {
 public:
  enum ParamType : int32_t { kPlain, kInvite };  // which columns stand there by themselves
  struct Param {
    Ids ids;              // who is offered, in this order
    Ids fields = {};      // the first columns; the usual ones follow
    int32_t maxSel = -1;  // -1: the usual number
    Ids sel = {};         // selected from the start
    engine::Delegate<void(const Ids& ids)> onChosen = {};
    engine::Delegate<void(const SelectRow& row)> onClick = {};  // at each click on a row
    int32_t type = kPlain;
  };
  static void Show(Param param, const std::string& window = "UIRoleSelect");
  static void Browse(Ids ids);  // only to look through: a touch shows the person
  static int32_t ValueOf(const Role& role, std::string_view field);  // as the columns show it

  // ---- what the window shows: Name0 to Name5 are the headings, in Color0 to Color5 ----
  Bound<std::string> Title{*this, "Title"};
  Bound<std::string> NameParam{*this, "NameParam"};  // how many are chosen
  Bound<bool> Choosing{*this, "Choosing", true};     // false: the rows are only to be looked at
  Ref<IObservableList> Items() const { return items_; }

  // A heading sorts: numbers the largest first, texts from the beginning; again the other way.
  void CmdName0() { SortBy(0); }
  void CmdName1() { SortBy(1); }
  void CmdName2() { SortBy(2); }
  void CmdName3() { SortBy(3); }
  void CmdName4() { SortBy(4); }
  void CmdName5() { SortBy(5); }
  void CmdSel();    // as many as go
  void CmdUnsel();  // nobody
  void CmdOK();

  void Init() override;
  void OnViewShow(const Value& param) override;
  void OnViewHide() override;

 protected:
  struct Defaults {
    Ids fields;
    int32_t maxSel = 0;
  };
  struct SortKey {
    std::string text;  // sorts by it, unless it is empty
    int64_t number = 0;
  };
  virtual Defaults DefaultParam() const;
  virtual std::string GetFieldName(const std::string& field) const;
  virtual std::string GetFieldValue(const std::string& id, const std::string& field) const;
  virtual SortKey GetFieldValueSort(const std::string& id, const std::string& field) const;

  int32_t Type() const { return param_.type; }

 private:
  friend class SelectRow;
  static constexpr int kColumns = 6;  // the name and five values

  void Setup();
  int32_t SelMax() const;
  void SortBy(int column);
  void ShowSorting();
  void OnClick(SelectRow& row);
  void ShowCount();
  void OnPower(const Role& role);
  void UpdateLogic() override;

  Param param_;
  Ids fields_;  // of the five columns
  const Ref<ObservableList<Ref<SelectRow>>> items_ = Make<ObservableList<Ref<SelectRow>>>();
  std::vector<Ref<SelectRow>> selected_;  // in the order in which they were chosen
  int filled_ = 0;                        // rows before this one have their values
  int sortedBy_ = -1;                     // a column; -1: as they were given
  bool isFirstWay_ = false;
};
