#pragma once
#include "game/Game.h"

enum class ResourceType;

// Helpers for popups that sell something small during play.
struct PromptReports {
  static void OpenDiamondShop(const std::string& product);  // also reports that the player can't afford `product`
  // Opens the shop or popup in which the player can get more of this resource. Returns what reports call the shortage,
  // or an empty string if there is no such popup.
  static std::string OpenShopFor(ResourceType kind);
  // Shows an ad, or a message if none can be started. Either handler may run before this returns.
  static void AskForAd(Action<> success, Action<> failure);
  static void ShowNoAdAvailable();
};
