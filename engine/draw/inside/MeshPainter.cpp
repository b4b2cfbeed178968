#include "engine/draw/inside/MeshPainter.h"

#include <epoxy/gl.h>

#include "engine/draw/View.h"

namespace engine {
namespace {

MeshPainter::Kind KindOf(Blend blend) {
  if (blend == Blend::None) return MeshPainter::Kind::Solid;
  return blend == Blend::Mirror ? MeshPainter::Kind::Mirrors : MeshPainter::Kind::Blended;
}

void ResetState() {
  for (unsigned side = 0; side < 4; ++side) glDisable(GL_CLIP_DISTANCE0 + side);
  glDisable(GL_POLYGON_OFFSET_FILL);
  glDisable(GL_STENCIL_TEST);
}

}  // namespace

void Switch(unsigned capability, bool on) { on ? glEnable(capability) : glDisable(capability); }

void SetBlend(Blend blend) {
  Switch(GL_BLEND, blend != Blend::None);
  glDepthMask(blend == Blend::None);
  // The alpha of the picture is how much a pixel glows. Transparent things add only a little to it, and many layers of
  // smoke no more than one.
  glBlendColor(0, 0, 0, 0.16f);
  switch (blend) {
    case Blend::None:
      break;
    case Blend::Alpha:
      glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_CONSTANT_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
      break;
    case Blend::Add:
      glBlendFuncSeparate(GL_ONE, GL_ONE, GL_CONSTANT_ALPHA, GL_ONE);
      break;
    case Blend::Multiply:
      glBlendFunc(GL_ZERO, GL_SRC_COLOR);
      break;
    case Blend::Mirror:
      glBlendFuncSeparate(GL_ONE, GL_SRC_ALPHA, GL_ZERO, GL_SRC_ALPHA);
      break;
  }
}

void Bind(TextureUnit unit, const std::shared_ptr<Texture>& texture) {
  if (!texture) return;
  glActiveTexture(GL_TEXTURE0 + unsigned(unit));  // first, since uploading a new texture also binds it
  glBindTexture(GL_TEXTURE_2D, texture->Name());
}

void MeshPainter::Prepare(const Material& m, bool near, bool instanced) {
  // Successive items often need the same state. So everything below may only depend on these three and on the frame.
  if (&m == preparedMaterial && near == preparedNear && instanced == preparedInstanced) return;
  const SunMap& light = near ? sun.Fine() : sun.Coarse();
  const Shader& shader = m.GetShader(instanced);
  shader.Use();
  shader.Set("uShadow", light.ShadowMatrix());
  if (m.ground) shader.Set("uPage", light.Page());
  if (m.shader == "plain") {
    shader.Set("uTint", vec4(m.colour.r, m.colour.g, m.colour.b, m.smoothness));
    shader.Set("uGlow", vec4(m.Glow(), 0, 0, 0));
  }
  light.Bind();
  // DrawList adds ground at the edge of the fine sun map twice. The polygon offset keeps the clipped part on top. Thin
  // obstacles only use the first clip distance.
  const bool clipped = m.ground && near;
  for (unsigned side = 0; side < 4; ++side) Switch(GL_CLIP_DISTANCE0 + side, clipped || (m.slight && side == 0));
  Switch(GL_POLYGON_OFFSET_FILL, clipped);
  if (&m != preparedMaterial) {
    Switch(GL_STENCIL_TEST, m.wet && View::environment.lamps);
    Bind(TextureUnit::Main, m.texture);
    Bind(TextureUnit::Detail, m.detail);
    Switch(GL_CULL_FACE, !m.twoSided);
    SetBlend(m.blend);
  }
  preparedMaterial = &m;
  preparedNear = near;
  preparedInstanced = instanced;
}

void MeshPainter::Draw(const std::vector<DrawItem>& items, Kind kind) {
  preparedMaterial = nullptr;
  glStencilFunc(GL_ALWAYS, 1, 1);  // marks wet surfaces for WorldPicture::DrawLights()
  glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  glPolygonOffset(0, -8);
  const Mesh* bound = nullptr;
  int order = -1;
  for (size_t i = 0, next = 0; i < items.size(); i = next) {
    next = i + 1;
    const DrawItem& item = items[i];
    if (KindOf(item.material->blend) != kind) continue;
    // Materials are ordered in groups of ten: cars, houses with the trees and signs in front of them, small things,
    // ground. The flush lets the other cores of a software renderer draw a group while this one prepares the next.
    if (order >= 0 && order / 10 != item.material->order / 10) glFlush();
    order = item.material->order;
    Prepare(*item.material, item.near, item.renderer);
    if (item.mesh != bound) item.mesh->Bind();
    bound = item.mesh;
    const void* const offset = reinterpret_cast<const void*>(size_t(item.first) * sizeof(uint32_t));
    if (item.renderer) {  // all objects with this part of a mesh at once
      instances.clear();
      for (next = i; next < items.size() && items[next].material == item.material && items[next].mesh == item.mesh &&
                     items[next].renderer && items[next].first == item.first && items[next].near == item.near;
           ++next) {
        const MeshRenderer& r = *items[next].renderer;
        instances.push_back(DrawInstance::From(r.transform->World(), r.values0, r.values1));
      }
      SendInstances(instances);
      glDrawElementsInstanced(GL_TRIANGLES, int(item.count), GL_UNSIGNED_INT, offset, int(instances.size()));
    } else
      glDrawElements(GL_TRIANGLES, int(item.count), GL_UNSIGNED_INT, offset);
    ++View::last.calls;
    View::last.triangles += int(item.count / 3 * (next - i));
  }
  ResetState();
}

// Draws a triangle without an area, into a texture of the same kind as the world's.
void MeshPainter::WarmUpShader(const Material& material, bool moves) {
  static const Mesh triangle(MeshData{{Vertex{}}, {0, 0, 0}, {}});
  warmUpTarget.Make(ivec2(16), Target::ColourAndDepth);
  warmUpTarget.Begin();
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LESS);
  preparedMaterial = nullptr;
  triangle.Bind();
  if (moves) SendInstances({DrawInstance::From(mat4(1), vec4(1), vec4(0))});
  for (const bool near : {true, false}) {
    Prepare(material, near, moves);
    glDrawElementsInstanced(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr, 1);
  }
  ResetState();
}

}  // namespace engine
