#include "game/driving/shop/NoAdsPrompt.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/GameAdManager.h"

namespace UI {
REGISTER(NoAdsPrompt)

void NoAdsPrompt::OnEnable() {
  QvDialogMono::OnEnable();
  // Unlike the answer, this is reported without the player's balances and progress.
  StandardModule::PlayerStat::Report(
      EVENT_NAME,
      {.counter = EVENT_COUNTER, .type = EVENT_SHOW, .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
}

void NoAdsPrompt::RecordAnswer(const char* type) {
  Assets::Scripts::PlayerStat::Report(
      EVENT_NAME,
      {.counter = EVENT_COUNTER, .type = type, .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
  QvPrefs::SetBool(GameAdManager::answeredOfferKey, true);
}

void NoAdsPrompt::DismissPressed() {
  if (buttonAudio) buttonAudio->ButtonSound_Cancel();
  if (animator)
    animator->Play("adPrompt_popup_close");
  else
    Hide();
  RecordAnswer(EVENT_DISMISS);
}

void NoAdsPrompt::ShopPressed() {
  if (RacePassDataManager::PlayerHasPass() && racePassScreen)
    racePassScreen->ShowRacePassScreen();
  else
    CanvasManager::Instance()->ShowRacePassPurchasePopup("remove_ads_popup");
  RecordAnswer(EVENT_TOSHOP);
}

}  // namespace UI
