#pragma once
#include "engine/base/Json.h"

// Builds the navigation mesh from triangles by area: {"Tier0": [x, y, z, …], …}. Packed as content/navigation wants it.
std::string BuildNavigation(const engine::Json& areas);
