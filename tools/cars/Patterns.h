#pragma once
#include "tools/cars/Shape.h"

// A paint pattern: returns the fractions of its second and third colour at a point of the body.
using Pattern = engine::vec2 (*)(const Shape& body, engine::vec3 position, Zone zone);

const std::map<std::string, Pattern>& Patterns();
