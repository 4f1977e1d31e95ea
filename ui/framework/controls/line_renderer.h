// Lines in windows: a polyline of any shape, and a straight one between two objects.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/ui/mesh_graphic.h"
#include "ui/framework/binding/bind_script.h"

// Draws a line through points, each of them fixed or following an object. Whoever changes points or
// shape calls SetVerticesDirty afterwards.
//
//   <Polyline points="0 0, 120 40, 240 0" lineWidth="4" lineJoin="miter" color="gilt"/>
//
// The left half of its texture is the start of the line, the right half the end; what lies between
// them is stretched.
class UILineRenderer : public engine::MeshGraphic {
 public:
  enum class LineJoinKind { Bevel, Miter };
  enum class PositionSpace {
    Relative,
    Absolute
  };  // fixed points count from the pivot, or are
      // places in the world
  struct Point {
    engine::Vec2 position;
    Weak<engine::SceneObject> target;
    bool isTarget = false;  // follows the target
  };

  float lineWidth = 2;
  std::vector<Point> points;
  bool lineList = false;  // each two points are a line of their own
  bool lineCaps = false;  // square ends
  LineJoinKind lineJoin = LineJoinKind::Bevel;
  PositionSpace posType = PositionSpace::Relative;

  void AddVector2Point(engine::Vec2 position) { points.push_back({position, {}, false}); }
  void InsertVector2PointAt(int index, engine::Vec2 position);
  void AddTransformPoint(engine::SceneObject* target) { points.push_back({{}, target, true}); }
  void RemovePointAt(int index);  // an index outside does nothing
  void ClearPoints() { points.clear(); }

  // In templates: fixed points as "x y, x y", followed objects by their names.
  std::string PointTexts() const;
  void SetPointTexts(const std::string& texts);
  std::vector<Weak<engine::SceneObject>> Targets() const;
  void SetTargets(const std::vector<Weak<engine::SceneObject>>& targets);

 protected:
  void OnPopulateMesh(engine::MeshBuilder& mesh) override;
  void CopyFrom(const engine::Script& original) override;

 private:
  // Corners of a piece of the line: at its start right and left of the way, at its end left and
  // right.
  using Quad = std::array<engine::Vertex, 4>;
  enum class SegmentType { Start, Middle, End };

  std::vector<engine::Vec2> GetLocalPoints() const;
  Quad CreateSegment(engine::Vec2 start, engine::Vec2 end, SegmentType type) const;
  std::vector<Quad> BuildSegments(const std::vector<engine::Vec2>& way) const;
  void Join(Quad& before, Quad& after, engine::MeshBuilder& mesh) const;
};

// Stretches and turns its image from one object to another, as a road between two places:
//
//   <Line name="road" target="village town" size="0 6" color="gilt"/>
class LineCtrl : public BindScript {
 public:
  std::vector<Weak<engine::SceneObject>> target;  // two, beside the line

  bool HasTarget() const { return target.size() == 2; }
  void UpdateLine();  // after one of them has moved

  engine::Color Color() const;
  void SetColor(engine::Color color);
};
