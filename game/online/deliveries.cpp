/*
 * Brings things to the running character, or keeps them in the preferences until a game can take
 * them. Three stores are kept there: things that wait, letters that were asked for, and goods that
 * were ordered. An order or a letter is written down before its request goes out and struck off
 * when its answer comes, so a lost answer can be made up for later. Incoming lists pass through
 * Sound, then go to the player or, without one, to the waiting list, which OnGameStart empties.
 * Apart from Expect and ExpectGoods, which save at once, callers finish with Save.
 */
#include "game/online/deliveries.h"

#include <algorithm>
#include <utility>

#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/goals/inherit_system.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

namespace {

// Holds a count list as text, to which Keep appends.
constexpr const char* kWaiting = "deliveries";  // preferences
// Holds a JSON object: the letter's id, and its things as a count list.
constexpr const char* kExpected = "letters_expected";
// Holds a JSON object with the product ids, joined by semicolons, and the account that ordered
// them.
constexpr const char* kBought = "goods_expected";
constexpr int32_t kMostSeparate = 100;  // pieces of what isn't piled

std::string lastLetter;  // that was asked for; empty: not for the first time, so it may have come

// Null without a game, before its start, while it ends, or when it has no player. Give and Import
// then keep the things.
Role* Receiver() {
  const GameSmall* game = FindGame();
  return game && game->Started() && !game->Ending() ? game->FindPlayer() : nullptr;
}

void Keep(const CountList& things) {
  std::string waiting = SecurePrefs::GetString(kWaiting);
  // The semicolon joins old and new into one text that ParseCountList reads back in one go.
  if (!waiting.empty()) waiting += ";";
  SecurePrefs::SetString(kWaiting, waiting + FormatCountList(things));
}

void Tell(const CountList& things) { News::Good(3251, {GameText::Things(things)}, 3337); }

// What is on its way; empty when nothing is.
Ref<JsonObject> Stored(const char* key) {
  Ref<JsonObject> stored;
  // Unreadable text ends up as an empty object like a missing one, so callers never get null.
  engine::Guarded(key, [&stored, key] {
    const std::string text = SecurePrefs::GetString(key);
    if (!text.empty()) stored = JsonParser::ParseAs<JsonObject>(text);
  });
  return stored ? stored : Make<JsonObject>();
}

// What this account was asked to pay for, and no answer has come.
Ids ExpectedGoods() {
  const Ref<JsonObject> bought = Stored(kBought);
  const std::string products = bought->Text("id");
  // Orders of another account count as none: the diamonds now seen aren't those that paid for
  // them. A product ordered twice stands in the list twice.
  const bool isHis = !products.empty() && bought->Text("account") == App::Data()->Rid();
  return isHis ? engine::text::Split(products, ';') : Ids();
}

void KeepExpected(const Ids& products) {
  if (products.empty()) {
    // Skips the write when there is nothing to clear.
    if (Deliveries::AwaitsGoods()) SecurePrefs::SetString(kBought, {});
    return;
  }
  const Ref<JsonObject> bought = Make<JsonObject>();
  bought->SetItem("id", engine::text::Join(products, ";"));
  bought->SetItem("account", App::Data()->Rid());
  SecurePrefs::SetString(kBought, bought->ToText());
}

const JsonObject* ProductRow(const std::string& id) {
  return App::Config()->HasRow("shop_diam", id) ? App::Config()->GetJson("shop_diam", id) : nullptr;
}

}  // namespace

CountList Deliveries::Sound(const CountList& things) {
  CountList sound;
  for (const auto& [id, count] : things) {
    // Ids of other tables are dropped here, as are counts below 1 and ids without a row in the
    // next line.
    const bool isThing = ThingId::Table(id) == std::string_view("thing");  // no person, no place
    if (count < 1 || !isThing || !ThingId::Row(id)) continue;
    // Things that aren't piled become separate pieces, so 250 of them are cut to 100; piled ones
    // keep their count.
    sound.Set(id, ThingId::IsSeparate(id) ? std::min(count, kMostSeparate) : count);
  }
  return sound;
}

void Deliveries::SetAccountItems(const std::string& items) {
  App::Data()->SetUserItem(FormatCountList(Sound(ParseCountList(items))));
}

// What was delivered lives in the running game: never does one reach the disk without the other.
void Deliveries::Save() {
  if (GameSmall* game = FindGame()) return game->SaveCurrent();
  SecurePrefs::Save();
}

// ---- goods for diamonds ----

bool Deliveries::ExpectGoods(const std::string& productId) {
  // Writes the order down and saves before the caller sends the request. False means that nothing
  // may be sent.
  Ids products = ExpectedGoods();
  const JsonObject* row = ProductRow(productId);
  if (row && row->Int("forever") == 1) {
    const auto isOwned = [](const auto& item) {
      return App::Data()->GetItem(item.key) >= item.value;
    };
    // Owned means that the account holds at least the listed count of every item.
    const bool hasIt = std::ranges::all_of(ParseCountList(row->Text("item")), isOwned);
    if (hasIt || Awaits(productId)) return false;
  }
  // What doesn't last for ever may be ordered again while an earlier order is still open.
  products.push_back(productId);
  KeepExpected(products);
  Save();
  return true;
}

bool Deliveries::Awaits(const std::string& productId) {
  const Ids products = ExpectedGoods();
  return std::ranges::find(products, productId) != products.end();
}

// Looks at the stored text and not at its account, unlike Awaits.
bool Deliveries::AwaitsGoods() { return !SecurePrefs::GetString(kBought).empty(); }

// The server answers in the order in which it was asked; a refusal doesn't name the product.
void Deliveries::ForgetGoods(const std::string& productId) {
  Ids products = ExpectedGoods();
  if (products.empty()) return;
  const auto answered = std::ranges::find(products, productId);
  // Without a match the oldest order goes: of "a;b;c" an unnamed answer leaves "b;c", while "b"
  // leaves "a;c".
  products.erase(answered == products.end() ? products.begin() : answered);
  KeepExpected(products);
}

void Deliveries::BringSold(int32_t paid) {
  const Ids products = ExpectedGoods();
  // Cleared before anything is handed over, so the same orders can't be brought twice.
  KeepExpected({});
  for (const std::string& product : products) {
    const JsonObject* row = ProductRow(product);
    // Goes through the orders as they were made and skips what the rest can't cover. With 120 paid
    // and prices of 100, 50 and 20, the first leaves 20, the second is skipped and the third is
    // handed over.
    if (!row || row->Int("price") > paid) continue;
    paid -= row->Int("price");
    HandOver(product);
  }
}

// What is bought for ever belongs to the account, whose things the character gets anyway.
void Deliveries::HandOver(const std::string& productId) {
  const JsonObject* product = ProductRow(productId);
  if (!product) return;
  std::string goods = ConfigText::Name(product);
  // For goods that last for ever only the news is told here; others are imported.
  if (product->Int("forever") != 1) {
    const CountList things = ParseCountList(product->Text("item"));
    Import(things);
    goods = GameText::Things(things);
  }
  News::Good(3251, {goods}, 5396);
}

// ---- to whoever lives ----

void Deliveries::Give(const CountList& things) {
  const CountList sound = Sound(things);
  Role* player = Receiver();
  if (!player) return Keep(sound);
  // Goes straight to the player, while Import takes the way through Heirs.
  for (const auto& [id, count] : sound) player->things->Add(id, count);
}

void Deliveries::Import(const CountList& things) {
  const CountList sound = Sound(things);
  if (!Receiver()) return Keep(sound);
  Heirs().Import(sound);
}

void Deliveries::OnGameStart() {
  const CountList waiting = ParseCountList(SecurePrefs::GetString(kWaiting));
  if (waiting.Empty() || !Receiver()) return;
  // Emptied before Import, which may put things back by Keep; emptying it afterwards would lose
  // them.
  SecurePrefs::SetString(kWaiting, {});
  Import(waiting);
  Tell(waiting);
}

void Deliveries::Expect(const std::string& letterId, const CountList& things) {
  const Ref<JsonObject> letters = Stored(kExpected);  // by their ids
  // Must be looked up before SetItem adds the id. A letter asked for before stays out of
  // lastLetter, so ForgetLetter can't strike off one whose things may be on their way.
  lastLetter = letters->ContainsKey(letterId) ? "" : letterId;
  letters->SetItem(letterId, FormatCountList(things));
  SecurePrefs::SetString(kExpected, letters->ToText());
  Save();
}

void Deliveries::ForgetLetter() {
  const Ref<JsonObject> letters = Stored(kExpected);  // by their ids
  letters->Remove(std::exchange(lastLetter, {}));
  SecurePrefs::SetString(kExpected, letters->ToText());
}

bool Deliveries::Arrive(const std::string& letterId) {
  const Ref<JsonObject> letters = Stored(kExpected);  // by their ids
  // A letter that was never expected, or has been brought already, gives nothing. That keeps
  // repeated lists from handing things over twice.
  if (!letters->ContainsKey(letterId)) return false;
  const CountList things = Sound(ParseCountList(letters->Text(letterId)));
  // Struck off even when Sound leaves nothing of its things.
  letters->Remove(letterId);
  SecurePrefs::SetString(kExpected, letters->ToText());
  if (things.Empty()) return false;
  Import(things);
  Tell(things);
  return true;
}
