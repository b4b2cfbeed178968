#pragma once
#include <memory>

#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

namespace engine {

// A picture to draw with. It reaches the graphics side when first drawn, so that it can be made without a window.
// v = 0 is the picture's lowest row.
class Texture {
 public:
  std::string path;  // under content/pictures, without ".webp"; empty when made by code
  bool repeat = false, smooth = true, mipmaps = true;  // to be set before it is first drawn

  Texture() = default;
  explicit Texture(Picture picture) : picture(std::move(picture)) {}
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  // Shared while somebody holds it. Throws when it does not exist.
  static std::shared_ptr<Texture> Load(std::string_view path);

  ivec2 Size() const { return {picture.width, picture.height}; }
  const Picture& Pixels() const;
  void Set(Picture changed);
  void SetPart(int x, int y, const Picture& part);  // from the top left

  unsigned Name() const;                // the OpenGL texture
  bool Solid() const { return solid; }  // nothing shows through; known once a file has been drawn
 private:
  mutable Picture picture;  // of a file: only its size once the graphics side has it
  mutable unsigned name = 0;
  mutable bool changed = true, solid = false;
};

}  // namespace engine
