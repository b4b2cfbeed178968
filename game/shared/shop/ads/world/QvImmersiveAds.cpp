#include "game/shared/shop/ads/world/QvImmersiveAds.h"

#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/shop/ads/ApplovinMaxController.h"
#include "services/Settings.h"

REGISTER(QvImmersiveAds)
REGISTER(QvAdDebugInfo)

void QvImmersiveAds::OnCreate() {
  Singleton::OnCreate();
  if (IfAvailable() != this) return;
  object->KeepAcrossScenes();
  if (immersiveAdUnits.empty()) immersiveAdUnits = Settings::Get<std::vector<std::string>>("ads.boards");
  // The remote values arrive during the start-up.
  RunFacts* run = RunningGame();
  if (run && run->stage < LoadingStage::EnterMainScene)
    run->onJobsFinished.Add(this, &QvImmersiveAds::OnRemoteConfig);
  else
    OnRemoteConfig();
  _timeSinceLastAdRequest = secondsBetweenAdRequests;
}

void QvImmersiveAds::OnRemoteConfig() {
  const size_t maxUnits = size_t(std::max(0, Remote().maxConcurrentImmersiveAds));
  if (immersiveAdUnits.size() > maxUnits) {
    Log("[imm] MaxImmersiveAds leaves {} of {} units", maxUnits, immersiveAdUnits.size());
    immersiveAdUnits.erase(immersiveAdUnits.begin(), immersiveAdUnits.end() - long(maxUnits));
  }
  secondsBetweenAdRequests = Remote().ImmersiveAdsLoadDelaySeconds;
  _remoteConfigChecked = true;
}

void QvImmersiveAds::InitializeImmersiveAds() {
  if (_sdkInitialized) return;
  WorldAds::Start().Then([](const Task<>& started) {
    if (!started.Succeeded()) return LogError("[imm] no advertisements in the world: {}", started.Error());
    LogWarning("[imm] Immersive ads init");
    _sdkInitialized = true;
  });
}

void QvImmersiveAds::OnUpdate() {
  _timeSinceLastAdRequest += Time::delta;
  if (!Initialized() || _waitingForAdLoad || _timeSinceLastAdRequest < secondsBetweenAdRequests) return;
  const auto idle = std::find_if(_availablePlaceholders.begin(), _availablePlaceholders.end(),
                                 [](const auto& placeholder) { return placeholder && !placeholder->ShowingAd(); });
  if (idle == _availablePlaceholders.end()) return;

  QvImmersiveAdPlaceholder& placeholder = **idle;
  const std::string& reserved = placeholder.reservedAdUnit;
  const auto unit = std::find_if(immersiveAdUnits.begin(), immersiveAdUnits.end(), [&](const std::string& candidate) {
    return reserved.empty() ? !_reservedUnits.contains(candidate) : candidate == reserved;
  });
  if (unit == immersiveAdUnits.end()) return;
  placeholder.SetUnit(*unit);
  immersiveAdUnits.erase(unit);
  LogWarning("[imm] Requesting ad for placeholder with unit: {}", placeholder.GetUnit());
  _waitingForAdLoad = true;
  GetLoader(&placeholder)->Load();
}

// Creates a loader, and keeps it for Destroyed().
std::shared_ptr<WorldAdLoader> QvImmersiveAds::GetLoader(QvImmersiveAdPlaceholder* placeholder) {
  const auto loader = std::make_shared<WorldAdLoader>();
  loader->unit = placeholder->GetUnit();
  loader->aspect = placeholder->GetAspect();
  loader->mayOverlap = placeholder->clickFriendlyObjects;
  loader->failed.Add(placeholder, &QvImmersiveAdPlaceholder::OnAdLoadFailed);
  loader->loaded.Add(placeholder, &QvImmersiveAdPlaceholder::OnAdLoaded);
  loader->paid.Add(placeholder, &QvImmersiveAdPlaceholder::OnAdPaid);
  loader->seen.Add([] { LogWarning("[imm] Got native ad impression"); });
  loader->clicked.Add([] { LogWarning("[imm] Got immersive ad click"); });
  return _cachedLoaders[loader->unit] = loader;
}

void QvImmersiveAds::OnNativeAdFinishedLoading() {
  _waitingForAdLoad = false;
  _timeSinceLastAdRequest = 0;
}

void QvImmersiveAds::ConfigurePlaceholder(QvImmersiveAdPlaceholder* placeholder) {
  _availablePlaceholders.push_back(placeholder);
  if (placeholder->reservedAdUnit.empty()) return;
  _reservedUnits.insert(placeholder->reservedAdUnit);
  if (QvImmersiveAds* ads = IfAvailable()) ads->immersiveAdUnits.push_back(placeholder->reservedAdUnit);
}

void QvImmersiveAds::RecycleAdUnit(QvImmersiveAdPlaceholder* placeholder) {
  if (placeholder->GetUnit().empty()) return;
  if (QvImmersiveAds* ads = IfAvailable()) ads->immersiveAdUnits.push_back(placeholder->GetUnit());
  placeholder->SetUnit("");
}

// If an ad is still being loaded for this billboard, it is destroyed on arrival.
void QvImmersiveAds::Destroyed(QvImmersiveAdPlaceholder* placeholder) {
  const auto loader = _cachedLoaders.find(placeholder->GetUnit());
  if (loader != _cachedLoaders.end()) {
    loader->second->loaded.Clear();
    loader->second->loaded.Add([](SceneObject* late) {
      Destroy(late);
      OnNativeAdFinishedLoading();
    });
    _cachedLoaders.erase(loader);
  }
  RecycleAdUnit(placeholder);
  std::erase_if(_availablePlaceholders, [&](const auto& known) { return !known || known.Get() == placeholder; });
}

void QvImmersiveAds::RefreshAllAds() {
  for (const auto& placeholder : _availablePlaceholders)
    if (placeholder) placeholder->Refresh();
}

void QvAdDebugInfo::ShowInterstitial() { Qv::ApplovinMax::ApplovinMaxController::Instance().ShowInterstitialAd(); }
