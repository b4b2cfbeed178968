#pragma once
#include "engine/draw/Band.h"
#include "engine/draw/MeshRenderer.h"

namespace engine {

// The band that a moving object draws behind itself. It faces the camera and fades away with time.
class TrailRenderer : public Component {
 public:
  bool emitting = true;                   // Clear() before it goes on at another place, or a band leads there
  float time = 1;                         // seconds that a point stays
  float startWidth = 0.3f, endWidth = 0;  // metres: at the object, and where the trail ends
  float minVertexDistance = 0.1f;         // metres between two points
  Colour colour;                          // of the whole
  std::vector<ColourKey> gradient;        // from the object to the end
  std::shared_ptr<Material> material;     // instead of "trail"

  void Clear() { points.clear(); }

  void OnDisable() override;
  void OnLateUpdate() override;
  void OnDestroy() override;
  MEMBERS(TrailRenderer, Component, emitting, time, startWidth, endWidth, minVertexDistance, colour, gradient, material)

 private:
  struct Point {
    vec3 place;
    double born;
  };
  void Draw();
  std::vector<Point> points;  // oldest first; the last goes with the object while emitting
  std::shared_ptr<Mesh> band;
  Ref<SceneObject> drawn;
};

}  // namespace engine
