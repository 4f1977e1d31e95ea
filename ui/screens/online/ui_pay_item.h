// A line of goods that the account pays for; its entry is the row that offers them.
#pragma once

#include "framework/data/count_list.h"
#include "framework/data/json.h"
#include "ui/framework/lists/list_ctrl_item.h"

class UIPayItem : public ListCtrlItem {
 public:
  void OnInit() override;
  void OnSelect(const std::string& button) override;

 protected:
  const JsonObject& Row() const { return *Entry<JsonObject>(); }
  CountList Items() const { return ParseCountList(Row().Text("item")); }
};

// The rows of a table that stand under a tab.
Args RowsOfCategory(const std::string& table, int32_t category);
