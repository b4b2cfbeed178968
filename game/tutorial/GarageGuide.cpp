#include "game/tutorial/GarageGuide.h"

#include "game/analytics/PlayerStat.h"
#include "game/save/player/PlayerInfo.h"

void GarageGuide::Show(const std::vector<Ref<SceneObject>>& pointers, bool shown) {
  for (const auto& pointer : pointers)
    if (pointer) pointer->SetActive(shown);
}

void GarageGuide::Report(const char* guide, int stepDone) {
  Assets::Scripts::PlayerStat::Report("Tutorial Complete",
                                      {.counter = guide,
                                       .type = fmt::format("step_{}_complete", stepDone),
                                       .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
}
