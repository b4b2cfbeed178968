#pragma once
#include "game/cards/record/ProjectControl.h"

// The noun for what the player collects, "Card" or "Cards", to be put into English texts.
inline std::string CardNoun(bool plural = false) { return ProjectControl::GetCardNoun(true, plural, true); }
