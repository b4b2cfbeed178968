// What the guides light up, point at and lock.
#include "game/cardgame/menus/StandardUIController.h"

void StandardUIController::HighlightUIElement(bool, vec3, vec2, bool) {
  NotBuilt("StandardUIController::HighlightUIElement");
}
void StandardUIController::HighlightUIElement(bool, Rect*, vec2, vec2, bool) {
  NotBuilt("StandardUIController::HighlightUIElement");
}
void StandardUIController::HighlightPVPButton(bool) { NotBuilt("StandardUIController::HighlightPVPButton"); }
void StandardUIController::HighlightCoopChestButton(bool) {
  NotBuilt("StandardUIController::HighlightCoopChestButton");
}
void StandardUIController::HighlightCoopButton(bool) { NotBuilt("StandardUIController::HighlightCoopButton"); }
void StandardUIController::HighlightTrophyRoad(bool) { NotBuilt("StandardUIController::HighlightTrophyRoad"); }
void StandardUIController::HighlightChestSlot(bool) { NotBuilt("StandardUIController::HighlightChestSlot"); }
void StandardUIController::HighlightQuests(bool) { NotBuilt("StandardUIController::HighlightQuests"); }
void StandardUIController::HighlightRect(Rect*, bool) { NotBuilt("StandardUIController::HighlightRect"); }
void StandardUIController::HighlightTransform(Transform*, bool) {
  NotBuilt("StandardUIController::HighlightTransform");
}
void StandardUIController::HighlightArenaRoad(bool, float, float, float, float) {
  NotBuilt("StandardUIController::HighlightArenaRoad");
}
void StandardUIController::HighlightArenaRoadReward(const std::string&, float, float, float, float) {
  NotBuilt("StandardUIController::HighlightArenaRoadReward");
}
void StandardUIController::HighlightMainMenuSlot(bool) { NotBuilt("StandardUIController::HighlightMainMenuSlot"); }
void StandardUIController::EndHighlights() { NotBuilt("StandardUIController::EndHighlights"); }
void StandardUIController::SetActiveUpgradeFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveUpgradeFingerPoint");
}
void StandardUIController::SetActiveHomeFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveHomeFingerPoint");
}
void StandardUIController::SetActiveTrophyFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveTrophyFingerPoint");
}
void StandardUIController::SetActiveCoopChestFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveCoopChestFingerPoint");
}
void StandardUIController::SetActivePlayFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActivePlayFingerPoint");
}
void StandardUIController::SetActiveCoopFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveCoopFingerPoint");
}
void StandardUIController::SetActiveEventsFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveEventsFingerPoint");
}
void StandardUIController::SetActiveChestFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveChestFingerPoint");
}
void StandardUIController::SetActiveQuestFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveQuestFingerPoint");
}
void StandardUIController::SetActiveShopFingerPoint(bool) {
  NotBuilt("StandardUIController::SetActiveShopFingerPoint");
}
void StandardUIController::SetActiveRosterFingerPoint(bool, vec3) {
  NotBuilt("StandardUIController::SetActiveRosterFingerPoint");
}
void StandardUIController::SetRosterFingerPointParent(SceneObject*) {
  NotBuilt("StandardUIController::SetRosterFingerPointParent");
}
void StandardUIController::SetActiveChestFtueAcceptRewardPanel(bool) {
  NotBuilt("StandardUIController::SetActiveChestFtueAcceptRewardPanel");
}
void StandardUIController::SetActiveUpgradeFtueAcceptPanel(bool) {
  NotBuilt("StandardUIController::SetActiveUpgradeFtueAcceptPanel");
}
void StandardUIController::SetActiveEquippedFtueAcceptPanel(bool) {
  NotBuilt("StandardUIController::SetActiveEquippedFtueAcceptPanel");
}
void StandardUIController::LockNavBarButtons(int) { NotBuilt("StandardUIController::LockNavBarButtons"); }
void StandardUIController::UnlockNavBarButtons() { NotBuilt("StandardUIController::UnlockNavBarButtons"); }
void StandardUIController::SetCoopBattleButtonActive(bool) {
  NotBuilt("StandardUIController::SetCoopBattleButtonActive");
}
void StandardUIController::SetFreeButtonsActive(bool) { NotBuilt("StandardUIController::SetFreeButtonsActive"); }
void StandardUIController::SetArenaDisplayActive(bool) { NotBuilt("StandardUIController::SetArenaDisplayActive"); }
void StandardUIController::SetQuestButtonActive(bool) { NotBuilt("StandardUIController::SetQuestButtonActive"); }
void StandardUIController::ControlMainMenuTopBar(bool) { NotBuilt("StandardUIController::ControlMainMenuTopBar"); }
void StandardUIController::SetTutorialBarProgress(float, float, const std::string&, const std::string&) {
  NotBuilt("StandardUIController::SetTutorialBarProgress");
}
