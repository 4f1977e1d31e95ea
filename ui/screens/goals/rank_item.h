// A line of any ranking: its place, whose it is, and the player's own in green.
#pragma once

#include <optional>
#include <string>

#include "ui/framework/lists/list_ctrl_item.h"

class RankItem : public ListCtrlItem {
 protected:
  void ShowRank(const std::string& name, int32_t rank, bool isOwn);  // from 0

 private:
  std::optional<engine::Color> nameColor_;  // of others
};
