#pragma once
#include "engine/base/Format.h"
#include "engine/platform/SystemDialog.h"
#include "game/Game.h"

// A text of a system dialog: its tag in the localised texts, and the English one for when there are none yet.
struct DialogText {
  const char *tag, *english;
};

// Tells the player something before any screen of the game exists. `argument` takes the place of {0} in the message.
void ShowNativeDialog(DialogText title, DialogText message, DialogText button, Action<> action = {},
                      const std::string& argument = {});

// The same for an error after which the game cannot go on: its button ends the game.
void ShowCriticalError(DialogText message, const std::string& argument = {});

// The same for a file of the game that is missing or cannot be read.
void ShowDamaged(const std::string& file);
