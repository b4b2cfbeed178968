#pragma once
#include "game/save/player/PlayerInfo.h"

// What the last season of the race pass still had for the player.
class SeasonRolloverScreen : public Component {
 public:
  static inline Event<> onPopupDismissed;
  void Init(const std::vector<PlayerInfo::RacePassItemObtained>& obtainedItems, int seasonNumber);
  void PopupDismissed();
  MEMBERS(SeasonRolloverScreen, Component, PopupDismissed)
};
