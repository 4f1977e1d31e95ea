/*
 * Turns orders for recipes into products, out of the stock of the place and with the mind of its
 * people. Work takes the orders one after another: Plan says how many the materials allow and what
 * mind one costs, Produce swaps materials for products, and what could not be made stays ordered.
 * Rounds uses the same Plan to tell beforehand how long orders take, and changes nothing.
 */
#include "game/buildings/workshop.h"

#include <algorithm>
#include <limits>

#include "engine/core/numbers.h"
#include "game/core/game_text.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_things.h"
#include "game/things/item_thing.h"
#include "game/things/thing_id.h"

namespace {

constexpr std::string_view kWorkId = "5005";  // stands in recipes, nobody owns any
constexpr int32_t kFullCost = 1010;           // what the workshops hold comes off it

int64_t WorthOf(std::string_view thingId, int64_t count) {
  const JsonObject* row = ThingId::Row(thingId);
  return row ? count * ThingId::PriceOf(*row) : 0;
}

const ItemThing* FindRecipe(const Role& self, std::string_view id) {
  return dynamic_cast<const ItemThing*>(self.things->FindByKey(id));
}

}  // namespace

// ---- orders: "3501-3;3502" are three and one ----

CountList Workshop::Orders() const { return ParseCountList(Param1()); }
void Workshop::SetOrders(const CountList& orders) { SetParam1(FormatCountList(orders)); }

Workshop::Job Workshop::Plan(const ItemThing& recipe, int32_t ordered) const {
  Job job{.count = ordered};
  // A TotalN of 10 gives a factor of 100, so a work amount of 2 costs 200 mind; from 1010 on the
  // work is free.
  const float factor = static_cast<float>(std::max(kFullCost - TotalN(), 0)) / 10;
  for (const auto& [id, amount] : recipe.Contents()) {
    if (id == kWorkId) {
      job.work = engine::Truncate(factor * static_cast<float>(amount));
    } else if (amount > 0) {
      // The scarcest material decides: 5 ordered, 2 needed for each and 7 in stock make 3.
      job.count = std::min(job.count, FindOwner()->things->Count(id) / amount);
    }
  }
  return job;
}

int32_t Workshop::Rounds(const CountList& orders) const {
  const Role* self = FindOwner();
  if (!self) return 0;
  int64_t work = 0;
  for (const auto& [id, ordered] : orders) {
    const ItemThing* recipe = FindRecipe(*self, id);
    if (!recipe) continue;
    const Job job = Plan(*recipe, ordered);
    work += int64_t{job.work} * std::max(job.count, 0);
  }
  if (work == 0) return 0;
  if (self->Power() < 1) return std::numeric_limits<int32_t>::max();  // never
  // 250 work at a power of 100 takes 3 rounds.
  return engine::Ceil(static_cast<double>(work) / self->Power());
}

// ---- a round ----

void Workshop::Work(Place& place) {
  CountList orders = Orders();
  if (orders.Empty() || People() < 1) return;
  const News::Page page;
  const Role& self = place.self->GetRole();
  int64_t mind = engine::MultiplySaturated(self.mind->Total(), People());
  // Goes over a copy, because Remove and Set change orders within the loop.
  for (const auto& [id, ordered] : CountList(orders)) {
    const Ref<const ItemThing> recipe = FindRecipe(self, id);
    if (!recipe) {
      News::Bad(3743, {ThingId::Name(id)}, Name());
      continue;
    }
    const Job job = Plan(*recipe, ordered);
    const int64_t work = int64_t{job.work} * job.count;
    // Scarce materials make an order smaller, but too little mind leaves it whole for later; a
    // cheaper one after it may still fit.
    if (job.count < 1 || work > mind) {
      News::Bad(job.count < 1 ? 3744 : 3745, {recipe->Name()}, Name());
      continue;
    }
    mind -= work;
    Produce(place, *recipe, job.count);
    if (job.count == ordered) {
      orders.Remove(id);
    } else {
      orders.Set(id, ordered - job.count);
    }
  }
  SetOrders(orders);
}

void Workshop::Produce(Place& place, const ItemThing& recipe, int32_t count) {
  RoleThings& stock = *place.self->GetRole().things;
  int64_t gain = 0;
  for (const auto& [id, amount] : CountList(recipe.Contents())) {
    if (id == kWorkId) continue;
    // Can't exceed the stock, since Plan limited count to stock / amount.
    stock.Remove(id, amount * count);
    // Materials worth 300 and products worth 500 leave a gain of 200; a thing without a row counts
    // as 0.
    gain -= WorthOf(id, int64_t{amount} * count);
  }
  const CountList made = stock.AddList(recipe.Products(), count);
  for (const auto& [id, amount] : made) gain += WorthOf(id, amount);
  const int32_t contri = place.self->GiveLeaderContri(engine::Saturate(gain));
  News::Good(3746, {recipe.Name(), GameText::Things(made), GameText::BigNumber(contri, 1, true)},
             Name());
}
