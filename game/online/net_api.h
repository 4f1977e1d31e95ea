// What the game asks of its server. Each operation sends one request and returns at once. The
// answer comes later, as one of the events below, or as a tip that says what went wrong:
//
//   Handle(NetApi::EVENT_RANK, Hears(this, &UIRankNet::OnRank));
//   NetApi::SubmitRank("90000", ".power", record, tab);
//
// What concerns an account needs a login: see GameHelper::RequireLogin. Without a server the player
// hears it in one line, and can go on or try again.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/core/types.h"
#include "ui/framework/windows/game_helper_base.h"

class PJsonRet;

namespace NetApi {

// ---- what comes back: global events, and their arguments ----
inline constexpr std::string_view EVENT_LOGIN = "net.login";  // whether there is a login now
inline constexpr std::string_view EVENT_CHECK = "net.check";  // whether the device has accounts
inline constexpr std::string_view EVENT_RANK = "net.rank";    // list of RankData, my place, session
inline constexpr std::string_view EVENT_EMAIL_GET = "net.email.get";    // list of EmailData
inline constexpr std::string_view EVENT_EMAIL_READ = "net.email.read";  // id; its things are here
inline constexpr std::string_view EVENT_EMAIL_REMOVE = "net.email.remove";        // id
inline constexpr std::string_view EVENT_PVP_LIST = "net.pvp.list";                // SPvpGetList
inline constexpr std::string_view EVENT_PVP_FIGHT_START = "net.pvp.fight.start";  // SPvpFightStart
inline constexpr std::string_view EVENT_PVP_FIGHT_END = "net.pvp.fight.end";      // SPvpFightEnd
// Id of the product, things of the account. The player has his goods already, and was told so: all
// that is left for windows is to look anew.
inline constexpr std::string_view EVENT_SHOP_BUY = "EVENT_SHOP_BUY";
inline constexpr std::string_view EVENT_ACH_GET = "EVENT_ACH_GET";  // claimed ones, as a text
// Page, index and amount of the diamonds, which are there by now.
inline constexpr std::string_view EVENT_ACH_BONUS = "EVENT_ACH_BONUS";
inline constexpr std::string_view EVENT_REC_RANK = "EVENT_REC_RANK";  // account, its record

// Calls the server when there is no connection. When it doesn't pick up, the player hears so in one
// line, and `done` gets false. Only the last one who asks is told.
void Reach(const engine::Delegate<void(bool isThere)>& done);

// ---- the account ----
// Without an account the stored one logs in, and for an empty one the server makes a new one. The
// password is a digest (see UILogin).
void Login(const std::string& pwd, const std::optional<std::string>& rid = {},
           const std::string& sdkType = {}, const std::string& sdkUid = {});
void SetInfo(const std::string& name, const std::string& icon);
bool IsWoman(const std::string& face);  // faces tell it by their numbers
// Whoever takes such a face begins a new life. One that came with the account asks for none.
bool IsOtherSex(const std::string& face);
void GetRecord(const std::string& name);  // its game goes on here
void SetRecord(const std::string& record, const std::string& name);

// ---- others; boards are called ".power", ".pvp0" ----
void SubmitRank(const std::string& score, const std::string& board, const std::string& record,
                int32_t session);
void GetRankRecord(const std::string& other, const std::string& board);
void GetPvpList(const std::string& board, const std::string& record, int32_t session);
void StartPvpFight(const std::string& other, const std::string& board);
void EndPvpFight(const std::string& other, int32_t winGroup, const std::string& board,
                 const std::string& record);

// ---- gifts and goods ----
void Exchange(const std::string& code);
void OnExchangeCode(const std::string& code);  // the player has typed one: logs in first
void ReportDayShare();
void ReportDayLogin();
void ReportDayAds();
void GetMails();
void ReadMail(const std::string& id);
void RemoveMail(const std::string& id);
void BuyShopItem(const std::string& productId);
void GetAchievements();
void TakeAchievementBonus(const std::string& page, int32_t i);

// ---- the start of the program ----
void StartCheck();
void StartCheckAck();

// ---- for replies ----
inline constexpr int32_t errorTextBase = 105000;
std::string ErrorText(int32_t code);
// The login has run out: the player is told, and can log in again.
bool CheckTokenError(const PJsonRet& reply);
inline std::string lastPassword;                 // of the last login, to be stored when it succeeds
inline std::string lastAccount;                  // that the player had when he asked for that login
inline std::optional<std::string> askedAccount;  // where it leads; empty: a new one; none: no login
inline std::string agreedFace;                   // the one for which the player begins a new life
// Filled by the screens: calls back with 0 when there is a login.
inline engine::Delegate<void(const IntCallback& done)> requireLogin;

}  // namespace NetApi
