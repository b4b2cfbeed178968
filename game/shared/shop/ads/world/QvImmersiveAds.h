#pragma once
#include <set>

#include "game/shared/core/Singleton.h"
#include "services/WorldAds.h"

namespace engine {
class Camera;
}
class QvImmersiveAdPlaceholder;

// Shows ads on the billboards of the city, and loads them one after the other. Each billboard with an ad needs an ad
// unit, an id that the ad network has given to the game. There are only a few.
class QvImmersiveAds : public Singleton<QvImmersiveAds> {
 public:
  std::vector<std::string> immersiveAdUnits;  // units not in use; if content lists none, those of the settings
  bool allowAdRefreshOnFailedLoad = false;
  float secondsBetweenAdRequests = 10;  // until the remote value ImmersiveAdsLoadDelaySeconds replaces it

  static void InitializeImmersiveAds();  // call it after the player was asked for consent
  static bool Initialized() { return _remoteConfigChecked && _sdkInitialized; }

  // For the billboards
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

// A billboard in the world. It has a picture of its own until an ad has loaded.
class QvImmersiveAdPlaceholder : public Component {
 public:
  std::string aspectRatio = "6:5";
  // The one with the billboard's aspect ratio defines the ad's position and size.
  std::vector<PlaceholderPreview> previews;
  // May be in front of the ad, but don't block taps on it
  std::vector<Ref<SceneObject>> clickFriendlyObjects;
  std::string reservedAdUnit;  // the only unit that this billboard uses, and reserved for it; empty: any unit
  Ref<Camera> viewingCamera;   // not used so far
  // Shown while there is no ad
  Ref<SceneObject> noFillPlaceholder;

  ivec2 GetAspect() const;
  const std::string& GetUnit() const { return adUnit; }
  void SetUnit(const std::string& unit) { adUnit = unit; }
  bool ShowingAd() const { return adRequested || _thisAd; }
  void Refresh();  // the picture stays until the next one has loaded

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
  bool adRequested = false;  // never set so far
};

// Meant to show testers what the network offers. It is disabled: its object is destroyed immediately.
class QvAdDebugInfo : public Component {
 public:
  void ShowInterstitial();
  void OnCreate() override { Destroy(object); }
  MEMBERS(QvAdDebugInfo, Component, ShowInterstitial)
};
