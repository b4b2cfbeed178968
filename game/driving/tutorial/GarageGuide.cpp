#include "game/driving/tutorial/GarageGuide.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"

REGISTER(GarageGuide)

void GarageGuide::Report(const char* guide, int stepDone) {
  Assets::Scripts::PlayerStat::Report("Tutorial Complete",
                                      {.counter = guide,
                                       .type = fmt::format("step_{}_complete", stepDone),
                                       .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
}
