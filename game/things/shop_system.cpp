/*
 * Keeps a shop whose stock is the things of one role, the seller, and a separate market of offers.
 * Start fills the stock once, after which UpdateRound renews the rows that are due and
 * OnPlayerBuyThing takes away what was sold. Ids in finite_ have a real count; the rest never run
 * out. The market draws its offers from ids that are not in got_, and Take puts them there.
 */
#include "game/things/shop_system.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {
const auto type = engine::Register<ShopSystem, BaseScript>("ShopSystem");

constexpr int32_t kMostOffers = 6;

bool Has(const Ids& ids, std::string_view id) { return std::ranges::find(ids, id) != ids.end(); }
void AddOnce(Ids& ids, std::string_view id) {
  if (!Has(ids, id)) ids.emplace_back(id);
}
}  // namespace

ShopSystem::ShopSystem() : GameSystem("shop") {}
ShopSystem::~ShopSystem() = default;

// ---- the stock ----

Role& ShopSystem::Seller() const { return Role::Get(sellerId); }
bool ShopSystem::IsFinite(std::string_view id) const { return Has(finite_, id); }

int32_t ShopSystem::Count(std::string_view id) const {
  return IsFinite(id) ? Seller().things->Count(id) : INT32_MAX;
}

Ref<Thing> ShopSystem::Goods(const std::string& id) const {
  const Role* seller = Role::Find(sellerId);
  Thing* shown = seller ? seller->things->Find(id) : nullptr;
  return shown ? Ref<Thing>(shown) : ThingFactory::Create(id);
}

int32_t ShopSystem::PriceOf(const Thing& thing) {
  const int32_t price = thing.Row() ? ThingId::PriceOf(*thing.Row()) : 0;
  constexpr int32_t kMade = 3;  // what is forged costs three times what one gets for it
  // Widened before multiplying: a price of 1,000,000,000 makes 3,000,000,000, which does not fit
  // 32 bits and is capped.
  return price > 0 ? price : engine::Saturate(int64_t{thing.Price()} * kMade);
}

// What is left of the last delivery goes.
void ShopSystem::Stock(const JsonObject& row) {
  const std::string id = row.Text("tid");
  const int32_t min = row.Int("min"), max = row.Int("max");
  // With min 2 and max 5 this asks for one of 4 values from 2 on; a max that is not above min
  // gives min.
  int32_t count = min < max ? AppUtil::RandomFrom(max - min + 1, min) : min;
  if (count < 1) {
    // A count below 1 means goods without end: one piece stands for them, and the id is not added
    // to finite_.
    count = 1;
  } else {
    AddOnce(finite_, id);
  }
  RoleThings& things = *Seller().things;
  if (const int32_t left = things.Count(id); left > 0) things.Remove(id, left);
  things.Add(id, count);
}

void ShopSystem::StockAll(int32_t round) {
  for (const auto& [id, value] : *App::Config()->GetJson("shop")) {
    const JsonObject& row = *value.As<JsonObject>();
    const int32_t refresh = row.Int("refresh");
    // A refresh of 3 is due in rounds 3, 6 and 9, while 0 leaves it at the first delivery; testing
    // it first also avoids a division by zero.
    if (round < 0 || (refresh > 0 && round % refresh == 0)) Stock(row);
  }
}

void ShopSystem::Start() {
  GameSystem::Start();
  // The flag is saved, so a loaded game keeps the stock it had. Without a seller it stays false
  // and a later Start tries again.
  if (stocked_ || !Role::Find(sellerId)) return;
  StockAll(-1);
  stocked_ = true;
}

Task<> ShopSystem::UpdateRound() {
  if (stocked_) StockAll(Game().Round());
  co_return;
}

void ShopSystem::OnPlayerBuyThing(const std::string& id, int32_t count) {
  if (!IsFinite(id) || count < 1) return;
  Seller().things->Remove(id, std::min(count, Count(id)));
  AppUtil::EmitEvent("shop_thing", {id, Count(id)});
}

// ---- the market ----

bool ShopSystem::HasGot(std::string_view id) const { return Has(got_, id); }
void ShopSystem::SetGot(std::string_view id) { AddOnce(got_, id); }

const std::vector<Ref<ShopGoods>>& ShopSystem::Refresh() {
  offer_.clear();
  Ids open = engine::text::Split(GameConfig::GlobalText(342), ';');
  std::erase_if(open, [this](const std::string& id) { return id.empty() || HasGot(id); });
  if (open.empty()) return offer_;
  const int32_t all = static_cast<int32_t>(open.size());
  for (const int32_t index : AppUtil::DrawIndices(all, std::min(all, kMostOffers))) {
    const Ref<ShopGoods> goods = Make<ShopGoods>();
    goods->id = open[index];
    goods->kind = ShopGoodsKind::Buy;
    offer_.push_back(goods);
  }
  return offer_;
}

void ShopSystem::Take(ShopGoods& goods) {
  // Compares addresses, so only an object from the present offer counts, not another with the same
  // id.
  const auto found = std::ranges::find(offer_, &goods, [](const auto& line) { return line.get(); });
  if (found == offer_.end()) return;
  // Has to come before the erase, which may free goods.
  SetGot(goods.id);
  offer_.erase(found);
}

// ---- the save ----

void ShopSystem::AfterLoad() {
  std::erase_if(offer_, [](const auto& goods) { return !ThingFactory::MakeBare(goods->id); });
}

void ShopSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("initShop", stocked_);
  saved("finiteThings", finite_);
  saved("got", got_);
  Ids before, items;
  for (const Ref<ShopGoods>& goods : offer_) items.push_back(goods->ToText());
  before = items;
  saved("items", items);
  // Saving leaves items as they were, while loading may replace them; only a difference rebuilds
  // the offer, so a save does not swap the objects behind it.
  if (items == before) return;
  offer_.clear();
  for (const std::string& text : items) offer_.push_back(ShopGoods::FromText(text));
}
