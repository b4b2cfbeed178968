#include "game/cards/menus/quests/QuestManager.h"  // up: asks which quests are done, and starts those of a new season
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/events/SeasonPass.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/OtherSeasons.h"
#include "game/shared/save/QvPrefs.h"

namespace {

using StandardUI::Utils::Constants::coopGames, StandardUI::Utils::Constants::coopGamesWithPass;
using StandardUI::Utils::Constants::maxTrophiesKept;

const TimeSpan longestSeason = TimeSpan::Days(31);

// Limits the co-op matches per day. A player who returns to a season gets back those left there (`leftBefore`).
void LimitCoopGames(int perDay, int leftBefore = 0) {
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  const int left = std::min(std::max(prefs.CoopModeCount(), leftBefore), perDay);
  prefs.SetMaxCoopMode(perDay);
  prefs.SetCoopModeCount(left);
}

LeftCardSeason NewSeasonRecord(int season, bool pass = false) {
  return {.season = season, .pass = pass, .dayTimestampTicks = GameClock::UtcNowTicks(), .lastCheckInTicks = -1};
}

// Visits the values that start again with each season. Those of a season that the player leaves are kept.
template <class Info, class Season, class Take>
void ForEachSeasonValue(Info& info, Season& season, Take copy) {
  copy(info.isVip, season.pass);
  copy(info.battlePassPoints, season.points);
  copy(info.battlePassPointsToday, season.pointsToday);
  copy(info.battlePassDayTimestampTicks, season.dayTimestampTicks);
  copy(info.battlePassFreeProgress, season.freeProgress);
  copy(info.battlePassPremiumProgress, season.premiumProgress);
  copy(info.dailyCheckInProgress, season.checkIns);
  copy(info.lastDailyCheckInTicks, season.lastCheckInTicks);
}

// Whether the player has bought the pass of the current season since they last left it.
bool IsPassNew(const UserDataInfo& info) {
  const LeftCardSeason* earlier = OtherSeasons::Find(info.seasonsLeft, info.currentBattlePassSeason);
  return info.isVip && !(earlier && earlier->pass);
}

// A pass that was bought while the clock was ahead also counts for today's season, which may be later than `next`.
void KeepPassForToday(UserDataInfo& info, LeftCardSeason& next) {
  const int today = ProjectControl::GetCurrentSeasonOffset();
  if (today == next.season)
    next.pass = true;
  else
    OtherSeasons::Keep(info.seasonsLeft, NewSeasonRecord(today, true));
}

}  // namespace

// Hearts, the points of the season pass

void UserData::SetBattlePassPoints(int value, bool useDailyCap, bool allowDecrease) {
  UserDataInfo& info = userDataInfo;
  if (useDailyCap) {
    info.battlePassPointsToday += value - info.battlePassPoints;
    UpdateBattlePassTimeStamp();  // only now, so that the first gain of a day doesn't count towards its limit
    if (GameClock::IsTrusted()) info.battlePassDayTimestampTicks = GameClock::UtcNowTicks();
    const int limit = SeasonPass::BattlePassDailyLimit();
    if (limit > 0 && info.battlePassPointsToday > limit && !info.isVip) {
      value -= info.battlePassPointsToday - limit;
      info.battlePassPointsToday = limit;
    }
  }
  if (!allowDecrease) value = std::max(value, info.battlePassPoints);
  Store(info.battlePassPoints, std::max(value, 0), OnBattlePassChange);
}

int UserData::BattlePassTier() const {
  const int length = SeasonPass::BattlePassTierLength();
  return length == 0 ? 0 : userDataInfo.battlePassPoints / length;
}

int UserData::BattlePassCurrentTierPoints() const {
  const int length = SeasonPass::BattlePassTierLength();
  return length == 0 ? userDataInfo.battlePassPoints : userDataInfo.battlePassPoints % length;
}

int UserData::HeartsLeftToday() const {
  const int limit = SeasonPass::BattlePassDailyLimit();
  if (userDataInfo.isVip || limit <= 0) return std::numeric_limits<int>::max();
  return std::max(limit - userDataInfo.battlePassPointsToday, 0);
}

// Resets the count on a new day. The timestamp itself is set when hearts are gained.
void UserData::UpdateBattlePassTimeStamp() {
  if (!GameClock::IsTrusted()) return;
  const DateTime last(userDataInfo.battlePassDayTimestampTicks), now = GameClock::UtcNow();
  if (last.Day() == now.Day() && last.Month() == now.Month()) return;
  if (userDataInfo.battlePassPointsToday == 0) return;
  userDataInfo.battlePassPointsToday = 0;
  SaveUserData(false);
}

// The pass and its rewards

bool UserData::HasReceivedBattlePassReward(int uniqueID, bool premium) const {
  const std::vector<int>& claimed =
      premium ? userDataInfo.battlePassPremiumProgress : userDataInfo.battlePassFreeProgress;
  return Contains(claimed, uniqueID);
}

void UserData::RequestBattlePassReward(const BattlePassRewardInfo& rewardInfo, bool premium) {
  if (HasReceivedBattlePassReward(rewardInfo.uniqueID, premium)) return;
  if (!ConnectionCheck() || !CanAddReward(rewardInfo)) return;
  std::vector<int>& claimed = premium ? userDataInfo.battlePassPremiumProgress : userDataInfo.battlePassFreeProgress;
  claimed.push_back(rewardInfo.uniqueID);
  AddReward(rewardInfo, premium);
  SaveUserData(true);
  OnBattlePassChange.Raise();
}

void UserData::UnlockBattlePass(bool unlock) {
  // A pass that is bought just before the end of a month, but confirmed after midnight, belongs to the new month.
  if (unlock && IsNewSeason()) {
    OnSeasonOver.Raise();
    while (IsNewSeason()) NewSeason();  // if the menu isn't open
  }
  userDataInfo.isVip = unlock;
  LimitCoopGames(unlock ? coopGamesWithPass : coopGames);
  if (unlock)
    UpdateBattlePassOnFirebaseMonitoringDb();
  else
    PlayerPrefsHandler::Instance()->SetSeenPassUnlockAnim(false);
  OnVipChange.Raise(unlock);
  SaveUserData(true);
  OnBattlePassChange.Raise();
}

void UserData::UnlockPlusTiers() {
  const int points = SeasonPass::BattlePassTierLength() * SeasonPass::BattlePassPlusTiers();
  SetBattlePassPoints(GetBattlePassPoints() + points, false, false);
  QvPrefs::SetInt(SeasonPass::celebratedTier, BattlePassTier());  // the pass is celebrated instead
}

void UserData::UnlockNextTier() {
  SetBattlePassPoints(GetBattlePassPoints() + SeasonPass::BattlePassTierLength(), false, false);
}

// The change of seasons

// A player's first season starts without a change of season, so mark it here as properly started. Otherwise it could be
// mistaken for an old season, and the player would lose the pass.
void UserData::BeginFirstSeason() {
  UserDataInfo& info = userDataInfo;
  const int clockSeason = ProjectControl::GetCurrentSeasonOffset(), playersSeason = info.currentBattlePassSeason;
  if (clockSeason < 1 || !SeasonCalendar::TimeIsTrusted()) return;
  // For TargetSeason(): remember the clock's season when it first falls behind.
  const bool isBehind = clockSeason < playersSeason, wasBehind = info.seasonOfClock > 0;
  if (isBehind != wasBehind) Store(info.seasonOfClock, isBehind ? clockSeason : 0);
  const bool isFirst = playersSeason == 0 || (playersSeason == clockSeason && info.lastRolloverFinished == 0);
  if (!isFirst) return;
  info.currentBattlePassSeason = info.lastRolloverFinished = clockSeason;
  SaveUserData(true);
}

// The season that the player should be in: normally that of the clock. If that season is earlier than the player's own,
// either the clock was ahead before, or it is wrong now.
int UserData::TargetSeason() const {
  const UserDataInfo& info = userDataInfo;
  const int clockSeason = ProjectControl::GetCurrentSeasonOffset(), playersSeason = info.currentBattlePassSeason;
  if (clockSeason >= playersSeason) return clockSeason;
  const std::optional<int> left = OtherSeasons::Latest(info.seasonsLeft, clockSeason);
  // A first season that started while the clock was ahead ends with the season to which the clock was set back.
  const bool isFirstOver = info.seasonOfClock > 0 && info.seasonOfClock < clockSeason;
  if (!left) return isFirstOver ? clockSeason : playersSeason;
  // Return to the latest season that the player has left. If they played it long after today, the clock is wrong now.
  const DateTime lastPlayed(OtherSeasons::Find(info.seasonsLeft, *left)->dayTimestampTicks);
  const bool isClockWrong = lastPlayed - GameClock::UtcNow() > longestSeason;
  return isClockWrong ? playersSeason : *left;
}

bool UserData::IsNewSeason() const {
  const int clockSeason = ProjectControl::GetCurrentSeasonOffset();
  const int playersSeason = userDataInfo.currentBattlePassSeason;
  if (playersSeason < 1 || clockSeason < 1) return false;
  // A wrong clock must not cost players a pass that they have paid for.
  if (!SeasonCalendar::TimeIsTrusted()) return false;
  return playersSeason == clockSeason ? CurrentSeasonProgressIsImprobable() : playersSeason != TargetSeason();
}

// Progress that is impossible this early in the season must belong to an older one. A season that started properly is
// never questioned.
bool UserData::CurrentSeasonProgressIsImprobable() const {
  const int season = ProjectControl::GetCurrentSeasonOffset();
  if (userDataInfo.lastRolloverFinished == season) return false;
  const DateTime now = GameClock::UtcNow();
  if (int(userDataInfo.dailyCheckInProgress.size()) > now.Day()) return true;

  // Players start with at most `maxTrophiesKept`, so in the first days they can't beat a higher record.
  constexpr int firstDays = 6;
  const int* record = Lookup(userDataInfo.TrophySeasonRecords, season);
  const int* previous = Lookup(userDataInfo.TrophySeasonRecords, season - 1);
  if (now.Day() < firstDays && record && previous && *previous >= maxTrophiesKept && *record > *previous) return true;

  return std::ranges::any_of(QuestManager::CompletedCategories(),
                             [&](QuestCategory category) { return IsImpossibleQuestWeek(now, category); });
}

bool UserData::IsImpossibleQuestWeek(DateTime now, QuestCategory category) {
  constexpr int secondWeek = 8, thirdWeek = 15;  // days of the month: quests may be done a week early
  if (category == QuestCategory::WeekFour) return now.Day() < thirdWeek;
  return category == QuestCategory::WeekThree && now.Day() < secondWeek;
}

int UserData::RewardBattlePassBonusBank() {
  if (!IsBattlePassUnlocked()) return 0;
  const int bonusTiers = std::max(0, BattlePassTier() - SeasonPass::BattlePassTierCount());
  const int coins = SeasonPass::BankedCoins();
  Give(Currency::Coins, coins);
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "battle_pass_bonus_bank",
                              .type_2 = std::to_string(bonusTiers),
                              .game_mode = std::to_string(coins)});
  return coins;
}

int UserData::CoinsBanked() const {
  const LeftCardSeason* left = OtherSeasons::Find(userDataInfo.seasonsLeft, userDataInfo.currentBattlePassSeason);
  return left ? left->coinsBanked : 0;
}

int UserData::GetResetTrophies() const { return std::min(TotalTrophies(), maxTrophiesKept); }

int UserData::GetResetTrophies(int& minRewardReset) const {
  minRewardReset = maxTrophiesKept;
  return GetResetTrophies();
}

void UserData::LeaveSeason(int coinsBanked) {
  const UserDataInfo& info = userDataInfo;
  LeftCardSeason left{.season = info.currentBattlePassSeason,
                      .trophies = TotalTrophies(),
                      .trophyRewards = info.trophyRewardsProgress,
                      .coinsBanked = CoinsBanked() + coinsBanked,
                      .coopGames = PlayerPrefsHandler::Instance()->CoopModeCount()};
  ForEachSeasonValue(info, left, [](const auto& present, auto& kept) { kept = present; });
  OtherSeasons::Keep(userDataInfo.seasonsLeft, std::move(left));
}

void UserData::EnterSeason(const LeftCardSeason& season) {
  UserDataInfo& info = userDataInfo;
  info.currentBattlePassSeason = info.lastRolloverFinished = season.season;
  info.seasonOfClock = 0;
  ForEachSeasonValue(info, season, [](auto& present, const auto& kept) { present = kept; });

  PlayerPrefsHandler::Instance()->SetSeenPassUnlockAnim(info.isVip);
  QvPrefs::SetInt(SeasonPass::celebratedTier, BattlePassTier());
  QvPrefs::SetInt(SeasonPass::seenHearts, info.battlePassPoints);
  LimitCoopGames(info.isVip ? coopGamesWithPass : coopGames, season.coopGames);
}

// Sets the trophies and the claimed rewards of the trophy road for the new season. Returns the new total of trophies.
int UserData::CarryOverTrophies(const LeftCardSeason& next, bool goesBack) {
  const int before = TotalTrophies();
  int minRewardReset = 0;
  const int kept = GetResetTrophies(minRewardReset);
  const int after = std::max(goesBack ? before : kept, next.trophies);
  if (!goesBack) SetTrophyRecord(before, next.season - 1);
  IncrementTrophyCount(after - before);
  if (!goesBack) ResetReceivedRewards(after, minRewardReset);
  for (const int reward : next.trophyRewards)
    if (!HasReceivedReward(reward)) userDataInfo.trophyRewardsProgress.push_back(reward);
  return after;
}

NewSeasonInfo UserData::NewSeason() {
  UserDataInfo& info = userDataInfo;
  const int season = TargetSeason(), old = info.currentBattlePassSeason;
  const LeftCardSeason* known = OtherSeasons::Find(info.seasonsLeft, season);  // if the player was there before
  const bool goesBack = known && season < old;
  LeftCardSeason next = known ? *known : NewSeasonRecord(season);
  NewSeasonInfo result{.oldTrophy = TotalTrophies(), .oldSeason = goesBack ? old : season - 1, .newSeason = season};
  StandardModule::PlayerStat::Report("Tutorial Complete", {.counter = "season_change",
                                                           .type = std::to_string(old),
                                                           .type_2 = std::to_string(season),
                                                           .game_mode = info.isVip ? "True" : "False",
                                                           .game_mode_2 = std::to_string(result.oldTrophy)});

  // Pay for the tiers beyond the last one now, while the hearts and the pass are still those of the old season.
  result.coinsBanked = RewardBattlePassBonusBank();
  const bool passBoughtAhead = goesBack && IsPassNew(info);
  LeaveSeason(result.coinsBanked);
  if (passBoughtAhead) KeepPassForToday(info, next);
  EnterSeason(next);
  result.newTrophy = CarryOverTrophies(next, goesBack);
  if (!goesBack) {
    info.userRecords.NewSeason();
    QuestManager::NewSeason();
  }
  SaveUserData(true);
  OnBattlePassChange.Raise();
  OnVipChange.Raise(info.isVip);
  OnNewSeason.Raise();
  return result;
}
