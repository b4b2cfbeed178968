#include "engine/draw/LineRenderer.h"

namespace engine {

REGISTER(LineRenderer)

void LineRenderer::SetPoints(std::vector<vec3> newPoints) {
  points = std::move(newPoints);
  if (meshObject) Destroy(meshObject.Get());
  if (points.size() < 2) return;
  std::vector<BandPoint> band;
  for (const vec3 position : points) {
    const float fraction = float(band.size()) / float(points.size() - 1);
    band.push_back({position, width, gradient.empty() ? colour : ColourAt(gradient, fraction)});
  }
  meshObject = new SceneObject("Line of " + object->name);
  MeshRenderer* renderer = meshObject->Add<MeshRenderer>();
  renderer->castsShadow = false;
  renderer->levels = {{std::make_shared<Mesh>(BandThrough(band, "line")), 0, INFINITY, material}};
  Show(Active());
}

void LineRenderer::Show(bool shown) {
  if (meshObject) meshObject->SetActive(shown);
}

void LineRenderer::OnDestroy() {
  if (meshObject) Destroy(meshObject.Get());
}

}  // namespace engine
