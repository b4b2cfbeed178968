#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// Lies behind a page and shows where the player has got to: the place of his arena, which content/cards/art/arenas.json
// describes. Only the one that is seen is in memory.
class ArenaPlace : public Image {
 public:
  static constexpr int playersOwn = -1;
  int arena = playersOwn;  // of which the place is shown
  bool ofMatch = false;    // of the match: who lacks the coins for his own arena plays in one before it
  bool varies = false;     // each match has its time of day, and is seen from one side or the other

  static std::string_view HourOfMatch();  // "noon", "sunset" or "night"
  // That picture as it looks at this hour, where content has one.
  static std::string AtHourOfMatch(const std::string& name);

  void OnEnable() override { OnUpdate(); }
  void OnUpdate() override;
  void Draw(const Brush& brush) override;
  MEMBERS(ArenaPlace, Image, arena, ofMatch, varies)

 private:
  std::pair<int, int> shown{-1, -1};  // the arena, and which match if that matters
};
