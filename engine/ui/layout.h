// Layout: groups place their children, fitters take the size of their content. It runs once a frame
// for what has changed; Layout::RebuildNow gives final sizes inside the call.
#pragma once

#include <vector>

#include "engine/core/geometry.h"
#include "engine/render/text_layout.h"
#include "engine/scene/script.h"

namespace engine {

class Rect;

namespace Layout {

// What the rectangle would like to be: its LayoutElement's word, else the larger wish of its
// graphic and its group, else its present size.
float PreferredWidth(Rect& rect);
float PreferredHeight(Rect& rect, float width);
inline Vec2 PreferredSize(Rect& rect) {
  const float width = PreferredWidth(rect);
  return {width, PreferredHeight(rect, width)};
}

// Something that counts for the layout of this rectangle or of those above it has changed.
void Changed(Rect& rect);
void RebuildNow(Rect& rect);  // this rectangle and all below it
void RunFrame();              // the frame loop's part

}  // namespace Layout

// Overrides the wishes of its object, or takes it out of its parent's layout.
class LayoutElement : public Script {
 public:
  float PreferredWidth() const { return preferred_.x; }  // negative: as the content wishes
  float PreferredHeight() const { return preferred_.y; }
  void SetPreferredWidth(float width) { SetPreferredSize({width, preferred_.y}); }
  void SetPreferredHeight(float height) { SetPreferredSize({preferred_.x, height}); }
  void SetPreferredSize(Vec2 size);
  // The share of what is left over in the direction of a horizontal or vertical group.
  float Grow() const { return grow_; }
  void SetGrow(float share);
  bool IgnoresLayout() const { return ignores_; }
  void SetIgnoresLayout(bool on);

 protected:
  void OnAttached() override;

 private:
  void Changed();

  Vec2 preferred_{-1, -1};
  float grow_ = 0;
  bool ignores_ = false;
};

// What the groups share. Switched off (SetEnabled) a group leaves its children where they are.
class LayoutGroup : public Script {
 public:
  const Edges& Padding() const { return padding_; }
  void SetPadding(const Edges& padding);
  // Where the children stand when they leave room.
  Align AlignAcross() const { return align_; }
  VerticalAlign AlignDown() const { return verticalAlign_; }
  void SetAlignment(Align across, VerticalAlign down);
  Vec2 Spacing() const { return spacing_; }
  void SetSpacing(Vec2 spacing);

  virtual float PreferredWidth() = 0;
  virtual float PreferredHeight(float width) = 0;  // when it is that wide
  virtual void Arrange() = 0;                      // places the children in the present rectangle

 protected:
  void OnAttached() override;
  void OnEnabled() override;
  std::vector<Rect*> Items() const;  // the active children that take part
  void Changed();

  Edges padding_;
  Align align_ = Align::Left;
  VerticalAlign verticalAlign_ = VerticalAlign::Top;
  Vec2 spacing_;
};

// Children side by side (HorizontalLayout) or one below the other (VerticalLayout).
class LineLayout : public LayoutGroup {
 public:
  bool IsVertical() const { return vertical_; }
  void SetVertical(bool on);
  // Whether children become as wide as the group's other direction allows; else they keep the size
  // they wish for.
  bool FillsAcross() const { return fillsAcross_; }
  void SetFillsAcross(bool on);
  // Whether all children share the room evenly.
  bool SharesEvenly() const { return sharesEvenly_; }
  void SetSharesEvenly(bool on);

  float PreferredWidth() override;
  float PreferredHeight(float width) override;
  void Arrange() override;

 protected:
  explicit LineLayout(bool vertical);

 private:
  friend class LayoutRun;
  float WidthOf(Rect& item, float room) const;  // in a vertical group
  float NeedOf(Rect& item, float roomAcross) const;
  // The lengths of the items along the group.
  std::vector<float> ShareOut(const std::vector<Rect*>& items, Vec2 room) const;

  bool vertical_;
  bool fillsAcross_;
  bool sharesEvenly_ = false;
};

class HorizontalLayout : public LineLayout {
 public:
  HorizontalLayout() : LineLayout(false) {}
};

class VerticalLayout : public LineLayout {
 public:
  VerticalLayout() : LineLayout(true) {}
};

// Cells of one size, row by row from the top left.
class GridLayout : public LayoutGroup {
 public:
  Vec2 CellSize() const { return cell_; }
  void SetCellSize(Vec2 size);
  int Columns() const { return columns_; }  // 0: as many as fit
  void SetColumns(int columns);

  float PreferredWidth() override;
  float PreferredHeight(float width) override;
  void Arrange() override;

 private:
  int ColumnsIn(float width, int items) const;

  Vec2 cell_{100, 100};
  int columns_ = 0;
};

// Gives its rectangle the size that its content wishes for.
class ContentSizeFitter : public Script {
 public:
  bool FitsWidth() const { return width_; }
  bool FitsHeight() const { return height_; }
  void SetFit(bool width, bool height);
  void Fit();

 protected:
  void OnAttached() override;
  void OnEnabled() override;

 private:
  bool width_ = false;
  bool height_ = false;
};

}  // namespace engine
