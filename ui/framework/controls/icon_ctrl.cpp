/*
 * Fills an icon from an IIconSubject or part by part. SetThing and SetRole read sprite, frame and
 * rank off the subject and hand them to the part setters, which write to the object's Image and
 * Button and to the labels. The flags levelIsShown_ and starIsShown_ record whether a label was
 * last written through SetLevel or SetStar, so that a subject without a rank clears only that.
 */
#include "ui/framework/controls/icon_ctrl.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/render/theme.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/game_helper_base.h"

static const auto type = engine::Register<IconCtrl, BaseScript>("IconCtrl")
                             .Fields<&IconCtrl::up, &IconCtrl::down, &IconCtrl::left>();

static void Show(const Weak<TextCtrl>& label, const std::string& text) {
  if (!label) return;
  label->SetVisible(!text.empty());
  label->SetTextRaw(text);
}

static std::string Shown(int number) {
  // Zero and below give an empty text, on which Show hides the label.
  return number > 0 ? GameHelperBase::FormatBigNumber(number, 1) : "";
}

// ---- things and people ----

void IconCtrl::SetThingId(const std::string& id) {
  if (id == thingId_) return;
  const Ref<Object> made = createThing ? createThing(id) : nullptr;
  SetThing(dynamic_cast<IIconSubject*>(made.get()));
  // Replaced only after SetThing has run, so the earlier object lives until then.
  made_ = made;
  // Set last, because SetThing clears it.
  thingId_ = id;
}

void IconCtrl::SetThing(IIconSubject* thing) {
  if (!thing || t_ == thing) return;
  t_ = thing;
  thingId_.clear();
  SetSprite(thing->IconSprite());
  SetQuality(thing->IconQuality());
  // Follows SetQuality, which makes the label visible; a level of 0 hides it again.
  ShowRank(thing->IconRank());
  OpenOnClick(true);
}

void IconCtrl::SetRole(IIconSubject* role) {
  if (!role) return;
  // Lets the same thing pass the check in SetThing when it comes back after a role.
  t_ = nullptr;
  thingId_.clear();
  made_ = nullptr;
  SetSprite(role->IconSprite());
  SetFrame("cell");
  ShowRank(role->IconRank());
  OpenOnClick(false);
}

// What the last thing's rank has written goes with it; what a screen wrote stays.
void IconCtrl::ShowRank(const std::optional<IIconSubject::Rank>& rank) {
  // After level 5, a subject without a rank leads to SetLevel(0), which empties the label. A
  // SetDown(20) in between resets the flag, and the 20 stays.
  if (rank || levelIsShown_) SetLevel(rank ? rank->level : 0);
  if (rank || starIsShown_) SetStar(rank ? rank->star : 0);
}

void IconCtrl::OpenOnClick(bool on) {
  engine::Button* button = Owner()->Get<engine::Button>();
  if (!button) return;
  // Removed first, so repeated calls never leave the handler in twice.
  button->onClick.Remove({this, &IconCtrl::OnIconClick});
  if (on) button->onClick.Add({this, &IconCtrl::OnIconClick});
}

void IconCtrl::OnIconClick(const Args&) {
  if (t_ && showThing) showThing(*t_.get());
}

// ---- parts ----

void IconCtrl::SetSprite(Ref<engine::Sprite> sprite) {
  if (engine::Image* image = Owner()->Get<engine::Image>()) image->SetSprite(std::move(sprite));
}

void IconCtrl::SetQuality(int quality) {
  // Quality 0 becomes 1, and anything above BestQuality becomes BestQuality.
  const std::string known = std::to_string(std::clamp(quality, 1, GameHelperBase::BestQuality));
  SetFrame("cell-" + known);
  if (!down) return;
  down->Owner()->Get<engine::Label>()->SetColor(engine::Theme::Current().ColorOf("count-" + known));
  down->SetVisible(true);
}

void IconCtrl::SetFrame(std::string style) {
  engine::Button* button = Owner()->Get<engine::Button>();
  // A button whose style does not start with "cell" keeps it.
  if (button && button->Style().starts_with("cell")) button->SetStyle(std::move(style));
}

void IconCtrl::SetLevel(int level) {
  SetDown(level);
  // Must follow SetDown, which resets the flag.
  levelIsShown_ = true;
}

void IconCtrl::SetStar(int stars) {
  SetUpString(stars > 0 ? "+" + Shown(stars) : "");
  starIsShown_ = true;
}

void IconCtrl::SetDown(int number) {
  Show(down, Shown(number));
  levelIsShown_ = false;
}

void IconCtrl::SetUp(int number) { SetUpString(Shown(number)); }

void IconCtrl::SetUpString(const std::string& text) {
  Show(up, text);
  starIsShown_ = false;
}

void IconCtrl::SetLeft(const std::string& text) {
  if (left) left->SetTextRaw(text);
}
