#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class MatchCard;

// Fills the screen when trophies have led the player into an arena for the first time: its name, its place, and the
// trucks that can be won from now on. While it is open nothing else greets him, and no guide begins in that menu.
class ArenaReached : public Component {
 public:
  Ref<Text> number, arenaName, line;
  std::vector<Ref<MatchCard>> trucks;

  static constexpr const char* highestShown = "HighestArenaShown";  // a preference
  static void ShowIfNew();
  void OnDestroy() override;
  MEMBERS(ArenaReached, Component, number, arenaName, line, trucks)

 private:
  void Show(int arena);
};
