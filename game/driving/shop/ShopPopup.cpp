#include "game/driving/shop/ShopPopup.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/TutorialManager.h"

REGISTER(ShopPopup)

void ShopPopup::OpenShop(UIState oldState) {
  if (oldState != UIState::CURRENCY_SHOP) previousState = oldState;
  object->SetActive(true);
}

void ShopPopup::CloseShop() {
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->currentUIState = previousState;
  object->SetActive(false);
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (game && game->tutorialManager && !GameplayManager::IsTutorialShown())
    game->tutorialManager->SetActiveOnScreenText(true);  // SwitchToMoneyPurchase() has hidden it
}
