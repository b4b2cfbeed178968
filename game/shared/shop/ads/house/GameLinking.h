#pragma once
#include "game/Game.h"

// Another of our games, which is promoted here. AndroidStore opens the store app, GPlayStoreLink the store's web page.
struct GameLink {
  std::string AppName, AppleId, IOSAppDeepLinkId;
  int ListIndex = 0;
  std::string AndroidStore, GPlayStoreLink, IOSStore;
};

// Opens the store pages of our other games. There are none at present, so the links do nothing.
class GameLinking : public Component {
 public:
  enum class Games { First, Second, Third, Fourth, Fifth, Sixth, Seventh };
  static inline std::map<Games, GameLink> AppDict;
  static inline bool iOSPopupOpen = false;  // a store page is open over the game

  static void ToGame(Games game, const std::string& adType);
  static void Track(const std::string& app, bool installed, const std::string& adType);
  static void HandleTouch(float x, float y);  // pixels; only logs so far

  void OpenFirst() { ToGame(Games::First, "xpromo"); }
  void OpenSecond() { ToGame(Games::Second, "xpromo"); }
  void OpenThird() { ToGame(Games::Third, "xpromo"); }
  void OpenFourth() { ToGame(Games::Fourth, "xpromo"); }
  void OnBack() { object->SetActive(false); }
  MEMBERS(GameLinking, Component, OpenFirst, OpenSecond, OpenThird, OpenFourth, OnBack)
};
