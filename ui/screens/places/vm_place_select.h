// The pickers of places and of forces: tables as that of people, with columns of their own.
//
//   VMPlaceSelect::ShowPlace({.ids = ids, .onChosen = {...}});
#pragma once

#include "ui/screens/roles/vm_role_select.h"

class Force;

class VMPlaceSelect : public VMRoleSelect {
 public:
  static void ShowPlace(Param param);
  static void Browse(Ids ids);  // only to look through: a touch shows the place

  void OnViewShow(const Value& param) override;

 protected:
  Defaults DefaultParam() const override;
  std::string GetFieldValue(const std::string& id, const std::string& field) const override;
  SortKey GetFieldValueSort(const std::string& id, const std::string& field) const override;
};

class VMForceSelect : public VMRoleSelect {
 public:
  enum ParamType : int32_t { kStanding, kIncome };  // which columns stand there by themselves
  static void ShowForce(Param param);               // without ids: all forces
  static void Browse();                             // all of them; a touch shows the force

  void OnViewShow(const Value& param) override;

 protected:
  Defaults DefaultParam() const override;
  std::string GetFieldValue(const std::string& id, const std::string& field) const override;
  SortKey GetFieldValueSort(const std::string& id, const std::string& field) const override;

 private:
  int32_t NumberOf(const Force& force, const std::string& field) const;
};
