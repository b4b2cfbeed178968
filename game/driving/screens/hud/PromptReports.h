#pragma once
#include "game/Game.h"

enum class ResourceType;

// Helpers for popups that sell something small during play.
struct PromptReports {
  static void OpenDiamondShop(const std::string& product);  // opens the shop for a player who has too few
  // Opens the shop or popup in which the player can get more of this resource. Returns what reports call the shortage,
  // or an empty string if there is no such popup.
  static std::string OpenShopFor(ResourceType kind);
  // Either handler may run before this returns. If no ad can be started, the player is told so.
  static void AskForAd(Action<> success, Action<> failure);
  static void ShowNoAdAvailable();  // says that no ad is available
};
