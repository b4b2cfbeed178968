#pragma once
#include "engine/draw/Band.h"
#include "engine/draw/MeshRenderer.h"

namespace engine {

// Draws a flat line through points in world space, wherever its own object is.
class LineRenderer : public Component {
 public:
  float width = 3;  // metres
  Colour colour;
  std::vector<ColourKey> gradient;     // along the line; replaces `colour` unless it is empty
  std::shared_ptr<Material> material;  // replaces the default, "line"

  void SetPoints(std::vector<vec3> points);  // call this again after changing the members above
  const std::vector<vec3>& Points() const { return points; }

  void OnEnable() override { Show(true); }
  void OnDisable() override { Show(false); }
  void OnDestroy() override;
  MEMBERS(LineRenderer, Component, width, colour, gradient, material)

 private:
  void Show(bool shown);
  std::vector<vec3> points;
  Ref<SceneObject> meshObject;
};

}  // namespace engine
