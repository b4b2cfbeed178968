#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// The backdrop of a page: shows the player's arena, or another one. content/cards/art/arenas.json describes the
// pictures. Only the visible one is kept in memory.
class ArenaPlace : public Image {
 public:
  static constexpr int playersOwn = -1;
  int arena = playersOwn;  // id of the arena to show
  // Shows the arena of the current match. That is a lower one if the player lacks the coins for their own.
  bool ofMatch = false;
  bool varies = false;  // with `ofMatch`: changes the time of day with each match, and mirrors every second picture

  static std::string_view TimeOfDay();  // "noon", "sunset" or "night"
  // The name of that picture's version for the current time of day, or `name` itself if there is none.
  static std::string WithTimeOfDay(const std::string& name);

  void OnEnable() override { OnUpdate(); }
  void OnUpdate() override;
  void Draw(const Brush& brush) override;
  MEMBERS(ArenaPlace, Image, arena, ofMatch, varies)

 private:
  std::pair<int, int> shown{-1, -1};  // arena id, and match number if `varies` is set (otherwise −1)
};
