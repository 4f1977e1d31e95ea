// Canvases decide what is drawn above what, and how design units become screen pixels.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/scene/script.h"

namespace engine {

class Camera;
class DrawList;
struct Transform;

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

  // Where a screen point lies in the canvas's space: itself, except in the world.
  Vec2 FromScreen(Vec2 point) const;

  // Those that count: the active ones with an order of their own, the undermost first.
  static std::vector<Canvas*> InDrawOrder();
  static void DrawAll(DrawList& list);
  // What lies at a screen point and stops the pointer, front to back.
  static std::vector<SceneObject*> HitTest(Vec2 screenPoint);

  // Takes up a new screen size; the frame loop's part.
  static void FitToScreen();

 protected:
  void OnAttached() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class CanvasScaler;
  Canvas* Above() const;
  bool IsSeparate() const { return overridesSorting_ || !Above(); }
  void Fit();  // a root canvas covers the screen
  void Draw(DrawList& list) const;
  Transform ToScreen() const;

  int32_t order_ = 0;
  bool overridesSorting_ = false;
  RenderMode mode_ = RenderMode::Overlay;
  Weak<Camera> camera_;
  std::string sortingLayer_ = "Default";
};

// Gives a root canvas the design's units, whatever the size of the screen.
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

 protected:
  void OnAttached() override;

 private:
  float alpha_ = 1;
  bool blocksHits_ = true;
};

}  // namespace engine
