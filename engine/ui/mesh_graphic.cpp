/*
 * Collects vertices and triangle indices in a mesh that is filled again only when it is dirty and
 * someone asks for it, by drawing or by reading the vertices.
 */
#include "engine/ui/mesh_graphic.h"

#include "engine/core/register.h"

namespace engine {

static const auto type = Register<MeshGraphic, Graphic>("MeshGraphic")
                             .Property("texture", &MeshGraphic::Texture, &MeshGraphic::SetTexture);

void MeshBuilder::Clear() {
  vertices_.clear();
  indices_.clear();
}

int MeshBuilder::AddVertex(const Vertex& vertex) {
  vertices_.push_back(vertex);
  return VertexCount() - 1;
}

void MeshBuilder::AddTriangle(int a, int b, int c) {
  for (int index : {a, b, c}) indices_.push_back(static_cast<uint32_t>(index));
}

// The corners go round the edge; the triangles 0-1-2 and 2-3-0 share the diagonal from 0 to 2.
void MeshBuilder::AddQuad(const Vertex (&corners)[4]) {
  const int first = VertexCount();
  for (const Vertex& corner : corners) AddVertex(corner);
  AddTriangle(first, first + 1, first + 2);
  AddTriangle(first + 2, first + 3, first);
}

void MeshGraphic::SetTexture(Ref<Sprite> texture) {
  if (texture == texture_) return;
  texture_ = std::move(texture);
  SetVerticesDirty();
}

void MeshGraphic::SetVerticesDirty() {
  dirty_ = true;
  Redraw();
}

void MeshGraphic::Build() {
  // The flag is cleared before the mesh is filled, so SetVerticesDirty called from OnPopulateMesh
  // leads to another build next time.
  if (!std::exchange(dirty_, false)) return;
  mesh_.Clear();
  OnPopulateMesh(mesh_);
}

const std::vector<Vertex>& MeshGraphic::Vertices() {
  Build();
  return mesh_.vertices_;
}

void MeshGraphic::Draw(DrawList& list) {
  Build();
  list.Mesh(texture_.get(), mesh_.vertices_, mesh_.indices_);
}

}  // namespace engine
