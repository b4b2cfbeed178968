#pragma once
#include "tools/city/Objects.h"
#include "tools/city/Plan.h"

// What can be found by driving about: stars, car parts and barrels, far from each other in the land that is open from
// the first day. `scene` is the object with the modes; free roaming gets them as its children.
void HideFinds(const PlanLayout& layout, const Objects& objects, engine::Json& scene);
