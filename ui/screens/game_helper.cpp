/*
 * Gives the screens static helpers to open windows, check and pay costs, go online and fetch
 * pictures. Windows are opened by name, with a parameter string whose parts are split by
 * semicolons. Online windows pass through RequireLogin, which answers at once when a token is held
 * and otherwise goes by way of the net and the login window. Pictures of roles come from Faces,
 * those of things from atlases chosen by id.
 */
#include "ui/screens/game_helper.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/render/sprite.h"
#include "framework/core/app.h"
#include "framework/core/loom.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/online/net_api.h"
#include "game/roles/role.h"
#include "game/roles/role_mind.h"
#include "game/things/shop_system.h"
#include "game/things/thing.h"
#include "platform/sdk_system.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/screens/roles/buy_several.h"
#include "ui/screens/roles/faces.h"

GameSmall* GameHelper::GetGame() { return FindGame(); }
bool GameHelper::IsEasyMode() { return GameSmall::IsEasyMode(); }

// ---- costs ----

bool GameHelper::HasEnough(int64_t have, int64_t cost, bool allowZero) {
  // A cost of 0 is decided by allowZero alone, and a negative one is refused. Having 5 is enough
  // for a cost of 5.
  return cost == 0 ? allowZero : cost > 0 && have >= cost;
}

bool GameHelper::TryPay(int32_t money, int64_t mind, const VoidCallback& done, bool allowZero) {
  Role& player = Player::Get();
  if (!Trade::CanPay(player, money)) return false;
  // CanPay has already judged the money, so comparing it with itself only applies the rule for
  // zero. Unless allowZero is set, both costs have to be above 0, and a failure of either shows
  // the mind tip.
  if (!HasEnough(money, money, allowZero) || !HasEnough(player.mind->Total(), mind, allowZero)) {
    OnMindShort();
    return false;
  }
  if (!Trade::Pay(player, money, mind)) return false;
  done();
  return true;
}

void GameHelper::OnMoneyShort() {
  if (DataSystem::Money() > 0) {
    ShowMoneyDialog();
  } else if (App::Data()->Diamond() > 0) {
    ShowDiamondShop();
  }
}

void GameHelper::OnMindShort() { Screen::Tip(3388); }

// ---- windows ----

UIWindow* GameHelper::ShowWindow(const std::string& name, const Value& param) {
  return App::UI()->Show(name, param);
}

void GameHelper::ShowShop() { ShowWindow("UIShop", "0"); }
void GameHelper::ShowShopFor(const Role& patient) {
  ShowWindow("UIShop", std::string("0;") + ShopSystem::sellerId + ";" + patient.tid);
}
void GameHelper::ShowDiamondShop() { ShowWindow("UIShopDiam", "0"); }
void GameHelper::ShowMoneyDialog() { ShowWindow("UIDialogMoney"); }

void GameHelper::ShowPay() {
  if (SDKSystem::HasStore()) {
    ShowWindow("UIPay");
  } else {
    Screen::Ask({.text = GameConfig::Text(3221)});
  }
}

void GameHelper::ShowBuyDialog(const std::string& thingId) {
  if (const Ref<Thing> goods = Shop().Goods(thingId)) BuySeveral::Ask(*goods);
}

void GameHelper::ShowRole(const std::string& roleId, int32_t tab) {
  // A tab of -1 is left out: role 7 alone gives "7", with tab 2 it gives "7;2".
  ShowWindow("UIRole", tab == -1 ? roleId : roleId + ";" + std::to_string(tab));
}

void GameHelper::ShowRoleAction(int32_t n) { ShowWindow("UIRoleAction", std::to_string(n)); }
void GameHelper::ShowPlace(const std::string& placeId) { ShowWindow("UIPlace", placeId); }
void GameHelper::ShowForce(const std::string& forceId) { ShowWindow("UIForce", forceId); }
void GameHelper::ShowGame() { ShowWindow("UIGame", GameStartParam()); }
void GameHelper::ShowLoginWindow() { ShowWindow("UILogin", "show"); }

void GameHelper::ShowHelp(int32_t lesson) {
  if (UIWindow::showLesson) UIWindow::showLesson(lesson);
}

void GameHelper::TryShowRoleStar() {
  Screen::Ask(
      {.text = GameConfig::Text(3920), .yes = GameConfig::Text(3604), .no = "", .onYes = [] {
         ShowWindow("UIRoleStar");
       }});
}

void GameHelper::ShowTip3445() { Screen::Tip(3445); }

// ---- online ----

void GameHelper::RequireLogin(const IntCallback& done) {
  // With a token, done runs before this returns; otherwise it comes later, so callers must cope
  // with both. A result of 0 lets them go on, and 1 means the net was not reached.
  if (!App::Data()->token.empty()) return done(0);
  NetApi::Reach([done](bool isThere) {
    if (!isThere) return done(1);
    // There is one place for the callback, so a second request made while the login is open
    // replaces the first. It is set before the window opens, so that it is there from the start.
    loginCallback = done;
    App::UI()->Show("UILogin", App::UI()->GetContainer(UILayer::Front2)->Owner(), {}, {});
  });
}

namespace {
void ShowOnline(const char* window) {
  // Only the pointer is captured, and it may be used long after this returns. So the name has to
  // be a string literal or live as long.
  GameHelper::RequireLogin([window](int result) {
    if (result == 0) GameHelper::ShowWindow(window);
  });
}
}  // namespace

void GameHelper::ShowRank() { ShowOnline("UIRankNet"); }
void GameHelper::ShowPvp() { ShowOnline("UIPvp"); }
void GameHelper::GetEmail() { ShowOnline("UIEmail"); }

void GameHelper::BuyProduct(const std::string& productId) {
  const std::vector<std::string>& products = App::SDK()->products;
  const auto found = std::ranges::find(products, productId);
  const bool isKnown = found != products.end();
  if (!isKnown) Log::Warning("buy pid not found:" + productId + ".");
  BuyProductAt(isKnown ? static_cast<int32_t>(found - products.begin()) : -1);  // says why not
}

void GameHelper::BuyProductAt(int32_t index) { App::SDK()->Buy(index, {}); }

void GameHelper::ShowShare(const std::string& text, const IntCallback& done) {
  constexpr int kShared = 200;
  const auto onShared = [done](int platform, int code, const std::string& message) {
    // Hands the result over to the main thread, with the message copied because the reference may
    // not last until then. Code 200 becomes 0 for done, any other code 1.
    Loom::QueueOnMainThread([done, code, message] {
      if (code == kShared) {
        Log::Info("shared");
      } else {
        Log::Error("not shared: " + message);
      }
      done(code == kShared ? 0 : 1);
    });
  };
  App::SDK()->SocialShare(text, {}, {}, GameConfig::Text(1001), onShared);
}

// ---- words, pictures, colours ----

std::string GameHelper::MoneyUnitText() { return GameConfig::Text(2066); }
std::string GameHelper::StarText(int32_t n) { return GameText::Stars(n); }

Ref<engine::Sprite> GameHelper::GetIcon(const std::string& id) {
  static constexpr const char* kAtlases[] = {"role", "skill", "equip", "item"};
  const int64_t number = engine::ParseLong(id).value_or(0);
  // Ids from 1 to 999 belong to roles and get a portrait instead of an icon.
  if (number > 0 && number < 1000) return Portrait::Of(Faces::LookOf(id));
  // The thousands choose the atlas: 1500 gives skill, 2500 equip, and from 3000 on the clamp holds
  // it at item, so 12000 is item too. An id that does not parse counts as 0 and looks in role.
  return LoadSprite(id, kAtlases[std::clamp<int64_t>(number / 1000, 0, 3)], "Icon");
}

Ref<engine::Sprite> GameHelper::LoadSprite(std::string_view name, const std::string& atlas,
                                           const std::string& folder) {
  engine::SpriteAtlas* pictures = engine::SpriteAtlas::Load("Texture/" + folder + "/" + atlas);
  // A missing atlas gives null, so callers have to be ready for no picture.
  return pictures ? pictures->Find(name) : nullptr;
}

Ref<engine::Sprite> GameHelper::Face(const Role& role, Portrait::Crop crop) {
  return Faces::Of(role, crop);
}
Ref<engine::Sprite> GameHelper::Face(const JsonObject& roleRow, Portrait::Crop crop) {
  return Faces::Of(roleRow, crop);
}
Ref<engine::Sprite> GameHelper::Face(std::string_view name, std::string_view icon, int age,
                                     Portrait::Crop crop) {
  return Faces::Of(name, icon, age, crop);
}

// ---- the mode of the game ----

UserModeKind GameHelper::GetUserMode() {
  return static_cast<UserModeKind>(App::Data()->UserMode());
}

const JsonObject* GameHelper::GetModeRow() {
  const std::string id = std::to_string(App::Data()->UserMode());
  // The table is asked first, so a mode without a row gives null.
  return App::Config()->HasRow("mode", id) ? App::Config()->GetJson("mode", id) : nullptr;
}

std::string GameHelper::GetModeName() { return ConfigText::Name(GetModeRow()); }
// Mode 2 gives ";2": the part before the semicolon stays empty.
std::string GameHelper::GameStartParam() { return ";" + std::to_string(App::Data()->UserMode()); }
