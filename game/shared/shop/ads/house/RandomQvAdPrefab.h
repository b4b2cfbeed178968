#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/shared/shop/ads/house/GameLinking.h"

// An ad for one of our other games.
class QvAdPrefab : public Component {
 public:
  Ref<Image> adImage;
  GameLinking::Games game = GameLinking::Games::First;

  void OnClick(const std::string& adType) { GameLinking::ToGame(game, adType); }
  void OnEnable() override;
  MEMBERS(QvAdPrefab, Component, adImage, game)
};

// Shows one of these ads at random. A rewarded one reports to the ad manager like an ad of the network, so that rewards
// can be tested without a network.
class RandomQvAdPrefab : public Component {
 public:
  enum class QvAdType { QvBanner, QvInterstitial, QvRewarded };
  static inline std::map<QvAdType, Ref<RandomQvAdPrefab>> AdInstances;  // one per type

  std::vector<Ref<SceneObject>> ads;  // templates with a QvAdPrefab
  Ref<Button> closeButton;
  Ref<Text> timerText;
  Ref<SceneObject> adBackdrop, hostCanvas;
  int rewardedCloseButtonTimeSeconds = 5, rewardedFullDurationSeconds = 15;
  QvAdType type = QvAdType::QvBanner;

  void StartAd();
  void StopAd();
  void OnClick();

  void OnCreate() override;
  void OnLateUpdate() override;
  void OnDestroy() override;
  MEMBERS(RandomQvAdPrefab, Component, ads, closeButton, timerText, adBackdrop, hostCanvas,
          rewardedCloseButtonTimeSeconds, rewardedFullDurationSeconds, type, StartAd, StopAd, OnClick)

 private:
  Routine RewardedAdCountdown();
  void ShowTimeLeft(float remaining, bool closable) const;
  Ref<QvAdPrefab> currentAd;
  double adStartTime = -1;  // real seconds
  bool _rewardGiven = false;
};
