#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include "engine/assets/Content.h"
#include "engine/assets/Shared.h"
#include "engine/platform/Window.h"

namespace engine {
namespace {

Picture PictureFile(std::string_view path) {
  return Picture::Parse(Content::Need(fmt::format("pictures/{}.png", path)));
}

Picture Flipped(const Picture& picture) {  // OpenGL counts rows from below
  Picture flipped(picture.width, picture.height);
  for (int y = 0; y < picture.height; ++y)
    std::copy_n(picture.At(0, y), picture.width * 4, flipped.At(0, picture.height - 1 - y));
  return flipped;
}

}  // namespace

Texture::~Texture() {
  if (name && Window::IsOpen()) glDeleteTextures(1, &name);
}

std::shared_ptr<Texture> Texture::Load(std::string_view path) {
  static SharedAssets<Texture> loaded;
  return loaded.Get(path, [](std::string_view file) {
    auto texture = std::make_shared<Texture>(PictureFile(file));
    texture->path = file;
    return texture;
  });
}

const Picture& Texture::Pixels() const {
  if (picture.pixels.empty() && !path.empty()) picture = PictureFile(path);
  return picture;
}

void Texture::Set(Picture changedPicture) {
  picture = std::move(changedPicture);
  path.clear();
  changed = true;
}

void Texture::SetPart(int x, int y, const Picture& part) {
  Pixels();
  path.clear();
  for (int row = 0; row < part.height; ++row) std::copy_n(part.At(0, row), part.width * 4, picture.At(x, y + row));
  if (!name || changed || mipmaps) return void(changed = true);
  glBindTexture(GL_TEXTURE_2D, name);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, picture.height - y - part.height, part.width, part.height, GL_RGBA,
                  GL_UNSIGNED_BYTE, Flipped(part).pixels.data());
}

unsigned Texture::Name() const {
  if (!changed) return name;
  changed = false;
  if (!name) glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture.width, picture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               Flipped(picture).pixels.data());
  if (!path.empty()) std::vector<uint8_t>().swap(picture.pixels);
  if (mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
  const int far = smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_NEAREST : far);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, far);
  for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glTexParameteri(GL_TEXTURE_2D, side, repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
  return name;
}

}  // namespace engine
