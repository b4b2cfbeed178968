#include "game/cards/store/popups/CoopPopup.h"

#include "game/cards/arenas/CoopModeButton.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

REGISTER(CoopPopup)

using StandardUI::Utils::Constants::coopGames, StandardUI::Utils::Constants::coopGamesWithPass;

void CoopPopup::Init(CoopModeButton* coopModeButton, int newGemCost) {
  coopButton = coopModeButton;
  gemCost = newGemCost;
}

void CoopPopup::OnEnable() {
  QvWindow::OnEnable();
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  const bool hasPass = UserData::FinishedLoading() && UserData::Instance->IsBattlePassUnlocked();
  if (hasPass && prefs.MaxCoopMode() == coopGames) prefs.SetMaxCoopMode(coopGamesWithPass);
  SetText(gemCostText, fmt::format("<sprite=0> {}", gemCost));
  SetText(gemGivesText, Say("+{0} Games", prefs.MaxCoopMode()));
  ShowPart(getVexelPassContainer, prefs.MaxCoopMode() != coopGamesWithPass);
  if (auto* menus = StandardUIController::IfAvailable()) Subscribe(menus->OnPageChanged, &CoopPopup::CloseWindow);
}

void CoopPopup::OnUpdate() {
  QvWindow::OnUpdate();
  if (coopButton)
    SetText(countdownTime, coopButton->coopResetString + " <color=#FFCD00>" +
                               Say("+{0} Games", PlayerPrefsHandler::Instance()->MaxCoopMode()) + "</color>");
}

void CoopPopup::SpendGem() {
  if (coopButton) coopButton->SpendGem();
  CloseWindow();
}
void CoopPopup::AdReward() {
  if (coopButton) coopButton->AdReward();
  CloseWindow();
}
void CoopPopup::GetVexelPass() {
  if (auto* menus = StandardUIController::IfAvailable()) menus->ShowBattlePassPurchasePopup();
  CloseWindow();
}
