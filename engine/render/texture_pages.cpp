/*
 * Packs small pictures side by side onto shared pages of 1024 by 1024 pixels, gives each larger
 * one a page of its own, and keeps all pages in one list for the whole program. Adding a small
 * picture tries the existing pages first, copies the pixels with a border and widens the page's
 * dirty rows. After a frame, EndFrame stamps the pages it used and drops the longest unused ones
 * while the total is too high. Ids count up even across Clear, so a part whose page is gone finds
 * nothing instead of a stranger's picture. The list has no lock, so callers must stay on one
 * thread.
 */
#include "engine/render/texture_pages.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "engine/render/draw_list.h"

namespace engine {

namespace {

constexpr int kPageSize = 1024;              // a power of two keeps texture positions exact
constexpr int kLargestShared = 512;          // a picture beyond this gets a page of its own
constexpr int64_t kMostPixels = 24'000'000;  // about 100 MB
constexpr int kMargin = 1;  // repeats the border, so that stretching finds no neighbour

struct Store {
  std::vector<std::unique_ptr<TexturePages::Page>> pages;
  int nextId = 0;
};

Store& TheStore() {
  static Store store;
  return store;
}

TexturePages::Page& NewPage(int width, int height) {
  auto page = std::make_unique<TexturePages::Page>();
  page->id = TheStore().nextId++;
  page->width = page->pitch = width;
  // The dirty range starts out empty, top at the end and bottom at 0, so that the first min and
  // max in CopyWithMargin yield just the rows of the first picture.
  page->height = page->dirtyTop = height;
  TheStore().pages.push_back(std::move(page));
  return *TheStore().pages.back();
}

TexturePages::Page& NewSharedPage() {
  TexturePages::Page& page = NewPage(kPageSize, kPageSize);
  // Zeroed by the system, so that memory is only taken for what is used.
  void* const pixels = std::calloc(kPageSize * kPageSize, sizeof(uint32_t));
  if (!pixels) throw std::bad_alloc();
  page.pixels = {static_cast<uint32_t*>(pixels), std::free};
  return page;
}

// Shelves hold pictures of nearly the same height side by side.
bool FindPlace(TexturePages::Page& page, int width, int height, int& x, int& y) {
  TexturePages::Page::Shelf* best = nullptr;
  int top = 0;
  for (TexturePages::Page::Shelf& shelf : page.shelves) {
    // Shelves are added downwards, so after the loop this is the first free row below the last of
    // them.
    top = shelf.top + shelf.height;
    const bool fits = shelf.height >= height && shelf.used + width <= page.width;
    if (fits && (!best || shelf.height < best->height)) best = &shelf;
  }
  const bool hasRoomBelow = top + height <= page.height;
  // A shelf may be a quarter and 2 rows higher than the picture: for 20 rows up to 27. A higher
  // one is taken when no new shelf fits below, so that space isn't wasted early.
  if (best && (best->height <= height + height / 4 + 2 || !hasRoomBelow)) {
    x = best->used;
    y = best->top;
    best->used += width;
    return true;
  }
  if (!hasRoomBelow) return false;
  // Rounded up to a multiple of 4, so 21 rows make a shelf of 24 that suits slightly higher
  // pictures too. The width isn't checked here: it must fit the page.
  page.shelves.push_back({top, std::min((height + 3) & ~3, page.height - top), width});
  x = 0;
  y = top;
  return true;
}

void CopyWithMargin(TexturePages::Page& page, int x, int y, const uint32_t* pixels, int width,
                    int height, int pitch) {
  // x and y are the corner inside the margin, so both must be at least 1. Rows -1 and `height`
  // repeat the first and the last row, and their ends fill the corners.
  for (int row = -kMargin; row < height + kMargin; ++row) {
    const uint32_t* const from =
        pixels + static_cast<ptrdiff_t>(std::clamp(row, 0, height - 1)) * pitch;
    uint32_t* const to = page.pixels.get() + static_cast<ptrdiff_t>(y + row) * page.width + x;
    std::memcpy(to, from, width * sizeof(uint32_t));
    to[-1] = from[0];
    to[width] = from[width - 1];
  }
  page.dirtyTop = std::min(page.dirtyTop, y - kMargin);
  page.dirtyBottom = std::max(page.dirtyBottom, y + height + kMargin);
}

}  // namespace

TexturePart TexturePages::Add(const uint32_t* pixels, int width, int height, int pitch) {
  if (std::max(width, height) > kLargestShared) {
    const std::shared_ptr<uint32_t[]> copy(new uint32_t[static_cast<size_t>(width) * height]);
    for (int y = 0; y < height; ++y) {
      std::copy_n(pixels + static_cast<ptrdiff_t>(y) * pitch, width,
                  &copy[static_cast<size_t>(y) * width]);
    }
    // The copy has no gaps between rows, hence `width` as its pitch. The other overload tests the
    // same limit, so it keeps the copy and doesn't call back.
    return Add({copy, copy.get()}, width, height, width);
  }
  const int fullWidth = width + 2 * kMargin;
  const int fullHeight = height + 2 * kMargin;
  Page* page = nullptr;
  int x = 0, y = 0;
  for (const std::unique_ptr<Page>& candidate : TheStore().pages) {
    // Pages for one picture have no `pixels` and are passed over. FindPlace already reserves the
    // place when it succeeds.
    if (!candidate->pixels || !FindPlace(*candidate, fullWidth, fullHeight, x, y)) continue;
    page = candidate.get();
    break;
  }
  if (!page) {
    page = &NewSharedPage();
    // This can't fail: with margins a picture takes at most 514 pixels each way, and the page is
    // empty.
    FindPlace(*page, fullWidth, fullHeight, x, y);
  }
  x += kMargin;
  y += kMargin;
  CopyWithMargin(*page, x, y, pixels, width, height, pitch);
  const Vec2 texel{1.0f / static_cast<float>(page->width), 1.0f / static_cast<float>(page->height)};
  return {page->id, width, height, Vec2{static_cast<float>(x), static_cast<float>(y)} * texel,
          texel};
}

TexturePart TexturePages::Add(const std::shared_ptr<const uint32_t>& pixels, int width, int height,
                              int pitch) {
  if (std::max(width, height) <= kLargestShared) return Add(pixels.get(), width, height, pitch);
  Page& page = NewPage(width, height);
  page.large = pixels;
  page.pitch = pitch;
  // One pixel with an alpha below 255 clears a bit in the top byte, and the page no longer counts
  // as opaque.
  uint32_t all = 0xFFFFFFFF;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) all &= page.Row(y)[x];
  }
  page.isOpaque = all >> 24 == 0xFF;
  page.dirtyTop = 0;
  page.dirtyBottom = height;
  return {page.id,
          width,
          height,
          {},
          {1.0f / static_cast<float>(width), 1.0f / static_cast<float>(height)}};
}

TexturePages::Page* TexturePages::Find(int id) {
  for (const std::unique_ptr<Page>& page : TheStore().pages) {
    if (page->id == id) return page.get();
  }
  return nullptr;
}

void TexturePages::Clear() { TheStore().pages.clear(); }

void TexturePages::EndFrame(const DrawList& frame) {
  static int64_t count = 0;
  ++count;
  for (const DrawList::Batch& batch : frame.Batches()) {
    if (Page* const page = Find(batch.page)) page->lastDrawn = count;
  }
  std::vector<std::unique_ptr<Page>>& pages = TheStore().pages;
  const auto pixels = [&pages] {
    int64_t sum = 0;
    for (const std::unique_ptr<Page>& page : pages) sum += int64_t{page->width} * page->height;
    return sum;
  };
  // 22 shared pages stay below the limit, and the 23rd exceeds it with 24,117,248 pixels. Pages
  // that were never drawn still have 0 and go first.
  while (pixels() > kMostPixels) {
    const auto oldest =
        std::min_element(pages.begin(), pages.end(),
                         [](const auto& a, const auto& b) { return a->lastDrawn < b->lastDrawn; });
    // If even the oldest page was drawn in this frame, all were, and the total may stay above the
    // limit.
    if ((*oldest)->lastDrawn == count) return;
    pages.erase(oldest);
  }
}

}  // namespace engine
