/*
 * Draws one seat of a battle: the fighter's face, bars and states, and the words that rise over
 * him. Show seats a fighter and wipes what the last one left. Update then compares his bars and
 * states with the copies kept here and redraws them only when they differ; a drop in sp makes him
 * flinch. Lines to be said wait in a queue, which a task empties at the pace of the battle speed,
 * each new line pushing up those before it. SetWords has to come before anything is said, since
 * the words are made from its templates.
 */
#include "ui/screens/battle/ui_battle_item.h"

#include <algorithm>
#include <utility>

#include "engine/core/register.h"
#include "engine/scene/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_text.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/things/buffer_state.h"
#include "game/things/thing_id.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/motions.h"

using engine::Color;
using engine::SceneObject;
using engine::Tween;
using engine::Vec2;

static const auto type =
    engine::Register<UIBattleItem, ListCtrlItem>("UIBattleItem")
        .Fields<&UIBattleItem::buf, &UIBattleItem::goBg, &UIBattleItem::effectPos,
                &UIBattleItem::goStun, &UIBattleItem::icon, &UIBattleItem::hp, &UIBattleItem::sp,
                &UIBattleItem::wound, &UIBattleItem::fp, &UIBattleItem::time,
                &UIBattleItem::nameText, &UIBattleItem::hp_value, &UIBattleItem::fp_value>();

namespace {

constexpr Color kWhite{255, 255, 255, 255}, kRed{255, 0, 0, 255}, kDead{50, 50, 50, 255};
constexpr float kLineInterval = 0.3f;  // seconds between two lines, at the lowest speed

// The colours stand in the order of Tone's values. A tone added there needs its colour at the same
// place here, or the index runs past the six.
Color ColorOf(FightWatcher::Tone tone) {
  constexpr Color kColors[] = {{236, 52, 52, 255},  {240, 46, 219, 255}, {83, 187, 191, 255},
                               {52, 236, 107, 255}, {30, 255, 50, 255},  {83, 187, 191, 255}};
  return kColors[static_cast<size_t>(tone)];
}

float Share(int32_t part, int32_t whole) {
  return whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}

// A state that he is in. Held down, it tells what that means.
class UIBattleBufferItem : public ListCtrlItem {
 public:
  Weak<engine::Image> icon;
  Weak<ButtonCtrl> btnPop;

  void Init() override {
    ListCtrlItem::Init();
    Handle("down", Hears(this, [this] { ShowDesc(true); }), btnPop.get());
    Handle("up", Hears(this, &UIBattleBufferItem::OnLetGo), btnPop.get());
    Handle("cancel", Hears(this, &UIBattleBufferItem::OnLetGo), btnPop.get());
  }
  void OnInit() override {
    const BufferState& state = *Entry<BufferState>();
    icon->SetStyle(state.IsRepeating() || state.IsStun() ? "buff-bad" : "buff");
    icon->SetSprite(state.Icon());
  }
  void OnReset() override { ShowDesc(false); }

 private:
  void OnLetGo() {
    isTelling_ = false;
    UIPopupTip::LetGo();
  }
  void ShowDesc(bool on) {
    // The popup belongs to no single item, so the flag lets an item hide only what it has shown
    // itself. A reset of one that tells nothing ends here and leaves the popup alone.
    if (on == isTelling_) return;
    isTelling_ = on;
    if (!on) return UIPopupTip::Hide();
    const BufferState& state = *Entry<BufferState>();
    UIPopupTip::Show(F("<color=#F39C12FF>{0}</color>\n{1}", {state.Name(), state.Desc()}),
                     *Window()->Owner()->GetRect(), Owner()->GetRect());
  }

  bool isTelling_ = false;
};
const auto stateType = engine::Register<UIBattleBufferItem, ListCtrlItem>("UIBattleBufferItem")
                           .Fields<&UIBattleBufferItem::icon, &UIBattleBufferItem::btnPop>();

}  // namespace

void UIBattleItem::Init() {
  ListCtrlItem::Init();
  Handle("role_state_prop", Hears(this, &UIBattleItem::OnStateChange));
  Handle("role_state_dontadd", Hears(this, &UIBattleItem::OnRefused));
}

void UIBattleItem::OnChangeLanguage(const Args& args) {
  ListCtrlItem::OnChangeLanguage(args);
  if (fighter_) nameText->SetTextRaw(fighter_->GetRole().Name());
}

// ---- who stands there ----

void UIBattleItem::Show(Fighter* fighter) {
  fighter_ = fighter;
  lines_.clear();
  // A task still waiting from the last fighter would hold back the first line of the next one.
  StopTask("say");
  // The sp of -1 differs from any real value, so UpdateBars draws the newcomer in full. As no real
  // sp lies below it, he does not flinch on arrival either.
  bars_ = {};
  states_.clear();
  // A newcomer without states equals the emptied states_, and UpdateStates would then not touch
  // the list, so the old icons have to go here.
  buf->Remove(-1);
  SetHighlight(false);
  // A shake, drain or pop that is cut short leaves its object halfway. Position, scale, colour and
  // fill are therefore set afresh for a new fighter, once nothing moves them any more.
  for (SceneObject* moving : {icon->Owner(), wound->Owner(), goBg.get()}) Tween::StopAll(*moving);
  icon->Owner()->GetRect()->SetAnchoredPosition({});
  goBg->SetActive(fighter != nullptr);
  if (!fighter) return;

  constexpr float kPopSeconds = 0.5f;
  goBg->SetLocalScale({0.01f, 0.01f, 1});
  Tween::Start(ScaleTo(goBg.get(), 1, kPopSeconds));
  const Role& role = fighter->GetRole();
  nameText->SetTextRaw(role.Name());
  icon->SetSprite(GameHelper::Face(role, Portrait::Crop::Figure));
  icon->SetColor(kWhite);
  Update(0);
}

void UIBattleItem::Update(float progress) {
  if (!fighter_) return;
  time->SetFillAmount(fighter_->IsAlive() ? progress : 0);
  UpdateBars();
  UpdateStates();
}

void UIBattleItem::UpdateBars() {
  const RoleBody& body = *fighter_->GetRole().body;
  const Bars now{body.Sp(), body.Hp(), body.HpMax(), body.Fp(), body.FpMax()};
  if (now == bars_) return;
  const bool isHurt = now.sp < bars_.sp;
  bars_ = now;
  const auto text = [](int32_t value) { return GameText::BigNumber(value); };
  hp->SetFillAmount(Share(now.hp, now.hpMax));
  // Measured against hpMax like the bar above, so both share one scale: with a maximum of 100, 80
  // hp and 30 sp fill 0.8 and 0.3. The number shown is sp too.
  sp->SetFillAmount(Share(now.sp, now.hpMax));
  fp->SetFillAmount(Share(now.fp, now.fpMax));
  hp_value->SetTextFormat({text(now.sp), text(now.hpMax)});
  fp_value->SetTextFormat({text(now.fp), text(now.fpMax)});
  for (TextCtrl* value : {hp_value.get(), fp_value.get()}) value->SetVisible(fighter_->IsAlive());
  if (isHurt) {
    Flinch(sp->FillAmount());
  } else {
    // Without a loss the wound follows at once. After one it keeps its old fill, and Drain brings
    // it down.
    wound->SetFillAmount(sp->FillAmount());
  }
}

void UIBattleItem::UpdateStates() {
  const Role& role = fighter_->GetRole();
  // Set before the comparison, because he can die while his list of states stays the same.
  goStun->SetActive(fighter_->IsAlive() && !role.buffers->CanOperate());
  std::vector<Ref<BufferState>> now = role.buffers->All();
  if (now == states_) return;
  states_ = std::move(now);
  buf->UpdateData(states_);
}

// A blow shakes him and reddens his face. What it took stays in the bar for a moment.
void UIBattleItem::Flinch(float left) {
  Motions::Shake(*icon->Owner());
  Motions::Drain(*wound, left);
  // The red fades back to white, which would work against the grey that Die brings.
  if (!fighter_->IsAlive()) return;
  constexpr float kRedness = 0.5f;
  icon->SetColor(kRed);
  Tween::Start(ColorTo(icon.get(), kWhite, kRedness));
}

void UIBattleItem::Die() {
  engine::Image* face = icon.get();
  Tween::Start(ColorTo(face, kDead, 0.2f));
}

void UIBattleItem::SetHighlight(bool on) {
  const float scale = on ? 1.2f : 1;
  Owner()->SetLocalScale({scale, scale, 1});
}

// ---- what is said over him ----

void UIBattleItem::Say(Line line) {
  lines_.push_back(std::move(line));
  // The line is queued first, as the task ends on an empty queue. A task already running gets to
  // it in turn.
  if (!HasTask("say")) StartTask(SayLines(), "say");
}

Task<> UIBattleItem::SayLines() {
  while (!lines_.empty()) {
    const Line line = lines_.front();
    lines_.pop_front();
    ShowLine(line);
    // Waits after the last line too, so that one arriving meanwhile still keeps its distance. At
    // speed 2 the wait is 0.15 seconds.
    co_await Seconds(kLineInterval / App::Data()->BattleSpeed());
  }
}

// They grow, and stay within the screen nonetheless.
SceneObject& UIBattleItem::MakeWords(const engine::Template& words, const std::string& text,
                                     Color color, Vec2 beside) {
  constexpr float kGrowth = 1.5f, kTop = 90;
  SceneObject& object = *words.Make(words_.container.get());
  TextCtrl& label = *object.GetBelow<TextCtrl>();
  label.SetTextRaw(text);
  label.SetColor(color);

  object.SetWorldPosition(effectPos->WorldPosition());
  const engine::Vec3 at = object.LocalPosition();
  const engine::Area screen = words_.container->GetRect()->LocalArea();
  // The width is needed at once, and it fits the new text only after the layout has run.
  engine::Layout::RebuildNow(*object.GetRect());
  const float width = object.GetRect()->Width();
  // How far the words may stray from the middle: on a screen 1000 wide, words 200 wide leave (1000
  // - 300) / 2 = 350 to each side. Words too wide for the screen get 0 and stand in the middle,
  // which also keeps the bounds of the clamp in order.
  const float room = std::max(0.f, (screen.Size().x - width * kGrowth) / 2);
  const float middle = screen.Center().x;
  object.SetLocalPosition({std::clamp(at.x + beside.x, middle - room, middle + room),
                           std::min(at.y + beside.y, screen.max.y - kTop), at.z});
  return object;
}

// The latest line stands lowest and lifts the others. What would reach a neighbour goes.
void UIBattleItem::ShowLine(const Line& line) {
  constexpr float kSize = 1.2f, kWidest = 200, kHeight = 40, kRoom = 90;
  constexpr float kLife = 1.3f, kPop = 0.15f, kFade = 0.3f, kUnseen = 0.01f;
  SceneObject& object = MakeWords(*words_.blow, line.text, ColorOf(line.tone), {0, -30});
  // A number gets 1.2, a critical one 1.56 and words 0.84. The width may then cap it: a text 250
  // wide is held to 200 / 250 = 0.8.
  const float size = kSize * line.scale * (line.tone == Tone::Crit ? 1.3f : 1);
  const float scale = std::min(size, kWidest / object.GetRect()->Width());
  const float low = object.LocalPosition().y;
  // Half the height of either line, so two numbers at 1.2 stand 48 apart.
  const float lift = lifted_.empty() ? 0 : kHeight * (lifted_.back().scale + scale) / 2;
  std::erase_if(lifted_, [&](Lifted& each) {
    if (!each.object) return true;
    // The height is where a line is heading, not where its tween has brought it, so lifts in quick
    // succession add up. At 48 each, the first lift keeps it within the 90 of room; the second, at
    // 96, fades it out.
    each.height += lift;
    Tween::Start(MoveToY(each.object.get(), each.height, kPop));
    if (each.height <= low + kRoom) return false;
    Tween::Start(FadeTo(each.object->Get<engine::CanvasGroup>(), 0, kPop));
    return true;
  });
  const float wait = lifted_.empty() ? 0 : kPop;  // until the others have made room
  lifted_.push_back({&object, low, scale});
  object.SetLocalScale({kUnseen, kUnseen, 1});
  Tween::Start(engine::InSequence(
      {engine::Hold(wait), ScaleTo(&object, scale, kPop).Eased(engine::Ease::OutBack)}));
  // Runs beside the pop: one second in full, then 0.3 of fading, which ends just as the object is
  // destroyed.
  Tween::Start(engine::InSequence(
      {engine::Hold(kLife - kFade), FadeTo(object.Get<engine::CanvasGroup>(), 0, kFade)}));
  object.Destroy(kLife);
}

// What still stands over him makes room.
void UIBattleItem::SaySkill(const std::string& name, Color color) {
  // With lifted_ emptied, the next line neither waits for these nor lifts them.
  for (const Lifted& line : std::exchange(lifted_, {})) {
    if (line.object) Tween::Start(FadeTo(line.object->Get<engine::CanvasGroup>(), 0, 0.1f));
  }
  SceneObject& object = MakeWords(*words_.skill, name, color, {0, 80});
  object.MoveToBack();  // in a fast battle numbers still stand there
  // The growth ends at the 1.5 that MakeWords reckons with as kGrowth. Change both together, or
  // long names may leave the screen.
  Tween::Start(engine::InSequence(
      {ScaleTo(&object, 1.5f, 0.5f), FadeTo(object.Get<engine::CanvasGroup>(), 0, 0.3f)}));
  object.Destroy(1);
}

// ---- what his states do ----

// A state has changed him: "Attack +5".
void UIBattleItem::OnStateChange(const RoleStateThing& state, const std::string& text) {
  if (!fighter_ || state.FindOwner() != &fighter_->GetRole()) return;
  // The plus sign alone decides: "Attack +5" is said as Heal, "Attack -5" as Hit.
  Say(text.find('+') == text.npos ? Tone::Hit : Tone::Heal, text);
}

void UIBattleItem::OnRefused(const RoleStateThing& state, const std::string& id) {
  if (!fighter_ || state.FindOwner() != &fighter_->GetRole()) return;
  Say(Tone::Heal, F(3994, {ThingId::Name(id)}));
}
