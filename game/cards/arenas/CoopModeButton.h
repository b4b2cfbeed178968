#pragma once
#include "engine/base/DateTime.h"
#include "game/cards/arenas/GameModeBoosts.h"

class CoopPopup;

// The CO-OP button, with the number of co-op matches left. All of them come back once a day or for gems, and one for
// each ad.
class CoopModeButton : public GameModeButton {
 public:
  // An experiment. 1 = co-op matches come back at midnight UTC, otherwise after 24 hours.
  static constexpr const char* EXP_REFRESH_MODE = "coopRefreshMode";

  Ref<Text> coopModeCount;
  int gemCost = 30;
  int coopCountResetHour = 0;        // ignored
  Ref<SceneObject> coopPopupPrefab;  // a CoopPopup, shown when no matches are left
  Ref<CoopPopup> coopExhaustedPopup;
  std::string coopResetString;  // the time until the next refresh, as shown to the player

  void CoopButtonClicked();
  void SpendGem();
  void AdReward();
  static void IncreaseCoopCount(int increaseBy);
  void OnPremiumCoopModePurchse();   // call after the player has bought the season pass
  void BuyPremiumCoopModePurchse();  // starts to buy the season pass, in the shop

  static bool CheckForFixedDailyRefresh(DateTime lastReset, DateTime now);     // at the next midnight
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
