#pragma once
#include "engine/base/DateTime.h"
#include "game/cards/arenas/GameModeBoosts.h"

class CoopPopup;

// TOGETHER, with the plays that are left. They come back once a day, for gems, or one by one for an advertisement.
class CoopModeButton : public GameModeButton {
 public:
  static constexpr const char* EXP_REFRESH_MODE = "coopRefreshMode";  // 1: plays come back at midnight, UTC

  Ref<Text> coopModeCount;
  int gemCost = 30;
  int coopCountResetHour = 0;        // has no effect
  Ref<SceneObject> coopPopupPrefab;  // a CoopPopup: shown when no play is left
  Ref<CoopPopup> coopExhaustedPopup;
  std::string coopResetString;  // how long until plays come back, as players read it

  void CoopButtonClicked();
  void SpendGem();
  void AdReward();
  static void IncreaseCoopCount(int increaseBy);
  void OnPremiumCoopModePurchse();  // the player has bought the season's pass
  void BuyPremiumCoopModePurchse();

  static bool CheckForFixedDailyRefresh(DateTime lastReset, DateTime now);     // from the next midnight on
  static bool CheckForRelativeDailyRefresh(DateTime lastReset, DateTime now);  // after 24 hours

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(CoopModeButton, GameModeButton, coopModeCount, gemCost, coopCountResetHour, coopPopupPrefab, SpendGem,
          AdReward, BuyPremiumCoopModePurchse)

 private:
  void CheckTimer();
  void DoDailyRefresh();
  Routine StartCoopResetTimer();
  void ShowCount();
};
