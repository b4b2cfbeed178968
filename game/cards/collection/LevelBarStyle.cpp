#include "game/cards/collection/LevelBarStyle.h"

#include "game/shared/core/Experiments.h"

REGISTER(LevelBarStyle)

void LevelBarStyle::GetPlayerStyle() {
  playerStyle = ExperimentValue("playerStyle");
  for (size_t i = 0; i < FillBarArr.size(); ++i) {
    ShowPart(FillBarArr[i], int(i) == playerStyle);
    if (!displayLevel && i < levelPlate.size()) ShowPart(levelPlate[i], false);
    if (!displayFill && i < levelProgressBarBar.size()) ShowPart(levelProgressBarBar[i], false);
  }
}

void LevelBarStyle::SetLevel(int level) {
  SetText(LevelText(), fmt::format("{}{}", playerStyle >= 2 ? "Lvl " : "", level));
}
