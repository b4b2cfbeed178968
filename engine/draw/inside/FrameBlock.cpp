#include "engine/draw/inside/FrameBlock.h"

#include <epoxy/gl.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"

namespace engine {
namespace {

struct Block {  // the same order as in common.glsl
  mat4 view{1};
  vec4 eye, sun, sunColour, ambientUp, ambientSide, ambientDown, hazeAway, hazeSun, haze, sunFlat, nightGlow, skyLow,
      skyHigh, street, glint, streetLight, roadLight, lit, right, up, roomLow, roomSize, time, leftOut;
};
static_assert(sizeof(Block) % sizeof(vec4) == 0, "only vec4 and mat4 lie here as they do in a shader");
Block block;

// How often the crowds have jumped so far. Adds it up, so that no jump is interrupted when their speed changes.
float Jumps() {
  constexpr float calm = 0.7f, wild = 1.9f;  // jumps per second
  static double jumps = 0, countedUntil = 0;
  const double seconds = std::max(Time::now - countedUntil, 0.0);
  countedUntil = Time::now;
  jumps += seconds * double(Lerp(calm, wild, View::crowdExcitement));
  return float(std::fmod(jumps, 1024.0));
}

void Send() {
  static const unsigned buffer = [] {
    unsigned name;
    glGenBuffers(1, &name);
    return name;
  }();
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
  glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
}

}  // namespace

void SendFrameLight(const Environment& e) {
  constexpr float belowStreets = 0.3f;  // metres
  const vec3 sun = glm::normalize(e.toSun);
  block.sun = vec4(sun, 0);
  // The time restarts at 0 every hour: large floats have coarse steps, and movements would jerk.
  block.time = vec4(std::fmod(Time::now, 3600.0), Jumps(), 0, 0);
  block.leftOut = vec4(View::hiddenCircle, View::roadBlur);
  block.sunColour = vec4(e.sunColour, e.signs);
  block.ambientUp = vec4(e.ambientUp, 0);
  block.ambientSide = vec4(e.ambientSide, 0);
  block.ambientDown = vec4(e.ambientDown, 0);
  block.hazeAway = vec4(e.hazeAway, 0);
  block.hazeSun = vec4(e.hazeSun, 0);
  block.haze = {e.hazeStart, 1 / (e.hazeEnd - e.hazeStart), e.hazeMost, e.exposure};
  block.sunFlat = vec4(glm::normalize(vec3(sun.x, 0, sun.z)), e.ground - belowStreets);
  block.nightGlow = e.nightGlow;
  const auto toneMapped = [&](vec3 light) { return vec4(ToneMapped(light, e.exposure), 0); };
  block.skyLow = toneMapped(glm::mix(e.hazeAway, e.skyMiddle, 0.35f));
  block.skyHigh = toneMapped(e.skyMiddle);
  block.street = toneMapped(e.street);
  block.glint = vec4(glm::sqrt(e.sunColour) * 0.55f, 0);
  block.streetLight = vec4(e.street, 0);
  block.roadLight = vec4(e.road, 0);
  block.lit = e.windows;
  block.roomLow = vec4(e.roomLow, 0);
  block.roomSize = vec4(e.roomHigh - e.roomLow, 0);
  Send();
}

void SendFrame(const Environment& environment, const Frustum& frustum, vec3 right, vec3 up) {
  block.view = frustum.view;
  block.eye = vec4(frustum.eye, frustum.clearDistance);
  block.right = vec4(right, 0);
  block.up = vec4(up, 0);
  SendFrameLight(environment);
}

void BindTarget(TextureUnit unit, const Target& target) {
  glActiveTexture(GL_TEXTURE0 + unsigned(unit));
  glBindTexture(GL_TEXTURE_2D, target.Texture());
}

void BindNoise() {
  static const std::shared_ptr<Texture> noise = [] {
    auto texture = Texture::Load("noise");
    texture->repeat = true;
    return texture;
  }();
  glActiveTexture(GL_TEXTURE0 + unsigned(TextureUnit::Noise));
  glBindTexture(GL_TEXTURE_2D, noise->Name());
}

void BindShadow(const Target& depths) {
  static const unsigned comparing = [] {
    unsigned sampler;
    glGenSamplers(1, &sampler);
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glSamplerParameteri(sampler, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glSamplerParameteri(sampler, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return sampler;
  }();
  BindTarget(TextureUnit::Shadow, depths);
  glBindSampler(unsigned(TextureUnit::Shadow), comparing);
}

void BindEmptyVertexArray() {
  static const unsigned array = [] {
    unsigned name;
    glGenVertexArrays(1, &name);
    return name;
  }();
  glBindVertexArray(array);
}

void DrawSprites(const std::vector<DrawInstance>& sprites) {
  static const Mesh corners{MeshData{.vertices = std::vector<Vertex>(4)}};
  corners.Bind();
  SendInstances(sprites);
  glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, int(sprites.size()));
}

// The brightness of a lamp, from 0 to 1. data[0] is 1 for a car's headlights and 2 for its rear lights, whose
// brightness is in the values of its renderer. Others are always fully on, and those with 3 only shine backwards.
static float StrengthOf(const Vertex& lamp, const MeshRenderer& r) {
  // VKX_Light::frontLamps and brakeLamps: the values of a car's lamps at night, and while it brakes.
  constexpr float fullFront = 3, fullRear = 4.5f;
  if (lamp.data[0] == 1) return std::min(r.values0.w / fullFront, 1.f);
  return lamp.data[0] == 2 ? std::min(r.values1.x / fullRear, 1.f) : 1;
}

void EachLamp(const std::function<void(const Vertex&)>& visit, const Frustum* viewer) {
  for (const MeshRenderer* r : MeshRenderer::All()) {
    if (r->levels.empty() || !r->levels[0].mesh || !r->Alive()) continue;
    const Mesh& mesh = *r->levels[0].mesh;
    const bool isStatic = r->IsStatic();
    for (const MeshPart& part : mesh.Parts()) {
      if (part.material != "lamp") continue;
      if (isStatic) {
        if (!viewer || viewer->Faces(part.bounds))
          for (uint32_t i = 0; i < part.count; i += 3) visit(mesh.Data().vertices[mesh.Data().indices[part.first + i]]);
        continue;
      }
      // Without a viewer, this is for the light on the ground. It is drawn only once, so its lamps must never change.
      if (!viewer || r->hidden || glm::distance(viewer->eye, r->transform->WorldPosition()) > smallLampsUntil) continue;
      for (uint32_t i = 0; i < part.count; i += 3) {
        Vertex lamp = mesh.Data().vertices[mesh.Data().indices[part.first + i]];
        const float strength = StrengthOf(lamp, *r);
        if (strength < 0.05f) continue;
        lamp.position = r->transform->ToWorld(lamp.position);
        if (lamp.data[0] == 3 && glm::dot(r->transform->Forward(), viewer->eye - lamp.position) > 0) continue;
        for (int k = 0; k < 3; ++k) lamp.colour[k] = uint8_t(float(lamp.colour[k]) * std::sqrt(strength));
        visit(lamp);
      }
    }
  }
}

vec4 LampColour(const Vertex& lamp, float alpha) {
  const vec3 c = vec3(lamp.colour[0], lamp.colour[1], lamp.colour[2]) / 255.f;
  return vec4(c * c, alpha);
}

}  // namespace engine
