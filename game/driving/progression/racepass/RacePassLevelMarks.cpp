#include "game/driving/progression/racepass/RacePassLevelMarks.h"

REGISTER(RacePassLevelProgressDot)
REGISTER(RacePassSeparator)

void RacePassLevelProgressDot::Populate(bool levelReached, int levelNumber) {
  levelObtainedDot->SetActive(levelReached);
  levelNumberText->colour = Theme::ColourNamed(levelReached ? "levelText" : "text");
  levelNumberText->SetWords(std::to_string(levelNumber));
}

void RacePassSeparator::SetStarLevel(int starLevel) { starLevelText->SetWords(std::to_string(starLevel)); }
