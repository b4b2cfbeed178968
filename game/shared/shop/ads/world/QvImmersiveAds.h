#pragma once
#include <set>

#include "game/shared/core/Singleton.h"
#include "services/WorldAds.h"

namespace engine {
class Camera;
}
class QvImmersiveAdPlaceholder;

// Hangs advertisements on the boards of the city, one after the other. Each board that has one uses up a unit of the
// account, and there are only a few.
class QvImmersiveAds : public Singleton<QvImmersiveAds> {
 public:
  std::vector<std::string> immersiveAdUnits;  // free ones; when content lists none, those of the settings
  bool allowAdRefreshOnFailedLoad = false;
  float secondsBetweenAdRequests = 10;  // until the remote ImmersiveAdsLoadDelaySeconds takes its place

  static void InitializeImmersiveAds();  // once the player has been asked what he allows
  static bool Initialized() { return _remoteConfigChecked && _sdkInitialized; }

  // For the boards
  static void ConfigurePlaceholder(QvImmersiveAdPlaceholder* placeholder);
  static void RecycleAdUnit(QvImmersiveAdPlaceholder* placeholder);
  static void Destroyed(QvImmersiveAdPlaceholder* placeholder);
  static void OnNativeAdFinishedLoading();
  static void RefreshAllAds();

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(QvImmersiveAds, Component, immersiveAdUnits, allowAdRefreshOnFailedLoad, secondsBetweenAdRequests)

 private:
  void OnRemoteConfig();
  std::shared_ptr<WorldAdLoader> GetLoader(QvImmersiveAdPlaceholder* placeholder);

  static inline bool _sdkInitialized = false, _remoteConfigChecked = false, _waitingForAdLoad = false;
  static inline float _timeSinceLastAdRequest = 0;                                     // game time
  static inline std::map<std::string, std::shared_ptr<WorldAdLoader>> _cachedLoaders;  // by unit
  static inline std::vector<Ref<QvImmersiveAdPlaceholder>> _availablePlaceholders;
  static inline std::set<std::string> _reservedUnits;
};

struct PlaceholderPreview {
  std::string aspectRatio;
  Ref<SceneObject> preview;
};
FIELDS(PlaceholderPreview, aspectRatio, preview)

// A board in the world. Until an advertisement has come it shows something of its own.
class QvImmersiveAdPlaceholder : public Component {
 public:
  std::string aspectRatio = "6:5";
  std::vector<PlaceholderPreview> previews;  // that of the board's own aspect says where and how large the picture is
  std::vector<Ref<SceneObject>> clickFriendlyObjects;
  std::string reservedAdUnit;  // the only unit it uses, and no other board does; empty: any
  Ref<Camera> viewingCamera;   // not used so far
  Ref<SceneObject> noFillPlaceholder;

  ivec2 GetAspect() const;
  const std::string& GetUnit() const { return adUnit; }
  void SetUnit(const std::string& unit) { adUnit = unit; }
  bool ShowingAd() const { return adRequested || _thisAd; }
  void Refresh();  // its picture stays until the next one has come

  void OnAdLoaded(SceneObject* ad);
  void OnAdLoadFailed(const std::string& error);
  void OnAdPaid(int64_t value, const std::string& currency);

  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;
  MEMBERS(QvImmersiveAdPlaceholder, Component, aspectRatio, previews, clickFriendlyObjects, reservedAdUnit,
          viewingCamera, noFillPlaceholder)

 private:
  static void CountImpression();
  std::string adUnit;
  Ref<SceneObject> _thisAd, _lastAd;
  bool adRequested = false;  // nobody sets it so far
};

// Would show testers what the network has to offer. It is switched off: its object is destroyed as soon as it is made.
class QvAdDebugInfo : public Component {
 public:
  void ShowInterstitial();
  void OnCreate() override { Destroy(object); }
  MEMBERS(QvAdDebugInfo, Component, ShowInterstitial)
};
