/*
 * Decodes PNG and draws SVG into 32-bit ARGB pixels with SDL_image. Both results hold a shared
 * pointer that keeps the memory alive, and both are empty on failure. A large SVG is cut into
 * horizontal bands: each becomes a document of its own and is drawn side by side with the others
 * into its rows of one shared buffer.
 */
#include "engine/render/decode_picture.h"

#include <SDL_image.h>

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

namespace engine {

namespace {

constexpr int kWorthThreads = 500 * 500;  // pixels

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

SDL_RWops* Open(BytesView content) {
  // The stream reads the bytes in place, so the content must outlive it. Whoever opens it closes
  // it.
  return SDL_RWFromConstMem(content.data(), static_cast<int>(content.size()));
}

// A part of the picture's height, from 0 to 1, as a picture of its own.
std::string CutOut(BytesView content, float from, float to, int width, int height) {
  pugi::xml_document document;
  document.load_buffer(content.data(), content.size());
  pugi::xml_node svg = document.child("svg");
  float box[4] = {0, 0, svg.attribute("width").as_float(), svg.attribute("height").as_float()};
  // Without a viewBox nothing is parsed, and the box stays 0, 0, width, height.
  std::sscanf(svg.attribute("viewBox").value(), "%f%*[ ,]%f%*[ ,]%f%*[ ,]%f", box, box + 1, box + 2,
              box + 3);
  std::ostringstream view;
  view.imbue(std::locale::classic());
  // A viewBox of "0 0 200 100", cut from 0.25 to 0.5, becomes "0 25 200 25". The classic locale
  // keeps the decimal point.
  view << box[0] << ' ' << box[1] + box[3] * from << ' ' << box[2] << ' ' << box[3] * (to - from);
  const std::pair<const char*, std::string> attributes[] = {{"width", std::to_string(width)},
                                                            {"height", std::to_string(height)},
                                                            {"viewBox", view.str()},
                                                            {"preserveAspectRatio", "none"}};
  for (const auto& [name, value] : attributes) {
    svg.remove_attribute(name);
    svg.append_attribute(name) = value.c_str();
  }
  std::ostringstream text;
  document.save(text, "", pugi::format_raw);
  return text.str();
}

// The decoder's pixels have red and blue the other way round.
void CopySwapped(const SDL_Surface& from, uint32_t* to, int width, int height) {
  for (int y = 0; y < height; ++y) {
    const uint32_t* const row =
        static_cast<const uint32_t*>(from.pixels) + static_cast<ptrdiff_t>(y) * from.pitch / 4;
    for (int x = 0; x < width; ++x) {
      // 0xFF332211 becomes 0xFF112233: alpha and green stay, the other two change places.
      to[static_cast<ptrdiff_t>(y) * width + x] =
          (row[x] & 0xFF00FF00) | (row[x] & 0xFF) << 16 | (row[x] >> 16 & 0xFF);
    }
  }
}

}  // namespace

DecodedPicture DecodePng(BytesView content) {
  SDL_RWops* const file = Open(content);
  const Surface decoded(IMG_LoadPNG_RW(file), SDL_FreeSurface);
  // The loader leaves the stream open, so it is closed here, before the check, on success and
  // failure alike.
  SDL_RWclose(file);
  if (!decoded) return {};
  const std::shared_ptr<SDL_Surface> surface(
      SDL_ConvertSurfaceFormat(decoded.get(), SDL_PIXELFORMAT_ARGB8888, 0), SDL_FreeSurface);
  if (!surface) return {};
  // The pixel pointer shares ownership of the surface. The last value is the row length in pixels,
  // which can exceed the width.
  return {{surface, static_cast<const uint32_t*>(surface->pixels)},
          surface->w,
          surface->h,
          surface->pitch / 4};
}

DecodedPicture DrawSvg(BytesView content, int width, int height) {
  // Not filled with zeros first: that would touch the memory twice.
  const std::shared_ptr<uint32_t[]> pixels(new uint32_t[static_cast<size_t>(width) * height]);

  // Large pictures are drawn in bands side by side. Shares of the whole picture would mean shares
  // of the band, so those who use them are drawn in one piece.
  const bool isWorthThreads =
      width * height >= kWorthThreads && AsText(content).find('%') == std::string_view::npos;
  const int bands = isWorthThreads
                        ? static_cast<int>(std::clamp(std::thread::hardware_concurrency(), 1u, 8u))
                        : 1;
  // Not bool: a vector of bool packs its flags into shared bytes, and threads writing neighbouring
  // flags would collide.
  std::vector<char> isDrawn(static_cast<size_t>(bands), false);
  const auto draw = [&](int band) {
    // Multiplying before dividing leaves no gap or overlap: height 100 in 3 bands gives 0 to 33,
    // 33 to 66 and 66 to 100.
    const int top = height * band / bands, bottom = height * (band + 1) / bands;
    const float unit = 1 / static_cast<float>(height);
    const std::string part = CutOut(content, static_cast<float>(top) * unit,
                                    static_cast<float>(bottom) * unit, width, bottom - top);
    SDL_RWops* const file = Open(AsBytes(part));
    const Surface drawn(IMG_LoadSizedSVG_RW(file, width, bottom - top), SDL_FreeSurface);
    SDL_RWclose(file);
    // A smaller surface would make the copy read past its end. The flag stays false, and one such
    // band fails the whole picture.
    if (!drawn || drawn->w < width || drawn->h < bottom - top) return;
    CopySwapped(*drawn, &pixels[static_cast<size_t>(top) * width], width, bottom - top);
    isDrawn[static_cast<size_t>(band)] = true;
  };
  {
    // The threads are joined at the end of this block, so the flags are read only after the bands
    // are done.
    std::vector<std::jthread> others;
    for (int band = 1; band < bands; ++band) others.emplace_back(draw, band);
    draw(0);
  }
  if (std::find(isDrawn.begin(), isDrawn.end(), false) != isDrawn.end()) return {};
  return {{pixels, pixels.get()}, width, height, width};
}

}  // namespace engine
