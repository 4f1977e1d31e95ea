/*
 * Paints one frame from back to front and adds the interface's work to the steps of the main loop.
 * With a main camera, the tile maps, sprites and fog are drawn under a transform from world units
 * to pixels, which is popped before canvases and debug tools follow.
 */
#include "engine/ui/picture.h"

#include "engine/map/fog_of_war.h"
#include "engine/map/tile_map.h"
#include "engine/render/draw_list.h"
#include "engine/render/window.h"
#include "engine/scene/camera.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/sprite_renderer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/debug_gui.h"
#include "engine/ui/input.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/virtual_input.h"

namespace engine {

Transform Picture::ToScreen(const Camera& camera) {
  // The transform scales first and then shifts by where the world's origin falls: with the origin
  // at (400, 300) and 50 pixels per unit, (2, 1) lands at (500, 350).
  const Vec3 origin = camera.WorldToScreen({});
  const float scale = camera.ScreenPixelsPerUnit();
  return Transform::Of({origin.x, origin.y}, 0, {scale, scale});
}

void Picture::Draw(DrawList& list) {
  if (const Camera* camera = Camera::Main()) {
    list.PushTransform(ToScreen(*camera), true);
    TileMap::DrawAll(list, camera->VisibleArea());
    SpriteRenderer::DrawAll(list);
    FogOfWar::DrawAll(list, camera->VisibleArea());
    list.PopTransform();
  }
  Canvas::DrawAll(list);
  DebugGui::Draw(list);
}

static void ShowPicture() {
  if (!Window::IsOpen()) return;
  static DrawList list;
  list.Clear();
  Picture::Draw(list);
  Window::Draw(list);
}

// The interface's place in the frame.
static const bool added = [] {
  using Step = MainLoop::Step;
  // Registered as a side effect of initialising the constant.
  MainLoop::Add(Step::Input, Input::RunFrame);
  MainLoop::Add(Step::Input, VirtualInput::RunFrame);
  MainLoop::Add(Step::Input, DebugGui::BeginFrame);
  MainLoop::Add(Step::Pointer, EventSystem::RunFrame);
  MainLoop::Add(Step::Layout, Canvas::FitToScreen);
  MainLoop::Add(Step::Layout, Layout::RunFrame);
  MainLoop::Add(Step::Layout, ScrollView::RunFrame);
  MainLoop::Add(Step::Layout, DebugGui::EndFrame);
  MainLoop::Add(Step::Draw, ShowPicture);
  return true;
}();

}  // namespace engine
