#include "game/gameplay/GameState.h"

#include "game/save/player/PlayerInfo.h"

GameStateData::GameStateData(bool showOffer, bool showUpgrade, bool showMissionScreen)
    : showMissionScreen(showMissionScreen),
      showOffer(showOffer),
      showUpgrade(showUpgrade),
      zoneId(PlayerInfo::Instance()->CurrentZoneId()) {}
