#pragma once
#include "tools/city/Objects.h"
#include "tools/city/Plan.h"

// Places the collectibles of free roaming: stars, car parts and barrels, far apart in the areas that are open from the
// beginning. `scene` is the object with all modes. The collectibles become children of the free roaming mode.
void PlaceCollectibles(const PlanLayout& layout, const Objects& objects, engine::Json& scene);
