#include "game/cardgame/matches/StaticRosterDisplay.h"

REGISTER(StaticRosterDisplay)

void StaticRosterDisplay::ManualInitializeWithInfo(const std::vector<const PlayerInfoStatic*>&,
                                                   const std::vector<std::pair<int, std::string>>&) {
  NotBuilt("StaticRosterDisplay::ManualInitializeWithInfo");
}
