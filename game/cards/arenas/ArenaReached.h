#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class MatchCard;

// Fills the screen when the player reaches an arena for the first time: shows its number and name, and the trucks that
// can be won from now on. While it is open, no popups appear. Guides that start with the menu wait for the next visit
// to it.
class ArenaReached : public Component {
 public:
  Ref<Text> number, arenaName, line;
  std::vector<Ref<MatchCard>> trucks;

  static constexpr const char* highestShown = "HighestArenaShown";  // key in QvPrefs
  static void ShowIfNew();
  void OnDestroy() override;
  MEMBERS(ArenaReached, Component, number, arenaName, line, trucks)

 private:
  void Show(int arena);
};
