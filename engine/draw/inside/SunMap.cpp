#include "engine/draw/inside/SunMap.h"

#include <epoxy/gl.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/inside/FrameBlock.h"
#include "engine/draw/inside/Shader.h"
#include "engine/platform/Memory.h"

namespace engine {
namespace {

// All depth maps contain heights: 0 is `highest` above the streets, and 1 is `range` below that.
constexpr float highest = 244.7f, range = 250;  // metres; anything higher casts no shadow

}  // namespace

// World to clip space. x and y are where a line in this direction through the point meets the ground, z is the height.
mat4 SunMap::GroundMatrix(vec3 direction) const {
  const float slantX = -direction.x / direction.y, slantZ = -direction.z / direction.y, scale = 2 / size,
              top = environment.ground + highest;
  mat4 m(0);
  m[0][0] = scale;
  m[1][0] = slantX * scale;
  m[3][0] = (-slantX * environment.ground - low.x) * scale - 1;
  m[2][1] = scale;
  m[1][1] = slantZ * scale;
  m[3][1] = (-slantZ * environment.ground - low.y) * scale - 1;
  m[1][2] = -2 / range;
  m[3][2] = 2 * top / range - 1;
  m[3][3] = 1;
  return m;
}

void SunMap::Begin(vec2 newLow, float newSize, const Environment& light, int newPixels, bool newFine) {
  low = newLow;
  size = newSize;
  environment = light;
  pixels = newPixels;
  fine = newFine;
  ready = false;
  stage = 0;
  next = 0;
  tile = 0;
}

bool SunMap::AllocateLike(const SunMap& other) {
  pixels = other.pixels;
  fine = other.fine;
  return AllocateNext();
}

bool SunMap::AllocateNext() {
  const struct {
    Target& target;
    int pixels;
    Target::Kind kind;
  } wanted[] = {{sunDepths, pixels * (fine ? 2 : 1), Target::Depth},
                {casterHeights, pixels / 2, Target::Depth},
                {ground, pixels / 2, Target::Depth},
                {lightmap, pixels, Target::Colour}};
  for (const auto& [target, across, kind] : wanted) {
    if (target.Is(ivec2(across), kind)) continue;
    const size_t bytes = size_t(across) * size_t(across) * (kind == Target::Depth ? 2 : 4);
    if (Memory::Ready(bytes)) target.Make(ivec2(across), kind);  // otherwise, another thread prepares the memory
    return false;
  }
  return true;
}

// Draws either the shadow casters or the ground. Includes casters outside the square whose shadows may reach it.
void SunMap::DrawHeights(bool ofGround, vec3 direction, const Target& target, size_t triangles) {
  target.Begin();
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LESS);
  glDepthMask(true);
  glDisable(GL_CULL_FACE);
  glDisable(GL_BLEND);
  if (next == 0) {
    glClear(GL_DEPTH_BUFFER_BIT);
    renderers.assign(MeshRenderer::All().begin(), MeshRenderer::All().end());
  }
  const Shader& shader = Shader::Named("depth");
  shader.Use();
  shader.Set("uShadow", GroundMatrix(direction));
  const float reach = highest * glm::length(vec2(direction.x, direction.z)) / direction.y;  // metres
  for (size_t drawn = 0; next < renderers.size() && drawn < triangles; ++next) {
    if (!renderers[next] || !renderers[next]->Active()) continue;
    const MeshRenderer& r = *renderers[next];
    if (!r.Casts()) continue;
    const Bounds& box = r.WorldBounds();
    if (box.high.x < low.x - reach || box.low.x > low.x + size + reach || box.high.z < low.y - reach ||
        box.low.z > low.y + size + reach)
      continue;
    const MeshLevel& level = fine || r.levels.size() < 2 ? r.levels[0] : r.levels[1];
    if (!level.mesh) continue;
    level.mesh->Bind();
    const auto& parts = level.mesh->Parts();
    for (size_t i = 0; i < parts.size(); ++i) {
      if (!IsDrawn(parts[i])) continue;
      const Material* material = r.MaterialOf(level, i);
      if (material->ground != ofGround || (!ofGround && !material->casts)) continue;
      glDrawElements(GL_TRIANGLES, int(parts[i].count), GL_UNSIGNED_INT,
                     reinterpret_cast<const void*>(size_t(parts[i].first) * sizeof(uint32_t)));
      drawn += parts[i].count / 3;
    }
  }
}

void SunMap::DrawTiles(int count) {
  lightmap.Begin();
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glDisable(GL_BLEND);
  const Shader& shader = Shader::Named("page");
  shader.Use();
  const float top = environment.ground + highest;
  shader.Set("uArea", vec4(low, size, environment.ground));
  // In metres. The shader looks for shadow casters within 1.6 times `searchRadius`.
  const float searchRadius = fine ? 1.1f : 2.2f, extraSoftness = fine ? 0 : 0.8f;
  shader.Set("uHeights", vec4(top, range, searchRadius, extraSoftness));
  BindTarget(TextureUnit::Shadow, sunDepths);
  // Removes the sampler of BindShadow(), which compares depths instead of returning them.
  glBindSampler(unsigned(TextureUnit::Shadow), 0);
  BindTarget(TextureUnit::Above, casterHeights);
  BindTarget(TextureUnit::Ground, ground);
  BindNoise();
  BindEmptyVertexArray();
  const int edge = lightmap.Size().x / tilesAcross;
  glEnable(GL_SCISSOR_TEST);
  for (; count > 0 && tile < tilesAcross * tilesAcross; --count, ++tile) {
    glScissor(tile % tilesAcross * edge, tile / tilesAcross * edge, edge, edge);
    glDrawArrays(GL_TRIANGLES, 0, 3);
  }
  glDisable(GL_SCISSOR_TEST);
}

void SunMap::AddLamps() {
  if (!environment.lamps) return;
  std::vector<DrawInstance> pools;
  EachLamp([&](const Vertex& lamp) {
    if (lamp.uv.y > 0) pools.push_back({vec4(lamp.position, 0), LampColour(lamp, lamp.uv.y), {}, {}, {}});
  });
  if (pools.empty()) return;
  lightmap.Begin();
  const Shader& shader = Shader::Named("pool", "INSTANCED");
  shader.Use();
  shader.Set("uArea", vec4(low, size, size));
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE);
  glColorMask(true, true, true, false);
  DrawSprites(pools);
  glColorMask(true, true, true, true);
  glDisable(GL_BLEND);
}

bool SunMap::Continue(size_t triangles, int tiles) {
  if (ready) return true;
  if (!AllocateNext()) return false;
  SendFrameLight(environment);
  if (stage < 3) {  // shadow casters seen from the sun, the same seen from above, and the ground
    const Target* const targets[] = {&sunDepths, &casterHeights, &ground};
    DrawHeights(stage == 2, stage == 0 ? environment.toSun : vec3(0, 1, 0), *targets[stage], triangles);
    if (next < renderers.size()) return false;
    ++stage;
    next = 0;
  } else {
    DrawTiles(tiles);
    if (tile == tilesAcross * tilesAcross) {
      AddLamps();
      ready = true;
    }
  }
  return ready;
}

bool SunMap::Covers(const Bounds& box) const {
  return ready && box.low.x >= low.x && box.low.z >= low.y && box.high.x <= low.x + size && box.high.z <= low.y + size;
}

bool SunMap::Touches(const Bounds& box) const {
  return ready && box.low.x < low.x + size && box.low.z < low.y + size && box.high.x > low.x && box.high.z > low.y;
}

mat4 SunMap::ShadowMatrix() const {
  const mat4 half = glm::scale(glm::translate(mat4(1), vec3(0.5f)), vec3(0.5f));
  // In units of depth. Without it, surfaces would cast shadows on themselves.
  const vec3 bias(0, 0, fine ? -0.0006f : -0.004f);
  return glm::translate(mat4(1), bias) * half * GroundMatrix(environment.toSun);
}

// Shaders are warmed up before there are any maps. Drivers may recompile them for another texture format, so the
// placeholders have the same formats as the maps.
void SunMap::Bind() const {
  static const auto placeholders = [] {
    auto made = std::make_unique<std::array<Target, 2>>();
    made->at(0).Make(ivec2(4), Target::Depth);
    made->at(1).Make(ivec2(4), Target::Colour);
    return made;
  }();
  const bool lit = sunDepths.Texture() && lightmap.Texture();
  BindShadow(lit ? sunDepths : placeholders->at(0));
  BindTarget(TextureUnit::Page, lit ? lightmap : placeholders->at(1));
}

}  // namespace engine
