#pragma once
#include "tools/cars/Shape.h"

// How a paint of several colours lies on a body: the shares of its second and third colour at a point.
using Pattern = engine::vec2 (*)(const Shape& body, engine::vec3 place, Zone zone);

const std::map<std::string, Pattern>& Patterns();
