// Makes goods or equipment after recipes of the place, out of its stock.
#pragma once

#include "framework/data/count_list.h"
#include "game/buildings/building.h"

class ItemThing;

class Workshop : public Building {
 public:
  CountList Orders() const;  // how many of which recipe
  void SetOrders(const CountList& orders);
  int32_t OrderOf(std::string_view recipeId) const { return Orders().Get(recipeId); }

  // How many rounds one worker takes for them, or how many workers do it in one.
  int32_t Rounds(const CountList& orders) const;

 protected:
  void Work(Place& place) override;

 private:
  struct Job {
    int32_t count = 0;  // what the stock allows
    int32_t work = 0;   // mind for each
  };
  Job Plan(const ItemThing& recipe, int32_t ordered) const;
  void Produce(Place& place, const ItemThing& recipe, int32_t count);
};
