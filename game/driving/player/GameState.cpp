#include "game/driving/player/GameState.h"

#include "game/driving/player/PlayerInfo.h"

GameStateData::GameStateData(bool showOffer, bool showUpgrade, bool showMissionScreen)
    : showMissionScreen(showMissionScreen),
      showOffer(showOffer),
      showUpgrade(showUpgrade),
      zoneId(PlayerInfo::Instance()->CurrentZoneId()) {}
