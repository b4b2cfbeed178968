#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

struct ParkedCar {
  std::string body;
  vec3 position{0}, paint{1};
  float angle = 0;
};
FIELDS(ParkedCar, body, position, paint, angle)

// Shows the parked cars near the camera as detailed models, the same ones that race. The city itself contains a simple
// model of each parked car, which is good enough from afar and is hidden inside the detailed one. A thousand more
// objects would slow down every frame, so only nearby cars get one.
class ParkedCars : public Component {
 public:
  static constexpr int order = 60;  // after the camera has moved
  std::vector<ParkedCar> cars;

  void OnLateUpdate() override;
  MEMBERS(ParkedCars, Component, cars)

 private:
  void Show(size_t index);
  // The detailed models in use, by the car's index in `cars`, and the unused ones, by the name of the body.
  std::unordered_map<size_t, Ref<MeshRenderer>> shown;
  std::unordered_map<std::string, std::vector<Ref<MeshRenderer>>> spare;
  vec3 lastCameraPosition{INFINITY};
};
