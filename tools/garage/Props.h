#pragma once
#include "engine/assets/MeshData.h"
#include "engine/assets/Picture.h"

// Everything in the garage except its walls, ceiling and floor.
engine::MeshData BuildProps();
// The texture of its signs. Alpha is the strength of their glow.
engine::Picture PaintSigns();
