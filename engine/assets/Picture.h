#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// An image in memory: red, green, blue and alpha, row by row from the top left.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;

  Picture() = default;
  Picture(int width, int height) : width(width), height(height), pixels(size_t(width) * size_t(height) * 4) {}
  uint8_t* At(int x, int y) { return &pixels[(size_t(y) * size_t(width) + size_t(x)) * 4]; }
  const uint8_t* At(int x, int y) const { return &pixels[(size_t(y) * size_t(width) + size_t(x)) * 4]; }

  static Picture Parse(std::string_view file);      // WebP, PNG or JPEG; throws if the file is damaged
  static Picture ParseSize(std::string_view file);  // only the size, without pixels
  std::string Webp() const;                         // lossless, for the game's own pictures
  std::string Png() const;
  std::string Jpg(int quality) const;  // 1 to 100
};

}  // namespace engine
