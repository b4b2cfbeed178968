#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Shared.h"
#include "engine/base/Task.h"
#include "engine/draw/inside/TextureUpload.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

std::string ReadPictureFile(std::string_view path) { return Content::ReadOrThrow(Resources::FileOf(path, "picture")); }

Picture Flipped(Picture picture) {  // OpenGL expects the bottom row first
  for (int y = 0; y < picture.height / 2; ++y)
    std::swap_ranges(picture.At(0, y), picture.At(0, y) + picture.width * 4, picture.At(0, picture.height - 1 - y));
  return picture;
}

// The picture and its mipmaps, each half the size of the one before, down to a single pixel.
std::vector<Picture> WithMipmaps(Picture picture) {
  std::vector<Picture> levels{std::move(picture)};
  while (levels.back().width > 1 || levels.back().height > 1) {
    const Picture& from = levels.back();
    Picture half(std::max(from.width / 2, 1), std::max(from.height / 2, 1));
    const int right = from.width > 1, below = from.height > 1;  // offsets of the neighbours; 0 if there are none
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

// Pictures from files are decoded on another thread, and uploaded in stripes, for a few milliseconds per frame.
struct Upload {
  Task<std::shared_ptr<std::vector<Picture>>> loading;  // the picture and its mipmaps, bottom row first
  GLuint name = 0;
  size_t level = 0;  // where the upload continues
  int row = 0;
  // Opaque, judging by the smallest mipmap: the average of all pixels, so a few transparent ones don't count.
  bool solid = false;
  bool complete = false;  // uploaded, and freed in main memory

  bool Ready() const { return complete || loading.Done(); }
  bool Continue(const Texture& texture, double until);  // returns true once complete
};
std::map<const Texture*, Upload> uploads;
constexpr double backgroundBudget = 0.005;  // seconds per frame
constexpr int stripePixels = 1 << 17;       // uploaded between two looks at the clock

bool Upload::Continue(const Texture& texture, double until) {
  if (complete) return true;
  for (; !loading.Done(); std::this_thread::sleep_for(std::chrono::microseconds(100)))  // still being decoded
    if (Time::RealNow() > until) return false;
  if (!loading.Succeeded()) {
    LogError("[Texture] {}: {}", texture.path, loading.Error());
    loading = decltype(loading)::Of(std::make_shared<std::vector<Picture>>(1, Picture(1, 1)));  // transparent
  }
  const std::vector<Picture>& levels = *loading.Value();
  const size_t levelCount = texture.mipmaps ? levels.size() : 1;
  if (!name) glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  // Without this limit, drivers allocate twice the memory.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, int(levelCount) - 1);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  while (level < levelCount) {
    if (Time::RealNow() > until) return false;
    const Picture& picture = levels[level];
    const int rows = std::min(picture.height - row, std::max(stripePixels / picture.width, 1));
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
  loading = {};
  complete = true;
  return true;
}

// Drawn instead of a texture that isn't uploaded yet: transparent in the UI, grey in the world.
unsigned Placeholder() {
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

// Uploads a texture that is needed now, even if that makes the frame longer. The textures of a frame share a budget,
// which is higher where frames are slow anyway. Returns true once the texture is complete.
bool UploadForDrawing(const Texture& texture, Upload& upload) {
  static int64_t budgetFrame = -1;
  static double budget = 0;  // seconds left
  if (App::deterministic) return upload.Continue(texture, INFINITY);
  constexpr double minimumBudget = 0.015;  // seconds
  constexpr double fraction = 0.5;         // of the last frame
  if (budgetFrame != Time::frame) budget = std::max(minimumBudget, double(Time::unscaledDelta) * fraction);
  budgetFrame = Time::frame;
  const double began = Time::RealNow();
  const bool done = upload.Continue(texture, began + budget);
  budget = std::max(budget - (Time::RealNow() - began), 0.0);
  return done;
}

const AtFrame uploadInBackground(
    FramePhase::Draw,
    [] {
      if (App::deterministic) return;  // UploadForDrawing() does it all at once
      const double until = Time::RealNow() + backgroundBudget;
      for (auto& [texture, upload] : uploads)
        if (upload.Ready() && Time::RealNow() < until) upload.Continue(*texture, until);
    },
    -100);  // before the world is drawn

void CancelUpload(const Texture& texture) {
  const auto upload = uploads.find(&texture);
  if (upload == uploads.end()) return;
  if (upload->second.name && Window::IsOpen()) glDeleteTextures(1, &upload->second.name);
  uploads.erase(upload);
}

}  // namespace

Texture::~Texture() {
  CancelUpload(*this);
  if (name && Window::IsOpen()) glDeleteTextures(1, &name);
}

std::shared_ptr<Texture> Texture::Load(std::string_view path) {
  static SharedAssets<Texture> loaded;
  return loaded.Get(path, [](std::string_view picturePath) {
    auto bytes = std::make_shared<std::string>(ReadPictureFile(picturePath));
    auto texture = std::make_shared<Texture>(Picture::ParseSize(*bytes));
    texture->path = picturePath;
    if (!Window::IsOpen()) return texture;  // the file is read when it is needed
    uploads[texture.get()].loading = Task<std::shared_ptr<std::vector<Picture>>>::Run(
        [bytes] { return std::make_shared<std::vector<Picture>>(WithMipmaps(Flipped(Picture::Parse(*bytes)))); });
    return texture;
  });
}

const Picture& Texture::Pixels() const {
  if (picture.pixels.empty() && !path.empty()) picture = Picture::Parse(ReadPictureFile(path));
  return picture;
}

void Texture::Set(Picture newPicture) {
  picture = std::move(newPicture);
  CancelUpload(*this);
  path.clear();
  changed = true;
  solid = false;
}

void Texture::SetPart(int x, int y, const Picture& part) {
  Pixels();  // may have to read the file, while its path is still known
  CancelUpload(*this);
  path.clear();
  for (int row = 0; row < part.height; ++row) std::copy_n(part.At(0, row), part.width * 4, picture.At(x, y + row));
  solid = false;
  if (!name || changed || mipmaps) {  // everything is uploaded again when next drawn
    changed = true;
    return;
  }
  glBindTexture(GL_TEXTURE_2D, name);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, picture.height - y - part.height, part.width, part.height, GL_RGBA,
                  GL_UNSIGNED_BYTE, Flipped(part).pixels.data());
}

bool ContinueUpload(const Texture& texture, double until) {
  const auto upload = uploads.find(&texture);
  if (upload == uploads.end()) return true;
  if (!upload->second.Ready() && until != INFINITY) return false;  // with a time limit, it doesn't wait for the file
  return upload->second.Continue(texture, until);
}

unsigned Texture::Name() const {
  if (!changed) return name;
  if (const auto upload = uploads.find(this); upload != uploads.end()) {
    if (!UploadForDrawing(*this, upload->second)) return Placeholder();
    name = upload->second.name;
    solid = upload->second.solid;
    uploads.erase(upload);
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
  if (!path.empty()) std::vector<uint8_t>().swap(picture.pixels);  // Pixels() reads them again
  const int filter = smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_NEAREST : filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
  for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glTexParameteri(GL_TEXTURE_2D, side, repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
  return name;
}

}  // namespace engine
