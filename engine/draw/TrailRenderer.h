#pragma once
#include "engine/draw/Band.h"
#include "engine/draw/MeshRenderer.h"

namespace engine {

// Draws a trail behind a moving object. It faces the camera and fades over time.
class TrailRenderer : public Component {
 public:
  bool emitting = true;                   // adds points where the object is
  float time = 1;                         // lifetime of a point in seconds
  float startWidth = 0.3f, endWidth = 0;  // metres, at the object and at the end of the trail
  float minVertexDistance = 0.1f;         // metres between two points
  Colour colour;                          // multiplied with the gradient
  std::vector<ColourKey> gradient;        // from the object to the end of the trail
  std::shared_ptr<Material> material;     // replaces the default, "trail"

  void Clear() { points.clear(); }  // call this when the object jumps elsewhere, otherwise the trail leads there

  void OnDisable() override;
  void OnLateUpdate() override;
  void OnDestroy() override;
  MEMBERS(TrailRenderer, Component, emitting, time, startWidth, endWidth, minVertexDistance, colour, gradient, material)

 private:
  struct Point {
    vec3 position;
    double born;
  };
  void Draw();
  std::vector<Point> points;  // oldest first; while emitting, the last one moves with the object
  std::shared_ptr<Mesh> band;
  Ref<SceneObject> meshObject;
};

}  // namespace engine
