#pragma once
#include "game/Game.h"

enum class ResourceType;

// What the windows that sell a small thing in passing have in common.
struct PromptReports {
  static void LeadToDiamonds(const std::string& product);  // the player has too few
  // Opens what sells or gives more of it. Tells what reports call this; nothing for what can't be had so.
  static std::string LeadToMore(ResourceType kind);
  // Both may run before this returns. When no advertisement begins, the player is told.
  static void AskForAd(Action<> success, Action<> failure);
  static void TellToTryAgain();  // no advertisement can be shown
};
