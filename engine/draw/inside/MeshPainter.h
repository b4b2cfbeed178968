#pragma once
#include "engine/draw/inside/DrawList.h"
#include "engine/draw/inside/Shader.h"
#include "engine/draw/inside/Target.h"

namespace engine {

// Draws the meshes of a list, with as few state changes as possible.
class MeshPainter {
 public:
  enum class Kind { Solid, Blended, Mirrors };

  explicit MeshPainter(const SunLight& sun) : sun(sun) {}
  void Draw(const std::vector<DrawItem>& items, Kind kind);
  void WarmUpShader(const Material& material, bool moves);  // see WarmUpShader.h

 private:
  void Prepare(const Material& m, bool near, bool instanced);

  const SunLight& sun;
  std::vector<DrawInstance> instances;
  const Material* preparedMaterial = nullptr;
  bool preparedNear = false, preparedInstanced = false;
  Target warmUpTarget;
};

// Also used to draw things that aren't meshes.
void Switch(unsigned capability, bool on);
void SetBlend(Blend blend);  // all modes but None also disable writing to the depth buffer, even for glClear()
void Bind(TextureUnit unit, const std::shared_ptr<Texture>& texture);

}  // namespace engine
