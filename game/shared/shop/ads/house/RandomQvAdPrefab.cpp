#include "game/shared/shop/ads/house/RandomQvAdPrefab.h"

#include "engine/platform/Input.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"

REGISTER(QvAdPrefab)
REGISTER(RandomQvAdPrefab)

void QvAdPrefab::OnEnable() {
  Log("Qv Ad {} started", object->name);
  StandardModule::PlayerStat({.type_2 = "Qv_Ad"}).SendAdEvent("Ad View");
}

void RandomQvAdPrefab::OnCreate() {
  Ref<RandomQvAdPrefab>& known = AdInstances[type];
  if (!known) {
    known = this;
    return;
  }
  Log("{} already running, destroying this one", NameOf(type));
  Destroy(object);
}
void RandomQvAdPrefab::OnDestroy() {
  std::erase_if(AdInstances, [&](const auto& entry) { return !entry.second || entry.second.Get() == this; });
}

void RandomQvAdPrefab::StartAd() {
  if (currentAd)
    return LogError("a qv ad of type {} already has a currentAd running named {}", NameOf(type),
                    currentAd->object->name);
  if (ads.empty() || !hostCanvas) return LogError("[Ads] there is no card of the house");
  currentAd = CopyObject(Random::OneOf(ads).Get(), hostCanvas.Get())->Get<QvAdPrefab>();
  // The ad is above all dialogs, so the back key has to close it first.
  if (AndroidBackButtonHandler* back = AndroidBackButtonHandler::IfAvailable())
    back->RegisterDialog(Action<>(this, &RandomQvAdPrefab::StopAd));
  const bool isRewarded = type == QvAdType::QvRewarded;
  ShowPart(adBackdrop, true);
  if (closeButton) {
    closeButton->object->SetActive(true);
    closeButton->interactable = !isRewarded;
  }
  adStartTime = Time::RealNow();
  _rewardGiven = false;
  if (!isRewarded) return;
  if (GameAdManager* manager = GameAdManager::IfAvailable()) manager->OnRewardedAdDisplayedEvent();
  Run(RewardedAdCountdown());
}

// Uses real time, because game time is stopped while a player watches an ad for nitro in a race.
Routine RandomQvAdPrefab::RewardedAdCountdown() {
  constexpr float step = 0.1f;
  const float duration = float(rewardedFullDurationSeconds);
  for (float watched = 0; watched < duration; watched = float(Time::RealNow() - adStartTime)) {
    const bool closable = watched >= float(rewardedCloseButtonTimeSeconds);
    if (closeButton) closeButton->interactable = closable;
    ShowTimeLeft(duration - watched, closable);
    co_await RealSeconds(step);
  }
  _rewardGiven = true;
  Log("RandomQvAdPrefab: Full ad watched, giving reward");
  if (GameAdManager* manager = GameAdManager::IfAvailable()) manager->OnRewardedVideoReceivedReward();
  co_await RealSeconds(1);
  if (currentAd) StopAd();
}

void RandomQvAdPrefab::ShowTimeLeft(float remaining, bool closable) const {
  constexpr float nearlyOver = 0.5f;
  if (!timerText) return;
  const float untilClosable = remaining - float(rewardedFullDurationSeconds - rewardedCloseButtonTimeSeconds);
  if (!closable)
    timerText->SetWords(Say("Skip in {0}s", int(std::ceil(untilClosable))));
  else if (remaining > nearlyOver)
    timerText->SetWords(Say("Reward in {0}s", int(std::ceil(remaining))));
  else
    timerText->SetWords(Say("Reward received!"));
}

void RandomQvAdPrefab::StopAd() {
  StopRoutines();
  if (AndroidBackButtonHandler* back = AndroidBackButtonHandler::IfAvailable())
    back->UnregisterDialog(Action<>(this, &RandomQvAdPrefab::StopAd));
  if (currentAd) Destroy(currentAd->object);
  currentAd = nullptr;
  ShowPart(closeButton, false);
  ShowPart(adBackdrop, false);
  SetText(timerText, "");
  if (type == QvAdType::QvInterstitial)
    Log("It took the user {:.1f} seconds to close the ad", Time::RealNow() - adStartTime);
  GameAdManager* manager = GameAdManager::IfAvailable();
  if (type != QvAdType::QvRewarded || !manager) return;
  if (!_rewardGiven) Log("RandomQvAdPrefab: Ad closed early, no reward given");
  manager->OnRewardedVideoDismissed();
}

void RandomQvAdPrefab::OnClick() {
  Log("QvAdPrefab Ad clicked");
  if (currentAd) currentAd->OnClick(std::string(NameOf(type)));
}

// While a QvModal is open below the ad, registered dialogs don't get the back key. So the ad checks it itself.
void RandomQvAdPrefab::OnLateUpdate() {
  if (!currentAd || !Input::Pressed("Escape")) return;
  Input::ConsumeBack();
  StopAd();
}
