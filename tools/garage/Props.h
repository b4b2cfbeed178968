#pragma once
#include "engine/assets/MeshData.h"
#include "engine/assets/Picture.h"

// What stands and hangs in the garage.
engine::MeshData BuildProps();
// The signs on its walls; alpha says how strongly they glow.
engine::Picture PaintSigns();
