#pragma once
#include "engine/base/Format.h"
#include "engine/platform/SystemDialog.h"
#include "game/Game.h"

// A text of a system dialog. The English one is used if there are no localised texts yet.
struct DialogText {
  const char *tag, *english;
};

// Shows a message, even if no screen exists yet. `argument` replaces {0} in the message.
void ShowNativeDialog(DialogText title, DialogText message, DialogText button, Action<> action = {},
                      const std::string& argument = {});

// The same for errors that the game can't recover from. The button quits the game.
void ShowCriticalError(DialogText message, const std::string& argument = {});

// The same for a file of the game that is missing or can't be read.
void ShowDamaged(const std::string& file);
