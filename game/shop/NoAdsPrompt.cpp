#include "game/shop/NoAdsPrompt.h"

#include "game/analytics/PlayerStat.h"
#include "game/progression/RacePassDataManager.h"
#include "game/progression/racepass/QuestsRacePassScreen.h"
#include "game/save/QvPrefs.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"

namespace UI {
REGISTER(NoAdsPrompt)

void NoAdsPrompt::OnEnable() {
  QvDialogMono::OnEnable();
  StandardModule::PlayerStat::Report(
      EVENT_NAME,
      {.counter = EVENT_COUNTER, .type = EVENT_SHOW, .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
}

void NoAdsPrompt::Answered(const char* type) {
  Assets::Scripts::PlayerStat::Report(
      EVENT_NAME,
      {.counter = EVENT_COUNTER, .type = type, .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
  QvPrefs::SetBool("noads-prompt-shown", true);
}

void NoAdsPrompt::DismissPressed() {
  if (buttonAudio) buttonAudio->ButtonSound_Cancel();
  if (animator)
    animator->Play("adPrompt_popup_close");
  else
    Hide();
  Answered(EVENT_DISMISS);
}

void NoAdsPrompt::ShopPressed() {
  if (RacePassDataManager::PlayerHasPass() && racePassScreen)
    racePassScreen->ShowRacePassScreen();
  else
    CanvasManager::Instance()->ShowRacePassPurchasePopup("remove_ads_popup");
  Answered(EVENT_TOSHOP);
}

}  // namespace UI
