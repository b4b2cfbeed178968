#pragma once
#include "game/cardgame/record/LevelBarStyle.h"
#include "game/cardgame/record/PlayerInfoStatic.h"

// The cards of a player, to be looked at only.
class StaticRosterDisplay : public Component {
 public:
  struct StaticPlayerCard {
    Ref<LevelBarStyle> barStyle;
  };
  std::vector<StaticPlayerCard> staticPlayerCards;  // that are shown

  // A pair gives the card of that id a text.
  void ManualInitializeWithInfo(const std::vector<const PlayerInfoStatic*>& cards,
                                const std::vector<std::pair<int, std::string>>& labels);
  MEMBERS(StaticRosterDisplay, Component)
};
