// What can be seen of an interface object.
#pragma once

#include "engine/core/geometry.h"
#include "engine/scene/script.h"

namespace engine {

class DrawList;
class Rect;

class Graphic : public Script {
 public:
  Color GetColor() const { return color_; }
  void SetColor(Color color);
  float Alpha() const { return color_.a / 255.0f; }
  void SetAlpha(float alpha);

  // Whether the pointer stops at it.
  bool TakesHits() const { return takesHits_; }
  void SetTakesHits(bool on) { takesHits_ = on; }

  Rect& GetRect() const;

  // Draws into its own rectangle, whose pivot is at (0, 0). The canvas calls it.
  virtual void Draw(DrawList& list) = 0;
  void Redraw();         // when its look has changed
  void LayoutChanged();  // when the size it would like to have has

  // The size it would like to have, for the layout; negative for no wish.
  virtual float PreferredWidth() { return -1; }
  virtual float PreferredHeight(float width) { return -1; }
  // Whether it can do with less than that, across or down.
  virtual bool GivesWay(bool down) const { return false; }

 protected:
  void OnAttached() override;

 private:
  Color color_;
  bool takesHits_ = true;
};

// Takes hits without being seen: the gaps of a list, the ground that closes a popup.
class HitArea : public Graphic {
 public:
  void Draw(DrawList& list) override {}
};

// Cuts off what lies outside its rectangle, and hits there.
class Clip : public Script {
 public:
  Area Window() const;  // what shows, from the pivot

 protected:
  void OnAttached() override;
};

}  // namespace engine
