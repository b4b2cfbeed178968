#pragma once
#include "engine/draw/Band.h"
#include "engine/draw/MeshRenderer.h"

namespace engine {

// A flat band through points of the world, wherever its own object is.
class LineRenderer : public Component {
 public:
  float width = 3;  // metres
  Colour colour;
  std::vector<ColourKey> gradient;  // instead of one colour
  std::shared_ptr<Material> material;

  void SetPoints(std::vector<vec3> points);  // draws it with the width and colours that it has now
  const std::vector<vec3>& Points() const { return points; }

  void OnEnable() override { Show(true); }
  void OnDisable() override { Show(false); }
  void OnDestroy() override;
  MEMBERS(LineRenderer, Component, width, colour, gradient, material)

 private:
  void Show(bool shown);
  std::vector<vec3> points;
  Ref<SceneObject> drawn;
};

}  // namespace engine
