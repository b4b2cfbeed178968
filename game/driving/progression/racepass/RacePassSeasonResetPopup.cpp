#include "game/driving/progression/racepass/RacePassSeasonResetPopup.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/results/SeasonRolloverScreen.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(RacePassSeasonResetPopup)

void RacePassSeasonResetPopup::OnStart() {
  RacePassDataManager::OnRacePassSeasonReset.Add(this, &RacePassSeasonResetPopup::OnRacePassSeasonReset);
}

void RacePassSeasonResetPopup::OnRacePassSeasonReset() {
  SeasonRolloverScreen::onPopupDismissed.Add(this, &RacePassSeasonResetPopup::OnRolloverSeen);
}

void RacePassSeasonResetPopup::OnRolloverSeen() {
  if (!GameplayManager::IsTutorialShown()) return;
  waiting.Stop();
  waiting = Run(ShowRacePassSeasonResetWhenAvailable());
}

Routine RacePassSeasonResetPopup::ShowRacePassSeasonResetWhenAvailable() {
  co_await Until([] { return CarDataManager::Available() && AssetManager::Available(); });
  ScreenQueue::OpenWhenFree(ScreenQueue::NewSeason, {this, &RacePassSeasonResetPopup::Show});
}

void RacePassSeasonResetPopup::Show() {
  RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  seasonResetText->SetWords(RacePassDataManager::SeasonName());
  seasonResetTimer->SetWords(RacePassDataManager::TimeLeftText());
  racePassSeasonResetPopup->object->SetActive(true);
  OnPopopOpen.Raise();
  racePassSeasonResetPopup->Play("Quests_Window");
  if (pass) pass->ShowSeasonCarText(carWords.Get(), "txtSeasonCar");
  if (premiumRewardImage && pass) {
    premiumRewardImage->picture = pass->GetSeasonCarRewardSprite();
    premiumRewardImage->SetEnabled(premiumRewardImage->picture != nullptr);
  }
}

void RacePassSeasonResetPopup::DisableRacePassSeasonResetPopup() {
  racePassSeasonResetPopup->Play("Quest_Window_Close");
  OnPopopClose.Raise();
}
