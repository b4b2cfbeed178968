#pragma once
#include "engine/assets/MeshBuilder.h"

// Stands in a street that is closed during a race, behind boards and crowd, and looks at those who come: each course
// has its own, so that one race is not like the next. `moving` is what the wind moves.
void BuildMascot(int course, engine::MeshBuilder& still, engine::MeshBuilder& moving, engine::vec3 foot,
                 engine::vec3 facing);
