#include "game/cards/arenas/ArenaWidgets.h"

#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

REGISTER(ArenaIconDisplay)
REGISTER(ArenaPlayButton)
REGISTER(MiniArenaWindow)

void ArenaIconDisplay::OnEnable() {
  if (!trackPlayerArena) return;
  Subscribe(UserData::OnTrophyChange, &ArenaIconDisplay::UpdateCurrentArenaDisplay);
  UpdateCurrentArenaDisplay();
}

void ArenaIconDisplay::UpdateCurrentArenaDisplay() {
  if (UserData::Instance && Arena::instance)
    SetArena(Arena::instance->GetCurrentArenaLevel(UserData::Instance->TotalTrophies()));
}

void ArenaIconDisplay::SetArena(int arenaId) {
  SetText(arenaLevelText, std::to_string(arenaId + 1));
  if (arenaLevelIcon) arenaLevelIcon->picture = Arena::GetArenaIcon(arenaId);
}

// Leaves the boosts to the PvpModeButton on the same object.
void ArenaPlayButton::OnEnable() { Subscribe(UserData::OnFreemiumChange, &ArenaPlayButton::FreemiumChange); }

void ArenaPlayButton::FreemiumChange(int) {
  if (currentArena) UpdateEntryFee(ArenaInfo(*currentArena));  // a copy, since `currentArena` is set again
}

void ArenaPlayButton::UpdateEntryFee(const ArenaInfo& currentArenaInfo) {
  currentArena = currentArenaInfo;
  const int fee = currentArenaInfo.betAmount, prize = Arena::Prize(fee);
  const bool isFree = fee < 1;
  const bool affordable = UserData::Instance && UserData::Instance->FreemiumCurrency() >= fee;
  ShowPart(entryFee, !isFree);
  if (button) {
    button->aside =
        isFree ? ""
               : fmt::format("<style=D6>{} <sprite=1> {}\n{} <sprite=1> {}</style>",
                             SayTagged("txtArenaStake", "Stake"), fee, SayTagged("txtArenaPrize", "Prize"), prize);
    if (!affordable) button->aside = "<color=#FF5C70>" + button->aside + "</color>";
  }
  if (!entryFee || isFree) return;
  SetText(entryFee, Say("Entry: {0}  <sprite=1>    Prize: {1} <sprite=1>", fee, prize));
  entryFee->colour = affordable ? Colour{1, 1, 1, 1} : Colour{1, 0, 0, 1};
}

void MiniArenaWindow::SetInfo(const ArenaInfo& arenaInfo) {
  const int minCoins = arenaInfo.coinGrantWinMin, maxCoins = arenaInfo.coinGrantWinMax;
  const std::string coins =
      minCoins == maxCoins ? std::to_string(minCoins) : fmt::format("{} - {}", minCoins, maxCoins);
  SetText(coinsPerWinText,
          fmt::format("<sprite=1> {} {}", coins, LocalizationManager::Translate("txtPerWin", "Per Win")));
  SetText(dailyCollectLimitText,
          fmt::format("x{} {}", UserData::maxDailyWinCount, LocalizationManager::Translate("txtDaily", "Daily")));
  SetText(trophyPerWinText, fmt::format("<sprite=trophy> +{}", arenaInfo.trophyWin));
  SetText(trophyPerLoseText, fmt::format("<sprite=trophy> {}", arenaInfo.trophyLose));
}
