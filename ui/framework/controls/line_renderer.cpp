/*
 * Builds the mesh of a line from its points, and lays an image between two objects for a straight
 * one. On each rebuild OnPopulateMesh takes the points in the line's own space from
 * GetLocalPoints, cuts them into quads with BuildSegments and lets Join move the corners where two
 * quads meet. Templates and code fill the same list of points, but only SetPointTexts and
 * SetTargets mark the mesh dirty themselves. LineCtrl builds no mesh: UpdateLine sets the size,
 * place and rotation of its object.
 */
#include "ui/framework/controls/line_renderer.h"

#include <cmath>
#include <numbers>

#include "engine/core/register_geometry.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/image.h"
#include "engine/ui/rect.h"

using engine::MeshBuilder;
using engine::SceneObject;
using engine::Vec2;

using LineJoinKind = UILineRenderer::LineJoinKind;
using PositionSpace = UILineRenderer::PositionSpace;

static const auto names = [] {
  engine::EnumNames::Add<LineJoinKind>(
      {{"bevel", LineJoinKind::Bevel}, {"miter", LineJoinKind::Miter}});
  engine::EnumNames::Add<PositionSpace>(
      {{"relative", PositionSpace::Relative}, {"absolute", PositionSpace::Absolute}});
  return true;
}();
static const auto rendererType =
    engine::Register<UILineRenderer, engine::MeshGraphic>("UILineRenderer")
        .Fields<&UILineRenderer::lineWidth, &UILineRenderer::lineList, &UILineRenderer::lineCaps,
                &UILineRenderer::lineJoin, &UILineRenderer::posType>()
        .Property("points", &UILineRenderer::PointTexts, &UILineRenderer::SetPointTexts)
        .Property("targets", &UILineRenderer::Targets, &UILineRenderer::SetTargets);
static const auto ctrlType = engine::Register<LineCtrl, BindScript>("LineCtrl")
                                 .Fields<&LineCtrl::target>()
                                 .Property<&LineCtrl::Color, &LineCtrl::SetColor>()
                                 .Methods<&LineCtrl::UpdateLine>();

static const bool added = [] {
  engine::template_rules::Element("Polyline", {"Group", "UILineRenderer"});
  engine::template_rules::Element("Line", {"Image", "LineCtrl"});
  return true;
}();

// ---- points ----

void UILineRenderer::InsertVector2PointAt(int index, Vec2 position) {
  // The index has to lie between 0 and points.size(), which appends; unlike RemovePointAt this
  // doesn't check it.
  points.insert(points.begin() + index, {position, {}, false});
}

void UILineRenderer::RemovePointAt(int index) {
  if (index >= 0 && index < static_cast<int>(points.size())) points.erase(points.begin() + index);
}

std::string UILineRenderer::PointTexts() const {
  std::vector<std::string> texts;
  for (const Point& point : points) {
    if (!point.isTarget) {
      texts.push_back(engine::ToText(engine::ValueTraits<Vec2>::From(point.position)));
    }
  }
  return engine::text::Join(texts, ",");
}

// Replaces the whole list, followed objects included, just as SetTargets drops the fixed points:
// of the two properties the one set last wins.
void UILineRenderer::SetPointTexts(const std::string& texts) {
  ClearPoints();
  for (const std::string& text : engine::text::Split(texts, ',')) {
    AddVector2Point(engine::ValueTraits<Vec2>::To(engine::text::Trim(text)));
  }
  SetVerticesDirty();
}

std::vector<Weak<SceneObject>> UILineRenderer::Targets() const {
  std::vector<Weak<SceneObject>> targets;
  for (const Point& point : points) {
    if (point.isTarget) targets.push_back(point.target);
  }
  return targets;
}

void UILineRenderer::SetTargets(const std::vector<Weak<SceneObject>>& targets) {
  ClearPoints();
  for (const Weak<SceneObject>& target : targets) AddTransformPoint(target.get());
  SetVerticesDirty();
}

std::vector<Vec2> UILineRenderer::GetLocalPoints() const {
  std::vector<Vec2> way;
  const auto addWorld = [&](engine::Vec3 place) {
    const engine::Vec3 local = Owner()->ToLocal(place);
    way.push_back({local.x, local.y});
  };
  for (const Point& point : points) {
    if (point.isTarget) {
      // A target that is gone gives no point, so the way can be shorter than points.
      if (point.target) addWorld(point.target->WorldPosition());
    } else if (posType == PositionSpace::Absolute) {
      addWorld({point.position.x, point.position.y, 0});
    } else {
      way.push_back(point.position);
    }
  }
  return way;
}

// ---- pieces ----

static float Length(Vec2 way) { return std::hypot(way.x, way.y); }

// A way that leads nowhere has no direction.
static Vec2 Unit(Vec2 way) {
  const float length = Length(way);
  return length > 0 ? way * (1 / length) : Vec2();
}

UILineRenderer::Quad UILineRenderer::CreateSegment(Vec2 start, Vec2 end, SegmentType type) const {
  // The way turned a quarter to the left, half a line width long. From 0 0 to 10 0 at width 4 it
  // is 0 2, and the corners are 0 -2, 0 2, 10 2 and 10 -2; Join relies on this order.
  const Vec2 side = Unit({start.y - end.y, end.x - start.x}) * (lineWidth * 0.5f);
  const float left = type == SegmentType::Start ? 0 : 0.5f;
  const float right = type == SegmentType::End ? 1 : 0.5f;
  const engine::Color color = GetColor();
  return {{{start - side, color, {left, 0}},
           {start + side, color, {left, 1}},
           {end + side, color, {right, 1}},
           {end - side, color, {right, 0}}}};
}

std::vector<UILineRenderer::Quad> UILineRenderer::BuildSegments(
    const std::vector<Vec2>& way) const {
  std::vector<Quad> segments;
  const size_t step = lineList ? 2 : 1;
  // Compared as i + 1, since way.size() - 1 would wrap round for an empty way. With lineList a
  // last point without a partner isn't drawn.
  for (size_t i = 0; i + 1 < way.size(); i += step) {
    const Vec2 start = way[i], end = way[i + 1];
    const Vec2 cap = Unit(end - start) * (lineWidth * 0.5f);
    const bool isFirst = lineList || i == 0;
    const bool isLast = lineList || i + 2 == way.size();
    if (lineCaps && isFirst) {
      segments.push_back(CreateSegment(start - cap, start, SegmentType::Start));
    }
    segments.push_back(CreateSegment(start, end, SegmentType::Middle));
    if (lineCaps && isLast) segments.push_back(CreateSegment(end, end + cap, SegmentType::End));
  }
  return segments;
}

// ---- corners ----

// Where two pieces meet, their inner edges end where they cross. A mitred corner draws out the
// outer edges to a point too, unless it would be needle sharp; a bevelled one fills the gap between
// them.
void UILineRenderer::Join(Quad& before, Quad& after, MeshBuilder& mesh) const {
  constexpr float kMinMiterAngle = 15 * std::numbers::pi_v<float> / 180;
  const Vec2 back = before[1].position - before[2].position;
  const Vec2 forth = after[2].position - after[1].position;
  const float backLength = Length(back), forthLength = Length(forth);
  if (backLength == 0 || forthLength == 0) return;  // a point that is there twice

  // Both ways lead away from the corner, so the angle is near 180 degrees where the line runs
  // straight on and near 0 where it folds back.
  const float cross = back.x * forth.y - back.y * forth.x;
  const float angle = std::atan2(std::abs(cross), back.x * forth.x + back.y * forth.y);
  // How far the edges are shortened or drawn out. At width 4 a right angle gives 2 / tan 45 = 2:
  // on a way from 0 0 to 10 0 that then turns left, left moves from 10 2 back to 8 2, and right
  // from 10 -2 out to 12 -2. Infinity for an angle of 0 never fits, so the points made from it
  // stay unused.
  const float reach = angle > 0 ? lineWidth * 0.5f / std::tan(angle / 2) : INFINITY;
  // Each end of a piece may use up less than half of it, so that the corners at its two ends can't
  // pass each other.
  const bool fits = reach < backLength / 2 && reach < forthLength / 2;
  const bool turnsLeft = cross < 0;
  const Vec2 shift = Unit(back) * (turnsLeft ? -reach : reach);
  const Vec2 left = before[2].position - shift, right = before[3].position + shift;

  if (fits && lineJoin == LineJoinKind::Miter && angle > kMinMiterAngle) {
    before[2].position = after[1].position = left;
    before[3].position = after[0].position = right;
    return;
  }
  if (fits && turnsLeft) before[2].position = after[1].position = left;
  if (fits && !turnsLeft) before[3].position = after[0].position = right;
  mesh.AddQuad({before[2], before[3], after[0], after[1]});
}

void UILineRenderer::OnPopulateMesh(MeshBuilder& mesh) {
  std::vector<Quad> segments = BuildSegments(GetLocalPoints());
  for (size_t i = 0; i < segments.size(); ++i) {
    Quad& segment = segments[i];
    // Join changes the end of this piece and the start of the next, so it has to run before this
    // one is added to the mesh.
    if (!lineList && i + 1 < segments.size()) Join(segment, segments[i + 1], mesh);
    mesh.AddQuad({segment[0], segment[1], segment[2], segment[3]});
  }
}

void UILineRenderer::CopyFrom(const engine::Script& original) {
  // Copied as a list, because either property alone would lose one kind of point.
  points = static_cast<const UILineRenderer&>(original).points;
}

// ---- the straight line ----

void LineCtrl::UpdateLine() {
  // The positions read and the one set below are local, so the line and both targets need the same
  // parent. From 10 10 to 40 50 the way is 30 40: the width becomes 50 and the image turns by
  // about 53 degrees round its left end.
  if (!HasTarget() || !target[0] || !target[1]) return;
  const engine::Vec3 start = target[0]->LocalPosition(), end = target[1]->LocalPosition();
  const Vec2 way{end.x - start.x, end.y - start.y};
  engine::Rect& rect = engine::Rect::Of(*Owner());
  rect.SetPivot({0, 0.5f});  // it reaches from there to the right
  rect.SetSize({Length(way), rect.Height()});
  Owner()->SetLocalPosition(start);
  Owner()->SetRotation(std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>);
}

engine::Color LineCtrl::Color() const {
  const engine::Image* image = Owner()->Get<engine::Image>();
  return image ? image->GetColor() : engine::Color();
}

void LineCtrl::SetColor(engine::Color color) {
  if (engine::Image* image = Owner()->Get<engine::Image>()) image->SetColor(color);
}
