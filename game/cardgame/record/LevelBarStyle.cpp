/*
 * Registers LevelBarStyle and defines its two methods, which hand their own names to NotBuilt.
 */
#include "game/cardgame/record/LevelBarStyle.h"

REGISTER(LevelBarStyle)

void LevelBarStyle::SetLevel(int) { NotBuilt("LevelBarStyle::SetLevel"); }
// Runs from OnCreate. It leaves playerStyle as it stands, and with the initial 0 the part getters
// give the first entry of a list, or null for an empty one.
void LevelBarStyle::GetPlayerStyle() { NotBuilt("LevelBarStyle::GetPlayerStyle"); }
