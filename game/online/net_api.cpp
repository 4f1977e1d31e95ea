// The requests, and the operations that send them.
#include "game/online/net_api.h"

#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/online/deliveries.h"
#include "game/online/net_data.h"
#include "net/net_system.h"

namespace {

// Of a player who is logged in: by what he holds when he asks.
class CMsgBase : public PJson {
 public:
  // Read when the request is made, not when it is sent. One that was made before a login keeps the
  // old token, so requests must be built afresh.
  std::string token = App::Data()->token;
  std::string rid = App::Data()->Rid();
};
class CMsgAppBase : public CMsgBase {
 public:
  // For requests that must also name the program, besides token and rid.
  std::string app_id = AppUtil::AppId();
};
// Derived requests name this class as their base when they register, and list only what they add.
const auto base =
    engine::Register<CMsgBase, PJson>("CMsgBase").Fields<&CMsgBase::token, &CMsgBase::rid>();
const auto appBase =
    engine::Register<CMsgAppBase, CMsgBase>("CMsgAppBase").Fields<&CMsgAppBase::app_id>();

// Registers a request together with its sid. T must have a static member of that name, which
// belongs to the type and is the same for all its objects.
template <class T, class Base>
engine::Registration<T, Base> Request(std::string_view name) {
  return engine::Register<T, Base>(name).Static("sid", &T::sid);
}

// ---- accounts ----

class CAccountLogin : public PJson {
 public:
  static inline const std::string sid = "101";
  // Derives from PJson and not CMsgBase, as there may be no token yet. What describes the device
  // and the program is filled in here; NetApi::Login adds the account, the password and the
  // profile.
  std::string app_id = AppUtil::AppId();
  std::string rid;
  std::string device_id = AppUtil::DeviceUniqueId(), device_uid = AppUtil::DeviceUid();
  std::string platform = AppUtil::PlatformName(), channel = AppUtil::DistributionChannel();
  std::string pwd;
  std::string version = AppUtil::AppVersion();
  std::string name, icon, vip, sdk_type, sdk_uid;
  int32_t code = AppUtil::AppCode();
};
const auto accountLogin =
    Request<CAccountLogin, PJson>("CAccountLogin")
        .Fields<&CAccountLogin::app_id, &CAccountLogin::rid, &CAccountLogin::device_id,
                &CAccountLogin::device_uid, &CAccountLogin::platform, &CAccountLogin::channel,
                &CAccountLogin::pwd, &CAccountLogin::version, &CAccountLogin::name,
                &CAccountLogin::icon, &CAccountLogin::vip, &CAccountLogin::sdk_type,
                &CAccountLogin::sdk_uid, &CAccountLogin::code>();

class CAccountSetInfo : public CMsgBase {
 public:
  static inline const std::string sid = "102";
  std::string name, icon;
};
const auto accountSetInfo = Request<CAccountSetInfo, CMsgBase>("CAccountSetInfo")
                                .Fields<&CAccountSetInfo::name, &CAccountSetInfo::icon>();

// Carries no account: the question is about the device alone.
class CAccountCheck : public PJson {
 public:
  static inline const std::string sid = "103";
  std::string device_id = AppUtil::DeviceUniqueId(), device_uid = AppUtil::DeviceUid();
};
const auto accountCheck = Request<CAccountCheck, PJson>("CAccountCheck")
                              .Fields<&CAccountCheck::device_id, &CAccountCheck::device_uid>();

class CAccountRecGet : public CMsgBase {
 public:
  static inline const std::string sid = "104";
  // The name of the saved game; token and rid from the base tell whose it is.
  std::string name;
};
const auto accountRecGet =
    Request<CAccountRecGet, CMsgBase>("CAccountRecGet").Fields<&CAccountRecGet::name>();

class CAccountRecSet : public CMsgBase {
 public:
  static inline const std::string sid = "105";
  std::string name, rec;
};
const auto accountRecSet = Request<CAccountRecSet, CMsgBase>("CAccountRecSet")
                               .Fields<&CAccountRecSet::name, &CAccountRecSet::rec>();

class CAccountLoginPlatform : public CMsgBase {
 public:
  static inline const std::string sid = "106";
  std::string type, json;
};
const auto accountLoginPlatform =
    Request<CAccountLoginPlatform, CMsgBase>("CAccountLoginPlatform")
        .Fields<&CAccountLoginPlatform::type, &CAccountLoginPlatform::json>();

// Here rid is the player who asks, and other the one whose record he wants to see.
class CAccountRecRankGet : public CMsgAppBase {
 public:
  static inline const std::string sid = "107";
  std::string other, type;
};
const auto accountRecRankGet = Request<CAccountRecRankGet, CMsgAppBase>("CAccountRecRankGet")
                                   .Fields<&CAccountRecRankGet::other, &CAccountRecRankGet::type>();

// ---- others ----

class CRank : public CMsgBase {
 public:
  static inline const std::string sid = "201";
  // The type is the board's name as BoardName gives it, and the score is text, so its form is up
  // to whoever submits it.
  std::string type, score, rec;
  int32_t session = 0;
};
const auto rank = Request<CRank, CMsgBase>("CRank")
                      .Fields<&CRank::type, &CRank::score, &CRank::rec, &CRank::session>();

class CPvpGetList : public CMsgBase {
 public:
  static inline const std::string sid = "801";
  // Besides the account this names the device, and rec carries the record that the caller hands
  // in.
  std::string type, rec, device_id = AppUtil::DeviceUniqueId();
  int32_t session = 0;
};
const auto pvpGetList = Request<CPvpGetList, CMsgBase>("CPvpGetList")
                            .Fields<&CPvpGetList::type, &CPvpGetList::rec, &CPvpGetList::device_id,
                                    &CPvpGetList::session>();

class CPvpFightStart : public CMsgBase {
 public:
  static inline const std::string sid = "803";
  // Names the opponent; the same pair of type and other comes again in CPvpFightEnd.
  std::string type, device_id = AppUtil::DeviceUniqueId(), other;
};
const auto pvpFightStart =
    Request<CPvpFightStart, CMsgBase>("CPvpFightStart")
        .Fields<&CPvpFightStart::type, &CPvpFightStart::device_id, &CPvpFightStart::other>();

class CPvpFightEnd : public CMsgBase {
 public:
  static inline const std::string sid = "804";
  std::string type, other;
  // Holds the number of the group that has won, as EndPvpFight receives it, and not a yes or no.
  int32_t win = 0;
  std::string rec;
};
const auto pvpFightEnd = Request<CPvpFightEnd, CMsgBase>("CPvpFightEnd")
                             .Fields<&CPvpFightEnd::type, &CPvpFightEnd::other, &CPvpFightEnd::win,
                                     &CPvpFightEnd::rec>();

// ---- gifts and goods ----

class CExchange : public CMsgBase {
 public:
  static inline const std::string sid = "301";
  std::string id;
};
const auto exchange = Request<CExchange, CMsgBase>("CExchange").Fields<&CExchange::id>();

// Needs no login: the device is all that it names.
class CActDayShare : public PJson {
 public:
  static inline const std::string sid = "302";
  std::string device_id = AppUtil::DeviceUniqueId();
};
const auto actDayShare =
    Request<CActDayShare, PJson>("CActDayShare").Fields<&CActDayShare::device_id>();

class CActDayLogin : public CMsgAppBase {
 public:
  static inline const std::string sid = "303";
  // Device, program and account go together here, unlike in CActDayShare.
  std::string device_id = AppUtil::DeviceUniqueId();
};
const auto actDayLogin =
    Request<CActDayLogin, CMsgAppBase>("CActDayLogin").Fields<&CActDayLogin::device_id>();

class CActDayAds : public CMsgAppBase {
 public:
  static inline const std::string sid = "304";
  std::string device_id = AppUtil::DeviceUniqueId();
};
const auto actDayAds =
    Request<CActDayAds, CMsgAppBase>("CActDayAds").Fields<&CActDayAds::device_id>();

// Adds nothing to its base: the account and the program are enough to ask for the letters.
class CEmailGet : public CMsgAppBase {
 public:
  static inline const std::string sid = "501";
};
const auto emailGet = Request<CEmailGet, CMsgAppBase>("CEmailGet");

// A letter to somebody, for tools of those who run the server.
class EmailOption : public Object {
 public:
  std::string from, to, subject, text;
  // A list of texts, whereas the other members hold one value each.
  std::vector<std::string> attach;
  int32_t type = 0;
};
const auto emailOption =
    engine::Register<EmailOption>("EmailOption")
        .Fields<&EmailOption::from, &EmailOption::to, &EmailOption::subject, &EmailOption::text,
                &EmailOption::attach, &EmailOption::type>();

class CEmailSend : public CMsgAppBase {
 public:
  static inline const std::string sid = "502";
  // A nested object, null until somebody sets it; EmailOption is registered above for its sake.
  Ref<EmailOption> obj;
};
const auto emailSend = Request<CEmailSend, CMsgAppBase>("CEmailSend").Fields<&CEmailSend::obj>();

class CEmailRead : public CMsgAppBase {
 public:
  static inline const std::string sid = "503";
  // The same id comes back in the reply, by which Deliveries finds the things that were expected.
  std::string email_id;
};
const auto emailRead =
    Request<CEmailRead, CMsgAppBase>("CEmailRead").Fields<&CEmailRead::email_id>();

class CEmailRemove : public CMsgAppBase {
 public:
  static inline const std::string sid = "504";
  std::string email_id;
};
const auto emailRemove =
    Request<CEmailRemove, CMsgAppBase>("CEmailRemove").Fields<&CEmailRemove::email_id>();

class CShopBuy : public CMsgAppBase {
 public:
  static inline const std::string sid = "901";
  // Only the id travels: price and contents aren't sent.
  std::string pid;
};
const auto shopBuy = Request<CShopBuy, CMsgAppBase>("CShopBuy").Fields<&CShopBuy::pid>();

class CAchGet : public CMsgAppBase {
 public:
  static inline const std::string sid = "1001";
};
const auto achGet = Request<CAchGet, CMsgAppBase>("CAchGet");

class CAchBonus : public CMsgAppBase {
 public:
  static inline const std::string sid = "1002";
  // Page and index together name one bonus, and both return in the reply.
  std::string pid;
  int32_t i = 0;
};
const auto achBonus =
    Request<CAchBonus, CMsgAppBase>("CAchBonus").Fields<&CAchBonus::pid, &CAchBonus::i>();

// ---- the start of the program ----

class CStartCheck : public PJson {
 public:
  static inline const std::string sid = "701";
  // Goes out at the start, when there may be no login, and so names just the device.
  std::string device_id = AppUtil::DeviceUniqueId();
};
const auto startCheck =
    Request<CStartCheck, PJson>("CStartCheck").Fields<&CStartCheck::device_id>();

class CStartCheckRet : public PJson {
 public:
  static inline const std::string sid = "702";
  std::string device_id = AppUtil::DeviceUniqueId();
};
const auto startCheckRet =
    Request<CStartCheckRet, PJson>("CStartCheckRet").Fields<&CStartCheckRet::device_id>();

// Whoever waits for the connection. There is room for one: a second Reach before the answer
// replaces the first.
engine::Delegate<void(bool isThere)> onReached;

// Emptied before it is called, so each caller hears once, and may call Reach again from within
// without losing the new callback.
void OnConnected(const Args&) { std::exchange(onReached, {})(true); }

// The player has heard that it failed. It must not happen behind his back once there is a server.
void OnClosed(const Args&) {
  App::Net()->tcp->pendingQueue.clear();
  // The order may have been carried out although no answer came. Without a token the player has to
  // log in again, and that login compares his diamonds and brings what was paid for.
  if (Deliveries::AwaitsGoods()) App::Data()->token.clear();  // the next login tells what was sold
  // Called last, so that requests made by the callback aren't swept away with the old queue.
  std::exchange(onReached, {})(false);
}

void Send(PJson& request) {
  // Registered here as well as in Reach, so a request sent over a connection that is already open
  // gets the same treatment when it breaks.
  if (NetSystem* net = App::Net()) net->OnEvent(NetSystem::EVENT_CLOSED, &OnClosed);
  request.Send();
}

// Callers use the game's own names for boards; the data system turns them into those for the
// server.
std::string BoardName(const std::string& board) { return App::Data()->GetNetApiVersion(board); }

}  // namespace

void NetApi::Reach(const engine::Delegate<void(bool isThere)>& done) {
  NetSystem* net = App::Net();
  // Answers at once, within this call, when there is a connection or no net system at all. Callers
  // must be ready for that.
  if (!net || net->tcp->IsConnected()) return done(true);
  // Callback and handlers are set before Connect, so that even an immediate answer finds them.
  onReached = done;
  net->OnEvent(NetSystem::EVENT_CONNECTED, &OnConnected);
  net->OnEvent(NetSystem::EVENT_CLOSED, &OnClosed);
  net->Connect();
}

// ---- the account ----

void NetApi::Login(const std::string& pwd, const std::optional<std::string>& rid,
                   const std::string& sdkType, const std::string& sdkUid) {
  DataSystem& data = *App::Data();
  const Ref<CAccountLogin> request = Make<CAccountLogin>();
  // Keeps the account of this moment, by which the reply decides whether another one has logged
  // in.
  const std::string stored = lastAccount = data.Rid();
  // Without a rid the stored account is meant, while an empty one asks for a new account. With
  // "12" stored, nothing gives "12", "" gives "" and "34" gives "34".
  request->rid = rid.value_or(stored);
  // The reply is accepted only while this is set, and takes it away. It must be in place before
  // the request goes out.
  askedAccount = request->rid;
  request->name = data.UserName();
  request->icon = data.UserIcon();
  // The stored VIP mark is sent for its own account, or while none is stored. When the player
  // changes to another, 0 is sent, so the mark doesn't move along with him.
  const bool isSame = stored.empty() || stored == request->rid;
  request->vip = std::to_string(isSame && data.UserVip() ? 1 : 0);
  // Kept for the reply, which stores it on success. Until then the old password stays in the data.
  request->pwd = lastPassword = pwd;
  request->sdk_type = sdkType;
  request->sdk_uid = sdkUid;
  Send(*request);
}

// Stores nothing: name and face change only when the server's reply confirms them.
void NetApi::SetInfo(const std::string& name, const std::string& icon) {
  const Ref<CAccountSetInfo> request = Make<CAccountSetInfo>();
  request->name = name;
  request->icon = icon;
  Send(*request);
}

// Faces are numbered, and the number tells the sex: "99" is still a man's, "100" a woman's.
bool NetApi::IsWoman(const std::string& face) {
  constexpr int32_t kLastMan = 99;
  return ValueConvert::ToInt(face) > kLastMan;
}

bool NetApi::IsOtherSex(const std::string& face) {
  const DataSystem& data = *App::Data();
  const bool isWoman = IsWoman(face);
  // Both must differ, the face worn now and the stored sex, where 1 means a woman. From face "15"
  // with sex 0, "120" is a change. Whoever wears "130" already isn't asked again, even if he kept
  // his old sex.
  return isWoman != IsWoman(data.UserIcon()) && isWoman != (data.UserSex() == 1);
}

// SAccountRecGet loads the game when it arrives; nothing changes before that.
void NetApi::GetRecord(const std::string& name) {
  const Ref<CAccountRecGet> request = Make<CAccountRecGet>();
  request->name = name;
  Send(*request);
}

// Mind the order: the record comes first and the name second, both of them texts that the compiler
// can't tell apart.
void NetApi::SetRecord(const std::string& record, const std::string& name) {
  const Ref<CAccountRecSet> request = Make<CAccountRecSet>();
  request->name = name;
  request->rec = record;
  Send(*request);
}

// ---- others ----

void NetApi::SubmitRank(const std::string& score, const std::string& board,
                        const std::string& record, int32_t session) {
  const Ref<CRank> request = Make<CRank>();
  // Boards go through BoardName in every request that has one, so that sending a score and asking
  // for a list mean the same board.
  request->type = BoardName(board);
  request->score = score;
  request->rec = record;
  request->session = session;
  Send(*request);
}

void NetApi::GetRankRecord(const std::string& other, const std::string& board) {
  const Ref<CAccountRecRankGet> request = Make<CAccountRecRankGet>();
  // Whose record it is; the reply passes this on to the windows along with the record.
  request->other = other;
  request->type = BoardName(board);
  Send(*request);
}

void NetApi::GetPvpList(const std::string& board, const std::string& record, int32_t session) {
  const Ref<CPvpGetList> request = Make<CPvpGetList>();
  request->type = BoardName(board);
  request->rec = record;
  request->session = session;
  Send(*request);
}

void NetApi::StartPvpFight(const std::string& other, const std::string& board) {
  const Ref<CPvpFightStart> request = Make<CPvpFightStart>();
  request->type = BoardName(board);
  request->other = other;
  Send(*request);
}

// The board must be the one given to StartPvpFight, if both requests are to mean the same fight.
void NetApi::EndPvpFight(const std::string& other, int32_t winGroup, const std::string& board,
                         const std::string& record) {
  const Ref<CPvpFightEnd> request = Make<CPvpFightEnd>();
  request->type = BoardName(board);
  request->other = other;
  request->win = winGroup;
  request->rec = record;
  Send(*request);
}

// ---- gifts and goods ----

void NetApi::Exchange(const std::string& code) {
  const Ref<CExchange> request = Make<CExchange>();
  request->id = code;
  Send(*request);
}

// For a code that comes from outside, perhaps before any login. It is copied into the callback,
// which may run long after this call.
void NetApi::OnExchangeCode(const std::string& code) {
  requireLogin(IntCallback([code](int result) {
    // Any result but 0 drops the code without a request.
    if (result == 0) Exchange(code);
  }));
}

// These requests are complete as soon as they are made: their members fill themselves in.
void NetApi::ReportDayShare() { Send(*Make<CActDayShare>()); }
void NetApi::ReportDayLogin() { Send(*Make<CActDayLogin>()); }
void NetApi::ReportDayAds() { Send(*Make<CActDayAds>()); }
void NetApi::GetMails() { Send(*Make<CEmailGet>()); }

// Brings nothing by itself. Deliveries::Expect must have noted the letter's things beforehand,
// because the reply hands over only what is expected.
void NetApi::ReadMail(const std::string& id) {
  const Ref<CEmailRead> request = Make<CEmailRead>();
  request->email_id = id;
  Send(*request);
}

// Should the letter still be expected when the reply comes, its things are brought then.
void NetApi::RemoveMail(const std::string& id) {
  const Ref<CEmailRemove> request = Make<CEmailRemove>();
  request->email_id = id;
  Send(*request);
}

void NetApi::BuyShopItem(const std::string& productId) {
  constexpr int32_t kHasIt = 5414, kNoAnswer = 3905;
  // Notes and saves the order before the request leaves, so a lost answer or a closed program
  // doesn't lose the goods.
  if (!Deliveries::ExpectGoods(productId)) {
    // ExpectGoods refuses for two reasons: the product is still on order, or it is owned for good.
    // Awaits tells them apart.
    return Screen::Tip(Deliveries::Awaits(productId) ? kNoAnswer : kHasIt);
  }
  const Ref<CShopBuy> request = Make<CShopBuy>();
  request->pid = productId;
  Send(*request);
}

void NetApi::GetAchievements() { Send(*Make<CAchGet>()); }

void NetApi::TakeAchievementBonus(const std::string& page, int32_t i) {
  const Ref<CAchBonus> request = Make<CAchBonus>();
  // The page travels as pid, a name that CShopBuy uses for a product.
  request->pid = page;
  request->i = i;
  Send(*request);
}

// ---- the start of the program ----

void NetApi::StartCheck() { Send(*Make<CStartCheck>()); }
// Called by the reply SStartCheck, once it has set the save version.
void NetApi::StartCheckAck() { Send(*Make<CStartCheckRet>()); }

// ---- for replies ----

std::string NetApi::ErrorText(int32_t code) {
  // Added in 64 bits, because the code comes from the server and may be so large that a 32-bit sum
  // would overflow.
  const int64_t id = int64_t{errorTextBase} + code;
  const bool isKnown = App::Config()->HasRow("lang", std::to_string(id));
  // A code without a text of its own gets the general one right after the base. Were the base
  // 5000, code 7 would show 5007, or 5001 if that row is missing. The cast is made only for an id
  // that has a row.
  return GameConfig::Text(isKnown ? static_cast<int32_t>(id) : errorTextBase + 1);
}

// True means that the error is dealt with: the token is gone, the player has read why, and the
// windows have heard it. Other codes are left to the caller.
bool NetApi::CheckTokenError(const PJsonRet& reply) {
  if (reply.code != static_cast<int32_t>(NetErrorCode::TOKEN_ERROR)) return false;
  App::Data()->token.clear();
  Screen::Tip(ErrorText(reply.code));
  // Sent as a failed login, so windows that follow the login learn that it no longer holds.
  AppUtil::EmitEvent(EVENT_LOGIN, {false});
  return true;
}
