// What a push message grants.
#include "game/gameplay/GameplayManager.h"

void GameplayManager::CheckForFCMGrant() { NotBuilt("GameplayManager::CheckForFCMGrant"); }
void GameplayManager::OnOkFCMGrantPopupButton() { NotBuilt("GameplayManager::OnOkFCMGrantPopupButton"); }
