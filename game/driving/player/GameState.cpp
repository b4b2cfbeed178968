#include "game/driving/player/GameState.h"

#include "game/driving/player/PlayerInfo.h"

int GameStateData::CurrentZone() { return PlayerInfo::Instance()->CurrentZoneId(); }
