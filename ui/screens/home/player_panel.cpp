// Who the player is and how he fares, on the home page. Each part leads to where it can be changed.
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/theme.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/goals/inherit_system.h"
#include "game/places/place_member.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/role_state_thing.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/motions.h"
#include "ui/screens/roles/health_bar.h"
#include "ui/screens/roles/thing_actions.h"

namespace {

// A whole of 0 or less gives 0, so an empty maximum draws an empty bar instead of dividing by
// zero. The casts keep the fraction: 3 of 4 is 0.75.
float Share(int64_t part, int64_t whole) {
  return whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}

// Events don't draw anything here: they set isStale_, and the next UpdateLogic draws the whole
// panel once, however many came in between. ShowBody and ShowGoods also set isHurt_ and isHungry_,
// which decide whether Blink is called.
class UIPlayerPanel : public BaseCtrl {
 public:
  void Init() override {
    BaseCtrl::Init();
    // These events carry the role they are about, so OnRoleChange can pass over everyone but the
    // player.
    for (const char* event :
         {"role_set_age", "role_set_fp", "role_set_hp", "role_set_hpmax", "role_set_lv",
          "role_set_power", "role_set_sp", "role_set_star", "role_set_thing"}) {
      Handle(event, Hears(this, &UIPlayerPanel::OnRoleChange));
    }
    // This one brings the appointment before the role and therefore needs a handler of its own.
    Handle("role_set_appoint", Hears(this, &UIPlayerPanel::OnAppoint));
    for (const char* event : {"fly_place", "game_start", "inhert_week", "next_round",
                              "place_member_type", "place_member_type_value", "place_name",
                              "player_class", "player_f_pos", "player_fame", "user_mode"}) {
      Handle(event, Hears(this, &UIPlayerPanel::OnChange));
    }
    for (const char* event : {"user_edit", "user_change"}) {
      Handle(event, Hears(this, &UIPlayerPanel::OnAccountChange));
    }
  }
  void Enter() override { isStale_ = true; }
  void OnChangeLanguage(const Args& args) override { isStale_ = true; }

  void OnBtnProperty() { GameHelper::ShowRole(""); }
  void OnBtnHealth() { GameHelper::TryCure(true); }
  // Medicine: the cure, for who is ill.
  void OnBtnFp() {
    // The first state that has a cure is taken; the rest wait for another press. The cast below
    // relies on things of this kind being RoleStateThing.
    for (const Ref<Thing>& thing : Player::Get().things->All(ThingKind::RoleState)) {
      const auto& state = static_cast<const RoleStateThing&>(*thing);
      if (!state.Cures().empty()) return ThingActions::SeekCure(state);
    }
    GameHelper::ShowShop();
  }

  // What runs out blinks.
  void Blink() {
    constexpr float kDim = 0.35f;  // it can be read all the time
    for (const auto& [name, blinks] : {std::pair("textHealth", isHurt_), {"textFood", isHungry_}}) {
      engine::Label& label = *Get<engine::Label>(name);
      // Each call turns it over: at 1 it goes to 0.35, and at 0.35 back to 1. A label that has no
      // reason to blink is set to 1.
      label.SetAlpha(blinks && label.Alpha() > kDim ? kDim : 1);
    }
  }

 private:
  void OnChange() { isStale_ = true; }
  // Or-ed, not assigned: an event about somebody else must not wipe out a change still waiting to
  // be drawn.
  void OnRoleChange(const Role& role) { isStale_ |= role.IsPlayer(); }
  void OnAppoint(const Value& appointment, const Role& role) { OnRoleChange(role); }
  // Also in the middle of a life.
  void OnAccountChange() {
    isStale_ = true;
    // Without a player there is nobody to rename, and Game() is left alone.
    if (!Player::Find()) return;
    Game().SetPlayerName(App::Data()->UserName());
    Game().SetPlayerIcon(App::Data()->UserIcon());
  }

  void UpdateLogic() override {
    // If the game hasn't started or there is no player, the flag stays set, so the change is drawn
    // later and not lost.
    const Role* player = isStale_ && GameBase::GameStarted() ? Player::Find() : nullptr;
    if (!player) return;
    // Cleared before drawing, so that an event raised meanwhile marks the panel again.
    isStale_ = false;
    ShowPerson(*player);
    ShowBody(*player);
    ShowGoods(*player);
    ShowChange(*player);
    // Must come after ShowBody and ShowGoods, which have just set both flags.
    const bool blinks = isHurt_ || isHungry_;
    constexpr float kBlink = 0.33f;
    // The timer is touched only when blinking has to start or stop. Starting it again with every
    // drawing would put off the next blink each time.
    if (blinks != IsCallPending("Blink")) {
      blinks ? CallRepeatedly("Blink", kBlink, kBlink) : CancelCalls("Blink");
    }
    // Blinking may have ended while the label was dim. One timer serves both labels, so each is
    // restored by its own flag.
    if (!isHurt_) Get<engine::Label>("textHealth")->SetAlpha(1);
    if (!isHungry_) Get<engine::Label>("textFood")->SetAlpha(1);
  }

  void ShowPerson(const Role& player) {
    const int32_t week = Heirs().Week();
    // In week 0 the name stands alone; week 1 adds the number 2.
    Write("textName", App::Data()->UserName() + (week > 0 ? F(3581, {week + 1}) : ""));
    Get<TextCtrl>("textDesc")->SetTextFormat({PlaceMember::TitleOf(player), player.power->Word()});
    Write("textPower", GameText::BigNumber(player.Power(), 3));
    Write("textAge", F(3359, {player.growth->Age(), player.growth->Life()}));
    const Force* force = Player::FindForce();
    // True only if there is a force, which is why the lines below may use it without asking again.
    const bool isLord = force && force->LeaderId() == kPlayerId;  // all that he holds adds to it
    constexpr int kOwnFame = 78621, kForcesFame = 86260;
    Get<TextCtrl>("textFame")
        ->SetTextFormatId(isLord && !force->places->PlaceIds().empty() ? kForcesFame : kOwnFame,
                          {isLord ? force->Fame() : player.traits->Fame()});
    const int64_t best = GameBase::GetScore(Game().Mode());
    Get<TextCtrl>("textHi")->Owner()->Parent()->SetActive(best > 0);  // not in the first life
    Get<TextCtrl>("textHi")->SetTextFormat({GameText::BigNumber(best)});

    IconCtrl& icon = *Get<IconCtrl>("icon");
    icon.SetSprite(GameHelper::Face(player));
    icon.SetLevel(player.growth->Level());
    Fill("imageExp", Share(player.exp->Count(), player.growth->ExpToNext()));
    engine::Image& year = *Get<engine::Image>("imageAgeProg");
    // The bar's parent is hidden as well, so outside easy mode no empty frame is left.
    year.Owner()->Parent()->SetActive(GameSmall::IsEasyMode());
    year.SetFillAmount(Game().RoundProg());
  }

  void ShowBody(const Role& player) {
    constexpr int32_t kHurt = 30;  // percent
    const RoleBody& body = *player.body;
    const auto ofMost = [](int64_t value, int64_t most) {
      return F(3359, {GameText::BigNumber(value), GameText::BigNumber(most)});
    };
    HealthBar::Show(*this, body);
    // From 1 to 30 percent he counts as hurt; at 0 the label doesn't blink.
    isHurt_ = body.HpPercent() >= 1 && body.HpPercent() <= kHurt;
    Write("textFp", ofMost(body.Fp(), body.FpMax()));
    Fill("imageFp", Share(body.Fp(), body.FpMax()));
    Get<TextCtrl>("textAppoint")->SetTextFormat({GameText::BigNumber(player.mind->Total())});
  }

  void ShowGoods(const Role& player) {
    const int32_t food = player.food->Count();
    const int32_t money = player.money->Count();
    Write("textMoney", std::to_string(money));
    Get<TextCtrl>("textMoney")
        ->SetColor(
            engine::Theme::Current().ColorOf(money < 0 ? "quality-6" : "body"));  // he owes it
    Write("textFood", GameText::BigNumber(food));
    const Force* force = Player::FindForce();
    // Hungry when stock and income together fall short: with 50 in stock, 20 coming in and 80
    // needed, 70 is too little. Without a force it stays false. The sum is made in 64 bits, so
    // large stores cannot overflow it.
    isHungry_ =
        force && int64_t{force->budget->FoodIncome()} + food < int64_t{force->budget->FoodNeed()};
  }

  void Write(const char* name, const std::string& text) { Get<TextCtrl>(name)->SetTextRaw(text); }
  void Fill(const char* name, float share) { Motions::Glide(*Get<engine::Image>(name), share); }

  // What has happened to him since he was last shown.
  void ShowChange(const Role& player) {
    const int32_t level = player.growth->Level(), health = player.body->Hp();
    // At the first drawing level_ is still 0, and without the second condition any level would
    // look like a rise.
    if (level > level_ && level_ > 0) Motions::Swell(*Get<TextCtrl>("textPower")->Owner());
    if (health < health_) Motions::Shake(*Get<IconCtrl>("icon")->Owner());
    // Remembered only after both comparisons, which need the old values.
    level_ = level;
    health_ = health;
  }

  // Starts out true so that the first drawing needs no event.
  bool isStale_ = true;
  int32_t level_ = 0, health_ = 0;  // as they were shown
  bool isHurt_ = false, isHungry_ = false;
};
// Blink is listed though it is no button's handler, because UpdateLogic starts and stops it by its
// name.
const auto type = engine::Register<UIPlayerPanel, BaseCtrl>("UIPlayerPanel")
                      .Methods<&UIPlayerPanel::OnBtnProperty, &UIPlayerPanel::OnBtnHealth,
                               &UIPlayerPanel::OnBtnFp, &UIPlayerPanel::Blink>();

}  // namespace
