#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/windows/Tooltip.h"

// Shows what matches in an arena pay.
class MiniArenaWindow : public Bubble {
 public:
  Ref<Text> coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText;

  void SetInfo(const ArenaInfo& arenaInfo);
  MEMBERS(MiniArenaWindow, Bubble, coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText)
};
