/*
 * Holds the members of GameController that have to do with guidance, overlays and the rating
 * dialog. Each passes its name to NotBuilt and changes no field, so setting a chest state does not
 * lead on to OnChestFtueStateChanged. The coroutines end without waiting for a frame of their own.
 */
#include "engine/interface/Rect.h"
#include "game/cardgame/matches/GameController.h"

bool GameController::GuidesFirstChest() {
  NotBuilt("GameController::GuidesFirstChest");
  // False, so a caller that asks goes on as if no guide were under way.
  return {};
}
Routine GameController::CheckForTutorial(int) {
  NotBuilt("GameController::CheckForTutorial");
  // Without a co_return the body would be a plain function and would have to return a Routine
  // object itself.
  co_return;
}
void GameController::InitTutorialOne(bool) { NotBuilt("GameController::InitTutorialOne"); }
void GameController::SetChestFTUECurrentState(ChestFTUEState) { NotBuilt("GameController::SetChestFTUECurrentState"); }
void GameController::OnChestFtueStateChanged() { NotBuilt("GameController::OnChestFtueStateChanged"); }
Routine GameController::ShowChestOverlay() {
  NotBuilt("GameController::ShowChestOverlay");
  co_return;
}
Routine GameController::ShowUpgradeOverlay() {
  NotBuilt("GameController::ShowUpgradeOverlay");
  co_return;
}
Routine GameController::ShowInventoryOverlay() {
  NotBuilt("GameController::ShowInventoryOverlay");
  co_return;
}
void GameController::ShowFtueOverlay(Ref<Rect>, float) { NotBuilt("GameController::ShowFtueOverlay"); }
vec2 GameController::switchToRectTransform(const Rect&, const Rect&) {
  NotBuilt("GameController::switchToRectTransform");
  return {};
}
void GameController::ShowRateDialog(bool) { NotBuilt("GameController::ShowRateDialog"); }
void GameController::StartGoogleReview() { NotBuilt("GameController::StartGoogleReview"); }
