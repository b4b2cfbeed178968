#include "game/driving/progression/racepass/RacePassButton.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"

REGISTER(RacePassButton)

void RacePassButton::OnStart() {
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) {
    player->OnRacePassExperienceValueChanged.Add(this, &RacePassButton::UpdateNotification);
    player->OnRacePassItemClaimed.Add(this, &RacePassButton::UpdateNotification);
  }
  RacePassDataManager::OnInitialized.Add(this, &RacePassButton::UpdateNotification);
  if (GameplayManager::IsTutorialShown()) return;
  object->SetActive(false);
  GameplayManager::OnMissionComplete.Add(this, &RacePassButton::ShowAfterTutorial);
}

void RacePassButton::ShowAfterTutorial() {
  if (GameplayManager::IsTutorialShown()) object->SetActive(true);
}

void RacePassButton::SetInteractable(bool interactable) {
  if (button) button->interactable = interactable;
}

// Checks every second: while the garage is open, the player may buy the pass, and the season may end.
Routine RacePassButton::Watch() {
  while (true) {
    UpdateNotification();
    co_await RealSeconds(1);
  }
}

void RacePassButton::UpdateNotification() {
  if (!PlayerInfo::Available()) return Log("PlayerInfo is not available");
  if (!RacePassDataManager::Available()) return Log("RacePassDataManager is not available");
  if (notification) notification->SetActive(RacePassDataManager::Instance()->HasClaimableReward());
}
