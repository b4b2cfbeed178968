#include "game/gameplay/GameplayManager.h"

#include "game/save/player/PlayerInfo.h"

REGISTER(GameplayManager)

bool GameplayManager::IsTutorialShown() {
  return PlayerInfo::Available() && PlayerInfo::Instance()->PlayerTutorialLevel() >= 5;
}
