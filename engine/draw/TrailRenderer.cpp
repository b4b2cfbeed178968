#include "engine/draw/TrailRenderer.h"

#include "engine/draw/Camera.h"

namespace engine {

REGISTER(TrailRenderer)

void TrailRenderer::OnLateUpdate() {
  std::erase_if(points, [&](const Point& p) { return Time::now - p.born > double(time); });
  if (emitting) {
    const Point here{transform->WorldPosition(), Time::now};
    if (points.size() < 2 || glm::distance(points[points.size() - 2].position, here.position) >= minVertexDistance)
      points.push_back(here);
    else
      points.back() = here;
  }
  Draw();
}

void TrailRenderer::Draw() {
  const Camera* camera = Camera::Main();
  const bool shown = points.size() > 1 && camera;
  if (shown && !meshObject) {
    meshObject = new SceneObject("Trail of " + object->name);
    meshObject->layer = object->layer;
    band = std::make_shared<Mesh>(MeshData{});
    MeshRenderer* renderer = meshObject->Add<MeshRenderer>();
    renderer->castsShadow = false;
    renderer->levels = {{band, 0, INFINITY, material}};
  }
  if (meshObject) meshObject->SetActive(shown);
  if (!shown) return;
  std::vector<BandPoint> bandPoints;
  for (auto point = points.rbegin(); point != points.rend(); ++point) {
    const float age = Clamp01(float(Time::now - point->born) / std::max(time, 1e-3f));
    const Colour c = ColourAt(gradient, age);
    bandPoints.push_back({point->position,
                          Lerp(startWidth, endWidth, age),
                          {c.r * colour.r, c.g * colour.g, c.b * colour.b, c.a * colour.a}});
  }
  const vec3 eye = camera->transform->WorldPosition();
  band->Set(BandThrough(bandPoints, "trail", &eye));
}

void TrailRenderer::OnDisable() {
  Clear();
  if (meshObject) meshObject->SetActive(false);
}

void TrailRenderer::OnDestroy() {
  if (meshObject) Destroy(meshObject.Get());
}

}  // namespace engine
