#pragma once
#include "game/cardgame/matches/ProjectControl.h"

// What the player collects, "Card" or "Cards", for English texts that hold it.
inline std::string CardNoun(bool plural = false) { return ProjectControl::GetCardNoun(true, plural, true); }
