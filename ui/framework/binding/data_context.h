// A plain object that controls can be bound to: the rows of a list, and whatever needs no script.
#pragma once

#include "framework/core/data_context.h"

class DataContext : public Object, public DataContextBase {
 public:
  DataContext() { ON_PC({this, &DataContext::OnPropertyChanged}); }

  // Hears of the context's own changes; the first argument is the path.
  void OnPropertyChanged(const Args& args) override {}
};
