// What nearly every screen calls: costs that the player pays, windows by name, faces and pictures,
// and the services that several screens offer.
//
//   if (GameHelper::TryPay(price, 0, {}, false)) GameHelper::ShowRole(role.tid);
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/types.h"
#include "framework/data/count_list.h"
#include "game/core/kinds.h"
#include "ui/framework/windows/game_helper_base.h"
#include "ui/screens/roles/portrait.h"

class EquipThing;
class GameSmall;
class JsonObject;
class Thing;
class UIWindow;
enum class PlayerRecKind;

enum class UserModeKind : int32_t { None = -1, Normal, Easy };

class GameHelper : public GameHelperBase {
 public:
  static constexpr std::string_view PlayerRoleId = kPlayerId;

  // ---- other names of FindGame() and GameSmall::IsEasyMode(), which the screens use ----
  static GameSmall* GetGame();
  static bool IsEasyMode();

  // ---- costs ----
  static bool HasEnough(int64_t have, int64_t cost, bool allowZero);
  // Takes both, calls `done` and returns true, or tells the player what he lacks.
  static bool TryPay(int32_t money, int64_t mind, const VoidCallback& done, bool allowZero);
  static void OnMoneyShort();
  static void OnMindShort();

  // ---- windows ----
  static UIWindow* ShowWindow(const std::string& name, const Value& param = {});
  static void ShowShop();
  static void ShowShopFor(const Role& patient);  // who has the soup that is bought there
  static void ShowDiamondShop();
  static void ShowMoneyDialog();
  static void ShowPay();
  static void ShowBuyDialog(const std::string& thingId);
  static void ShowRole(const std::string& roleId, int32_t tab = -1);  // "": the player
  static void ShowRoleAction(int32_t n);
  static void ShowPlace(const std::string& placeId);
  static void ShowForce(const std::string& forceId);
  static void ShowGame();
  static void ShowLoginWindow();
  static void ShowHelp(int32_t lesson);
  static void TryShowRoleStar();  // offers to awaken
  static void ShowTip3445();

  // ---- online ----
  // Calls back with 0 at once, or when the player has logged in; with 1 when he has closed the
  // login window, or when there is no server: then he hears so, and no window opens.
  static void RequireLogin(const IntCallback& done);
  static inline IntCallback loginCallback;  // left here for the login window
  static void ShowRank();
  static void ShowPvp();
  static void GetEmail();
  static void BuyProduct(const std::string& productId);
  static void BuyProductAt(int32_t index);
  static void ShowShare(const std::string& text, const IntCallback& done);  // 0: shared

  // ---- words, pictures, colours ----
  static std::string MoneyUnitText();
  static std::string StarText(int32_t n);
  // By a table's number: 1000 to 1999 skills, to 2999 equipment, above items. Kept once asked for.
  static Ref<engine::Sprite> GetIcon(const std::string& id);
  static Ref<engine::Sprite> LoadSprite(std::string_view name, const std::string& atlas,
                                        const std::string& folder);
  // What somebody looks like; of a row also without making him.
  static Ref<engine::Sprite> Face(const Role& role, Portrait::Crop crop = Portrait::Crop::Head);
  static Ref<engine::Sprite> Face(const JsonObject& roleRow,
                                  Portrait::Crop crop = Portrait::Crop::Head);
  // Of an account or a stranger: a face's number tells what he is like.
  static Ref<engine::Sprite> Face(std::string_view name, std::string_view icon, int age = 18,
                                  Portrait::Crop crop = Portrait::Crop::Head);

  // ---- the mode of the game ----
  static UserModeKind GetUserMode();
  static const JsonObject* GetModeRow();  // null before one was chosen
  static std::string GetModeName();
  static std::string GameStartParam();  // ";0"

  // ---- things ----
  // For lists: below 0 when `a` comes first. Kinds together, the strongest first.
  static int32_t CompareThings(const Thing& a, const Thing& b);
  static void SortThings(std::vector<Ref<Thing>>& things);
  // Buys what heals a role, and uses it up; with `ask` the player is told the price first.
  static void TryCure(bool ask, Role* role = nullptr, const VoidCallback& done = {});
  static void SellEquip(EquipThing& equip);  // asks first
  static void SellEquips(const std::vector<Ref<EquipThing>>& equips);

  // ---- people ----
  static std::string CheckFindRole(std::string_view roleId);  // why he can't be sought; "": he can
  static void TryFindRole(Role& payer, const std::string& roleId);
  static void FindRole(const std::string& roleId, const std::string& title);
  static std::vector<const JsonObject*> FindThing(std::string_view thingId);  // who holds one

  // ---- people out of saved records: others' players ----
  // Fights one; an empty record stands for the player as he is. Calls back with the winning group.
  static void FightRec(const std::string& recordA, const std::string& recordB,
                       const std::string& nameB, const std::string& iconB, const IntCallback& done,
                       PlayerRecKind kind);
};
