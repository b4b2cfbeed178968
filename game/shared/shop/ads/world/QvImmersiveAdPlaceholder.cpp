#include "engine/base/Format.h"
#include "engine/draw/Camera.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/world/QvImmersiveAds.h"

REGISTER(QvImmersiveAdPlaceholder)

namespace {

constexpr const char *impressionsKey = "ImmersiveAdImpressions", *boardRevenueKey = "ImmersiveAdRevenue",
                     *boardCurrencyKey = "ImmersiveAdCurrencyCode";

}  // namespace

void QvImmersiveAdPlaceholder::OnStart() {
  for (const PlaceholderPreview& preview : previews)
    if (preview.preview) preview.preview->SetActive(false);
  if (noFillPlaceholder) noFillPlaceholder->SetActive(true);
  QvImmersiveAds::ConfigurePlaceholder(this);
}
void QvImmersiveAdPlaceholder::OnDestroy() { QvImmersiveAds::Destroyed(this); }

void QvImmersiveAdPlaceholder::OnUpdate() { ShowPart(noFillPlaceholder, !_thisAd && !_lastAd); }

// Returns the two sides of `aspectRatio`, or 6:5 if there are more or fewer. A side that isn't a whole number is 0.
ivec2 QvImmersiveAdPlaceholder::GetAspect() const {
  const size_t colon = aspectRatio.find(':');
  if (colon == std::string::npos || aspectRatio.find(':', colon + 1) != std::string::npos) return {6, 5};
  const auto side = [](const std::string& text) { return int(ParseInteger(text).value_or(0)); };
  return {side(aspectRatio.substr(0, colon)), side(aspectRatio.substr(colon + 1))};
}

void QvImmersiveAdPlaceholder::OnAdLoaded(SceneObject* ad) {
  if (!ad) return;
  Log("[imm] Showing immersive ad for unit: {}", adUnit);
  if (_lastAd) Destroy(_lastAd.Get());
  _lastAd = nullptr;
  const auto matching = std::find_if(previews.begin(), previews.end(), [&](const PlaceholderPreview& p) {
    return p.aspectRatio == aspectRatio && p.preview;
  });
  if (matching == previews.end()) {  // no position for the ad
    LogError("[imm] {} has no preview for {}: no board asks for an advertisement any more", object->Path(),
             aspectRatio);
    return Destroy(ad);
  }

  const Transform& preview = *matching->preview->transform;
  _thisAd = ad;
  ad->SetParent(object);
  ad->transform->SetPosition(preview.Position());
  ad->transform->SetRotation(preview.Rotation());
  ad->transform->SetScale(vec3(preview.Scale().x));
  matching->preview->SetActive(false);
  ad->SetActive(true);
  if (noFillPlaceholder) noFillPlaceholder->SetActive(false);
  adRequested = false;
  QvImmersiveAds::OnNativeAdFinishedLoading();
  CountImpression();
}

// Sends one report for ten ads.
void QvImmersiveAdPlaceholder::CountImpression() {
  constexpr int batchSize = 10;
  constexpr float millionths = 1'000'000;  // in which the revenue is stored
  const int count = QvPrefs::GetInt(impressionsKey) + 1;
  if (count < batchSize) return QvPrefs::SetInt(impressionsKey, count);
  StandardModule::PlayerStat({.type = QvPrefs::GetString(boardCurrencyKey),
                              .type_2 = "admob",
                              .end_state = fmt::format("{:.6f}", QvPrefs::GetFloat(boardRevenueKey) / millionths),
                              .ad_type = "immersive"})
      .SendAdEvent("Ad View");
  QvPrefs::SetInt(impressionsKey, 0);
  QvPrefs::SetFloat(boardRevenueKey, 0);
}

void QvImmersiveAdPlaceholder::OnAdPaid(int64_t value, const std::string& currency) {
  MainThreadDispatcher::Enqueue([value, currency] {
    QvPrefs::SetFloat(boardRevenueKey, QvPrefs::GetFloat(boardRevenueKey) + float(value));
    QvPrefs::SetString(boardCurrencyKey, currency);
  });
}

// Intentionally doesn't tell QvImmersiveAds that the request is over, so no billboard loads an ad again in this run.
void QvImmersiveAdPlaceholder::OnAdLoadFailed(const std::string& error) {
  LogWarning("[imm] Immersive ad failed to load for unit: {}: {}", adUnit, error);
  _thisAd = nullptr;
  adRequested = false;
  const QvImmersiveAds* ads = QvImmersiveAds::IfAvailable();
  if (ads && ads->allowAdRefreshOnFailedLoad) QvImmersiveAds::RecycleAdUnit(this);
}

void QvImmersiveAdPlaceholder::Refresh() {
  if (adRequested && !_thisAd) return;
  if (_thisAd) _lastAd = _thisAd;  // stays visible until the next one has loaded
  _thisAd = nullptr;
  adRequested = false;
  QvImmersiveAds::RecycleAdUnit(this);
}
