// The rewards of a match, all paid within one frame: if the game is killed, either all or none are saved.
#include "game/cards/arenas/GameModeBoosts.h"  // up: offers a boost on the same terms as the menu
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/controller/MatchGuidance.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"

namespace {

// The types of chests that a player wins, in order, as numbers of ChestType: 0 picnic, 1 ice, 2 party, 10 giant, 11
// magic. The save data holds the player's index in this list. After the last chest the cycle continues at
// `cycleGoesOnAt`. ChestSlotInfo.cpp defines how long each type takes to open.
constexpr int chestCycle[] = {0, 0, 0,  0, 1, 1, 1, 2,  1, 1, 2, 1, 1, 1, 1,  11, 1, 1, 2, 1,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 2, 1, 1, 1, 1, 2,  1,  1, 1, 1, 2,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 1, 2, 1, 1, 1, 1,  10, 1, 1, 2, 1,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 2, 1, 1, 1, 1, 2,  1,  1, 1, 1, 2,  //
                              1, 1, 2,  1, 1, 1, 1, 11, 1, 1, 2, 1, 1, 1, 1,  2,  1, 1, 2, 1,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 2, 1, 1, 1, 1, 2,  1,  1, 1, 1, 2,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 1, 2, 1, 1, 1, 1,  11, 1, 1, 2, 1,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 2, 1, 1, 1, 1, 2,  1,  1, 1, 1, 2,  //
                              1, 1, 10, 1, 1, 1, 1, 2,  1, 1, 2, 1, 1, 1, 1,  2,  1, 1, 2, 1,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 2, 1, 1, 1, 1, 10, 1,  1, 1, 1, 2,  //
                              1, 1, 2,  1, 1, 1, 1, 11, 1, 1, 2, 1, 1, 1, 1,  2,  1, 1, 2, 1,  //
                              1, 1, 2,  1, 1, 1, 1, 2,  1, 2, 1, 1, 1, 1, 10, 1,  1, 1, 1, 2,  //
                              1, 1, 2,  1};
constexpr int chestsInCycle = int(std::size(chestCycle));
constexpr int cycleGoesOnAt = 4;
static_assert(std::none_of(chestCycle + cycleGoesOnAt, std::end(chestCycle), [](int kind) { return kind == 0; }),
              "picnic chests come only once");
static_assert(chestCycle[0] == 0, "the guide to the first chest waits until it opens, so it has to be a picnic chest");

void ReportGrant(CardReport::Values values) {
  values.counter = "currency_grant";
  values.type = "game_end";
  CardReport::Send("Search", std::move(values));
}

}  // namespace

// Settles each match only once, even if the game is closed while the result is still shown.
GameController::Economy GameController::GameOverEconomyGrant(MatchResult matchResult, int bonusCoinGrant, int arena) {
  if (!underWay) return {};
  underWay = false;
  menuAwaitsResult = true;
  if (QvGameManager* manager = QvGameManager::IfAvailable()) manager->StartConnectionPings();
  if (!UserData::Instance) return {};
  currencyGrant = gemBoost = 0;
  latestGrantedChest = nullptr;
  latestSlotsFull = false;
  if (IsPractice()) {  // it costs and pays nothing, and isn't part of the player's record: only its result is shown
    matchData.result = int(matchResult);
    matchData.trophyDiff = matchData.waveCount = 0;
    return {};
  }

  Economy paid;
  if (matchType == MatchType::SpecialEvent)
    SettleSpecialEvent(matchResult);
  else
    paid = SettleMatch(matchResult, bonusCoinGrant, arena);

  MatchEnded({.type = matchType,
              .result = matchResult,
              .isCustom = IsInCustomMatch(),
              .trophies = UserData::Instance->TotalTrophies() - previousTrophies,
              .coins = currencyGrant,
              .guests = guestsWon,
              .streets = streetsFed});
  return paid;
}

void GameController::SettleSpecialEvent(MatchResult matchResult) {
  UserData::Instance->OnSpecialEventGameOver(EventID(SpecialEventID), matchResult);
  OnSpecialEventGameOver();
  matchData.result = int(matchResult);
  matchData.trophyDiff = 0;  // events have their own rewards
  if (matchResult == MatchResult::Win)
    ReportGrant({.game_mode = fmt::format("0_0_0_0_{}", battlePassPointGrant), .currentLevel = int(matchType)});
}

GameController::Economy GameController::SettleMatch(MatchResult matchResult, int bonusCoinGrant, int arena) {
  UserData& user = *UserData::Instance;
  const bool won = matchResult == MatchResult::Win, boostedWin = won && boosted;
  trophyBoost = boostedWin ? TROPHY_BOOST : 1;
  coinBoost = boostedWin ? COIN_BOOST : 1;
  gemBoost = boostedWin ? GEM_BOOST : 0;
  if (streetsFed > 0) PlayerPrefsHandler::Instance()->SetGoalTarget(user.GoalTarget() + streetsFed);

  if (won || matchResult == MatchResult::Lose) {
    CountResult(won);
    MatchDecided(matchType, matchResult);
  } else {
    RefundStart();
  }
  Economy paid;
  if (won) paid = PayWin(arena);

  QvPrefs::SetInt("NewCardFeature", -1);  // nothing reads these two so far
  QvPrefs::SetInt("NewCardFeatureChance", 0);
  // The second guided match costs nothing, but "returns" a stake on purpose.
  const int stake = won && currentArena ? currentArena->betAmount : 0;
  // SplitCoins() in PostGameUIController.cpp splits this sum up again, to show it to the player.
  paid.coins = stake + coinBoost * (bonusCoinGrant + CalculateGameOverCoinGrant(matchResult));
  if (ThisGuidance().OverrideCoinGain()) paid.coins = ThisGuidance().GetCoinGain();
  // If this is a paid win, DailyWinCount() already includes it.
  currencyGrant = user.DailyWinCount() <= UserData::maxDailyWinCount ? paid.coins : 0;
  if (currencyGrant != 0) user.Give(UserData::Currency::Coins, currencyGrant);
  if (currencyGrant || gemBoost || paid.trophies || battlePassPointGrant)
    ReportGrant(
        {.type_2 = boosted ? "boosted" : "",
         .game_mode = fmt::format("{}_{}_{}_0_{}", currencyGrant, gemBoost, paid.trophies, battlePassPointGrant)});

  matchData.result = int(matchResult);
  matchData.assigned = true;
  matchData.type = int(matchType);
  AppendMatchHistory();  // needs everything set in matchData above
  if (MatchIsCoop(matchType))
    user.CoopGameEnded(ProjectControl::GetCurrentWave() + 1);
  else if (matchResult != MatchResult::None)  // None: the match was cut short, so nobody has lost
    user.GameEnded(won);
  return paid;
}

void GameController::CountResult(bool won) {
  UserData& user = *UserData::Instance;
  if (!won) {
    user.SetLossCount(user.LossCount() + 1);
    if (!IsInCustomMatch() && MatchIsPvP(matchType)) user.SetWinStreak(0);
    return;
  }
  if (boosted) BoostedModes::SetGameModeBoosted(MatchIsCoop(matchType) ? BoostMode::Coop : BoostMode::PVP, false);
  user.SetWinCount(user.WinCount() + 1);
  if (IsInCustomMatch()) return;  // it pays nothing, so it doesn't count as one of the day's paid wins
  user.SetDailyWinCount(user.DailyWinCount() + 1);
  user.SetWinStreak(pregameWinStreak + (IsTutorialMatchtype(matchType) ? 0 : 1));
}

// Pays everything but the coins.
GameController::Economy GameController::PayWin(int arena) {
  UserData& user = *UserData::Instance;
  // Calculated after the streak and the guides have been updated, since both affect the trophies.
  const int gained = CalculateGameOverTrophyDiff(MatchResult::Win) * trophyBoost;
  const int returned = std::abs(gameStartTrophyDeduct);
  user.IncrementTrophyCount(returned, arena);
  user.IncrementTrophyCount(gained, arena);
  matchData.trophyDiff = gained;

  const Arena* arenas = Arena::instance.Get();
  if (arenas && arenas->showTrophyPass && !arenas->showChests && !arenas->showLuckyDrop)
    LogError("Not granting chest because showTrophyPass is true and showChests is false");
  else if (!MatchIsCoop(matchType) && !IsInCustomMatch())
    latestGrantedChest = DetermineAndGrantReward();

  user.Give(UserData::Currency::Gems, gemBoost);
  return {.gems = gemBoost, .trophies = gained + returned};
}

// After a match that was cut short: returns the trophies or the co-op match that an online match took at its start, but
// neither the stake nor the win streak.
void GameController::RefundStart() {
  matchData.trophyDiff = 0;
  if (matchType == MatchType::MultiplayerCoop) {
    Log("Refunding coop ticket due to opponent disconnect");
    PlayerPrefsHandler::Instance()->SetCoopModeCount(PlayerPrefsHandler::Instance()->CoopModeCount() + 1);
  } else if (matchType == MatchType::Multiplayer) {
    Log("Refunding trophies due to opponent disconnect");
    UserData::Instance->IncrementTrophyCount(std::abs(gameStartTrophyDeduct), -1);
  }
}

int GameController::CalculateGameOverCoinGrant(MatchResult matchResult) const {
  if (MatchIsCoop(matchType) || matchResult != MatchResult::Win || IsInCustomMatch() || !currentArena) return 0;
  const int minGrant = currentArena->coinGrantWinMin, maxGrant = currentArena->coinGrantWinMax;
  int tips = 0;
  if (minGrant != 0 && maxGrant != 0)
    tips = minGrant + int(float(maxGrant - minGrant) * Random::ForRewards().Range(0.f, 1.f));
  return tips + ArenaInfo::prizePerStake * currentArena->betAmount;
}

std::shared_ptr<const ChestSlotInfo> GameController::DetermineAndGrantReward() {
  auto* chestSlots = ChestSaveContainer::IfAvailable();
  if (!UserData::Instance || !chestSlots) return nullptr;
  UserData& user = *UserData::Instance;
  int cycleIndex = user.CurrentChest();
  if (cycleIndex < 0 || cycleIndex >= chestsInCycle) cycleIndex = cycleGoesOnAt;
  ChestDue(cycleIndex);
  const int chest = ThisGuidance().OverrideGameWinChest() ? ThisGuidance().GetGameWinChest() : chestCycle[cycleIndex];
  if (chest < 0) return nullptr;  // a guide has queued "no chest"

  const int arenaId = currentArena ? currentArena->id : user.Arena();
  const ChestSlotInfo slot = ChestSaveContainer::CreateChestSlotInfo(ChestType(chest), arenaId);
  if (!chestSlots->CanClaimMoreChests() || !chestSlots->AddChestToChestSlot(slot)) {
    latestSlotsFull = true;
    return nullptr;
  }
  user.SetCurrentChest(cycleIndex + 1);
  return std::make_shared<ChestSlotInfo>(slot);
}

bool GameController::CanBoostAfterwards() const {
  return !boosted && lastBoostedSeed != matchSeed && matchType == MatchType::New &&
         matchData.result == int(MatchResult::Win) && GameModeBoosts::ShouldShowButtonFor(BoostMode::PVP);
}

GameController::PostgameBoost GameController::BoostOfLastMatch() const {
  return {.matchSeed = matchSeed,
          .coins = currencyGrant * (COIN_BOOST - 1),
          .trophies = trophyWin * (TROPHY_BOOST - 1),
          .arena = currentArena ? currentArena->id : -1,
          .match = matchData};
}

void GameController::PostgameBoostGameOverEconomy(const PostgameBoost& boost) {
  if (lastBoostedSeed == boost.matchSeed || !UserData::Instance) return;
  lastBoostedSeed = boost.matchSeed;
  UserData& user = *UserData::Instance;
  user.Give(UserData::Currency::Coins, boost.coins);
  user.Give(UserData::Currency::Gems, GEM_BOOST);
  user.IncrementTrophyCount(boost.trophies, boost.arena);
  user.userDataInfo.userRecords.TrophiesReached(user.TotalTrophies());
  // Otherwise they would count towards the result of a match that has started in the meantime.
  previousTrophies += boost.trophies;
  BoostedAfterwards(boost.coins, boost.trophies);
  ReportGrant(
      {.type_2 = "postgame_boosted", .game_mode = fmt::format("{}_{}_{}_0_0", boost.coins, GEM_BOOST, boost.trophies)});

  MatchData match = boost.match;
  match.trophyDiff += boost.trophies;
  match.playerTrophies += boost.trophies;
  MatchHistoryFile::Replace(boost.match, match);
  if (boost.matchSeed != matchSeed) return;

  // No other match has been set up since, so this result may still be on screen.
  trophyBoost = TROPHY_BOOST;
  coinBoost = COIN_BOOST;
  gemBoost = GEM_BOOST;
  currencyGrant += boost.coins;
  trophyWin += boost.trophies;
}
