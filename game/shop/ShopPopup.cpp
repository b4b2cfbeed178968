#include "game/shop/ShopPopup.h"

#include "game/gameplay/GameplayManager.h"
#include "game/screens/CanvasManager.h"
#include "game/tutorial/TutorialManager.h"

REGISTER(ShopPopup)

void ShopPopup::OpenShop(UIState oldState) {
  if (oldState != UIState::CURRENCY_SHOP) previousState = oldState;
  object->SetActive(true);
}

void ShopPopup::CloseShop() {
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->currentUIState = previousState;
  object->SetActive(false);
  const GameplayManager* game = GameplayManager::IfAvailable();  // whose first steps had to be silent meanwhile
  if (game && game->tutorialManager && !GameplayManager::IsTutorialShown())
    game->tutorialManager->SetActiveOnScreenText(true);
}
