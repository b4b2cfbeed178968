#pragma once
#include "game/driving/city/quality/CityQualityBudget.h"
#include "game/driving/city/quality/RendererHolds.h"

namespace Qv::City {

// Where each distance band ends, in metres. A fourth band begins after the last one.
using CityBands = std::array<float, 3>;

// Decides up to which distance objects are drawn: the larger, the further. Class 0 is small, 1 medium, 2 large, and 3
// is for objects that matter for gameplay.
struct CityQualityCulling {
  static void FillBands(const CityQualityBudget& budget, CityBands& bands);
  static float BoundingRadius(const Bounds& bounds) { return glm::length(bounds.Size()) / 2; }
  static uint8_t ClassifyRadius(float radius);
  static uint8_t Classify(float radius, bool gameplayCritical) { return gameplayCritical ? 3 : ClassifyRadius(radius); }
  static int LastVisibleBand(uint8_t cullClass) { return std::min<int>(cullClass, 2); }
  static int BandForDistance(float distance, const CityBands& bands);
  static bool ShouldRender(uint8_t cullClass, int band) { return LastVisibleBand(cullClass) >= band; }
  static bool ShouldSuppress(bool ownedByLod, uint8_t cullClass, int band) {
    return !ownedByLod && !ShouldRender(cullClass, band);
  }
};

enum class CityGameplayRole { None, Trigger, Dynamic, Scripted, Tagged, Obstacle, NamedRoadObject };

// Finds out whether an object matters for gameplay. Such objects must be visible from afar, obstacles for example.
struct CityQualityGameplay {
  static CityGameplayRole Classify(const MeshRenderer* renderer);
  static CityGameplayRole ClassifyObject(const SceneObject& object);
  static CityGameplayRole ColliderRole(const SceneObject& object);
  static bool HasGameplayBehaviour(const SceneObject& object);
  static bool IsVisualOnly(const Component& behaviour);
  static bool IsCullerRoot(const SceneObject& object);
  static bool IsNamedRoadObject(std::string name);
};

}  // namespace Qv::City
