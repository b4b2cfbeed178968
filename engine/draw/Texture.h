#pragma once
#include <memory>

#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

namespace engine {

// A picture on the GPU. It can be created without a window, since it is uploaded later: files in the background, others
// when first drawn. v = 0 is the bottom row.
class Texture {
 public:
  std::string path;  // under content/pictures, without ".webp"; empty if created by code
  bool repeat = false, smooth = true, mipmaps = true;  // set these right after creating it

  Texture() = default;
  explicit Texture(Picture picture) : picture(std::move(picture)) {}
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  static std::shared_ptr<Texture> Load(std::string_view path);  // shared while in use; throws if it doesn't exist

  ivec2 Size() const { return {picture.width, picture.height}; }
  const Picture& Pixels() const;  // reads the file again if only the GPU still has them
  void Set(Picture newPicture);
  void SetPart(int x, int y, const Picture& part);  // x and y count from the top left

  unsigned Name() const;                // the OpenGL texture; uploads it if necessary
  bool Solid() const { return solid; }  // whether it is opaque; only known for files that have been drawn
 private:
  mutable Picture picture;  // for files, only the size is kept after the upload
  mutable unsigned name = 0;
  mutable bool changed = true, solid = false;
};

}  // namespace engine
