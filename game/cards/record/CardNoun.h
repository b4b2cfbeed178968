#pragma once
#include "game/cards/record/ProjectControl.h"

// "Card" or "Cards" in the player's language, for use in texts.
inline std::string CardNoun(bool plural = false) {
  return ProjectControl::GetCardNoun(/*capitalized*/ true, plural, /*getLocalized*/ true);
}
