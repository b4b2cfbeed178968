#include "engine/assets/Picture.h"

#include <zlib.h>

#include <cstdlib>
#include <stdexcept>

namespace {

// Faster than the library's own, and smaller.
unsigned char* Deflate(unsigned char* data, int size, int* packedSize, int) {
  uLongf room = compressBound(uLong(size));
  auto* packed = static_cast<unsigned char*>(std::malloc(room));  // the library frees it
  if (compress2(packed, &room, data, uLong(size), Z_DEFAULT_COMPRESSION) != Z_OK) {
    std::free(packed);
    return nullptr;
  }
  *packedSize = int(room);
  return packed;
}

}  // namespace

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBIW_ZLIB_COMPRESS Deflate
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#include <stb_image.h>
#include <stb_image_write.h>
#pragma clang diagnostic pop

namespace engine {

Picture Picture::Parse(std::string_view file) {
  int width = 0, height = 0, channels = 0;
  stbi_uc* pixels = stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(file.data()), int(file.size()), &width,
                                          &height, &channels, 4);
  if (!pixels) throw std::runtime_error(std::string("unreadable picture: ") + stbi_failure_reason());
  Picture picture(width, height);
  std::copy_n(pixels, picture.pixels.size(), picture.pixels.data());
  stbi_image_free(pixels);
  return picture;
}

namespace {

void Append(void* to, void* data, int size) {
  static_cast<std::string*>(to)->append(static_cast<const char*>(data), size_t(size));
}

}  // namespace

std::string Picture::Png() const {
  std::string out;
  if (!stbi_write_png_to_func(Append, &out, width, height, 4, pixels.data(), width * 4))
    throw std::runtime_error("picture not written");
  return out;
}

std::string Picture::Jpg(int quality) const {
  std::string out;
  if (!stbi_write_jpg_to_func(Append, &out, width, height, 4, pixels.data(), quality))
    throw std::runtime_error("picture not written");
  return out;
}

}  // namespace engine
