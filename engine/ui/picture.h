// The picture of a frame: the world as the main camera sees it, the interface, and the developers'
// tools above them. It is made only when MainLoop::Redraw asked for a new one.
#pragma once

namespace engine {

class Camera;
class DrawList;
struct Transform;

class Picture {
 public:
  static void Draw(DrawList& list);
  static Transform ToScreen(const Camera& camera);  // from world units to screen pixels
};

}  // namespace engine
