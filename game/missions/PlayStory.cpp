// A step for scripts that play the game:
//   story 5                     what comes before this story of the first zone is done; before the map is opened
#include "engine/play/PlayScript.h"
#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"

namespace {

const PlayVerb storyVerb("story", [](PlayStep& step) {
  const bool ready = PlayerInfo::Available() && PlayerInfo::Instance()->userData;
  if (!step.OrGiveUp(ready)) return false;
  const int wanted = std::stoi(step.Need(1));
  PlayerInfo::Instance()->userData->gameProgress.Change([wanted](GameProgressData& progress) {
    constexpr int story = int(MissionMarkerType::Story);
    while (progress.GetMissionProgress(0, story) < wanted - 1) progress.MissionComplete(0, story);
  });
  return true;
});

}  // namespace
