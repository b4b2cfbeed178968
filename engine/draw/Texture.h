#pragma once
#include <memory>

#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

namespace engine {

// A texture, uploaded to the GPU when first drawn, so it can be created without a window. v = 0 is the bottom row.
class Texture {
 public:
  std::string path;  // under content/pictures, without ".webp"; empty if created by code
  bool repeat = false, smooth = true, mipmaps = true;  // set these before it is first drawn

  Texture() = default;
  explicit Texture(Picture picture) : picture(std::move(picture)) {}
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  // Shared while in use. Throws if it doesn't exist.
  static std::shared_ptr<Texture> Load(std::string_view path);

  ivec2 Size() const { return {picture.width, picture.height}; }
  const Picture& Pixels() const;
  void Set(Picture changed);
  void SetPart(int x, int y, const Picture& part);  // from the top left

  unsigned Name() const;                // the OpenGL texture
  bool Solid() const { return solid; }  // opaque; for files, only known once they have been drawn
 private:
  mutable Picture picture;  // for files, only the size is kept after the upload
  mutable unsigned name = 0;
  mutable bool changed = true, solid = false;
};

}  // namespace engine
