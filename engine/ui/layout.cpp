/*
 * Turns queued changes into sizes and positions of rectangles, once a frame or at once on request.
 * Setters of elements, groups and fitters put a rectangle in one shared queue; a run follows each
 * entry upwards for as long as its wish has changed, then builds what it collected from the
 * outermost in. Building lets the fitter size a rectangle before its group places the children.
 * Wishes are asked for recursively, width before height, because a text's height depends on the
 * width it gets.
 */
#include "engine/ui/layout.h"

#include <algorithm>
#include <numeric>

#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/graphic.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

static const auto elementType =
    Register<LayoutElement, Script>("LayoutElement")
        .Property("grow", &LayoutElement::Grow, &LayoutElement::SetGrow)
        .Property("preferredWidth", &LayoutElement::PreferredWidth,
                  &LayoutElement::SetPreferredWidth)
        .Property("preferredHeight", &LayoutElement::PreferredHeight,
                  &LayoutElement::SetPreferredHeight)
        .Property("ignoresLayout", &LayoutElement::IgnoresLayout, &LayoutElement::SetIgnoresLayout);
// A group has one setter for both alignments, so each of these properties passes on the other's
// present value and changes only its own half.
static const auto groupType =
    Register<LayoutGroup, Script>("LayoutGroup")
        .Property("padding", &LayoutGroup::Padding, &LayoutGroup::SetPadding)
        .Property("gap", &LayoutGroup::Spacing, &LayoutGroup::SetSpacing)
        .Property(
            "align", &LayoutGroup::AlignAcross,
            [](LayoutGroup& group, Align align) { group.SetAlignment(align, group.AlignDown()); })
        .Property("valign", &LayoutGroup::AlignDown, [](LayoutGroup& group, VerticalAlign align) {
          group.SetAlignment(group.AlignAcross(), align);
        });
static const auto lineType =
    Register<LineLayout, LayoutGroup>("LineLayout")
        .Property("vertical", &LineLayout::IsVertical, &LineLayout::SetVertical)
        .Property("stretch", &LineLayout::FillsAcross, &LineLayout::SetFillsAcross)
        .Property("even", &LineLayout::SharesEvenly, &LineLayout::SetSharesEvenly);
static const auto horizontalType = Register<HorizontalLayout, LineLayout>("HorizontalLayout");
static const auto verticalType = Register<VerticalLayout, LineLayout>("VerticalLayout");
static const auto gridType =
    Register<GridLayout, LayoutGroup>("GridLayout")
        .Property("cell", &GridLayout::CellSize, &GridLayout::SetCellSize)
        .Property("columns", &GridLayout::Columns, &GridLayout::SetColumns);
static const auto fitterType =
    Register<ContentSizeFitter, Script>("ContentSizeFitter")
        .Property(
            "fitWidth", &ContentSizeFitter::FitsWidth,
            [](ContentSizeFitter& fitter, bool on) { fitter.SetFit(on, fitter.FitsHeight()); })
        .Property(
            "fitHeight", &ContentSizeFitter::FitsHeight,
            [](ContentSizeFitter& fitter, bool on) { fitter.SetFit(fitter.FitsWidth(), on); });

// What has to be laid out, and how far up a change counts.
class LayoutRun {
 public:
  // The flag stays set until Build, so a change to a rectangle that is still to be built in this
  // round adds nothing to the queue: that build takes it in.
  static void Add(Rect& rect) {
    if (rect.layoutIsDue_) return;
    rect.layoutIsDue_ = true;
    due_.push_back(&rect);
    MainLoop::Redraw();
  }

  static void Run() {
    // Each round lays out what the one before has given a new size; as many as groups are nested.
    for (int round = 0; round < 50 && !due_.empty(); ++round) {
      std::vector<Place> places;
      // The queue is emptied before anything is built, so changes made while building land in the
      // next round. What is left after the last round waits for the next run.
      for (const Weak<Rect>& rect : std::exchange(due_, {})) {
        if (rect) Climb(*rect, places);
      }
      // Parents come first, since a group's Arrange sets the sizes that the groups inside it then
      // divide.
      std::stable_sort(places.begin(), places.end(),
                       [](const Place& a, const Place& b) { return a.depth < b.depth; });
      for (const Place& place : places) {
        if (place.rect) Build(*place.rect);
      }
    }
  }

  static void Build(Rect& rect) {
    // Cleared first, even for an inactive rectangle, so that a later change, or one made by the
    // building itself, can queue it again.
    rect.layoutIsDue_ = false;
    if (!rect.Owner()->IsActive()) return;
    ContentSizeFitter* fitter = rect.parts.fitter;
    if (fitter && fitter->IsEnabled()) fitter->Fit();
    LayoutGroup* group = rect.parts.layout;
    if (group && group->IsEnabled()) group->Arrange();
  }

  // Goes from the parent down, because a child needs its final size before its own build. Unlike
  // Run it doesn't climb, so the groups above are not built.
  static void BuildAll(Rect& rect) {
    Build(rect);
    rect.Owner()->EachChild([](SceneObject& child) {
      if (child.GetRect() && child.IsActive()) BuildAll(*child.GetRect());
    });
  }

  // The enabled group that places this rectangle; null when it hangs by its anchors.
  static LayoutGroup* GroupOf(const Rect& rect) {
    const Rect* parent = rect.ParentRect();
    LayoutGroup* group = parent ? parent->parts.layout.get() : nullptr;
    return group && group->IsEnabled() && TakesPart(rect) ? group : nullptr;
  }

  static bool TakesPart(const Rect& rect) {
    return rect.Owner()->IsActive() && !(rect.parts.element && rect.parts.element->IgnoresLayout());
  }

 private:
  struct Place {
    int depth;
    Weak<Rect> rect;
  };

  // A change counts for the group above only when it changes what the rectangle asks of it.
  static void Climb(Rect& start, std::vector<Place>& places) {
    // When a text in a row in a column gets longer, the row is collected with it. The column
    // follows only if the row's own wish has changed too; otherwise the climb ends at the row.
    Rect* at = &start;
    while (true) {
      at->layoutIsDue_ = true;
      places.push_back({DepthOf(*at), at});
      if (!GroupOf(*at)) return;
      // A width that nobody asks for counts as 0, so a change to it alone doesn't spread upwards.
      const Vec2 wish{AsksForWidth(*at) ? Layout::PreferredWidth(*at) : 0,
                      Layout::PreferredHeight(*at, at->Width())};
      if (wish == at->wish_) return;
      at->wish_ = wish;
      at = at->ParentRect();
      if (at->layoutIsDue_) return;  // climbed from there already, or will be
    }
  }

  // A column that stretches its items doesn't care how wide they would like to be, unless it is
  // asked itself.
  static bool AsksForWidth(const Rect& rect) {
    const LayoutGroup* group = GroupOf(rect);
    if (!group) return false;
    const LineLayout* line = dynamic_cast<const LineLayout*>(group);
    if (!line || !line->vertical_ || !line->fillsAcross_) return true;
    const Rect& parent = *rect.ParentRect();
    // The parent's width may be wanted further up, so the question goes on until a rectangle that
    // no group places.
    return (parent.parts.fitter && parent.parts.fitter->FitsWidth()) || AsksForWidth(parent);
  }

  static int DepthOf(const Rect& rect) {
    int depth = 0;
    for (const Rect* at = &rect; at; at = at->ParentRect()) ++depth;
    return depth;
  }

  static inline std::vector<Weak<Rect>> due_;
};

// ---- sizes ----

// What a rectangle wishes for; negative for no wish.
static float WishedWidth(Rect& rect) {
  const Rect::Parts& parts = rect.parts;
  // The element's word wins even when it is 0. Without it a missing graphic counts as -1, so a
  // group's 40 gives 40, and with neither the result stays -1.
  if (parts.element && parts.element->PreferredWidth() >= 0) return parts.element->PreferredWidth();
  const float wish = parts.graphic ? parts.graphic->PreferredWidth() : -1;
  return parts.layout ? std::max(wish, parts.layout->PreferredWidth()) : wish;
}

static float WishedHeight(Rect& rect, float width) {
  const Rect::Parts& parts = rect.parts;
  if (parts.element && parts.element->PreferredHeight() >= 0) {
    return parts.element->PreferredHeight();
  }
  const float wish = parts.graphic ? parts.graphic->PreferredHeight(width) : -1;
  return parts.layout ? std::max(wish, parts.layout->PreferredHeight(width)) : wish;
}

float Layout::PreferredWidth(Rect& rect) {
  const float wish = WishedWidth(rect);
  return wish >= 0 ? wish : rect.Width();
}

float Layout::PreferredHeight(Rect& rect, float width) {
  const float wish = WishedHeight(rect, width);
  return wish >= 0 ? wish : rect.Height();
}

void Layout::Changed(Rect& rect) { LayoutRun::Add(rect); }
void Layout::RebuildNow(Rect& rect) { LayoutRun::BuildAll(rect); }
void Layout::RunFrame() { LayoutRun::Run(); }

// ---- elements ----

void LayoutElement::OnAttached() { Rect::Of(*Owner()).parts.element = this; }

void LayoutElement::Changed() {
  if (Owner()) Layout::Changed(Rect::Of(*Owner()));
}

void LayoutElement::SetPreferredSize(Vec2 size) {
  if (size == preferred_) return;
  preferred_ = size;
  Changed();
}

void LayoutElement::SetGrow(float share) {
  if (share == grow_) return;
  grow_ = share;
  // The share is no part of this rectangle's own wish, so a climb from here would stop before it
  // reached the group; the parent is queued instead.
  if (Owner()) Layout::Changed(*Rect::Of(*Owner()).ParentRect());
}

void LayoutElement::SetIgnoresLayout(bool on) {
  if (on == ignores_) return;
  ignores_ = on;
  // Once it is ignored, the rectangle has no group to climb to, so the parent is queued directly.
  if (Owner()) Layout::Changed(*Rect::Of(*Owner()).ParentRect());
}

// ---- groups ----

void LayoutGroup::OnAttached() {
  Rect::Of(*Owner()).parts.layout = this;
  Changed();
}

void LayoutGroup::OnEnabled() { Changed(); }

void LayoutGroup::Changed() {
  // Without an owner there is nothing to queue yet; OnAttached does it, with the values set so
  // far.
  if (Owner()) Layout::Changed(Rect::Of(*Owner()));
}

void LayoutGroup::SetPadding(const Edges& padding) {
  if (padding == padding_) return;
  padding_ = padding;
  Changed();
}

void LayoutGroup::SetAlignment(Align across, VerticalAlign down) {
  if (across == align_ && down == verticalAlign_) return;
  align_ = across;
  verticalAlign_ = down;
  Changed();
}

void LayoutGroup::SetSpacing(Vec2 spacing) {
  if (spacing == spacing_) return;
  spacing_ = spacing;
  Changed();
}

std::vector<Rect*> LayoutGroup::Items() const {
  std::vector<Rect*> items;
  Owner()->EachChild([&items](SceneObject& child) {
    if (child.GetRect() && LayoutRun::TakesPart(*child.GetRect())) items.push_back(child.GetRect());
  });
  return items;
}

// The share of the room that is left free before the items.
static float Before(Align align) {
  return align == Align::Left ? 0 : align == Align::Center ? 0.5f : 1;
}
static float Before(VerticalAlign align) {
  return align == VerticalAlign::Top ? 0 : align == VerticalAlign::Middle ? 0.5f : 1;
}

// From the top-left corner, downwards.
static void PlaceItem(Rect& item, Vec2 corner, Vec2 size) {
  // Both anchors sit in the parent's top-left corner and y runs upwards, hence the signs: corner
  // (10, 20) with size (100, 30) becomes the offsets (10, -50) and (110, -20).
  item.Place({0, 1}, {0, 1}, {corner.x, -corner.y - size.y}, {corner.x + size.x, -corner.y});
}

static float Gaps(size_t count, float spacing) {
  // Three items at a spacing of 10 have 20 between them. The test also keeps count - 1 from
  // wrapping round in an empty group.
  return count > 1 ? static_cast<float>(count - 1) * spacing : 0;
}

// ---- rows and columns ----

LineLayout::LineLayout(bool vertical) : vertical_(vertical), fillsAcross_(vertical) {
  if (!vertical) verticalAlign_ = VerticalAlign::Middle;
}

void LineLayout::SetVertical(bool on) {
  if (on == vertical_) return;
  vertical_ = on;
  Changed();
}

void LineLayout::SetFillsAcross(bool on) {
  if (on == fillsAcross_) return;
  fillsAcross_ = on;
  Changed();
}

void LineLayout::SetSharesEvenly(bool on) {
  if (on == sharesEvenly_) return;
  sharesEvenly_ = on;
  Changed();
}

float LineLayout::PreferredWidth() {
  const std::vector<Rect*> items = Items();
  float width = 0;
  for (Rect* item : items) {
    // The 0 goes unused: NeedOf looks at the room across only in a column.
    width = vertical_ ? std::max(width, Layout::PreferredWidth(*item)) : width + NeedOf(*item, 0);
  }
  if (!vertical_) width += Gaps(items.size(), spacing_.x);
  return width + padding_.left + padding_.right;
}

float LineLayout::PreferredHeight(float width) {
  const std::vector<Rect*> items = Items();
  const float room = width - padding_.left - padding_.right;
  float height = 0;
  if (vertical_) {
    for (Rect* item : items) height += Layout::PreferredHeight(*item, WidthOf(*item, room));
    height += Gaps(items.size(), spacing_.y);
  } else {
    // Shares out the width just as Arrange does, so that each text is measured at the width it
    // will get.
    const std::vector<float> widths = ShareOut(items, {room, 0});
    for (size_t i = 0; i < items.size(); ++i) {
      height = std::max(height, Layout::PreferredHeight(*items[i], widths[i]));
    }
  }
  return height + padding_.top + padding_.bottom;
}

float LineLayout::WidthOf(Rect& item, float room) const {
  // An item that isn't stretched keeps its wish up to the room: 400 in a room of 300 gives 300,
  // and its height is then asked for at 300.
  return fillsAcross_ ? room : std::min(room, Layout::PreferredWidth(item));
}

static float GrowthOf(const Rect& item) {
  return item.parts.element ? item.parts.element->Grow() : 0;
}

// Whether an item can do with less room than it would like.
static bool GivesWay(const Rect& item, bool down) {
  const LayoutElement* element = item.parts.element;
  // A size set on the element is binding, even for a group or a text. Otherwise a group yields in
  // width only, and a graphic decides for itself.
  if (element && (down ? element->PreferredHeight() : element->PreferredWidth()) >= 0) return false;
  if (item.parts.layout && !down) return true;
  return item.parts.graphic && item.parts.graphic->GivesWay(down);
}

// The length that an item asks for along the group.
float LineLayout::NeedOf(Rect& item, float roomAcross) const {
  const float wish = vertical_ ? WishedHeight(item, WidthOf(item, roomAcross)) : WishedWidth(item);
  if (wish >= 0) return wish;
  // Without a wish a growing item starts from nothing and gets its length in Grow; the others hold
  // on to their present size.
  return GrowthOf(item) > 0 ? 0 : vertical_ ? item.Height() : item.Width();
}

// Growing items share what the others leave. One that can't be as small as its share takes what it
// needs.
static void Grow(const std::vector<Rect*>& items, std::vector<float>& lengths, float room,
                 bool down) {
  std::vector<size_t> growing;
  float shares = 0;
  for (size_t i = 0; i < items.size(); ++i) {
    if (GrowthOf(*items[i]) > 0) {
      growing.push_back(i);
      shares += GrowthOf(*items[i]);
    } else {
      room -= lengths[i];
    }
  }
  // Sees room and shares by reference, so each search tests against what is left by then. With
  // nothing growing it isn't called, and nothing is divided by shares of 0.
  const auto isTooLarge = [&](size_t i) {
    return !GivesWay(*items[i], down) && lengths[i] > room * GrowthOf(*items[i]) / shares;
  };
  // Taking one item out leaves less for the rest, so the search starts over. With room 300 and two
  // items of share 1 that need 200 and 50, each would get 150; the first keeps its 200 and the
  // second gets the remaining 100.
  while (true) {
    const auto large = std::find_if(growing.begin(), growing.end(), isTooLarge);
    if (large == growing.end()) break;
    room -= lengths[*large];
    shares -= GrowthOf(*items[*large]);
    growing.erase(large);
  }
  // Room is negative when the other items alone need more than there is; the growing ones then get
  // 0, and Shrink deals with the rest.
  for (size_t i : growing) lengths[i] = std::max(0.0f, room * GrowthOf(*items[i]) / shares);
}

// Texts and groups make up for what is missing. Side by side all do when none of them is there:
// nothing is to leave its box.
static void Shrink(const std::vector<Rect*>& items, std::vector<float>& lengths, float room,
                   bool down) {
  const bool allYield = !down && std::none_of(items.begin(), items.end(), [](const Rect* item) {
    return GivesWay(*item, false);
  });
  const auto yields = [&](size_t i) { return allYield || GivesWay(*items[i], down); };
  float yielding = 0;
  for (size_t i = 0; i < items.size(); ++i) {
    room -= lengths[i];
    if (yields(i)) yielding += lengths[i];
  }
  if (room >= 0 || yielding <= 0) return;
  constexpr float kSmallest = 0.7f;  // of a text's height: its font can't be much smaller
  // A row of 300 with a fixed 200 and a text of 150 lacks 50, so the text gets 1 - 50 / 150 of its
  // width, 100. In a column the factor stops at 0.7: a text of 150 in a height of 100 gets 105.
  const float share = std::max(down ? kSmallest : 0, 1 + room / yielding);
  for (size_t i = 0; i < items.size(); ++i) {
    if (yields(i)) lengths[i] *= share;
  }
}

std::vector<float> LineLayout::ShareOut(const std::vector<Rect*>& items, Vec2 room) const {
  const float free =
      (vertical_ ? room.y : room.x) - Gaps(items.size(), vertical_ ? spacing_.y : spacing_.x);
  // Even shares pass over needs, growing and shrinking alike. The max avoids a division by 0 when
  // PreferredHeight asks for a row without items.
  if (sharesEvenly_) {
    return std::vector<float>(items.size(), free / std::max<size_t>(1, items.size()));
  }
  std::vector<float> lengths;
  for (Rect* item : items) lengths.push_back(NeedOf(*item, room.x));
  Grow(items, lengths, free, vertical_);
  Shrink(items, lengths, free, vertical_);
  return lengths;
}

void LineLayout::Arrange() {
  const std::vector<Rect*> items = Items();
  if (items.empty()) return;
  const Vec2 room = Rect::Of(*Owner()).Size() -
                    Vec2{padding_.left + padding_.right, padding_.top + padding_.bottom};
  const std::vector<float> lengths = ShareOut(items, room);
  const float gap = vertical_ ? spacing_.y : spacing_.x;
  const float left = (vertical_ ? room.y : room.x) - Gaps(items.size(), gap) -
                     std::accumulate(lengths.begin(), lengths.end(), 0.0f);
  // Room 300 with lengths 60 and 100 and a gap of 10 leaves 130; centred, the items start at 65
  // and 135. When they are too long the rest is negative, and centred items stand out equally at
  // both ends.
  float at = left * (vertical_ ? Before(verticalAlign_) : Before(align_));

  for (size_t i = 0; i < items.size(); ++i) {
    Rect& item = *items[i];
    const float length = lengths[i];
    float across = vertical_      ? WidthOf(item, room.x)
                   : fillsAcross_ ? room.y
                                  : Layout::PreferredHeight(item, length);
    // In a row, groups and items that can do with less height are kept within the room; the others
    // keep the height they prefer, even past the edge.
    if (!vertical_ && (item.parts.layout || GivesWay(item, true))) {
      across = std::min(across, room.y);
    }
    const float beside =
        vertical_ ? (room.x - across) * Before(align_) : (room.y - across) * Before(verticalAlign_);
    const Vec2 corner = vertical_ ? Vec2{beside, at} : Vec2{at, beside};
    PlaceItem(item, corner + Vec2{padding_.left, padding_.top},
              vertical_ ? Vec2{across, length} : Vec2{length, across});
    at += length + gap;
  }
}

// ---- grids ----

void GridLayout::SetCellSize(Vec2 size) {
  if (size == cell_) return;
  cell_ = size;
  Changed();
}

void GridLayout::SetColumns(int columns) {
  if (columns == columns_) return;
  columns_ = columns;
  Changed();
}

int GridLayout::ColumnsIn(float width, int items) const {
  if (columns_ > 0) return columns_;
  // The last cell needs no gap, so one gap is added to the room: cells of 100 with gaps of 10 in a
  // width of 320 give 330 / 110 = 3 columns.
  const float room = width - padding_.left - padding_.right + spacing_.x;
  const float step = std::max(1.0f, cell_.x + spacing_.x);
  // The small addition keeps a quotient that rounding has left just below a whole number from
  // losing a column.
  return std::clamp(static_cast<int>(room / step + 0.001f), 1, std::max(1, items));
}

float GridLayout::PreferredWidth() {
  const size_t items = Items().size();
  const size_t columns = columns_ > 0 ? static_cast<size_t>(columns_) : items;
  return static_cast<float>(columns) * cell_.x + Gaps(columns, spacing_.x) + padding_.left +
         padding_.right;
}

float GridLayout::PreferredHeight(float width) {
  const int items = static_cast<int>(Items().size());
  const int columns = ColumnsIn(width, items);
  // Rounds up: 7 items in 3 columns make (7 + 2) / 3 = 3 rows. An empty grid has 0 rows and wishes
  // only for its padding.
  const size_t rows = static_cast<size_t>((items + columns - 1) / columns);
  return static_cast<float>(rows) * cell_.y + Gaps(rows, spacing_.y) + padding_.top +
         padding_.bottom;
}

void GridLayout::Arrange() {
  const std::vector<Rect*> items = Items();
  const Vec2 size = Rect::Of(*Owner()).Size();
  const int count = static_cast<int>(items.size());
  const int columns = ColumnsIn(size.x, count);
  // Only the columns in use are aligned: 2 items in a grid set to 5 columns are centred as 2
  // cells.
  const size_t across = static_cast<size_t>(std::min(columns, std::max(1, count)));
  const float left = size.x - padding_.left - padding_.right -
                     static_cast<float>(across) * cell_.x - Gaps(across, spacing_.x);
  // PreferredHeight already contains the padding, so it isn't taken off again as it is for the
  // width.
  const float down = size.y - PreferredHeight(size.x);
  const Vec2 corner{padding_.left + left * Before(align_),
                    padding_.top + down * Before(verticalAlign_)};
  for (int i = 0; i < count; ++i) {
    // Index 4 in 3 columns goes to column 1, row 1; with cells of 100 and gaps of 10 that is 110
    // to the right of the corner and 110 below it.
    const int column = i % columns, row = i / columns;
    const Vec2 cell{static_cast<float>(column), static_cast<float>(row)};
    PlaceItem(*items[static_cast<size_t>(i)], corner + cell * (cell_ + spacing_), cell_);
  }
}

// ---- fitting ----

void ContentSizeFitter::OnAttached() {
  Rect::Of(*Owner()).parts.fitter = this;
  Layout::Changed(Rect::Of(*Owner()));
}

void ContentSizeFitter::OnEnabled() { Layout::Changed(Rect::Of(*Owner())); }

void ContentSizeFitter::SetFit(bool width, bool height) {
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  if (Owner()) Layout::Changed(Rect::Of(*Owner()));
}

void ContentSizeFitter::Fit() {
  Rect& rect = Rect::Of(*Owner());
  if (LayoutRun::GroupOf(rect)) return;  // the group sees to it
  Vec2 size = rect.Size();
  if (width_) size.x = Layout::PreferredWidth(rect);
  // Asked for at the width just chosen, since a wrapping text has other lines there than at the
  // old one. A direction that isn't fitted keeps its size.
  if (height_) size.y = Layout::PreferredHeight(rect, size.x);
  rect.SetSize(size);
}

}  // namespace engine
