#include "engine/draw/Quads.h"

#include <epoxy/gl.h>

#include "engine/draw/Mesh.h"
#include "engine/draw/inside/Shader.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Clip {
  ivec2 low, high;
  vec4 round{0, 0, 1e6f, 1e6f};  // centre and half size of the box with rounded corners; too large to matter by default
  float radius = 0;
  bool operator==(const Clip&) const = default;
};
struct Batch {
  const Texture* texture;
  Clip clip;
  uint32_t first, count;
};

MeshData shapes;
std::vector<Batch> batches;
std::vector<Clip> clips;
bool covered = false;

Clip Current() { return clips.empty() ? Clip{{0, 0}, Window::Size()} : clips.back(); }

bool CoversWindow(const Clip& clip, const QuadCorner (&corners)[4]) {
  const vec2 size = Window::Size();
  if (vec2(clip.low) != vec2(0) || vec2(clip.high) != size || clip.radius > 0) return false;
  const vec2 low = corners[0].position, high = corners[2].position;
  const bool axisAligned = corners[1].position == vec2(high.x, low.y) && corners[3].position == vec2(low.x, high.y);
  return axisAligned && low.x <= 0 && low.y <= 0 && high.x >= size.x && high.y >= size.y &&
         std::ranges::all_of(corners, [](const QuadCorner& corner) { return corner.colour.a >= 1; });
}

void ClearShapes() {  // but keeps the clipping
  shapes.vertices.clear();
  shapes.indices.clear();
  shapes.parts.clear();
  batches.clear();
  covered = false;
}

void DrawQuads() {
  if (!batches.empty() && Window::IsOpen()) {
    static Mesh mesh{MeshData{}};
    mesh.Set(std::move(shapes));
    const ivec2 size = Window::Size();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, size.x, size.y);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    const Shader& shader = Shader::Named("quads");
    shader.Use();
    shader.Set("uSize", vec2(size));
    for (const Batch& batch : batches) batch.texture->Name();  // uploads changed textures before the first draw call
    mesh.Bind();
    glEnable(GL_SCISSOR_TEST);
    glActiveTexture(GL_TEXTURE0);
    const Clip* previous = nullptr;
    for (const Batch& batch : batches) {
      if (!previous || previous->round != batch.clip.round || previous->radius != batch.clip.radius) {
        shader.Set("uRound", batch.clip.round);
        shader.Set("uRadius", vec2(batch.clip.radius));
      }
      previous = &batch.clip;
      const ivec2 clipSize = glm::max(batch.clip.high - batch.clip.low, ivec2(0));
      glScissor(batch.clip.low.x, batch.clip.low.y, clipSize.x, clipSize.y);
      glBindTexture(GL_TEXTURE_2D, batch.texture->Name());
      glDrawElements(GL_TRIANGLES, int(batch.count), GL_UNSIGNED_INT,
                     reinterpret_cast<const void*>(size_t(batch.first) * sizeof(uint32_t)));
    }
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
  }
  Quads::Clear();
}

const AtFrame drawQuads(FramePhase::Draw, DrawQuads, 100);  // over the world

}  // namespace

void Quads::Add(const Texture& texture, const QuadCorner (&corners)[4], bool grey, bool solid) {
  const Clip clip = Current();
  if (solid && CoversWindow(clip, corners)) {
    ClearShapes();
    covered = true;
  }
  if (batches.empty() || batches.back().texture != &texture || batches.back().clip != clip)
    batches.push_back({&texture, clip, uint32_t(shapes.indices.size()), 0});
  const uint32_t first = uint32_t(shapes.vertices.size());
  for (const QuadCorner& corner : corners) {
    Vertex vertex;
    vertex.position = vec3(corner.position, grey);  // z tells the shader to remove the colour
    vertex.uv = corner.uv;
    const vec4 c =
        glm::clamp(vec4(corner.colour.r, corner.colour.g, corner.colour.b, corner.colour.a), vec4(0), vec4(1)) * 255.f +
        0.5f;
    for (int i = 0; i < 4; ++i) vertex.colour[i] = uint8_t(c[i]);
    shapes.vertices.push_back(vertex);
  }
  for (const uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) shapes.indices.push_back(first + i);
  batches.back().count += 6;
}

void Quads::PushClip(vec2 low, vec2 high, float radius) {
  Clip clip = Current();
  clip.low = glm::max(clip.low, ivec2(glm::floor(low)));
  clip.high = glm::min(clip.high, ivec2(glm::ceil(high)));
  if (radius > 0) {
    const vec2 half = (high - low) * 0.5f;
    clip.round = {low + half, half};
    clip.radius = std::min({radius, half.x, half.y});
  }
  clips.push_back(clip);
}
void Quads::PopClip() { clips.pop_back(); }

Quads::Visibility Quads::VisibilityOf(vec2 low, vec2 high) {
  const Clip clip = Current();
  const vec2 from(clip.low), to(clip.high);
  const bool overlaps = low.x < to.x && low.y < to.y && high.x > from.x && high.y > from.y;
  if (!overlaps) return Visibility::None;
  const bool whole = low.x >= from.x && low.y >= from.y && high.x <= to.x && high.y <= to.y;
  return whole ? Visibility::Whole : Visibility::Part;
}

void Quads::Clear() {
  ClearShapes();
  clips.clear();
}
bool Quads::CoverAll() { return covered; }
int Quads::Count() { return int(shapes.indices.size() / 6); }

}  // namespace engine
