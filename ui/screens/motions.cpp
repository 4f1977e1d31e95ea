/*
 * Each motion is built from tween steps and started at once, and the caller waits for nothing.
 * Glide and Drain share FillTo, which moves a bar's fill from where it stands to the given share.
 */
#include "ui/screens/motions.h"

#include <cmath>
#include <numbers>

#include "engine/scene/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/rect.h"

using engine::Tween;

static engine::Motion FillTo(engine::Image* bar, float share, float seconds) {
  return ChangeTo(
      bar, "fill", [bar] { return bar->FillAmount(); },
      [bar](float value) { bar->SetFillAmount(value); }, share, seconds);
}

void Motions::Shake(engine::SceneObject& face) {
  constexpr float kSeconds = 0.2f, kReach = 6, kTurns = 4 * std::numbers::pi_v<float>;
  engine::Rect* rect = face.GetRect();
  Tween::Start(ChangeTo(
      rect, "shake", [] { return 0.f; },
      [rect](float done) {
        // Two full swings that die away: an eighth of the way through the offset is 6 * 0.875 =
        // 5.25, and at the end it is 0. The position is set outright, so the face must rest at
        // zero.
        rect->SetAnchoredPosition({kReach * (1 - done) * std::sin(kTurns * done), 0});
      },
      1, kSeconds));
}

void Motions::Swell(engine::SceneObject& object) {
  // OutBack runs a little past its goal, so the object dips below its normal size before it
  // settles at 1.
  Tween::Start(engine::InSequence(
      {ScaleTo(&object, 1.35f, 0.15f), ScaleTo(&object, 1, 0.3f).Eased(engine::Ease::OutBack)}));
}

void Motions::Glide(engine::Image& bar, float share) {
  constexpr float kSeconds = 0.3f;
  if (share != bar.FillAmount()) Tween::Start(FillTo(&bar, share, kSeconds));
}

void Motions::Drain(engine::Image& wound, float left) {
  constexpr float kSeen = 0.4f, kSeconds = 0.3f;
  // The bar stands still for 0.4 seconds and reaches its new length after 0.7 in all.
  Tween::Start(engine::InSequence({engine::Hold(kSeen), FillTo(&wound, left, kSeconds)}));
}
