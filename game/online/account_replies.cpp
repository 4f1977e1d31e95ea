// What replies about the account and about others do when they arrive. Windows hear of it by the
// events of NetApi.
#include <algorithm>
#include <optional>
#include <utility>

#include "engine/core/register.h"
#include "engine/platform/device.h"
#include "engine/scene/main_loop.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/core/downloaded_game.h"
#include "game/core/game_small.h"
#include "game/core/screen_windows.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "game/online/others_text.h"
#include "platform/sdk_system.h"

namespace {

// Needs a living data system: the pointer is followed without a check, so nothing here may run
// before App has one.
DataSystem& Data() { return *App::Data(); }
// Tells a player who still waits for the answer from one who has gone on playing. Replies that
// would change his game ask him first in the second case.
bool IsAwaited() { return Data().NetMsgRef().IsActive(); }
bool Is(int32_t code, NetErrorCode what) { return code == static_cast<int32_t>(what); }

// As the server knows the player. What holds nothing that can be shown is no name.
void SetProfile(const std::string& name, const std::string& icon) {
  const std::string shown = OthersText::Name(name);
  // An empty name or icon leaves the stored one as it was.
  if (!shown.empty()) Data().SetUserName(shown);
  if (!icon.empty()) Data().SetUserIcon(OthersText::Face(icon));
}

void RestartRunningGame() {
  if (GameBase::GameStarted()) GameBase::Running()->RestartGame();
}

// ---- accounts ----

class SAccountLogin : public PJsonRet {
 public:
  // Numbers and flags such as recVersion and vip come as text, and LogIn converts them.
  std::string rid, token, msg, name, icon, recVersion, vip, item;
  int32_t rec_times = 0;
  int64_t loginTime = 0;

  // Takes the pending question, checks that the reply fits it, then logs in or refuses. Apart from
  // a reply without a question, every way out emits EVENT_LOGIN.
  void Handle() override {
    // Of two answers to an impatient player the first one counts.
    const std::optional<std::string> asked = std::exchange(NetApi::askedAccount, std::nullopt);
    if (!asked) return Log::Error("a login that nobody has asked for: " + rid);
    // NetApi::Login puts the requested rid here, and an empty one asks for a new account, so
    // whatever rid comes back is right.
    isNew_ = asked->empty();
    // For an old account the rid must be the one asked for: asked "12" and answered "13" counts as
    // a server error.
    const bool isMeant = !rid.empty() && !token.empty() && (isNew_ || *asked == rid);
    // A code that is already an error stays, so the player reads the server's own reason.
    if (code == 0 && !isMeant) code = static_cast<int32_t>(NetErrorCode::SERVER_ERROR);
    // Whoever was told that nobody answers isn't torn out of his life later.
    if (code == 0 && IsAnother() && !IsAwaited())
      return AppUtil::EmitEvent(NetApi::EVENT_LOGIN, {false});
    // Whoever waits for the login hears of it, whatever else the reply holds.
    engine::Guarded("the login", [this] { code == 0 ? LogIn() : Refuse(); });
    AppUtil::EmitEvent(NetApi::EVENT_LOGIN, {code == 0});
  }

 private:
  // Compares with the account that was stored when the login was sent. ClearUser and SetRid don't
  // touch lastAccount, so the answer stays the same throughout LogIn. On a first login it is
  // false.
  bool IsAnother() const { return !NetApi::lastAccount.empty() && NetApi::lastAccount != rid; }

  void Refuse() {
    // Without a token no later request can pass for one of a logged-in player.
    Data().token.clear();
    const std::string error = NetApi::ErrorText(code);
    if (!Is(code, NetErrorCode::ACC_VERSION_LIMIT)) return Screen::Tip(3118, {error});
    // For this error msg holds the address of the new program. It is copied, because the reply may
    // be gone when the player answers.
    const VoidCallback update([address = msg] {
      engine::Device::OpenUrl(address.empty() ? SDKSystem::UrlApp() : address);
      engine::MainLoop::Quit();
    });
    Screen::AskAbove(Screen::Above::Everything,
                     {.text = error, .onYes = update, .mustAnswer = true});
  }

  void LogIn() {
    DataSystem& data = Data();
    // Read before ClearUser and SetRid, which may change it; the comparison for "user_change"
    // below needs the old one.
    const std::string before = data.Rid();
    const bool isAnother = IsAnother();
    if (isAnother) data.ClearUser();  // only now: the login might have failed
    data.token = token;
    data.SetRid(rid);
    // The reply brings no password, so the one that Login sent is stored, now that it has proved
    // right.
    data.SetPwd(NetApi::lastPassword);
    SetProfile(name, icon);
    // Must follow SetProfile, which stores the icon that is read here.
    if (isAnother && !icon.empty()) data.SetUserSex(NetApi::IsWoman(data.UserIcon()));
    data.SetUserVip(vip == "1");
    // What the account has paid shows in the diamonds before and after the server's list: 500
    // before and 380 after make 120, and BringSold hands over expected goods up to that sum.
    // SetRid must have run, since expected goods count for their own account alone.
    const int32_t diamonds = data.Diamond();
    Deliveries::SetAccountItems(item);
    Deliveries::BringSold(diamonds - data.Diamond());
    data.SetUserRecTimes(rec_times);
    data.CheckUserVersion(ValueConvert::ToInt(recVersion));
    data.SetLoginTime(loginTime);
    if (!isNew_) Screen::Tip(3129);  // of a new one the window tells
    if (isAnother) RestartRunningGame();
    // Also sent on a first login, when isAnother is false but the stored rid was still empty.
    if (before != rid) AppUtil::EmitEvent("user_change");
    if (!msg.empty()) {
      Screen::AskAbove(Screen::Above::Windows,
                       {.text = OthersText::Letter(msg), .title = GameConfig::Text(5420)});
    }
    Deliveries::Save();  // nobody tells him the account again
  }

  bool isNew_ = false;  // the server has made an account for him
};
// isNew_ isn't among the fields: Handle sets it from the question.
const auto accountLogin =
    engine::Register<SAccountLogin, PJsonRet>("SAccountLogin")
        .Fields<&SAccountLogin::rid, &SAccountLogin::token, &SAccountLogin::msg,
                &SAccountLogin::name, &SAccountLogin::icon, &SAccountLogin::recVersion,
                &SAccountLogin::vip, &SAccountLogin::item, &SAccountLogin::rec_times,
                &SAccountLogin::loginTime>();

class SAccountSetInfo : public CheckedReply {
 public:
  SAccountSetInfo() : CheckedReply(3119) {}
  std::string name, icon;

  void Done() override {
    DataSystem& data = Data();
    // Asked before SetProfile, because IsOtherSex compares with the face that is still stored.
    const bool isAnother = !icon.empty() && NetApi::IsOtherSex(OthersText::Face(icon));
    SetProfile(name, icon);
    // The consent is used up here, and counts only for the very face that is stored now.
    const bool hasAgreed = std::exchange(NetApi::agreedFace, {}) == data.UserIcon();
    Screen::Tip(3120);
    AppUtil::EmitEvent("user_edit");
    // Reads the face when it runs and not when the reply came, as the player may answer much
    // later.
    const auto change = [] {
      Data().SetUserSex(NetApi::IsWoman(Data().UserIcon()));
      RestartRunningGame();
    };
    if (isAnother) {
      // With consent given beforehand and the player still waiting, the game restarts at once;
      // otherwise he is asked, since a restart ends the life he is leading.
      if (hasAgreed && IsAwaited()) {
        change();
      } else {
        Screen::Ask({.text = GameConfig::Text(3133), .no = "", .onYes = change});
      }
    }
    data.GuideEnd(1);
  }
};
const auto accountSetInfo = engine::Register<SAccountSetInfo, PJsonRet>("SAccountSetInfo")
                                .Fields<&SAccountSetInfo::name, &SAccountSetInfo::icon>();

class SAccountCheck : public PJsonRet {
 public:
  // Overrides Handle and not Done, so that a failure reaches the windows too, as false.
  void Handle() override { AppUtil::EmitEvent(NetApi::EVENT_CHECK, {code == 0}); }
};
const auto accountCheck = engine::Register<SAccountCheck, PJsonRet>("SAccountCheck");

// The platform's login is the first of two steps: it yields rid and password, with which the usual
// login is sent. EVENT_LOGIN follows when that one is answered.
class SAccountLoginPlatform : public PJsonRet {
 public:
  std::string rid, pwd, type, uid;
  void Handle() override {
    if (code != 0) return Screen::Tip(3118, {NetApi::ErrorText(code)});
    NetApi::Login(pwd, rid, type, uid);
  }
};
const auto accountLoginPlatform =
    engine::Register<SAccountLoginPlatform, PJsonRet>("SAccountLoginPlatform")
        .Fields<&SAccountLoginPlatform::rid, &SAccountLoginPlatform::pwd,
                &SAccountLoginPlatform::type, &SAccountLoginPlatform::uid>();

// ---- saved games on the server, which may go up or down so many times ----

class RecordReply : public CheckedReply {
 protected:
  using CheckedReply::CheckedReply;
  // Never falls below zero: 3 becomes 2, while 0 is raised to 1 and becomes 0 again.
  static void CountUse() { Data().SetUserRecTimes(std::max(Data().UserRecTimes(), 1) - 1); }

  void Refused() override {
    // The shop is offered when the times are used up and the platform can sell; any other refusal
    // takes the usual way.
    const bool couldBuy = Is(code, NetErrorCode::ACC_REC_NO_TIMES) && SDKSystem::HasStore();
    if (!couldBuy) return CheckedReply::Refused();
    Screen::Ask(
        {.text = GameConfig::Text(3891), .title = GameConfig::Text(3124), .no = "", .onYes = [] {
           Screen::Show("UIPay");
         }});
  }
};

class SAccountRecGet : public RecordReply {
 public:
  SAccountRecGet() : RecordReply(3887) {}
  std::string rec;

  void Done() override {
    // An empty record costs no use, so this comes before CountUse.
    if (rec.empty()) return Screen::Tip(3887, {GameConfig::Text(77347)});
    // Counted before loading: the server has handed the record out, whether or not it can be read
    // or the player wants it.
    CountUse();
    // Someone still waiting gets it at once. The question below keeps its own copy of the record,
    // which must outlast this reply.
    if (IsAwaited()) return Load(rec);
    // He was told that nobody answers, and has lived on since.
    Screen::Ask({.text = GameConfig::Text(77211), .no = "", .onYes = [rec = rec] { Load(rec); }});
  }

 private:
  // GoOnWith tells whether the game could go on with the record; a failure ends in a tip.
  static void Load(const std::string& record) {
    if (GoOnWith(record)) return Screen::Tip(3888);
    Screen::Tip(3887, {GameConfig::Text(77300)});
  }
};
const auto accountRecGet =
    engine::Register<SAccountRecGet, PJsonRet>("SAccountRecGet").Fields<&SAccountRecGet::rec>();

class SAccountRecSet : public RecordReply {
 public:
  SAccountRecSet() : RecordReply(3889) {}
  void Done() override {
    CountUse();
    Screen::Tip(3890);
  }
};
const auto accountRecSet = engine::Register<SAccountRecSet, PJsonRet>("SAccountRecSet");

// Derives from CheckedReply and not RecordReply: looking at another's record uses up none of the
// player's own times.
class SAccountRecRankGet : public CheckedReply {
 public:
  SAccountRecRankGet() : CheckedReply(3887) {}
  std::string other, rec;
  void Done() override { AppUtil::EmitEvent(NetApi::EVENT_REC_RANK, {other, rec}); }
};
const auto accountRecRankGet = engine::Register<SAccountRecRankGet, PJsonRet>("SAccountRecRankGet")
                                   .Fields<&SAccountRecRankGet::other, &SAccountRecRankGet::rec>();

class SRank : public CheckedReply {
 public:
  SRank() : CheckedReply(3134) {}
  std::vector<Ref<RankData>> ranks;
  int32_t my = 0, session = 0;

  void Done() override {
    const Ref<engine::List> list = Make<engine::List>();
    KeepFirst(ranks);
    for (const Ref<RankData>& entry : ranks) {
      // Changed in place: the list shares these entries, so windows see the cleaned texts.
      entry->name = OthersText::Name(entry->name);
      entry->icon = OthersText::Face(entry->icon);
      list->items.push_back(entry);
    }
    // Listeners take these by position: list, own place, session.
    AppUtil::EmitEvent(NetApi::EVENT_RANK, {list, my, session});
  }
};
const auto rank =
    engine::Register<SRank, PJsonRet>("SRank").Fields<&SRank::ranks, &SRank::my, &SRank::session>();

}  // namespace
