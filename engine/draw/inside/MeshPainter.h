#pragma once
#include "engine/draw/inside/DrawList.h"
#include "engine/draw/inside/Shader.h"
#include "engine/draw/inside/Target.h"

namespace engine {

// Draws the meshes of a list, with as few changes of the graphics state as it can.
class MeshPainter {
 public:
  enum class Kind { Solid, Blended, Mirrors };

  explicit MeshPainter(const SunLight& sun) : sun(sun) {}
  void Draw(const std::vector<DrawItem>& items, Kind kind);
  void DrawOutOfSight(const Material& material, bool moves);  // see OutOfSight.h

 private:
  void Prepare(const Material& m, bool near, bool instanced);

  const SunLight& sun;
  std::vector<DrawInstance> instances;
  const Material* preparedMaterial = nullptr;
  bool preparedNear = false, preparedInstanced = false;
  Target unseen;
};

// Shared with what is drawn besides meshes.
void Switch(unsigned ability, bool on);
void SetBlend(Blend blend);  // with any but None no depths are written: not even glClear does it
void Bind(TextureUnit unit, const std::shared_ptr<Texture>& texture);

}  // namespace engine
