#pragma once
#include "game/Game.h"

// Helpers for scene objects and terrain. Not used so far.
namespace Qv::Utils {

struct Extensions {
  static std::string GetPath(const Transform& transform) { return "/" + transform.object->Path(); }
};

// The blend weights of the ground layers of a terrain. Always empty, because the game's city has solid ground instead.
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
