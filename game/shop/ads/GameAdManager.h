#pragma once
#include "game/analytics/PlayerStat.h"
#include "game/core/Singleton.h"

// Advertisements, and what the player gets for watching them.
class GameAdManager : public Singleton<GameAdManager> {
 public:
  int numUpgradesBeforeInterstitialsStart = 10;
  bool bannerShouldBeVisible = false;
  Event<> OnInterstitialDismissedCallback;

  bool AdsAllowed() const;
  bool IsRewardedLoaded() const;
  void HideBanner(bool hide);
  // False when no ad begins; `fail` has run then.
  bool ShowRewardedVideo(Action<> success, Action<> fail, const StandardModule::PlayerStat* info = nullptr);
  void PreloadRewardedVideos();
  void PreloadInterstitials();
  void showLoadedInterstitials(int gameState);
  MEMBERS(GameAdManager, Component)
};
