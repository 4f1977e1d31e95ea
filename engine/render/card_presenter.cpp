/*
 * Draws frames with SDL's renderer on a graphics card, with one texture for each texture page in
 * use. Show brings changed page rows to the textures, draws the batches in order, presents, and
 * keeps the frame so that Read can draw it once more. The presenter owns the renderer and the
 * textures. It is made in OnCard, which gives null when no real card seems to do the work.
 */
#include <SDL.h>

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/render/draw_list.h"
#include "engine/render/presenter.h"
#include "engine/render/texture_pages.h"

namespace engine {

namespace {

class CardPresenter : public Presenter {
 public:
  explicit CardPresenter(SDL_Renderer* renderer) : renderer_(renderer) {}
  ~CardPresenter() override {
    // Textures go first: destroying the renderer frees those it still has, and the pointers kept
    // here would dangle.
    DropTextures();
    SDL_DestroyRenderer(renderer_);
  }

  int WidthInPixels(int width) override {
    SDL_GetRendererOutputSize(renderer_, &width, nullptr);
    return width;
  }

  void Show(const DrawList& frame, const ScreenPlace& screen) override {
    Render(frame, screen);
    SDL_RenderPresent(renderer_);
    last_ = frame;
    screen_ = screen;
    // Pages that no longer exist give up their textures here, once the frame is out.
    std::erase_if(textures_, [](const auto& entry) {
      if (TexturePages::Find(entry.first)) return false;
      SDL_DestroyTexture(entry.second);
      return true;
    });
  }

  void DropTextures() override {
    for (const auto& [page, texture] : textures_) SDL_DestroyTexture(texture);
    textures_.clear();
  }

  Shot Read() override {
    Render(last_, screen_);  // what was shown can't be read back
    Shot shot{screen_.width, screen_.height, {}};
    shot.pixels.resize(static_cast<size_t>(shot.width) * shot.height * 3);
    SDL_RenderReadPixels(renderer_, nullptr, SDL_PIXELFORMAT_RGB24, shot.pixels.data(),
                         shot.width * 3);
    return shot;
  }

 private:
  void Render(const DrawList& frame, const ScreenPlace& screen) {
    SDL_RenderSetViewport(renderer_, nullptr);
    SDL_SetRenderDrawColor(renderer_, kNight.r, kNight.g, kNight.b, kNight.a);
    SDL_RenderClear(renderer_);
    const SDL_Rect view{screen.left, screen.top, screen.width, screen.height};
    SDL_RenderSetViewport(renderer_, &view);
    SDL_SetRenderDrawBlendMode(renderer_, SDL_BLENDMODE_BLEND);
    for (const DrawList::Batch& batch : frame.Batches()) RenderBatch(frame, batch);
    SDL_RenderSetClipRect(renderer_, nullptr);
  }

  void RenderBatch(const DrawList& frame, const DrawList::Batch& batch) {
    SDL_Texture* const texture = TextureOf(batch.page);
    // A negative page means coloured shapes without a texture. A batch whose page is gone is
    // skipped, or it would come out as such shapes.
    if (batch.page >= 0 && !texture) return;
    const Vec2 size = batch.clip.Size();
    const SDL_Rect clip{static_cast<int>(batch.clip.min.x), static_cast<int>(batch.clip.min.y),
                        static_cast<int>(size.x), static_cast<int>(size.y)};
    SDL_RenderSetClipRect(renderer_, batch.clip.IsEmpty() ? nullptr : &clip);

    using Corner = DrawList::Corner;
    // The colours are read where they lie, so Color must keep the layout of SDL_Color, the order
    // of its parts included.
    static_assert(sizeof(Color) == sizeof(SDL_Color));
    const std::vector<Corner>& corners = frame.Corners();
    // Indices count from the first corner of the whole frame, so each batch passes all corners but
    // only its own run of indices.
    SDL_RenderGeometryRaw(renderer_, texture, &corners[0].position.x, sizeof(Corner),
                          reinterpret_cast<const SDL_Color*>(&corners[0].color), sizeof(Corner),
                          &corners[0].uv.x, sizeof(Corner), static_cast<int>(corners.size()),
                          &frame.Indices()[batch.firstIndex], static_cast<int>(batch.indexCount),
                          sizeof(int));
  }

  // The page's texture, with all that was put on the page since the last frame.
  SDL_Texture* TextureOf(int id) {
    TexturePages::Page* const page = TexturePages::Find(id);
    if (!page) return nullptr;
    SDL_Texture*& texture = textures_[id];
    if (!texture) {
      texture = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC,
                                  page->width, page->height);
      if (!texture) {
        throw std::runtime_error(std::string("A texture can't be made: ") + SDL_GetError());
      }
      SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
      SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
      // A new static texture has undefined content, so the whole page is marked for copying. The
      // same happens after DropTextures.
      page->dirtyTop = 0;
      page->dirtyBottom = page->height;
    }
    if (page->dirtyTop < page->dirtyBottom) {
      // With dirtyTop 10 and dirtyBottom 14, the rows 10 to 13 are copied. The pitch counts
      // pixels, of four bytes each. Afterwards the top is the height and the bottom 0, an empty
      // range that marks the page as clean.
      const SDL_Rect rows{0, page->dirtyTop, page->width, page->dirtyBottom - page->dirtyTop};
      SDL_UpdateTexture(texture, &rows, page->Row(rows.y), page->pitch * 4);
      page->dirtyTop = page->height;
      page->dirtyBottom = 0;
    }
    return texture;
  }

  SDL_Renderer* renderer_;
  std::unordered_map<int, SDL_Texture*> textures_;  // by page
  DrawList last_;
  ScreenPlace screen_;  // of the last frame
};

// Without a card the system's OpenGL works with the processor too, many times slower than we do.
bool HasCard() {
  constexpr const char* devices[] = {"/dev/dri", "/dev/nvidia0", "/dev/dxg"};
  return std::any_of(std::begin(devices), std::end(devices), [](const char* device) {
    std::error_code ignored;
    // With an error code, exists doesn't throw; a path that can't be examined counts as absent.
    return std::filesystem::exists(device, ignored);
  });
}

bool WorksWithTheProcessor(SDL_Renderer* renderer) {
  SDL_RendererInfo info;
  if (SDL_GetRendererInfo(renderer, &info) != 0 ||
      !std::string_view(info.name).starts_with("opengl")) {
    return false;
  }
  using GetString = const char* (*)(unsigned);
  constexpr unsigned nameOfCard = 0x1F01;  // GL_RENDERER
  // This needs a current OpenGL context, so the renderer has to be made before it can be judged.
  const GetString getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
  const char* const card = getString ? getString(nameOfCard) : nullptr;
  const std::string_view name = card ? card : "";
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos;
}

}  // namespace

std::unique_ptr<Presenter> Presenter::OnCard(SDL_Window* window) {
  if (!HasCard()) return nullptr;
  SDL_Renderer* const renderer =
      SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_PRESENTVSYNC);
  if (!renderer) return nullptr;
  if (!WorksWithTheProcessor(renderer)) return std::make_unique<CardPresenter>(renderer);
  // Nobody has taken over the rejected renderer, so it is destroyed here and lets go of the
  // window.
  SDL_DestroyRenderer(renderer);
  return nullptr;
}

}  // namespace engine
