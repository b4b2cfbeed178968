#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include "engine/assets/Content.h"
#include "engine/assets/Shared.h"
#include "engine/base/Task.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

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

// Files are read by other threads, and taken to the graphics side as a frame has time for them.
using Coming = Task<std::shared_ptr<Picture>>;  // the lowest row first
std::map<const Texture*, Coming> arriving;
constexpr double shareOfFrame = 0.005;  // seconds

// A PNG tells its size at its beginning.
Picture SizeOf(std::string_view png) {
  const auto number = [&](size_t at) {
    int value = 0;
    for (size_t i = 0; i < 4; ++i) value = value << 8 | uint8_t(png.at(at + i));
    return value;
  };
  Picture picture;
  picture.width = number(16);
  picture.height = number(20);
  return picture;
}

// What is drawn instead of a picture that has not come yet: nothing in the interface, grey in the world.
unsigned Nothing() {
  static const unsigned name = [] {
    constexpr uint8_t grey[] = {128, 128, 128, 0};
    GLuint made = 0;
    glGenTextures(1, &made);
    glBindTexture(GL_TEXTURE_2D, made);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, grey);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    return made;
  }();
  return name;
}

const AtFrame takeArrived(
    FramePhase::Draw,
    [] {
      const double until = Time::RealNow() + shareOfFrame;
      std::vector<const Texture*> ready;
      for (const auto& [texture, coming] : arriving)
        if (coming.Done()) ready.push_back(texture);
      for (const Texture* texture : ready)
        if (!App::steady && Time::RealNow() < until) texture->Name();
    },
    -100);

// None, but the size of the picture, for one that is damaged.
Picture Take(const Texture* texture) {
  const Coming came = arriving.extract(texture).mapped();
  if (came.Succeeded()) return std::move(*came.Value());
  LogError("[Texture] {}: {}", texture->path, came.Error());
  return Picture(1, 1);
}

bool HasArrived(const Coming& coming) {
  while (App::steady && !coming.Done()) std::this_thread::yield();
  return coming.Done();
}

}  // namespace

Texture::~Texture() {
  arriving.erase(this);
  if (name && Window::IsOpen()) glDeleteTextures(1, &name);
}

std::shared_ptr<Texture> Texture::Load(std::string_view path) {
  static SharedAssets<Texture> loaded;
  return loaded.Get(path, [](std::string_view file) {
    auto bytes = std::make_shared<std::string>(Content::Need(fmt::format("pictures/{}.png", file)));
    auto texture = std::make_shared<Texture>(SizeOf(*bytes));
    texture->path = file;
    arriving[texture.get()] =
        Coming::Run([bytes] { return std::make_shared<Picture>(Flipped(Picture::Parse(*bytes))); });
    return texture;
  });
}

const Picture& Texture::Pixels() const {
  if (picture.pixels.empty() && !path.empty()) picture = PictureFile(path);
  return picture;
}

void Texture::Set(Picture changedPicture) {
  picture = std::move(changedPicture);
  arriving.erase(this);
  path.clear();
  changed = true;
}

void Texture::SetPart(int x, int y, const Picture& part) {
  Pixels();
  arriving.erase(this);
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
  const auto coming = arriving.find(this);
  if (coming != arriving.end() && !HasArrived(coming->second)) return Nothing();
  const Picture flipped = coming != arriving.end() ? Take(this) : Flipped(picture);
  changed = false;
  if (!name) glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, flipped.width, flipped.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               flipped.pixels.data());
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
