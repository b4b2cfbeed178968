#pragma once
#include <filesystem>

#include "engine/base/Json.h"
#include "tools/cars/Body.h"

// A car of the city's traffic: content/cars/traffic.json. Without colours it gets its paint when it comes to the city.
struct TrafficCar {
  std::string Name, Body, Pattern;
  std::vector<engine::Colour> Colours;
  std::optional<engine::Colour> Sign;  // what shines on its roof
};
FIELDS(TrafficCar, Name, Body, Pattern, Colours, Sign)

// Its template "Traffic Cars/NAME", with the materials and lamps that only traffic has.
void SaveTrafficCar(const std::filesystem::path& out, const Body& body, const TrafficCar& car);
