#pragma once
#include "engine/assets/MeshBuilder.h"

// Builds a mascot, such as a giant duck or coffee cup, in a street that is closed during a race. It is behind the
// boards and the crowd, and faces the cars. Which one it is depends on the course, so that races look different.
// `moving` receives the parts that move in the wind.
void BuildMascot(int course, engine::MeshBuilder& still, engine::MeshBuilder& moving, engine::vec3 foot,
                 engine::vec3 facing);
