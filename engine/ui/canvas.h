// Canvases decide what is drawn above what, and how design units become screen pixels.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/geometry.h"
#include "engine/scene/script.h"

namespace engine {

class Camera;
class Rect;

enum class RenderMode { Overlay = 0, Camera = 1, World = 2 };

// All that lies below a canvas, down to the next canvas, is drawn in one go. Canvases are drawn in
// the order of their sorting order, equal ones in the order of the tree.
class Canvas : public Script {
 public:
  // A canvas below another one takes that one's order unless it overrides it.
  int32_t SortingOrder() const;
  void SetSortingOrder(int32_t order);
  bool OverridesSorting() const { return overridesSorting_; }
  void SetOverridesSorting(bool on);

  // Overlay and Camera fill the screen and measure in its pixels; World lies in the world among the
  // figures and is seen through the camera.
  RenderMode Mode() const { return mode_; }
  void SetMode(RenderMode mode);
  Camera* ViewCamera() const;
  void SetViewCamera(Camera* camera);

  const std::string& SortingLayer() const { return sortingLayer_; }
  void SetSortingLayer(std::string name) { sortingLayer_ = std::move(name); }

  bool IsRoot() const;  // no canvas above it
  Canvas* Root();
  float PixelsPerUnit() const;  // of the screen, at the canvas's own scale

  // The active canvases, the undermost first.
  static const std::vector<Canvas*>& InDrawOrder();

  // Asks for a new picture of the interface. Whatever changes its look calls it; without a call
  // nothing is drawn again.
  static void Redraw();

 protected:
  void OnAttached() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  int32_t order_ = 0;
  bool overridesSorting_ = false;
  RenderMode mode_ = RenderMode::Overlay;
  Weak<Script> camera_;
  std::string sortingLayer_ = "Default";
};

// Fits a root canvas to the screen: the design size is always wholly visible.
class CanvasScaler : public Script {
 public:
  enum class Fit { Match = 0, Expand = 1 };

  Vec2 ReferenceSize() const { return reference_; }
  void SetReferenceSize(Vec2 size);
  // 0 keeps the design's width, 1 its height, between them a mean. Expand keeps the one that shows
  // everything.
  float MatchHeight() const { return matchHeight_; }
  void SetMatchHeight(float share);
  Fit FitMode() const { return fit_; }
  void SetFitMode(Fit fit);

  float ScaleFor(Vec2 screen) const;

 protected:
  void OnEnabled() override;

 private:
  Vec2 reference_{1280, 720};
  float matchHeight_ = 0;
  Fit fit_ = Fit::Match;
};

// Fades a whole subtree, and decides whether it stops the pointer.
class CanvasGroup : public Script {
 public:
  // At 0 nothing is drawn, but everything stays active and goes on.
  float Alpha() const { return alpha_; }
  void SetAlpha(float alpha);
  bool BlocksHits() const { return blocksHits_; }
  void SetBlocksHits(bool on) { blocksHits_ = on; }

 private:
  float alpha_ = 1;
  bool blocksHits_ = true;
};

}  // namespace engine
