#pragma once
#include "game/Game.h"

// What the windows that sell a small thing in passing have in common.
struct PromptReports {
  static std::string Car();                                // "12_5": the current car and its level
  static std::string CarAndSkin();                         // and its paint
  static void LeadToDiamonds(const std::string& product);  // the player has too few
  // Both may run before this returns. When no advertisement begins, the player is told.
  static void AskForAd(Action<> success, Action<> failure);
  static void TellToTryAgain();  // no advertisement can be shown
};
