/*
 * Keeps a list of goods with a count, a price ratio and a number of rounds, and trades them
 * against the money and things of the owning role. The list lives in goods_ and is mirrored as
 * text in the first parameter; Goods reads it on first use, and changes are written back by Store.
 * The second parameter holds the refreshes left. Work ages the goods once a round and fills the
 * gaps by a weighted draw.
 */
#include "game/buildings/place_shop.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/shop_system.h"
#include "game/things/thing_factory.h"

// Defined here, where ShopGoods is a complete type; the header merely declares it.
PlaceShop::PlaceShop() = default;
PlaceShop::~PlaceShop() = default;

// ---- goods: the first parameter has them, with a blank between two ----

const std::vector<Ref<ShopGoods>>& PlaceShop::Goods() {
  // The flag decides, not the size of the list: one that is sold out stays empty instead of being
  // filled again at the next look.
  if (isRead_) return goods_;
  isRead_ = true;
  if (Param1().empty()) {
    RefillGoods();
  } else {
    for (const std::string& line : engine::text::Split(Param1(), ' ')) {
      const Ref<ShopGoods> goods = ShopGoods::FromText(line);
      // Goods whose thing can't be made are left out of the list.
      if (ThingFactory::MakeBare(ThingIdOf(*goods))) goods_.push_back(goods);
    }
  }
  return goods_;
}

void PlaceShop::Store() {
  std::vector<std::string> lines;
  for (const Ref<ShopGoods>& goods : goods_) lines.push_back(goods->ToText());
  SetParam1(engine::text::Join(lines, " "));
}

// This changes the list alone; RefillGoods stores it afterwards.
void PlaceShop::AddGoods(const Ids& ids) {
  for (const std::string& id : ids) {
    const JsonObject* row = App::Config()->GetJson("place_shop", id);
    const Ref<ShopGoods> goods = Make<ShopGoods>();
    const int32_t kind = row->Int("type");
    const int32_t least = row->Int("min");
    const float cheapest = row->Float("price_min");
    goods->id = id;
    // A negative type leaves it to chance whether the shop sells or seeks the thing.
    goods->kind = static_cast<ShopGoodsKind>(kind < 0 ? AppUtil::RandomFrom(2) : kind);
    // With min 2 and max 5 this draws from 4 values starting at 2, so both ends can come up.
    goods->count = AppUtil::RandomFrom(row->Int("max") - least + 1, least);
    goods->max = row->Int("round");
    goods->ratio = AppUtil::RandomFromF(row->Float("price_max") - cheapest, cheapest);
    goods_.push_back(goods);
  }
}

Ids PlaceShop::Draw(int32_t count) const {
  std::vector<const JsonObject*> rows;
  std::vector<int> weights;
  for (const auto& [key, value] : *App::Config()->GetJson("place_shop")) {
    const JsonObject* row = value.As<JsonObject>();
    const auto isRow = [row](const Ref<ShopGoods>& goods) { return goods->id == row->Text("id"); };
    // Rows already on the list are skipped, so a draw brings no duplicates. It can return fewer
    // than asked for when the rows run out.
    if (std::ranges::any_of(goods_, isRow)) continue;
    rows.push_back(row);
    weights.push_back(row->Int("weight"));
  }
  Ids ids;
  const int all = static_cast<int>(rows.size());
  for (const int index : AppUtil::DrawIndicesWeighted(all, std::min(count, all), weights)) {
    ids.push_back(rows[index]->Text("id"));
  }
  return ids;
}

// The saved list must have been read before, since Store replaces the whole text with what is in
// goods_. A surplus over TotalN stays.
void PlaceShop::RefillGoods() {
  const auto missing = TotalN() - static_cast<int32_t>(goods_.size());
  if (missing > 0) AddGoods(Draw(missing));
  Store();
}

void PlaceShop::RefreshGoods() {
  // Marked as read, or the next call of Goods would add the stored entries to the new ones.
  isRead_ = true;
  goods_.clear();
  RefillGoods();
}

void PlaceShop::RemoveGoods(const ShopGoods& goods) {
  if (std::erase(goods_, &goods) > 0) Store();
}

// ---- trading ----

std::string PlaceShop::ThingIdOf(const ShopGoods& goods) {
  const ConfigSystem& config = *App::Config();
  const bool isKnown = config.HasRow("place_shop", goods.id);
  const std::string id = isKnown ? config.GetJson("place_shop", goods.id)->Text("tid") : "";
  // An id without a row, or a row without a tid, stands for the thing itself.
  return id.empty() ? goods.id : id;
}

Thing& PlaceShop::Sample(const ShopGoods& goods) {
  Ref<Thing>& sample = samples_[goods.id];
  if (!sample) sample = ThingFactory::Create(ThingIdOf(goods));
  return *sample;
}

int32_t PlaceShop::UnitPrice(const ShopGoods& goods) {
  // Rounded up: a price of 15 at a ratio of 0.5 makes 8.
  return engine::Ceil(goods.ratio * static_cast<float>(ShopSystem::PriceOf(Sample(goods))));
}

int32_t PlaceShop::MostOf(const ShopGoods& goods) {
  const Role& self = *FindOwner();
  const int32_t price = UnitPrice(goods);
  // What the shop seeks is limited by the owner's stock, what it sells by the owner's money: 100
  // at a price of 30 pays for 3. A price of 0 would divide by zero, so there the shop's own count
  // is the limit.
  const int32_t most = goods.kind == ShopGoodsKind::Buy ? self.things->Count(ThingIdOf(goods))
                       : price > 0                      ? self.money->Count() / price
                                                        : goods.count;
  return std::clamp(most, 0, std::max(goods.count, 0));
}

void PlaceShop::Trade(ShopGoods& goods, int32_t count) {
  // RemoveGoods can drop the list's reference; this one keeps the goods alive until the trade is
  // over.
  const Ref<ShopGoods> keep(&goods);
  Place* place = Place::OfSelf(*FindOwner());
  count = std::clamp(count, 0, MostOf(goods));
  if (!place || count < 1) return;
  const std::string id = ThingIdOf(goods);
  const int32_t money = engine::Saturate(int64_t{UnitPrice(goods)} * count);
  const int32_t worth = engine::Saturate(int64_t{ShopSystem::PriceOf(Sample(goods))} * count);
  if (goods.kind == ShopGoodsKind::Sell) {
    FindOwner()->money->Spend(money);
    FindOwner()->things->Add(id, count);
    // The leader is credited with what the place gains against the normal price. Five things worth
    // 10 each, bought at a ratio of 0.8, cost 40 and earn 10; at 1.2 they cost 60 and take 10
    // away.
    place->self->GiveLeaderContri(worth - money);
  } else {
    FindOwner()->money->Add(money);
    FindOwner()->things->Remove(id, count);
    place->self->GiveLeaderContri(money - worth);
  }
  const bool isBought = goods.kind == ShopGoodsKind::Sell;
  News::Good(isBought ? 4046 : 4047,
             {GameText::Amount(id, count), count,
              GameText::BigNumber(isBought ? -int64_t{money} : int64_t{money}, 1, true)},
             Name());
  goods.count -= count;
  if (goods.count < 1) return RemoveGoods(goods);
  Store();
}

// ---- a round ----

int32_t PlaceShop::RefreshesLeft() const {
  return Param2().empty() ? GameConfig::GlobalInt(191) : ValueConvert::ToInt(Param2());
}

void PlaceShop::SetRefreshesLeft(int32_t count) {
  if (count != RefreshesLeft()) SetParam2(std::to_string(count));
}

void PlaceShop::Work(Place&) {
  // An empty parameter means the configured number, so each working round starts with the full
  // refreshes.
  SetParam2("");
  // Must be asked before Goods fills the list: goods drawn just now don't lose a round at once.
  const bool isNew = !isRead_ && Param1().empty();
  Goods();
  if (isNew) return;
  // Goods at 1 leave now, goods at 2 stay for one more round. The refill then stores the lowered
  // numbers even if nothing is missing.
  std::erase_if(goods_, [](const Ref<ShopGoods>& goods) { return --goods->max < 1; });
  RefillGoods();
}

void PlaceShop::Fields(Saved& saved) {
  Building::Fields(saved);
  if (!saved.IsReading()) return;
  // After loading, the old list no longer matches the parameter; dropping it makes Goods read
  // again.
  goods_.clear();
  isRead_ = false;
}
