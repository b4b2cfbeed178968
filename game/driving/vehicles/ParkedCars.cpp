#include "game/driving/vehicles/ParkedCars.h"

#include "engine/draw/Camera.h"

REGISTER(ParkedCars)

void ParkedCars::OnLateUpdate() {
  // The last level of detail of the models must end before `sight`: see SaveParked() in tools/cars/main.cpp.
  constexpr float sight = 90;  // metres
  constexpr float step = 8;    // metres that the camera moves between two updates
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const vec3 cameraPosition = camera->transform->WorldPosition();
  if (glm::distance(cameraPosition, lastCameraPosition) < step) return;
  lastCameraPosition = cameraPosition;
  const auto near = [&](size_t car) { return glm::distance(cars[car].position, lastCameraPosition) < sight; };
  // Hides the models that are too far away by now, and keeps them for other cars.
  std::erase_if(shown, [&](const auto& entry) {
    if (near(entry.first)) return false;
    entry.second->SetEnabled(false);
    spare[cars[entry.first].body].push_back(entry.second);
    return true;
  });
  for (size_t car = 0; car < cars.size(); ++car)
    if (near(car) && !shown.contains(car)) Show(car);
}

void ParkedCars::Show(size_t index) {
  const ParkedCar& car = cars[index];
  std::vector<Ref<MeshRenderer>>& unused = spare[car.body];
  if (unused.empty()) {
    const SceneObject* model = Template::Load("cars/parked_" + car.body);
    if (!model) return;
    unused.push_back(CopyObject(model, object)->Get<MeshRenderer>());
  }
  const Ref<MeshRenderer> renderer = unused.back();
  unused.pop_back();
  renderer->transform->SetWorldPose(car.position, FromEuler({0, car.angle, 0}));
  renderer->values0 = vec4(car.paint * car.paint, 0);  // squaring converts the colour to linear space
  renderer->SetEnabled(true);
  shown[index] = renderer;
}
