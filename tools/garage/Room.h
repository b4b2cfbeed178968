#pragma once
#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

// Half the size of the room in metres. Its centre is at x = z = 0, its floor at y = 0. content/environments/garage.json
// has the same box at its position in the game, so that paint and glass reflect the right part of the room.
constexpr engine::vec3 roomHalf(12, 4.8f, 8.5f);  // y is the full height

// The corners of the window in the south wall, which shows the city in the evening.
constexpr engine::vec2 windowLow(-8.95f, 1.22f), windowHigh(8.95f, 3.88f);

// The light that comes from a point of the walls, the ceiling or the floor.
engine::vec3 RoomLight(engine::vec3 position);
// The light of the whole room as a texture, in the layout that the shader `room` expects.
engine::Picture PaintRoom();
