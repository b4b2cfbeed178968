#include "game/cardgame/record/LevelBarStyle.h"

REGISTER(LevelBarStyle)

void LevelBarStyle::SetLevel(int) { NotBuilt("LevelBarStyle::SetLevel"); }
