/*
 * Answers the game's JSON requests about accounts, saved games, leaderboards, the arena, gifts,
 * letters and the shop. Answer is the way in: it finds the service by number, notes the caller in
 * me_, compares the token and runs the handler, which fills the reply and returns its code.
 * Handlers reach the caller's account through Me(), so me_ must be set before they run. The
 * constructor opens the neighbours of company.json as accounts, and these fill a leaderboard or
 * arena when it is first asked for. All state is kept in members; nothing here writes it to disk.
 */
#include "tools/server/company.h"

#include <algorithm>
#include <cstdio>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/core/time.h"
#include "engine/platform/crypto.h"
#include "engine/platform/files.h"
#include "framework/core/app_util.h"

namespace {

// Diamonds are kept among an account's other items, under this id, so they travel along wherever
// the items are listed.
constexpr const char* kDiamond = "5006";
constexpr int32_t kFirstAccount = 10001;
constexpr int32_t kAccountsOfDevice = 20, kFightsOfDay = 5, kAdvertsOfDay = 3;
constexpr int64_t kDay = 24 * 60 * 60;

Ref<JsonObject> Read(const std::string& file) {
  return JsonParser::ParseAs<JsonObject>(engine::Files::ReadText(file));
}

// The number of whole days, 1728000000 / 86400 = 20000 for example. It is part of the keys in
// turns_, so the daily counts begin anew when it changes, without anything being reset.
std::string Today() { return std::to_string(engine::Time::UtcSeconds() / kDay); }

// Gives end() for a rid that isn't there. In boards and arenas the distance from begin() is the
// rank, counted from 0.
template <class Entries>
auto FindBy(Entries& entries, const std::string& rid) {
  return std::ranges::find_if(entries, [&rid](const auto& entry) { return entry.rid == rid; });
}

}  // namespace

// A false in the third place lets a request through without a token, as for Login, which hands the
// token out. The others take the default of that field.
const Company::Service Company::services[] = {
    {"101", &Company::Login, false},      {"102", &Company::SetInfo},
    {"103", &Company::Check, false},      {"104", &Company::GetRecord},
    {"105", &Company::SetRecord},         {"106", &Company::LoginPlatform},
    {"107", &Company::GetRankRecord},     {"201", &Company::Rank},
    {"301", &Company::Exchange},          {"302", &Company::DayShare, false},
    {"303", &Company::DayLogin},          {"304", &Company::DayAds},
    {"501", &Company::GetLetters},        {"502", &Company::SendLetter},
    {"503", &Company::ReadLetter},        {"504", &Company::RemoveLetter},
    {"701", &Company::StartCheck, false}, {"702", &Company::StartCheckAck, false},
    {"801", &Company::GetOpponents},      {"803", &Company::StartFight},
    {"804", &Company::EndFight},          {"901", &Company::Buy},
    {"1001", &Company::GetBonuses},       {"1002", &Company::TakeBonus},
};

Company::Company(const std::string& folder)
    : folder_(folder), world_(Read(folder + "/tools/server/company.json")) {
  // The neighbours come before all players and take the first numbers: with eight of them they are
  // 10001 to 10008, and the first player gets 10009.
  for (const Value& entry : world_->Array("neighbours")->items) {
    const JsonObject& neighbour = *entry.As<JsonObject>();
    Account& account = Open(neighbour.Text("name"), neighbour.Text("icon"));
    // This link is what tells a neighbour from a player: Login refuses accounts that have it,
    // Board and Arena gather only those.
    account.neighbour = Ref(&neighbour);
  }
}

std::string Company::Answer(const std::string& message) {
  const Ref<JsonObject> request = JsonParser::ParseAs<JsonObject>(message);
  const std::string id = request ? request->Text("_id") : "";
  const Ref<JsonObject> reply = Make<JsonObject>();
  reply->SetItem("_id", id);
  // Stands until a handler has returned its own code, so an unknown number or a handler that is
  // broken off is answered as a server error.
  NetErrorCode code = NetErrorCode::SERVER_ERROR;
  engine::Guarded("request " + id, [&] {
    const auto service = std::ranges::find(services, id, &Service::id);
    // A message that couldn't be parsed finds no service either and goes no further, so request
    // may be used below without another check.
    if (service == std::end(services)) return;
    me_ = request->Text("rid");
    const Account* account = Find(me_);
    const std::string token = request->Text("token");
    // Accounts that have not logged in, the neighbours among them, have an empty token. Without
    // the test for that, a request that carries none would match them.
    const bool isLoggedIn = account && !token.empty() && account->token == token;
    code = service->needsLogin && !isLoggedIn ? NetErrorCode::TOKEN_ERROR
                                              : (this->*service->reply)(*request, *reply);
  });
  reply->SetItem("code", static_cast<int32_t>(code));
  std::printf("%s %s: %d\n", me_.c_str(), id.c_str(), static_cast<int>(code));
  return reply->ToText();
}

// ---- accounts ----

Company::Account& Company::Open(const std::string& name, const std::string& icon) {
  // The size is read before the new entry is made. Accounts are never removed here, so the number
  // is always a new one.
  const std::string rid = std::to_string(kFirstAccount + accounts_.size());
  Account& account = accounts_[rid];
  account.rid = rid;
  account.name = name;
  account.icon = icon;
  account.items.Set(kDiamond, world_->Int("diamonds"));
  account.recordUses = world_->Int("recordUses");
  return account;
}

Company::Account* Company::Find(const std::string& rid) {
  const auto found = accounts_.find(rid);
  return found == accounts_.end() ? nullptr : &found->second;
}

// Without a rid it first opens an account, with one it takes the account that is there; both ways
// go through the same checks at the end. Each login makes a new token, so whoever still uses the
// old one gets TOKEN_ERROR.
NetErrorCode Company::Login(const JsonObject& request, JsonObject& reply) {
  const std::string pwd = request.Text("pwd"), device = request.Text("device_id");
  if (pwd.empty()) return NetErrorCode::ACC_PWD_ERROR;
  Account* account = Find(me_);
  if (me_.empty()) {
    const auto isOfDevice = [&device](const auto& entry) { return entry.second.device == device; };
    // The twentieth account of a device is still opened, the next one is refused.
    if (std::ranges::count_if(accounts_, isOfDevice) >= kAccountsOfDevice) {
      return NetErrorCode::ACC_REG_DEV_LIMIT;
    }
    account = &Open(request.Text("name"), request.Text("icon"));
    account->pwd = pwd;
    account->device = device;
    // Letters of welcome are posted only when the account is opened, not at later logins.
    for (const Value& letter : world_->Array("letters")->items) {
      Post(*account, *letter.As<JsonObject>());
    }
  }
  if (!account || account->neighbour) return NetErrorCode::ACC_RID_INVALID;
  if (account->pwd != pwd) return NetErrorCode::ACC_PWD_ERROR;
  account->token = AppUtil::ToHex(engine::SecureRandomBytes(16));
  reply.SetItem("rid", account->rid);
  reply.SetItem("token", account->token);
  reply.SetItem("msg", world_->Text("notice"));
  reply.SetItem("name", account->name);
  reply.SetItem("icon", account->icon);
  reply.SetItem("recVersion", "1");
  reply.SetItem("vip", "0");
  reply.SetItem("item", FormatCountList(account->items));
  reply.SetItem("rec_times", account->recordUses);
  reply.SetItem("loginTime", engine::Time::UtcSeconds());
  return NetErrorCode::OK;
}

NetErrorCode Company::SetInfo(const JsonObject& request, JsonObject& reply) {
  constexpr size_t kMostOfName = 24;
  const std::string name = request.Text("name");
  // Checked before anything is changed, so a name that is too long leaves the icon as it was too.
  // A name of 24 characters passes. Empty fields keep what is stored.
  if (engine::text::Length(name) > kMostOfName) return NetErrorCode::ACC_NAME_INVALID;
  if (!name.empty()) Me().name = name;
  if (!request.Text("icon").empty()) Me().icon = request.Text("icon");
  reply.SetItem("name", Me().name);
  reply.SetItem("icon", Me().icon);
  return NetErrorCode::OK;
}

NetErrorCode Company::Check(const JsonObject& request, JsonObject&) {
  const std::string device = request.Text("device_id");
  const bool hasAccount = std::ranges::any_of(
      accounts_, [&device](const auto& entry) { return entry.second.device == device; });
  return hasAccount ? NetErrorCode::OK : NetErrorCode::ACC_RID_INVALID;
}

NetErrorCode Company::LoginPlatform(const JsonObject&, JsonObject&) {
  return NetErrorCode::ACC_LOGIN_PLATFORM_FAIL;  // it knows no other company
}

// ---- saved games ----

NetErrorCode Company::GetRecord(const JsonObject& request, JsonObject& reply) {
  const std::string record = Me().records[request.Text("name")];
  // A use is taken only if there is something to load; a name under which nothing is saved gives
  // an empty record for nothing.
  if (!record.empty()) {
    if (Me().recordUses < 1) return NetErrorCode::ACC_REC_NO_TIMES;
    --Me().recordUses;
  }
  reply.SetItem("rec", record);
  return NetErrorCode::OK;
}

NetErrorCode Company::SetRecord(const JsonObject& request, JsonObject&) {
  // Saving and loading draw on the same count: with three uses left, two saves and one load
  // exhaust it, and the next of either kind is refused.
  if (Me().recordUses < 1) return NetErrorCode::ACC_REC_NO_TIMES;
  --Me().recordUses;
  Me().records[request.Text("name")] = request.Text("rec");
  return NetErrorCode::OK;
}

// ---- leaderboards ----

std::vector<Company::Entry>& Company::Board(const std::string& type) {
  std::vector<Entry>& board = boards_[type];
  if (!board.empty()) return board;
  // The part after the last dot names the field to rank by. Without a dot rfind gives npos, and
  // npos + 1 is 0, so the whole type is taken.
  const std::string what = type.substr(type.rfind('.') + 1);
  for (const auto& [rid, account] : accounts_) {
    if (!account.neighbour) continue;
    // A neighbour for whom company.json has no such number is ranked by his power.
    const bool isTold = account.neighbour->ContainsKey(what);
    board.push_back({rid, account.neighbour->Long(isTold ? what : "power")});
  }
  return board;
}

NetErrorCode Company::Rank(const JsonObject& request, JsonObject& reply) {
  constexpr size_t kShown = 100;
  std::vector<Entry>& board = Board(request.Text("type"));
  const int64_t score = engine::ParseLong(request.Text("score")).value_or(0);
  auto mine = FindBy(board, me_);
  // Inserting may move the whole vector, so mine has to be taken anew from what insert returns.
  if (mine == board.end()) mine = board.insert(mine, {me_, score});
  // An equal score replaces the entry as well. That is how the record gets in on the first visit,
  // when the entry has just been made with this very score. Later, with 500 on the board, 480
  // changes nothing, and another 500 brings its newer record.
  if (score >= mine->score) *mine = {me_, score, request.Text("rec")};
  // Stable, so that entries of equal score keep their order from one request to the next.
  std::ranges::stable_sort(board, std::greater(), &Entry::score);

  const Ref<JsonArray> ranks = Make<JsonArray>();
  for (const Entry& entry : board) {
    const Account& account = *Find(entry.rid);
    const Ref<JsonObject> shown = Make<JsonObject>();
    shown->SetItem("rid", entry.rid);
    shown->SetItem("name", account.name);
    shown->SetItem("icon", account.icon);
    shown->SetItem("score", std::to_string(entry.score));
    ranks->Add(shown);
    if (ranks->Count() == kShown) break;
  }
  reply.SetItem("ranks", ranks);
  // Sorting has moved the entries, so mine no longer points to the caller's. The rank is that in
  // the whole board and may lie beyond the hundred shown.
  reply.SetItem("my", static_cast<int32_t>(FindBy(board, me_) - board.begin()));
  reply.SetItem("session", request.Int("session"));
  return NetErrorCode::OK;
}

// The neighbours have no lives of their own: they tell that of whoever has come.
NetErrorCode Company::GetRankRecord(const JsonObject& request, JsonObject& reply) {
  std::vector<Entry>& board = Board(request.Text("type"));
  const auto entry = FindBy(board, request.Text("other"));
  if (entry == board.end()) return NetErrorCode::ACC_RID_INVALID;
  const auto mine = FindBy(board, me_);
  // A caller who isn't on the board himself has nothing to lend, and the empty record goes out.
  const bool borrows = entry->record.empty() && mine != board.end();
  reply.SetItem("other", entry->rid);
  reply.SetItem("rec", borrows ? mine->record : entry->record);
  return NetErrorCode::OK;
}

// ---- the arena ----

// The power that company.json lists for a neighbour is what the game counts for his record; without
// one he fights as a beginner.
std::vector<Company::Entry>& Company::Arena(const std::string& type) {
  // The order of the entries is the ranking itself. It is never sorted by power: newcomers go to
  // the end, and only a won fight in EndFight changes places.
  std::vector<Entry>& arena = arenas_[type];
  if (arena.empty()) {
    for (const auto& [rid, account] : accounts_) {
      if (!account.neighbour) continue;
      const JsonObject& neighbour = *account.neighbour;
      const JsonObject* record = neighbour.Child("record");
      arena.push_back({rid, neighbour.Long("power"), record ? record->ToText() : "{}"});
    }
  }
  return arena;
}

NetErrorCode Company::GetOpponents(const JsonObject& request, JsonObject& reply) {
  const std::string type = request.Text("type"), formation = request.Text("rec");
  std::vector<Entry>& arena = Arena(type);
  auto mine = FindBy(arena, me_);
  if (mine == arena.end()) mine = arena.insert(mine, {me_});
  // A request without a formation leaves the stored one and its power as they are. One that can't
  // be parsed is stored all the same, with a power of 0.
  if (!formation.empty()) {
    mine->record = formation;
    const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(formation);
    mine->score = record ? record->Long("_power") : 0;
  }
  const Ref<JsonArray> opponents = Make<JsonArray>();
  for (size_t i = 0; i < arena.size(); ++i) {
    const Account& account = *Find(arena[i].rid);
    const Ref<JsonObject> shown = Make<JsonObject>();
    shown->SetItem("rid", account.rid);
    shown->SetItem("name", account.name);
    shown->SetItem("icon", account.icon);
    shown->SetItem("rank", static_cast<int32_t>(i));
    shown->SetItem("power", arena[i].score);
    opponents->Add(shown);
  }
  reply.SetItem("arr", opponents);
  reply.SetItem("my", static_cast<int32_t>(mine - arena.begin()));
  reply.SetItem("session", request.Int("session"));
  // Only looks at the count; the turn itself is taken in StartFight.
  reply.SetItem("times", TurnsLeft("fight", kFightsOfDay));
  reply.SetItem("formation", mine->record);
  return NetErrorCode::OK;
}

NetErrorCode Company::StartFight(const JsonObject& request, JsonObject& reply) {
  std::vector<Entry>& arena = Arena(request.Text("type"));
  const auto other = FindBy(arena, request.Text("other")), mine = FindBy(arena, me_);
  // Comes before TakeTurn, so that a fight against oneself or against somebody unknown costs no
  // turn.
  if (other == arena.end() || mine == arena.end() || other == mine) {
    return NetErrorCode::ACC_RID_INVALID;
  }
  if (!TakeTurn("fight", kFightsOfDay)) return NetErrorCode::ACT_DAY_LIMIT;
  // One fight is remembered for each caller. Starting another overwrites it, and the turn spent on
  // the first is not given back.
  fights_[me_] = other->rid;
  reply.SetItem("other", other->rid);
  reply.SetItem("formation", other->record);
  return NetErrorCode::OK;
}

NetErrorCode Company::EndFight(const JsonObject& request, JsonObject& reply) {
  constexpr int32_t kNoChange = -1, kLost = -2;
  std::vector<Entry>& arena = Arena(request.Text("type"));
  const std::string against = request.Text("other");
  const auto other = FindBy(arena, against), mine = FindBy(arena, me_);
  // The exchange clears the note in the same step as it reads it, so a fight can be ended only
  // once, and a wrong opponent uses it up as well.
  const bool isUnderWay = !against.empty() && std::exchange(fights_[me_], {}) == against;
  if (!isUnderWay || other == arena.end() || mine == arena.end()) {
    return NetErrorCode::PVP_FIGHT_END_INVALID;
  }
  if (!request.Text("rec").empty()) mine->record = request.Text("rec");
  // In the request 0 stands for a victory.
  const bool hasWon = request.Int("win") == 0;
  // The better rank stands nearer the beginning. Who wins at place 7 against place 3 takes place
  // 3, and the other goes to 7; a victory over somebody below changes nothing.
  const bool rises = hasWon && other < mine;
  if (rises) std::iter_swap(other, mine);
  // The name from the request, since after the swap other points to the caller's entry.
  reply.SetItem("other", against);
  reply.SetItem("item", hasWon ? "5001-200" : "5001-50");
  // The new rank, counted from 0, which is why the two other outcomes are negative numbers.
  reply.SetItem("up", rises    ? static_cast<int32_t>(other - arena.begin())
                      : hasWon ? kNoChange
                               : kLost);
  return NetErrorCode::OK;
}

// ---- gifts ----

int32_t Company::TurnsLeft(const std::string& what, int32_t most) const {
  // The key joins day, purpose and caller, "20000fight10009" for example. No entry means that no
  // turn has been taken today.
  const auto taken = turns_.find(Today() + what + me_);
  return taken == turns_.end() ? most : most - taken->second;
}

bool Company::TakeTurn(const std::string& what, int32_t most) {
  if (TurnsLeft(what, most) < 1) return false;
  // A missing entry begins at 0. With five fights a day the fifth finds one turn left and passes,
  // the sixth finds none.
  ++turns_[Today() + what + me_];
  return true;
}

void Company::AddDiamonds(int32_t count) {
  Me().items.Set(kDiamond, Me().items.Get(kDiamond) + count);
}

NetErrorCode Company::Exchange(const JsonObject& request, JsonObject& reply) {
  const std::string id = request.Text("id");
  const JsonObject* gift = world_->Child("codes")->Child(id);
  if (!gift) return NetErrorCode::EX_ID_INVALID;
  // The insertion is both the question and the note: it fails if the code is already there. Used
  // codes belong to the account, so another account can still use the same one.
  if (!Me().codes.insert(id).second) return NetErrorCode::EX_ID_USED;
  AddDiamonds(gift->Int("diam"));
  reply.SetItem("id", id);
  // All fields of the gift are passed on, not only the diamonds that were booked above.
  for (const auto& [key, value] : *gift) reply.SetItem(key, value);
  return NetErrorCode::OK;
}

NetErrorCode Company::DayShare(const JsonObject& request, JsonObject&) {
  // There need not be a login here, so the device takes the place of the account and the one turn
  // a day is counted for it. The next request sets me_ anew.
  me_ = request.Text("device_id");
  return TakeTurn("share", 1) ? NetErrorCode::OK : NetErrorCode::ACT_DAY_LIMIT;
}

NetErrorCode Company::DayLogin(const JsonObject&, JsonObject& reply) {
  if (!TakeTurn("login", 1)) return NetErrorCode::ACT_DAY_LIMIT;
  // The amount stands here as a number and below as text for the game; the two must be changed
  // together.
  AddDiamonds(10);
  reply.SetItem("data", "10");
  return NetErrorCode::OK;
}

NetErrorCode Company::DayAds(const JsonObject&, JsonObject& reply) {
  if (!TakeTurn("ads", kAdvertsOfDay)) return NetErrorCode::ACT_DAY_LIMIT;
  AddDiamonds(5);
  reply.SetItem("data", "5");
  return NetErrorCode::OK;
}

// ---- letters ----

void Company::Post(Account& to, const JsonObject& letter) {
  // A copy, since the letters of company.json go to each new account. Sharing them, all would have
  // one id, and whoever read the letter first would have read it for everybody.
  const Ref<JsonObject> posted = letter.Clone();
  // Counted over all accounts, so no two letters have the same id.
  posted->SetItem("id", std::to_string(++lastLetter_));
  posted->SetItem("to", to.rid);
  posted->SetItem("createTime", engine::Time::UtcSeconds());
  posted->SetItem("expireTime", engine::Time::UtcSeconds() + 30 * kDay);
  posted->SetItem("got", 0);
  to.letters.push_back(posted);
}

NetErrorCode Company::GetLetters(const JsonObject&, JsonObject& reply) {
  const Ref<JsonArray> letters = Make<JsonArray>();
  for (const Ref<JsonObject>& letter : Me().letters) letters->Add(letter);
  reply.SetItem("data", letters);
  return NetErrorCode::OK;
}

// From player to player go words, not things.
NetErrorCode Company::SendLetter(const JsonObject& request, JsonObject&) {
  const JsonObject* letter = request.Child("obj");
  if (!letter) return NetErrorCode::SERVER_ERROR;
  Account* to = Find(letter->Text("to"));
  if (!to) return NetErrorCode::EMAIL_ROLE_INVALID;
  const JsonArray* things = letter->Array("attach");
  // A letter may lack the list or have an empty one; both pass.
  if (things && things->Count() > 0) return NetErrorCode::NO_PERMISSION;
  const Ref<JsonObject> signedLetter = letter->Clone();
  // Set after the copying, so it replaces whatever sender the letter itself names.
  signedLetter->SetItem("from", Me().name);
  Post(*to, *signedLetter);
  return NetErrorCode::OK;
}

NetErrorCode Company::ReadLetter(const JsonObject& request, JsonObject& reply) {
  const std::string id = request.Text("email_id");
  for (const Ref<JsonObject>& letter : Me().letters) {
    if (letter->Text("id") != id) continue;
    // Only letters with an attachment list can be marked, and only once: got goes from 0 to 1, and
    // a second request is refused.
    if (letter->Int("got") > 0 || !letter->Array("attach")) return NetErrorCode::EMAIL_CANNOT_GET;
    letter->SetItem("got", 1);
    reply.SetItem("email_id", id);
    return NetErrorCode::OK;
  }
  return NetErrorCode::EMAIL_NOT_FOUND;
}

NetErrorCode Company::RemoveLetter(const JsonObject& request, JsonObject& reply) {
  const std::string id = request.Text("email_id");
  const size_t removed =
      std::erase_if(Me().letters, [&id](const auto& letter) { return letter->Text("id") == id; });
  reply.SetItem("email_id", id);
  return removed > 0 ? NetErrorCode::OK : NetErrorCode::EMAIL_NOT_FOUND;
}

// ---- the shop, and rewards for achievements ----

Ref<JsonObject> Company::Table(const std::string& name) const {
  // Read from disk at each request, so a changed table counts from the next purchase or bonus on.
  return Read(folder_ + "/assets/Config/" + name + ".json");
}

NetErrorCode Company::Buy(const JsonObject& request, JsonObject& reply) {
  const std::string pid = request.Text("pid");
  const Ref<JsonObject> products = Table("shop_diam");
  const JsonObject* product = products->Child(pid);
  if (!product) return NetErrorCode::PAY_PRODUCT_ID_WRONG;
  // Checked before anything is booked, because AddDiamonds itself would go below zero. A price
  // equal to the stock can be paid.
  if (Me().items.Get(kDiamond) < product->Int("price")) return NetErrorCode::SHOP_DIAM_NOT_ENOUGH;
  AddDiamonds(-product->Int("price"));
  // Only lasting goods enter the account's items. For others the price is taken and the pid in the
  // reply tells the game what was bought.
  if (product->Int("forever") == 1) {
    for (const auto& [id, count] : ParseCountList(product->Text("item"))) {
      Me().items.Set(id, Me().items.Get(id) + count);
    }
  }
  reply.SetItem("pid", pid);
  reply.SetItem("item", FormatCountList(Me().items));
  return NetErrorCode::OK;
}

NetErrorCode Company::GetBonuses(const JsonObject&, JsonObject& reply) {
  const std::set<std::string>& taken = Me().bonuses;
  // The entries are those that TakeBonus makes of page and place, such as "3_0;3_1".
  reply.SetItem("bonus", engine::text::Join({taken.begin(), taken.end()}, ";"));
  return NetErrorCode::OK;
}

NetErrorCode Company::TakeBonus(const JsonObject& request, JsonObject& reply) {
  const std::string page = request.Text("pid");
  const int32_t i = request.Int("i");
  const Ref<JsonObject> pages = Table("achieve_bonus");
  const JsonObject* row = pages->Child(page);
  const std::vector<std::string> amounts = engine::text::Split(row ? row->Text("item") : "", ';');
  const bool isOffered = i >= 0 && i < static_cast<int32_t>(amounts.size());
  // The order matters: the bonus is noted as taken only if it is offered. With the amounts
  // "10;20;50" on page 3, i = 1 notes "3_1" and gives 20 diamonds; i = 3 is refused and leaves no
  // trace.
  if (!isOffered || !Me().bonuses.insert(page + "_" + std::to_string(i)).second) {
    return NetErrorCode::ACH_BONUS_LIMIT;
  }
  const std::string& amount = amounts[static_cast<size_t>(i)];
  AddDiamonds(static_cast<int32_t>(engine::ParseLong(amount).value_or(0)));
  reply.SetItem("pid", page);
  reply.SetItem("i", i);
  reply.SetItem("data", amount);
  return NetErrorCode::OK;
}

// ---- the start of the program ----

NetErrorCode Company::StartCheck(const JsonObject& request, JsonObject& reply) {
  // Counts the starts of each device: the first is answered with 1, the next with 2.
  reply.SetItem("version", ++starts_[request.Text("device_id")]);
  return NetErrorCode::OK;
}

NetErrorCode Company::StartCheckAck(const JsonObject&, JsonObject&) { return NetErrorCode::OK; }
