#include "engine/assets/Picture.h"

#include <webp/decode.h>
#include <webp/encode.h>
#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <stdexcept>

namespace {

// Replaces the compression of stb_image_write, which is slower and produces larger files.
unsigned char* Deflate(unsigned char* data, int size, int* packedSize, int) {
  uLongf length = compressBound(uLong(size));
  auto* packed = static_cast<unsigned char*>(std::malloc(length));  // the library frees it
  if (compress2(packed, &length, data, uLong(size), Z_DEFAULT_COMPRESSION) != Z_OK) {
    std::free(packed);
    return nullptr;
  }
  *packedSize = int(length);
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
  const auto* bytes = reinterpret_cast<const uint8_t*>(file.data());
  int width = 0, height = 0, channels = 0;
  if (WebPGetInfo(bytes, file.size(), &width, &height)) {
    Picture picture(width, height);
    if (!WebPDecodeRGBAInto(bytes, file.size(), picture.pixels.data(), picture.pixels.size(), width * 4))
      throw std::runtime_error("unreadable picture: damaged");
    return picture;
  }
  stbi_uc* pixels = stbi_load_from_memory(bytes, int(file.size()), &width, &height, &channels, 4);
  if (!pixels) throw std::runtime_error(std::string("unreadable picture: ") + stbi_failure_reason());
  Picture picture(width, height);
  std::copy_n(pixels, picture.pixels.size(), picture.pixels.data());
  stbi_image_free(pixels);
  return picture;
}

Picture Picture::ParseSize(std::string_view file) {
  const auto* bytes = reinterpret_cast<const uint8_t*>(file.data());
  Picture picture;
  if (!WebPGetInfo(bytes, file.size(), &picture.width, &picture.height) &&
      !stbi_info_from_memory(bytes, int(file.size()), &picture.width, &picture.height, nullptr))
    throw std::runtime_error(std::string("unreadable picture: ") + stbi_failure_reason());
  return picture;
}

namespace {

void Append(void* to, void* data, int size) {
  static_cast<std::string*>(to)->append(static_cast<const char*>(data), size_t(size));
}

}  // namespace

std::string Picture::Webp() const {
  WebPConfig config;
  WebPConfigInit(&config);
  WebPConfigLosslessPreset(&config, 4);  // of 9; higher levels take longer to save half a percent
  config.exact = true;  // keeps the colours of invisible pixels, since filtering blends them into their neighbours

  WebPPicture source;
  WebPPictureInit(&source);
  const std::unique_ptr<WebPPicture, decltype(&WebPPictureFree)> sourceOwner(&source, &WebPPictureFree);
  WebPMemoryWriter out;
  WebPMemoryWriterInit(&out);
  const std::unique_ptr<WebPMemoryWriter, decltype(&WebPMemoryWriterClear)> outOwner(&out, &WebPMemoryWriterClear);
  source.use_argb = true;
  source.width = width;
  source.height = height;
  source.writer = &WebPMemoryWrite;
  source.custom_ptr = &out;
  if (!WebPPictureImportRGBA(&source, pixels.data(), width * 4) || !WebPEncode(&config, &source))
    throw std::runtime_error("picture not written");
  return {reinterpret_cast<const char*>(out.mem), out.size};
}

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
