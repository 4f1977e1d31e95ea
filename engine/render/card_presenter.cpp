#include <SDL.h>

#include <algorithm>
#include <stdexcept>
#include <string>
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
    DropTextures();
    SDL_DestroyRenderer(renderer_);
  }

  int WidthInPixels() override {
    int width = 0;
    SDL_GetRendererOutputSize(renderer_, &width, nullptr);
    return width;
  }

  void Show(const DrawList& frame, const ScreenPlace& screen) override {
    Render(frame, screen);
    SDL_RenderPresent(renderer_);
    last_ = frame;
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

  std::vector<uint8_t> Read(const ScreenPlace& screen) override {
    Render(last_, screen);  // what was shown can't be read back
    std::vector<uint8_t> pixels(static_cast<size_t>(screen.width) * screen.height * 3);
    SDL_RenderReadPixels(renderer_, nullptr, SDL_PIXELFORMAT_RGB24, pixels.data(),
                         screen.width * 3);
    return pixels;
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
    if (batch.page >= 0 && !texture) return;
    const Vec2 size = batch.clip.Size();
    const SDL_Rect clip{static_cast<int>(batch.clip.min.x), static_cast<int>(batch.clip.min.y),
                        static_cast<int>(size.x), static_cast<int>(size.y)};
    SDL_RenderSetClipRect(renderer_, batch.clip.IsEmpty() ? nullptr : &clip);

    using Corner = DrawList::Corner;
    static_assert(sizeof(Color) == sizeof(SDL_Color));
    const std::vector<Corner>& corners = frame.Corners();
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
      if (!texture)
        throw std::runtime_error(std::string("A texture can't be made: ") + SDL_GetError());
      SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
      SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
      page->dirtyTop = 0;
      page->dirtyBottom = page->height;
    }
    if (page->dirtyTop < page->dirtyBottom) {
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
};

}  // namespace

std::unique_ptr<Presenter> Presenter::OnCard(SDL_Window* window) {
  SDL_Renderer* const renderer =
      SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_PRESENTVSYNC);
  return renderer ? std::make_unique<CardPresenter>(renderer) : nullptr;
}

}  // namespace engine
