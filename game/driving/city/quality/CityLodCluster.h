#pragma once
#include "game/driving/city/quality/CityCulling.h"

namespace engine {
class Camera;
}

namespace Qv::City {

enum class CityLodSizeClass { Small, Medium, Landmark };
enum class CityLodCategory { Excluded, SmallProp, Structure, Building };
enum class CityLodFarAcceptanceState { Pending, Accepted };

// A reviewer's approval of a block's far representation. It only applies to the content with `acceptedContentHash`.
class CityLodFarAcceptance {
 public:
  CityLodFarAcceptanceState state = CityLodFarAcceptanceState::Pending;
  std::string acceptedContentHash, reviewer, acceptedAtUtc, note;
  bool IsAcceptedFor(const std::string& hash) const {
    return state == CityLodFarAcceptanceState::Accepted && !hash.empty() && hash == acceptedContentHash;
  }
};
FIELDS(CityLodFarAcceptance, state, acceptedContentHash, reviewer, acceptedAtUtc, note)

// Calculates the distances at which the level of detail changes. Fields of view are in degrees, distances in metres,
// and relative heights are fractions of the screen's.
struct CityLodClusterMath {
  static float RelativeScreenHeight(float worldSize, float distance, float fov, float lodBias);
  static float DistanceForRelativeHeight(float worldSize, float relativeHeight, float fov, float lodBias);
  static float SwitchScreenHeight(float detailDistance, float referenceHeight, float fov, float lodBias) {
    return RelativeScreenHeight(referenceHeight, detailDistance, fov, lodBias);
  }
  static float GroupSwitchDistance(float detailDistance, float referenceHeight, float switchHeight, float fov,
                                   float lodBias) {
    return DistanceForRelativeHeight(switchHeight, SwitchScreenHeight(detailDistance, referenceHeight, fov, lodBias),
                                     fov, lodBias);
  }
  static float GroupReturnDistance(float switchDistance, float hysteresis) { return switchDistance / (hysteresis + 1); }
  static bool NextFarActive(bool active, float sqrDistance, float switchSqr, float returnSqr) {
    return sqrDistance >= (active ? returnSqr : switchSqr);
  }
  static float SphereDistance(vec3 camera, vec3 centre, float radius) {
    return std::max(0.f, glm::distance(camera, centre) - radius);
  }
  static bool InVisibilityRange(uint8_t cullClass, float sphereDistance, const CityBands& bands) {
    return CityQualityCulling::ShouldRender(cullClass, CityQualityCulling::BandForDistance(sphereDistance, bands));
  }
  static bool ProxyInRange(float sqrDistanceToGroupBounds, const CityBands& bands) {
    return sqrDistanceToGroupBounds < bands[2] * bands[2];
  }
};

// Objects of a block that are replaced by simple proxies together.
struct CityLodFarGroup {
  CityLodSizeClass sizeClass = CityLodSizeClass::Small;
  float switchHeight = 0;  // metres; the higher the group, the further away it switches
  float minSwitchDistance = 0;
  vec3 localCentre{0}, localExtents{0};  // extents: from the centre to the sides
  std::vector<Ref<MeshRenderer>> detailRenderers, proxyRenderers;

  Bounds worldBounds;
  float switchDistance = INFINITY, returnDistance = INFINITY, switchSqr = INFINITY, returnSqr = INFINITY;
  bool active = false;  // replaced by the proxies
};
FIELDS(CityLodFarGroup, sizeClass, switchHeight, minSwitchDistance, localCentre, localExtents, detailRenderers,
       proxyRenderers)

// Manages the level of detail of one city block: full detail near the camera, simple proxies further away, and nothing
// at all beyond that.
class CityLodCluster : public Component, public ICityRendererOwner {
 public:
  static constexpr int order = 70;  // after the camera
  // In debug builds, this also shows far representations that haven't been accepted yet.
  static inline bool PreviewPendingFarRepresentation = false;
  std::string blockId, farContentHash;
  CityLodFarAcceptance acceptance;
  float referenceHeight = 40;       // metres; a group of this height switches at the detail distance
  float referenceFieldOfView = 60;  // degrees; not used, since it cancels out
  float hysteresis = 0.15f;         // full detail returns at the switch distance divided by 1 + this
  std::vector<CityLodFarGroup> groups;
  // These are hidden, without a proxy, when they are too far away for their size.
  std::vector<Ref<MeshRenderer>> rangeRenderers;

  bool IsAccepted() const { return acceptance.IsAcceptedFor(farContentHash); }
  static bool PreviewOverrideAllowed();
  bool FarRepresentationEnabled() const;
  void SetBudget(const CityQualityBudget& budget);
  void SetDetailDistance(float distance);
  bool IsRangeHidden(int rangeIndex) const;
  float DetailDistance() const { return detailDistance; }
  float RenderScale() const { return renderScale; }
  const std::vector<Ref<MeshRenderer>>& ManagedRenderers() override;
  void Evaluate(vec3 eye);

  void OnEnable() override;
  void OnLateUpdate() override;
  void OnDisable() override;
  MEMBERS(CityLodCluster, Component, blockId, farContentHash, acceptance, referenceHeight, referenceFieldOfView,
          hysteresis, groups, rangeRenderers)

 private:
  struct Range {  // state of one of the `rangeRenderers`
    vec3 centre{0};
    float radius = 0;
    uint8_t cullClass = 0;
    bool hidden = false;
  };
  void ApplyEffective();
  void ReadWorldBounds();
  void Switch(CityLodFarGroup& group, bool far);
  void CullRangeRenderers(vec3 eye);
  void ShowRangeRenderers();
  std::vector<Ref<MeshRenderer>> managed;
  std::vector<Range> ranges;  // by index in `rangeRenderers`, which must not change while the component is enabled
  CityBands bands{};
  float detailDistance = NAN, renderScale = 1, cameraCheckTimer = 0;
  bool rangeActive = false;  // SetBudget() has been called
  bool rangeDirty = true;    // `ranges` have to be checked, even if the camera hasn't moved
  bool worldBoundsReady = false;
  vec3 rangePosition{0};  // of the camera, when `ranges` were last checked
  Ref<engine::Camera> viewCamera;
};

// Describes a model that takes part in the level-of-detail system. No object has it so far.
class CityLodAuthoring : public Component, public ICityRendererOwner {
 public:
  std::string placementId, modelId;
  CityLodCategory category = CityLodCategory::Excluded;
  std::vector<Ref<MeshRenderer>> nearRenderers;
  Ref<CityLodCluster> cluster;
  CityLodSizeClass farSizeClass = CityLodSizeClass::Small;
  bool inFarProxy = false;
  const std::vector<Ref<MeshRenderer>>& ManagedRenderers() override;

  void OnEnable() override { CityRendererOwnership::Register(this); }
  void OnDisable() override { CityRendererOwnership::Unregister(this); }
  MEMBERS(CityLodAuthoring, Component, placementId, modelId, category, nearRenderers, cluster, farSizeClass, inFarProxy)

 private:
  std::vector<Ref<MeshRenderer>> managed;
};

}  // namespace Qv::City
