// What has been told, as the game's middle shows it: the present round whole, and as many earlier
// ones as fit besides. In each, what happened to the player stands below the news of the valley.
#pragma once

#include <string>
#include <vector>

#include "framework/core/types.h"

class Saved;

class Chronicle : public Object {
 public:
  void BeginRound();
  void Add(const std::string& lines, bool isNews);
  std::string Text(bool withNews = true) const;

  void Fields(Saved& saved);

 private:
  struct Round : Object {
    std::string news, own;
    void Fields(Saved& saved);
  };
  void DropEarlier();

  std::vector<Ref<Round>> rounds_;  // the present one last
};
