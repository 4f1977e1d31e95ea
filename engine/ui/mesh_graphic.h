// A graphic that makes its own shape: lines on a map, a diagram of abilities.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/render/draw_list.h"
#include "engine/render/sprite.h"
#include "engine/ui/graphic.h"

namespace engine {

class MeshBuilder {
 public:
  void Clear();
  int VertexCount() const { return static_cast<int>(vertices_.size()); }
  int AddVertex(const Vertex& vertex);  // its index
  void AddTriangle(int a, int b, int c);
  void AddQuad(const Vertex (&corners)[4]);  // in their order around the quad
  Vertex& At(int index) { return vertices_[index]; }

 private:
  friend class MeshGraphic;
  std::vector<Vertex> vertices_;
  std::vector<uint32_t> indices_;
};

class MeshGraphic : public Graphic {
 public:
  // Null draws plain colours.
  Sprite* Texture() const { return texture_; }
  void SetTexture(Ref<Sprite> texture);

  void SetVerticesDirty();  // builds the mesh again before the next picture
  const std::vector<Vertex>& Vertices();
  void Draw(DrawList& list) override;

 protected:
  // Positions are local: the pivot is at (0, 0).
  virtual void OnPopulateMesh(MeshBuilder& mesh) = 0;

 private:
  void Build();

  Ref<Sprite> texture_;
  MeshBuilder mesh_;
  bool dirty_ = true;
};

}  // namespace engine
