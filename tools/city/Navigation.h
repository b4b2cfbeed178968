#pragma once
#include "engine/base/Json.h"

// Builds the navigation mesh from triangles, grouped by area: {"Tier0": [x, y, z, …], …}. Returns the contents of a
// file in content/navigation.
std::string BuildNavigation(const engine::Json& areas);
