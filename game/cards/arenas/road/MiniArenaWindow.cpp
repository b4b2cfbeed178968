#include "game/cards/arenas/road/MiniArenaWindow.h"

#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

REGISTER(MiniArenaWindow)

void MiniArenaWindow::SetInfo(const ArenaInfo& arenaInfo) {
  const int minCoins = arenaInfo.coinGrantWinMin, maxCoins = arenaInfo.coinGrantWinMax;
  const std::string coins =
      minCoins == maxCoins ? std::to_string(minCoins) : fmt::format("{} - {}", minCoins, maxCoins);
  SetText(coinsPerWinText, fmt::format("<sprite=1> {} {}", coins, SayTagged("txtPerWin", "Per Win")));
  SetText(dailyCollectLimitText, fmt::format("x{} {}", UserData::maxDailyWinCount, SayTagged("txtDaily", "Daily")));
  SetText(trophyPerWinText, fmt::format("<sprite=trophy> +{}", arenaInfo.trophyWin));
  SetText(trophyPerLoseText, fmt::format("<sprite=trophy> {}", arenaInfo.trophyLose));
}
