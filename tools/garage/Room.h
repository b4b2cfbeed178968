#pragma once
#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

// The garage's room, its middle above the origin of x and z and its floor at 0. content/environments/garage.json has
// the same box, where the game puts it: by that paint and glass find their mirror image.
constexpr engine::vec3 roomHalf(12, 4.8f, 8.5f);  // the height is the whole one

// A window on the evening town takes most of the south wall.
constexpr engine::vec2 windowLow(-8.95f, 1.22f), windowHigh(8.95f, 3.88f);

// The light that comes from a point of the walls, the ceiling or the floor.
engine::vec3 RoomLight(engine::vec3 place);
// All of it in one picture, laid out as the shader `room` reads it.
engine::Picture PaintRoom();
