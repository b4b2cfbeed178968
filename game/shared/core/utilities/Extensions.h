#pragma once
#include "game/Game.h"

namespace Qv::Utils {

struct Extensions {
  static std::string GetPath(const Transform& transform) { return "/" + transform.object->Path(); }
};

// How much of each ground layer shows where on the terrain. The game's city has solid ground instead, so it is empty.
class TerrainDataUtils {
 public:
  struct TerrainInfo {
    int AlphamapWidth = 0, AlphamapHeight = 0;
    std::vector<float> SplatmapData;  // by width, height and layer
    float NumTextures = 0;
  } terrainInfo;

  static TerrainDataUtils& Instance() {
    static TerrainDataUtils data;
    return data;
  }
};

}  // namespace Qv::Utils
