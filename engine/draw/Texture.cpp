#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Shared.h"
#include "engine/base/Task.h"
#include "engine/draw/inside/Arrivals.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

std::string PictureFile(std::string_view path) { return Content::Need(Resources::FileOf(path, "picture")); }

Picture Flipped(Picture picture) {  // OpenGL counts rows from below
  for (int y = 0; y < picture.height / 2; ++y)
    std::swap_ranges(picture.At(0, y), picture.At(0, y) + picture.width * 4, picture.At(0, picture.height - 1 - y));
  return picture;
}

// Each half as large as the one before, down to a single pixel.
std::vector<Picture> WithSmallerOnes(Picture picture) {
  std::vector<Picture> levels{std::move(picture)};
  while (levels.back().width > 1 || levels.back().height > 1) {
    const Picture& from = levels.back();
    Picture half(std::max(from.width / 2, 1), std::max(from.height / 2, 1));
    const int right = from.width > 1, below = from.height > 1;
    for (int y = 0; y < half.height; ++y)
      for (int x = 0; x < half.width; ++x) {
        const int fromX = x * (1 + right), fromY = y * (1 + below);
        const uint8_t* corners[] = {from.At(fromX, fromY), from.At(fromX + right, fromY), from.At(fromX, fromY + below),
                                    from.At(fromX + right, fromY + below)};
        for (int i = 0; i < 4; ++i)
          half.At(x, y)[i] = uint8_t((corners[0][i] + corners[1][i] + corners[2][i] + corners[3][i] + 2) / 4);
      }
    levels.push_back(std::move(half));
  }
  return levels;
}

// A file is read by another thread, and goes to the graphics side in stripes, as frames have time for them.
struct Arrival {
  Task<std::shared_ptr<std::vector<Picture>>> coming;  // all sizes, the lowest row first
  GLuint name = 0;
  size_t level = 0;
  int row = 0;
  // By its smallest size, which is the mean of all pixels: a few transparent ones don't count.
  bool solid = false;
  bool sent = false;  // and forgotten on this side

  bool Ready() const { return sent || coming.Done(); }
  bool Continue(const Texture& texture, double until);  // true once all is there
};
std::map<const Texture*, Arrival> arriving;
constexpr double perFrame = 0.005;  // seconds
constexpr int stripe = 1 << 17;     // pixels

bool Arrival::Continue(const Texture& texture, double until) {
  if (sent) return true;
  for (; !coming.Done(); std::this_thread::sleep_for(std::chrono::microseconds(100)))
    if (Time::RealNow() > until) return false;
  if (!coming.Succeeded()) {
    LogError("[Texture] {}: {}", texture.path, coming.Error());
    coming = decltype(coming)::Of(std::make_shared<std::vector<Picture>>(1, Picture(1, 1)));
  }
  const std::vector<Picture>& levels = *coming.Value();
  const size_t wanted = texture.mipmaps ? levels.size() : 1;
  if (!name) glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, int(wanted) - 1);  // else drivers take the memory twice
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  while (level < wanted) {
    if (Time::RealNow() > until) return false;
    const Picture& picture = levels[level];
    const int rows = std::min(picture.height - row, std::max(stripe / picture.width, 1));
    if (row == 0)
      glTexImage2D(GL_TEXTURE_2D, int(level), GL_RGBA8, picture.width, picture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                   nullptr);
    glTexSubImage2D(GL_TEXTURE_2D, int(level), 0, row, picture.width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                    picture.At(0, row));
    row += rows;
    if (row < picture.height) continue;
    row = 0;
    ++level;
  }
  solid = levels.back().pixels[3] == 255;
  coming = {};
  sent = true;
  return true;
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

// A picture that is needed now is worth a longer frame; where frames are slow anyway, it may take half of each.
bool Await(const Texture& texture, Arrival& arrival) {
  static int64_t frame = -1;
  static double left = 0;
  if (App::steady) return arrival.Continue(texture, INFINITY);
  constexpr double least = 0.015;     // seconds
  constexpr double ofSlowOnes = 0.5;  // share of a frame
  if (std::exchange(frame, Time::frame) != Time::frame)
    left = std::max(least, double(Time::unscaledDelta) * ofSlowOnes);
  const double began = Time::RealNow();
  const bool there = arrival.Continue(texture, began + left);
  left = std::max(left - (Time::RealNow() - began), 0.0);
  return there;
}

const AtFrame takeArrived(
    FramePhase::Draw,
    [] {
      const double until = Time::RealNow() + perFrame;
      for (auto& [texture, arrival] : arriving)
        if (!App::steady && arrival.Ready() && Time::RealNow() < until) arrival.Continue(*texture, until);
    },
    -100);  // before the world is drawn

void Forget(const Texture& texture) {
  const auto arrival = arriving.find(&texture);
  if (arrival == arriving.end()) return;
  if (arrival->second.name && Window::IsOpen()) glDeleteTextures(1, &arrival->second.name);
  arriving.erase(arrival);
}

}  // namespace

Texture::~Texture() {
  Forget(*this);
  if (name && Window::IsOpen()) glDeleteTextures(1, &name);
}

std::shared_ptr<Texture> Texture::Load(std::string_view path) {
  static SharedAssets<Texture> loaded;
  return loaded.Get(path, [](std::string_view file) {
    auto bytes = std::make_shared<std::string>(PictureFile(file));
    auto texture = std::make_shared<Texture>(Picture::Unread(*bytes));
    texture->path = file;
    if (!Window::IsOpen()) return texture;  // nobody looks yet
    arriving[texture.get()].coming = Task<std::shared_ptr<std::vector<Picture>>>::Run(
        [bytes] { return std::make_shared<std::vector<Picture>>(WithSmallerOnes(Flipped(Picture::Parse(*bytes)))); });
    return texture;
  });
}

const Picture& Texture::Pixels() const {
  if (picture.pixels.empty() && !path.empty()) picture = Picture::Parse(PictureFile(path));
  return picture;
}

void Texture::Set(Picture changedPicture) {
  picture = std::move(changedPicture);
  Forget(*this);
  path.clear();
  changed = true;
  solid = false;
}

void Texture::SetPart(int x, int y, const Picture& part) {
  Pixels();  // those of a file are read again, while its path is known
  Forget(*this);
  path.clear();
  for (int row = 0; row < part.height; ++row) std::copy_n(part.At(0, row), part.width * 4, picture.At(x, y + row));
  solid = false;
  if (!name || changed || mipmaps) {  // all of it goes out again when next drawn
    changed = true;
    return;
  }
  glBindTexture(GL_TEXTURE_2D, name);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, picture.height - y - part.height, part.width, part.height, GL_RGBA,
                  GL_UNSIGNED_BYTE, Flipped(part).pixels.data());
}

bool HasArrived(const Texture& texture, double until) {
  const auto arrival = arriving.find(&texture);
  if (arrival == arriving.end()) return true;
  return (arrival->second.Ready() || until == INFINITY) && arrival->second.Continue(texture, until);
}

unsigned Texture::Name() const {
  if (!changed) return name;
  if (const auto arrival = arriving.find(this); arrival != arriving.end()) {
    if (!Await(*this, arrival->second)) return Nothing();
    name = arrival->second.name;
    solid = arrival->second.solid;
    arriving.erase(arrival);
    glBindTexture(GL_TEXTURE_2D, name);
  } else {
    if (!name) glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture.width, picture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 Flipped(Pixels()).pixels.data());
    if (mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
  }
  changed = false;
  if (!path.empty()) std::vector<uint8_t>().swap(picture.pixels);
  const int far = smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_NEAREST : far);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, far);
  for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glTexParameteri(GL_TEXTURE_2D, side, repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
  return name;
}

}  // namespace engine
