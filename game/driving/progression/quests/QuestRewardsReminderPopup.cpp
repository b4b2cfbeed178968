#include "game/driving/progression/quests/QuestRewardsReminderPopup.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"

REGISTER(QuestRewardsReminderPopup)

namespace {

void ReportReminder(const char* what) {
  Assets::Scripts::PlayerStat::Report(
      "Achievement",
      {.counter = "quest_popup", .type = what, .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
}

}  // namespace

void QuestRewardsReminderPopup::ShowPopup() {
  object->SetActive(true);
  ReportReminder("popup_appears");
}

void QuestRewardsReminderPopup::ClosePopup() {
  object->SetActive(false);
  ReportReminder("close");
}

void QuestRewardsReminderPopup::OnViewRewardsButtonClick() {
  object->SetActive(false);
  ReportReminder("view_rewards");
  if (questsRacePassScreen) questsRacePassScreen->ShowQuestsScreen();
}
