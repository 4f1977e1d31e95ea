// What replies about gifts, letters and goods do when they arrive. Windows hear of it by the events
// of NetApi.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "game/log/news.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "game/online/others_text.h"
#include "game/things/thing_id.h"
#include "platform/sdk_system.h"

namespace {

constexpr const char* kDiamond = "5006";

// Of the account; the character gets them too.
void AddDiamonds(int32_t count) {
  // Zero and negative counts, such as an unreadable number may yield, change nothing.
  if (count > 0) App::Data()->AddItem(kDiamond, count);
}

// A list with a single entry, for callers that deal in lists.
CountList Count(const char* id, int32_t count) {
  CountList list;
  list.Set(id, count);
  return list;
}

// The server gives it once.
class GiftReply : public CheckedReply {
 public:
  void Handle() override {
    // Done runs in here and brings the things; the save must come after it. Derived replies
    // therefore needn't save on success.
    CheckedReply::Handle();
    if (code == 0) Deliveries::Save();
  }

 protected:
  using CheckedReply::CheckedReply;
};

// ---- exchange codes ----

class SExchange : public GiftReply {
 public:
  SExchange() : GiftReply(0) {}
  std::string id, item;
  int32_t type = 0, diam = 0;

  // Shows the bare error text instead of the base's message.
  void Refused() override { Screen::Tip(NetApi::ErrorText(code)); }
  // Type 0 carries its own items and diamonds; any other type names a row of kRewards.
  void Done() override { type == 0 ? GiveItems() : GiveReward(); }

 private:
  struct Reward {
    int32_t type;
    const char* thing;
    int32_t count;
  };
  // Searched by type and not by index, as the types have gaps. Type 3, for example, gives
  // 5,000,000 of "5001".
  static constexpr Reward kRewards[] = {{1, "5001", 100'000},   {2, "5001", 1'000'000},
                                        {3, "5001", 5'000'000}, {4, "5001", 10'000'000},
                                        {5, "5001", 1'000'000}, {6, "5001", 1'000'000},
                                        {11, "2023", 1},        {12, "2004", 1},
                                        {21, "1011", 1},        {22, "1098", 1}};

  void GiveItems() const {
    // Give would sift the list itself, but the news below must name just what was really given.
    CountList given = Deliveries::Sound(ParseCountList(item));
    Deliveries::Give(given);
    AddDiamonds(diam);
    // Added after Give, for the news alone: AddDiamonds has already credited them, and an earlier
    // entry would deliver them a second time.
    if (diam > 0) given.Set(kDiamond, diam);
    News::Good(4207, {GameText::Things(given)}, 4208);
  }

  void GiveReward() const {
    const auto reward = std::ranges::find(kRewards, type, &Reward::type);
    // A type without a row gives nothing and shows the tip with an empty name.
    if (reward == std::end(kRewards)) return Screen::Tip(3135, {""});
    Deliveries::Give(Count(reward->thing, reward->count));
    Screen::Tip(3135, {GameText::Amount(reward->thing, reward->count)});
  }
};
const auto exchange =
    engine::Register<SExchange, PJsonRet>("SExchange")
        .Fields<&SExchange::id, &SExchange::type, &SExchange::item, &SExchange::diam>();

// ---- once a day ----

class DayReply : public GiftReply {
 protected:
  DayReply() : GiftReply(3594) {}
  // The daily replies tell of a refusal in a window and not in a passing tip.
  void Refused() override {
    Screen::Ask({.text = GameConfig::Format(3594, {NetApi::ErrorText(code)})});
  }
};

class SActDayShare : public DayReply {
 public:
  // The server only permits the gift; its size is rolled here, from a range in the configuration.
  void Done() override {
    const std::vector<std::string> range = engine::text::Split(GameConfig::GlobalText(93), ' ');
    const int32_t least = ValueConvert::ToInt(range.front());
    // A single number serves as both ends, and a range written backwards shrinks to its first
    // number: "300 100" gives 300.
    const int32_t most = std::max(least, ValueConvert::ToInt(range.back()));
    // Both ends can come up: from 100 to 300 there are 201 values, starting at 100.
    const int32_t money = AppUtil::RandomFrom(most - least + 1, least);
    if (auto* heirs = GameSystem::Find<InheritSystem>()) {
      // Added in 64 bits and then cut to the 32-bit range, so a huge bonus stays at the limit and
      // doesn't turn negative.
      heirs->SetBonusMoney(engine::Saturate(int64_t{heirs->BonusMoney()} + money));
    }
    Screen::Ask({.text = GameConfig::Format(3595, {GameText::BigNumber(money)})});
    AppUtil::EmitEvent("net_day_share");
  }
};
const auto actDayShare = engine::Register<SActDayShare, PJsonRet>("SActDayShare");

class SActDayLogin : public DayReply {
 public:
  std::string data;

  void Done() override {
    // The server sends the number as text. The window below shows this number, while AddDiamonds
    // credits it only when it is above zero.
    const int32_t diamonds = ValueConvert::ToInt(data);
    AddDiamonds(diamonds);
    const std::string gift = GameText::Things(Count(kDiamond, diamonds));
    Screen::Ask({.text = GameConfig::Format(3596, {gift})});
    SDKSystem::ShowAd(AdKind::Inter, true);
  }
  void Refused() override {
    DayReply::Refused();
    // The ad comes after a refusal as well as after a gift.
    SDKSystem::ShowAd(AdKind::Inter, true);
  }
};
// Behaves like the daily login, but needs a type of its own to be registered under the name of its
// reply.
class SActDayAds : public SActDayLogin {};
const auto actDayLogin =
    engine::Register<SActDayLogin, PJsonRet>("SActDayLogin").Fields<&SActDayLogin::data>();
// Names no fields: data is registered with its base, SActDayLogin.
const auto actDayAds = engine::Register<SActDayAds, SActDayLogin>("SActDayAds");

// ---- letters ----

class SEmailGet : public CheckedReply {
 public:
  SEmailGet() : CheckedReply(3346) {}
  std::vector<Ref<EmailData>> data;

  // Logs before the check, so refused replies leave a line too.
  void Handle() override {
    Log::Info("email get: " + std::to_string(data.size()));
    CheckedReply::Handle();
  }
  void Done() override {
    const Ref<engine::List> letters = Make<engine::List>();
    bool hasCome = false;
    // Runs ahead of the loop, so that the loop deals with no more letters than are kept.
    KeepFirst(data);
    // Cleans what others have written, in place, and brings the things of letters that the server
    // counts as taken but this device still expects. Arrive strikes each off, so the next list
    // doesn't bring it again.
    for (const Ref<EmailData>& letter : data) {
      letter->from = OthersText::Name(letter->from);
      letter->subject = OthersText::Line(letter->subject);
      letter->text = OthersText::Letter(letter->text);
      letters->items.push_back(letter);
      // The server's answer may have been lost.
      if (letter->got > 0 && Deliveries::Arrive(letter->id)) hasCome = true;
    }
    // One save for however many letters have brought something. This reply isn't a GiftReply, so
    // nobody else does it.
    if (hasCome) Deliveries::Save();
    AppUtil::EmitEvent(NetApi::EVENT_EMAIL_GET, {letters});
  }
};
const auto emailGet = engine::Register<SEmailGet, PJsonRet>("SEmailGet").Fields<&SEmailGet::data>();

class SEmailSend : public CheckedReply {
 public:
  SEmailSend() : CheckedReply(3346) {}
  void Done() override {
    Log::Info("send email ok.");
    Screen::Tip("send email ok.");
  }
};
const auto emailSend = engine::Register<SEmailSend, PJsonRet>("SEmailSend");

class SEmailRead : public GiftReply {
 public:
  SEmailRead() : GiftReply(3346) {}
  std::string email_id;

  void Handle() override {
    // Only a lost login strikes the letter off. After other refusals it stays expected, so the
    // list that Refused asks for can still bring its things.
    if (code == static_cast<int32_t>(NetErrorCode::TOKEN_ERROR)) Deliveries::ForgetLetter();
    GiftReply::Handle();
  }
  void Done() override {
    // The result doesn't matter here: GiftReply saves after a success anyway, and the window must
    // hear of the letter even when it held nothing.
    Deliveries::Arrive(email_id);
    AppUtil::EmitEvent(NetApi::EVENT_EMAIL_READ, {email_id});
  }
  // An earlier answer may have been lost: the list tells what was handed over, and brings it.
  void Refused() override {
    // The player reads the refusal first; the new list then arrives as a reply of its own.
    GiftReply::Refused();
    NetApi::GetMails();
  }
};
const auto emailRead =
    engine::Register<SEmailRead, PJsonRet>("SEmailRead").Fields<&SEmailRead::email_id>();

// Not a GiftReply, as removing normally brings nothing; Done saves by itself when it did.
class SEmailRemove : public CheckedReply {
 public:
  SEmailRemove() : CheckedReply(3346) {}
  std::string email_id;
  void Done() override {
    if (Deliveries::Arrive(email_id)) Deliveries::Save();  // taken before, but the answer was lost
    AppUtil::EmitEvent(NetApi::EVENT_EMAIL_REMOVE, {email_id});
  }
};
const auto emailRemove =
    engine::Register<SEmailRemove, PJsonRet>("SEmailRemove").Fields<&SEmailRemove::email_id>();

// ---- goods for diamonds ----

class SShopBuy : public GiftReply {
 public:
  SShopBuy() : GiftReply(3345) {}
  std::string pid, item;

  // Who has no login any more wasn't sold anything: another device has logged in, and spends.
  void Handle() override {
    // Otherwise the order would stay open, and the next login could take what the other device has
    // spent for its price.
    if (code == static_cast<int32_t>(NetErrorCode::TOKEN_ERROR)) Deliveries::ForgetGoods(pid);
    GiftReply::Handle();
  }
  // Here, and not in the window: that may be closed by now, or show other goods.
  void Done() override {
    // Struck off before the account's new list is stored. Were it left open, a later login could
    // count it among the goods still to be brought.
    Deliveries::ForgetGoods(pid);  // here they are
    // Takes over the whole list of the account, with the diamonds that are left. Goods that last
    // for ever reach the account this way; HandOver brings the others to the character.
    Deliveries::SetAccountItems(item);
    Deliveries::HandOver(pid);
    AppUtil::EmitEvent(NetApi::EVENT_SHOP_BUY, {pid, item});
  }
  void Refused() override {
    // A refusal may come without a product id; then the oldest order is struck off.
    Deliveries::ForgetGoods(pid);
    CheckedReply::Refused();
  }
};
const auto shopBuy =
    engine::Register<SShopBuy, PJsonRet>("SShopBuy").Fields<&SShopBuy::pid, &SShopBuy::item>();

// ---- rewards for achievements ----

class SAchGet : public CheckedReply {
 public:
  SAchGet() : CheckedReply(5419) {}
  std::string bonus;
  // Passes the text on as it came; nothing is credited here.
  void Done() override { AppUtil::EmitEvent(NetApi::EVENT_ACH_GET, {bonus}); }
};
const auto achGet = engine::Register<SAchGet, PJsonRet>("SAchGet").Fields<&SAchGet::bonus>();

class SAchBonus : public GiftReply {
 public:
  SAchBonus() : GiftReply(5419) {}
  std::string pid, data;
  int32_t i = 0;
  void Done() override {
    const int32_t diamonds = ValueConvert::ToInt(data);
    AddDiamonds(diamonds);
    Screen::Ask({.text = GameConfig::Format(2047, {GameText::Amount(kDiamond, diamonds)})});
    // Page and index tell the window which bonus was taken; data goes along as text, unconverted.
    AppUtil::EmitEvent(NetApi::EVENT_ACH_BONUS, {pid, i, data});
  }
};
const auto achBonus = engine::Register<SAchBonus, PJsonRet>("SAchBonus")
                          .Fields<&SAchBonus::pid, &SAchBonus::i, &SAchBonus::data>();

// ---- the start of the program ----

class SStartCheck : public PJsonRet {
 public:
  int64_t version = 0;
  void Handle() override {
    // The next save counts one above the server's version: 7 gives 8. At the largest 64-bit number
    // it stays there and doesn't wrap round.
    App::Data()->SetSaveVersion(engine::AddSaturated(version, int64_t{1}));
    // Sent after the version is set, so the server hears of it only when it has been taken over.
    NetApi::StartCheckAck();
  }
};
const auto startCheck =
    engine::Register<SStartCheck, PJsonRet>("SStartCheck").Fields<&SStartCheck::version>();

class SStartCheckRet : public PJsonRet {
 public:
  // Ends the exchange that SStartCheck began; nothing is left to do.
  void Handle() override { Log::Info("SStartCheckRet send ok."); }
};
const auto startCheckRet = engine::Register<SStartCheckRet, PJsonRet>("SStartCheckRet");

}  // namespace
