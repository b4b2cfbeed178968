#include "game/driving/progression/racepass/QuestsRacePassScreen.h"

#include "game/driving/screens/CanvasManager.h"

REGISTER(QuestsRacePassScreen)

void QuestsRacePassScreen::OnEnable() {
  QvDialogMono::OnEnable();
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  Subscribe(player->OnRacePassExperienceValueChanged, &QuestsRacePassScreen::OnExperienceChanged);
  Subscribe(player->OnRacePassItemClaimed, &QuestsRacePassScreen::SetNotificationBadges);
  Subscribe(player->OnDiamondValueChanged, &QuestsRacePassScreen::SetDiamondValue);
  SetDiamondValue(0, player->Diamond());
  // Also after a quest reward, since its coins may complete another quest.
  if (QuestsSystemBase* quests = QuestsSystemBase::IfAvailable())
    Subscribe(quests->OnQuestRewardAccepted, &QuestsRacePassScreen::SetNotificationBadges);
  if (RacePassDataManager* pass = RacePassDataManager::IfAvailable())
    Subscribe(pass->OnRacePassPremiumToggled, &QuestsRacePassScreen::SetNotificationBadges);
}

void QuestsRacePassScreen::ShowRacePassScreen() {
  Open();
  if (questsScreen->object->Active()) questsScreen->CloseQuestsMenu();
  racePassScreen->object->SetActive(true);
  racePassScreenHeaderPanel->SetActive(true);
  questsScreenHeaderPanel->SetActive(false);
  racePassScreen->OpenRacePassScreenFrom(UIState::GARAGE);
}

// Starts a new season first if one is due, so that points claimed here count for the season that is shown.
void QuestsRacePassScreen::ShowQuestsScreen() {
  if (RacePassDataManager* pass = RacePassDataManager::IfAvailable()) pass->StartNewSeasonIfDue();
  Open();
  racePassScreen->OnCloseButtonClicked();
  questsScreen->object->SetActive(true);
  questsScreenHeaderPanel->SetActive(true);
  racePassScreenHeaderPanel->SetActive(false);
  questsScreen->OpenQuestsMenuFrom(CanvasManager::Instance()->currentUIState);
}

// Also called to change the page while the window is open. If it is still closing, the opening animation stops the
// closing one, which would hide it.
void QuestsRacePassScreen::Open() {
  object->SetActive(true);
  SetNotificationBadges();
  if (animator && animator->State() == "Quest_Window_Close") animator->Play("Quests_Window");
}

void QuestsRacePassScreen::CloseScreen() {
  if (animator) animator->Play("Quest_Window_Close");
  questsScreen->object->SetActive(false);
  racePassScreen->object->SetActive(false);
}

void QuestsRacePassScreen::SetNotificationBadges() {
  const bool pass = RacePassDataManager::Available() && RacePassDataManager::Instance()->HasClaimableReward();
  const bool quests = QuestsSystemBase::Available() && QuestsSystemBase::Instance()->HasClaimableReward();
  ShowParts(racePassHeaderAlertBadges, pass);
  ShowParts(questsHeaderAlertBadges, quests);
}

void QuestsRacePassScreen::OnExperienceChanged() {
  if (racePassScreenHeaderPanelAnimator) racePassScreenHeaderPanelAnimator->Play("Sprite_Glow_and_Disable");
  SetNotificationBadges();
}

void QuestsRacePassScreen::SetDiamondValue(int, int newValue) { SetText(gemAmountText, FormatNumber(newValue)); }
