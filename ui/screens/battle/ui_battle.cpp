// A battle before the player's eyes: two groups at a time, everybody in his seat. What happens is
// up to the rules; here it is given the time to be seen, and the player chooses for his people.
#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/core/text.h"
#include "engine/core/time.h"
#include "engine/scene/template.h"
#include "engine/scene/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/rect.h"
#include "framework/core/app.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/maps/map_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/things/skill_record.h"
#include "game/world/force.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/battle/ui_battle_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/motions.h"
#include "ui/screens/places/place_view.h"

namespace {

using engine::Color;
using engine::SceneObject;
using engine::Tween;
using engine::Vec2;
using engine::Vec3;

constexpr Color kOn{4, 255, 89, 255}, kOff{255, 255, 255, 255};
constexpr Color kSideColors[] = {{63, 160, 224, 255}, {125, 133, 151, 255}};

// One of the moves that the player can choose: a skill, a hidden weapon, or a plain blow.
class UIBattleSkillItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const Thing* thing = Entry<Thing>();
    Get<TextCtrl>("Text")->SetTextRaw(thing ? thing->Name() : S(5006));
    engine::Button& button = *Owner()->Get<engine::Button>();
    button.SetIcon("fist");
    if (thing) button.IconImage().SetSprite(thing->Icon());
    const bool canUse = CanUse(thing);
    Owner()->Get<ButtonCtrl>()->SetInteractable(canUse);
    engine::Image& progress = *Get<engine::Image>("progress");
    progress.Owner()->SetActive(!canUse);
    progress.SetFillAmount(Waiting(dynamic_cast<const SkillRecord*>(thing)));
  }

 private:
  static bool CanUse(const Thing* thing) {
    const auto* skill = dynamic_cast<const SkillRecord*>(thing);
    // A skill answers for itself, another thing has to be in stock, and null, the plain blow, can
    // be used at any time.
    return skill ? skill->CanUse() : !thing || thing->Count() > 0;
  }
  static float Waiting(const SkillRecord* skill) {
    const float all = skill ? skill->Cooldown() : 0;
    // The share of the wait that is left: 1.5 out of 6 gives 0.25. Without a cooldown it is 0,
    // which also avoids dividing by zero.
    return all > 0 ? std::clamp(skill->CooldownLeft() / all, 0.f, 1.f) : 0;
  }
};
const auto skillType = engine::Register<UIBattleSkillItem, ListCtrlItem>("UIBattleSkillItem");

// The task Play leads through the battle: it fetches pair after pair, lets time pass until
// somebody has his turn, and gives that to TakeTurn. As the watcher of the fight the window is
// told of entries, numbers, texts and deaths and passes them to the slot of the fighter.
// UpdateLogic keeps the bars, the round and the balance up to date. fight_ ties these together: it
// is null when no pair shows.
class UIBattle : public UIWindow, private FightWatcher {
 public:
  // ---- parts, from the template ----
  std::string places;  // of the seats: how far from their own side, and from the top
  std::vector<Weak<ListCtrl>> listGroups;
  Weak<TextCtrl> textGroupInfo0, textGroupInfo1, textRound, textResult, textSpeed, textAuto;
  Ref<engine::Template> battleTextTemplate, skillTextTemplate;
  std::vector<Ref<engine::Template>> attackTemplates;
  Weak<SceneObject> effectContainer, textContainer, goResult, btnSkip, goSkills;
  Weak<ListCtrl> listSkills;

  void Init() override;
  void OnShow() override;
  void OnHide() override;
  void OnChangeLanguage(const Args& args) override;
  void OnCancel() override;

  // ---- buttons ----
  void OnSkillSelect(int index);
  void OnBtnSpeed();
  void OnBtnAuto();
  void OnBtnSkip();

 private:
  // ---- the course of a battle ----
  Task<> Play();
  // Takes its Refs by value: they live in the coroutine's frame and keep fight and fighter alive
  // across the waits, even if the window lets go of them.
  Task<> TakeTurn(Ref<Fight> fight, Ref<Fighter> fighter);
  void ShowPair(Fight& fight);
  void Shoot(const FightAction& action);
  void TellOutcome(const Fight& fight);
  void ShowResult(int32_t winGroup);
  void UpdateLogic() override;
  void StopWatching();

  // ---- the player's turn ----
  void ShowSkills(const Fighter& fighter);
  void HideSkills();
  void Highlight(const Fighter* fighter);  // null: nobody

  // ---- what the rules tell ----
  void OnEnter(Fighter& fighter) override { SlotOf(fighter).Show(&fighter); }
  void OnNumber(Fighter& fighter, Tone tone, int64_t amount) override;
  void OnText(Fighter& fighter, Tone tone, const std::string& text) override;
  void OnDeath(Fighter& fighter) override { SlotOf(fighter).Die(); }

  void CreateSlots(size_t side);
  UIBattleItem& SlotOf(const Fighter& fighter) const {
    // Side is the first index, seat the second. Neither is checked, so a fighter has to keep to
    // two sides and kSeats seats.
    return *slots_[static_cast<size_t>(fighter.Side())][static_cast<size_t>(fighter.Seat())];
  }
  void ShowLand();
  void ShowSides();
  void ShowSettings();
  void ShowRound();
  void ShowBalance();

  std::array<std::array<Weak<UIBattleItem>, BattleGroup::kSeats>, 2> slots_;
  Ref<Fight> fight_;     // the pair that shows
  Ref<Fighter> acting_;  // whose turn it is
  // Set once the result shows; from then on the skip button only hides the window.
  bool isDecided_ = false;
  float speed_ = 1;
  float balance_ = -1;
  int32_t round_ = -1;

  std::vector<Ref<Thing>> choices_;  // null: a plain blow
  int chosen_ = -1;
};
const auto type =
    engine::Register<UIBattle, UIWindow>("UIBattle")
        .Fields<&UIBattle::places, &UIBattle::listGroups, &UIBattle::textGroupInfo0,
                &UIBattle::textGroupInfo1, &UIBattle::textRound, &UIBattle::textResult,
                &UIBattle::textSpeed, &UIBattle::textAuto, &UIBattle::battleTextTemplate,
                &UIBattle::skillTextTemplate, &UIBattle::attackTemplates,
                &UIBattle::effectContainer, &UIBattle::textContainer, &UIBattle::goResult,
                &UIBattle::btnSkip, &UIBattle::goSkills, &UIBattle::listSkills>()
        .Methods<&UIBattle::OnSkillSelect, &UIBattle::OnBtnSpeed, &UIBattle::OnBtnAuto,
                 &UIBattle::OnBtnSkip>();

// ---- showing and hiding ----

void UIBattle::Init() {
  UIWindow::Init();
  for (size_t side = 0; side < slots_.size(); ++side) CreateSlots(side);
}

// The right side mirrors the left one.
void UIBattle::CreateSlots(size_t side) {
  // Has to give at least kSeats places, as at() throws for a missing one.
  const std::vector<std::string> corners = engine::text::Split(places, ',');
  for (size_t seat = 0; seat < slots_[side].size(); ++seat) {
    SceneObject& object = *listGroups[side]->Add(0);
    const Vec2 at =
        engine::ValueTraits<Vec2>::To(std::string(engine::text::Trim(corners.at(seat))));
    engine::Rect& rect = *object.GetRect();
    const Vec2 size = rect.Size(), corner{side == 0 ? 0.f : 1.f, 1};
    // With a place of 100, 40 and a size of 80, 120, the left seat spans 100 to 180 from the left
    // edge, the right one -180 to -100 from the right edge. Both span -160 to -40 from the top.
    const float left = side == 0 ? at.x : -at.x - size.x;
    rect.Place(corner, corner, {left, -at.y - size.y}, {left + size.x, -at.y});
    slots_[side][seat] = object.Get<UIBattleItem>();
    slots_[side][seat]->SetWords({battleTextTemplate, skillTextTemplate, textContainer});
    slots_[side][seat]->Show(nullptr);
  }
}

void UIBattle::OnShow() {
  UIWindow::OnShow();
  if (!Battles().FindCurrent()) return Hide();
  isDecided_ = false;
  goResult->SetActive(false);
  goSkills->SetActive(false);
  ShowLand();
  ShowSettings();
  StartTask(Play(), "play");
}

// Where the player is. Underground it is dark.
void UIBattle::ShowLand() {
  const Place* place = Maps().IsPlayerBelow() ? nullptr : Game().FindPlace();
  engine::Image& land = *Get<engine::Image>("land");
  land.Owner()->SetActive(place);
  if (place) land.SetSprite(PlaceView::Land(*place));
}

// However it came to be hidden: what is still open is fought out unseen. That may begin the next
// battle, which shows this window again.
void UIBattle::OnHide() {
  // First, so that nothing that is fought out below reaches the slots any more.
  StopWatching();
  for (const auto& side : slots_) {
    for (const Weak<UIBattleItem>& slot : side) slot->Show(nullptr);
  }
  effectContainer->DestroyChildren();
  textContainer->DestroyChildren();
  Highlight(nullptr);
  // After the clearing, which would otherwise wipe the slots and texts of a next battle that shows
  // here.
  if (auto* battles = GameSystem::Find<BattleSystem>()) battles->Close();
  App::Data()->GuideStart(112);
}

void UIBattle::StopWatching() {
  // The fight may be held elsewhere and go on, so it must not keep pointing to this window once
  // the Ref is dropped.
  if (fight_) fight_->SetWatcher(nullptr);
  fight_ = nullptr;
  acting_ = nullptr;
}

void UIBattle::OnChangeLanguage(const Args& args) {
  UIWindow::OnChangeLanguage(args);
  if (fight_) ShowSides();
}

// Once it is left, the fight goes on by itself. Whoever is asked for his move doesn't mean that.
void UIBattle::OnCancel() {
  if (!goSkills->IsActive()) UIWindow::OnCancel();
}

// ---- the course of a battle ----

Task<> UIBattle::Play() {
  constexpr float kAfterPair = 1, kAfterAll = 1.5f;
  for (Ref<Fight> fight = Battles().NextPair(); fight; fight = Battles().NextPair()) {
    ShowPair(*fight);
    while (!fight->IsOver()) {
      // As long as somebody has his turn, no time passes in the fight. Otherwise it advances by
      // the frame's time multiplied by the speed: 0.02 at speed 3 counts as 0.06.
      const Ref<Fighter> fighter = fight->FindTurn();
      if (fighter) {
        co_await TakeTurn(fight, fighter);
      } else {
        fight->Pass(engine::Time::Delta() * speed_);
        co_await NextFrame();
      }
    }
    TellOutcome(*fight);
    co_await Seconds(kAfterPair);
  }
  if (!Battles().FindCurrent()) co_return Hide();  // it was ended elsewhere
  ShowResult(Battles().WinGroup());
  co_await Seconds(kAfterAll);
  Hide();
}

void UIBattle::ShowPair(Fight& fight) {
  // The former pair loses its watcher before this one gets it, or both could speak to the same
  // slots.
  StopWatching();
  fight_ = &fight;
  fight.SetWatcher(this);
  // With -1 as the last value shown, round and balance are drawn for the new pair even if they
  // equal those of the former.
  round_ = -1;
  balance_ = -1;
  for (size_t side = 0; side < slots_.size(); ++side) {
    for (size_t seat = 0; seat < slots_[side].size(); ++seat) {
      slots_[side][seat]->Show(
          fight.FindFighter(static_cast<int32_t>(side), static_cast<int32_t>(seat)));
    }
  }
  ShowSides();
}

Task<> UIBattle::TakeTurn(Ref<Fight> fight, Ref<Fighter> fighter) {
  constexpr float kNameSeconds = 0.8f, kFlightSeconds = 0.5f;
  acting_ = fighter;
  // A choice left from an earlier turn would end the wait below at once.
  chosen_ = -1;
  if (fight->MustChoose(*fighter)) {
    ShowSkills(*fighter);
    // He may also leave it to them from now on.
    co_await Until([&] { return chosen_ >= 0 || !fight->MustChoose(*fighter); });
    HideSkills();
  }
  // Without a choice, be it that he need not choose or that he left it to them during the wait,
  // the rules decide. A chosen null is a plain blow and not the same as no choice.
  FightAction action = chosen_ >= 0
                           ? fight->Use(*fighter, choices_.at(static_cast<size_t>(chosen_)).get())
                           : fight->Decide(*fighter);
  if (action.thing) {
    std::string name = action.thing->Name();
    // The fighter himself counts too: two joiners give "x3".
    if (!action.joiners.empty()) name += " x" + std::to_string(action.joiners.size() + 1);
    SlotOf(*fighter).SaySkill(name, GameHelper::QualityColor(action.thing->Quality()));
    co_await Seconds(kNameSeconds);
  }
  // Begin comes before anything flies, Land only once the strokes have had time to arrive, and End
  // closes the action after the last target.
  fight->Begin(action);
  if (!action.targets.empty()) {
    Shoot(action);
    // The same half second as in Shoot, divided by the same speed: at speed 2 both take 0.25. If
    // this one were shorter, the strokes would be removed on their way.
    co_await Seconds(kFlightSeconds / speed_);
    effectContainer->DestroyChildren();
  }
  for (const Ref<Fighter>& target : action.targets) fight->Land(action, *target);
  fight->End(action);
  acting_ = nullptr;
}

// A stroke that points to whom it is meant for, or the picture of what is used.
void UIBattle::Shoot(const FightAction& action) {
  constexpr float kSeconds = 0.5f, kDegrees = 57.29578f;
  const Vec3 from = SlotOf(*action.fighter).effectPos->WorldPosition();
  for (const Ref<Fighter>& target : action.targets) {
    const Vec3 to = SlotOf(*target).effectPos->WorldPosition();
    SceneObject& object = *attackTemplates.at(1)->Make(effectContainer.get());
    object.SetWorldPosition(from);
    if (action.thing) {
      object.FindChild("slash")->SetActive(false);
      SceneObject& picture = *object.FindChild("picture");
      picture.SetActive(true);
      picture.Get<engine::Image>()->SetSprite(action.thing->Icon());
    } else {
      // The angle in degrees, counted from the right: a target straight above gives 90. Pictures
      // are not turned.
      object.SetRotation(std::atan2(to.y - from.y, to.x - from.x) * kDegrees);
    }
    Tween::Start(MoveInWorldTo(&object, to, kSeconds / speed_));
  }
}

// ---- how it ends ----

void UIBattle::TellOutcome(const Fight& fight) {
  constexpr int32_t kLeftWon = 3362, kRightWon = 3361, kNobodyWon = 3360;
  const auto stands = [](const BattleGroup& group) {
    return std::ranges::any_of(group.Roles(),
                               [](const Role* role) { return !role->body->IsSpEmpty(); });
  };
  // A side is out when the Sp of all its roles is empty. If the fight is over and both still
  // stand, nobody has won.
  const bool isLeftOut = !stands(fight.Left()), isRightOut = !stands(fight.Right());
  const int32_t text = isLeftOut ? kRightWon : isRightOut ? kLeftWon : kNobodyWon;
  UITip::ShowTip(F(text, {fight.Left().Name(), fight.Right().Name()}));
}

void UIBattle::ShowResult(int32_t winGroup) {
  struct Result {
    int32_t text, sound;
  };
  constexpr Result kNobody{3364, 16}, kFirst{3363, 14}, kOther{3365, 15};
  isDecided_ = true;
  // A negative number means no winner, 0 is the first group, and a higher one gets the third
  // result.
  const Result& result = winGroup < 0 ? kNobody : winGroup == 0 ? kFirst : kOther;
  const BattleGroup* winner = Battles().FindGroup(winGroup);
  const std::string name = winner ? winner->Name() : "";
  textResult->SetTextRaw(F(result.text, {name}));
  Screen::PlaySound(result.sound);
  goResult->SetActive(true);
  engine::Image* ink = Get<engine::Image>("ink");  // written from the left
  Tween::Start(engine::Count(0, 1, 0.3f, [ink](float share) { ink->SetFillAmount(share); }));
  // fight_ is still the last pair, as it is kept until the window hides. Without a pair, or with
  // one that hasn't reached round 1, a tip is added to the result.
  if (!fight_ || fight_->Round() < 1) UITip::ShowTip(F(5309, {name}));
}

// ---- the player's turn ----

void UIBattle::ShowSkills(const Fighter& fighter) {
  choices_ = fight_->Choices(fighter);
  // An empty Ref at the end stands for the plain blow, so there is something to choose even
  // without skills: after three choices it has index 3.
  choices_.emplace_back();
  listSkills->UpdateData(choices_);
  // Being active is also the sign that a move is awaited: OnCancel and OnSkillSelect go by it.
  goSkills->SetActive(true);
  Highlight(&fighter);
}

void UIBattle::HideSkills() {
  goSkills->SetActive(false);
  Highlight(nullptr);
}

// He is large, the others of his side fade.
void UIBattle::Highlight(const Fighter* fighter) {
  for (size_t side = 0; side < slots_.size(); ++side) {
    for (const Weak<UIBattleItem>& slot : slots_[side]) {
      const bool isHis = fighter && static_cast<size_t>(fighter->Side()) == side;
      // The test for null is needed: an empty slot has no fighter either and would otherwise count
      // as him.
      const bool isHe = fighter && slot->FindFighter() == fighter;
      slot->SetHighlight(isHe);
      // With null the slots all return to 1, which undoes an earlier highlight. Otherwise only his
      // companions go to 0.5; the opposite side stays at 1.
      slot->Owner()->GetOrAdd<engine::CanvasGroup>()->SetAlpha(isHis && !isHe ? 0.5f : 1);
    }
  }
}

void UIBattle::OnSkillSelect(int index) {
  // TakeTurn waits for this value and uses it as an index into choices_. A press after the panel
  // has closed, or beyond the end of the list, changes nothing.
  if (goSkills->IsActive() && index < static_cast<int>(choices_.size())) chosen_ = index;
}

// ---- what the rules tell ----

void UIBattle::OnNumber(Fighter& fighter, Tone tone, int64_t amount) {
  constexpr int kNoEffect = 5061;
  const bool isLoss = tone == Tone::Hit || tone == Tone::Crit;
  // A blow that takes nothing is told as a text in the tone Evd instead of a number.
  if (isLoss && amount == 0) return OnText(fighter, Tone::Evd, S(kNoEffect));
  SlotOf(fighter).SayNumber(tone, (isLoss ? "-" : "") + GameText::BigNumber(amount, 1, !isLoss));
}

void UIBattle::OnText(Fighter& fighter, Tone tone, const std::string& text) {
  SlotOf(fighter).Say(tone, text);
}

// ---- what always shows ----

void UIBattle::UpdateLogic() {
  if (!fight_) return;
  for (const auto& side : slots_) {
    for (const Weak<UIBattleItem>& slot : side) {
      const Fighter* fighter = slot->FindFighter();
      if (fighter) slot->Update(fighter == acting_.get() ? 1 : fight_->Progress(*fighter));
    }
  }
  ShowRound();
  ShowBalance();
}

void UIBattle::ShowRound() {
  if (round_ == fight_->Round()) return;
  round_ = fight_->Round();
  // Round 0, before the first has begun, shows as 1.
  textRound->SetTextFormat({std::max(round_, 1), BattleSystem::MaxRounds()});
}

// Who is winning: what is left of both sides' strength.
void UIBattle::ShowBalance() {
  const auto strength = [](const BattleGroup& group) {
    float sum = 0;
    for (const Ref<Role>& role : group.Roles()) sum += static_cast<float>(role->body->Sp());
    return sum;
  };
  const float left = strength(fight_->Left()), all = left + strength(fight_->Right());
  // 300 against 100 gives 0.75. With nothing left on either side it is half, which avoids dividing
  // by zero.
  const float share = all > 0 ? left / all : 0.5f;
  // Glide starts only on a change, not at each update. An exact comparison is enough, as unchanged
  // strengths give the same share.
  if (share == balance_) return;
  balance_ = share;
  Motions::Glide(*Get<engine::Image>("balance0"), share);
}

void UIBattle::ShowSides() {
  const BattleGroup* groups[] = {&fight_->Left(), &fight_->Right()};
  Color colors[] = {kSideColors[0], kSideColors[1]};
  for (size_t side = 0; side < 2; ++side) {
    const Role* first = groups[side]->FindFirst();
    const Force* force = first ? Force::Of(*first) : nullptr;
    if (force) engine::text::ParseColor(Force::ColorOf(force->tid), colors[side]);
  }
  if (colors[0] == colors[1]) std::copy_n(kSideColors, 2, colors);  // a quarrel among friends
  Get<engine::Image>("banner0")->SetColor(colors[0]);
  Get<engine::Image>("balance0")->SetColor(colors[0]);
  Get<engine::Image>("banner1")->SetColor(colors[1]);
  Get<engine::Image>("balance1")->SetColor(colors[1]);
  textGroupInfo0->SetTextFormat({groups[0]->Key(), groups[0]->Name()});
  textGroupInfo1->SetTextFormat({groups[1]->Key(), groups[1]->Name()});
}

void UIBattle::ShowSettings() {
  constexpr float kMostSpeed = 3;
  // A stored speed outside 1 to 3 is brought into that range. The label drops a fraction, so 1.5
  // reads 1.
  speed_ = std::clamp(App::Data()->BattleSpeed(), 1.f, kMostSpeed);
  textSpeed->SetTextFormat({static_cast<int32_t>(speed_)});
  textAuto->SetColor(App::Data()->AutoBattle() ? kOn : kOff);
}

// ---- buttons ----

void UIBattle::OnBtnSpeed() {
  // Goes 1, 2, 3 and back to 1. Only the setting is written here; ShowSettings takes speed_ and
  // the label from it.
  App::Data()->SetBattleSpeed(speed_ >= 3 ? 1 : speed_ + 1);
  ShowSettings();
}

void UIBattle::OnBtnAuto() {
  App::Data()->SetAutoBattle(!App::Data()->AutoBattle());
  ShowSettings();
}

void UIBattle::OnBtnSkip() {
  if (!isDecided_) {
    // The watcher goes first, so that the slots are told nothing of what Skip fights out. fight_
    // itself stays, as ShowResult reads its round.
    if (fight_) fight_->SetWatcher(nullptr);
    ShowResult(Battles().Skip());
  }
  Hide();
}

}  // namespace
