// The one till: what the player pays and what he gets for his things. Whoever can't pay hears what
// he lacks before anything else happens, and nobody buys on credit.
//
//   if (!Trade::Pay(player, fee)) return;
#pragma once

#include <string>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class EquipThing;
class Place;
class ShopGoods;
class Thing;

namespace Trade {

// What markets pay with, and what may make a smith's work better.
inline constexpr const char* kFavourId = "5007";

// ---- paying ----
std::string Lack(const Role& payer, int64_t coin);  // "You lack 603 coin."; empty: he has enough
bool CanPay(const Role& payer, int64_t coin);       // else tells what is missing
// Takes both, or tells what is missing and takes nothing.
bool Pay(Role& payer, int64_t coin, int64_t mind = 0);
bool Pay(Place& place, int64_t coin);  // out of its chest, which its head answers for
// What that costs the player's merit, as one more line of the question; empty: nothing.
std::string MeritLine(const Place& place, int64_t coin);
// Once the player has heard what he lacks: the screens may offer what his account still has.
inline VoidCallback onCoinShort;

// ---- buying what somebody has for sale ----
int32_t PriceOf(const Thing& goods);  // whoever likes the player gives him a better one
bool Buy(Role& buyer, Thing& goods, int32_t count = 1);

// ---- selling: to nobody in particular, who always has the money ----
int32_t WorthOf(const std::vector<Ref<EquipThing>>& pieces);
int32_t Sell(const std::vector<Ref<EquipThing>>& pieces);  // what their owner got for them

// ---- a market that comes to somebody: it sells for coin, and pays in favours ----
inline constexpr int32_t kMarketPrice = 1;                      // of everything
int32_t CountSpare(const Role& trader, const std::string& id);  // without what he wears
int32_t MostOf(const Role& trader, const ShopGoods& goods);     // that he could take or give
// Lowers the count of the goods. `market` is how the news call it.
bool Deal(Role& trader, ShopGoods& goods, int32_t count, const std::string& market);

// ---- lessons: whoever has a skill may teach it, or may not; he is paid for trying ----
int32_t LessonFee(const Thing& skill);
void Learn(Thing& skill);

}  // namespace Trade
