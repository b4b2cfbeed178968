#pragma once
#include <filesystem>

#include "engine/base/Json.h"
#include "tools/cars/Body.h"

// A traffic car, as described in content/cars/traffic.json. If it has no colours, it gets its paint when it appears in
// the city.
struct TrafficCar {
  std::string Name, Body, Pattern;
  std::vector<engine::Colour> Colours;
  engine::Colour Sign{0, 0, 0, 0};  // colour of the sign on its roof; transparent = none
};
FIELDS(TrafficCar, Name, Body, Pattern, Colours, Sign)

// Saves the template "Traffic Cars/NAME", with the materials and lamps that only traffic cars have.
void SaveTrafficCar(const std::filesystem::path& out, const Body& body, const TrafficCar& car);
