#include "game/cards/menus/quests/QuestManager.h"  // up: asks which quests are done, and begins those of a season
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/events/SeasonPass.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/SeasonsLeft.h"
#include "game/shared/save/QvPrefs.h"

namespace {

using StandardUI::Utils::Constants::coopGames, StandardUI::Utils::Constants::coopGamesWithPass;
using StandardUI::Utils::Constants::mostTrophiesKept;

const TimeSpan longestSeason = TimeSpan::Days(31);

// Games that are left from the pass are lost when it ends, and come back with it after a wrong clock.
void LimitCoopGames(int games, int before = 0) {
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  const int left = std::min(std::max(prefs.CoopModeCount(), before), games);
  prefs.SetMaxCoopMode(games);
  prefs.SetCoopModeCount(left);
}

LeftCardSeason NewToPlayer(int season, bool pass = false) {
  return {.season = season, .pass = pass, .dayTimestampTicks = GameClock::UtcNowTicks(), .lastCheckInTicks = -1};
}

// What begins anew with each season. A season that was left keeps it, or a wrong clock would cost it.
template <class Info, class Season, class Take>
void EachSeasonValue(Info& info, Season& season, Take take) {
  take(info.isVip, season.pass);
  take(info.battlePassPoints, season.points);
  take(info.battlePassPointsToday, season.pointsToday);
  take(info.battlePassDayTimestampTicks, season.dayTimestampTicks);
  take(info.battlePassFreeProgress, season.freeProgress);
  take(info.battlePassPremiumProgress, season.premiumProgress);
  take(info.dailyCheckInProgress, season.checkIns);
  take(info.lastDailyCheckInTicks, season.lastCheckInTicks);
}

}  // namespace

// Hearts

void UserData::SetBattlePassPoints(int value, bool useDailyCap, bool allowDecrease) {
  UserDataInfo& info = userDataInfo;
  if (useDailyCap) {
    info.battlePassPointsToday += value - info.battlePassPoints;
    UpdateBattlePassTimeStamp();  // after that, so the first gain of a day is not held against its limit
    info.battlePassDayTimestampTicks = GameClock::UtcNowTicks();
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

// Each day counts its own hearts. The time itself is noted where hearts are gained.
void UserData::UpdateBattlePassTimeStamp() {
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
  (premium ? userDataInfo.battlePassPremiumProgress : userDataInfo.battlePassFreeProgress)
      .push_back(rewardInfo.uniqueID);
  AddReward(rewardInfo, premium);
  SaveUserData(true);
  OnBattlePassChange.Raise();
}

void UserData::UnlockBattlePass(bool unlock) {
  // A pass that is paid on a month's last evening and confirmed after midnight belongs to the new month.
  if (unlock && IsNewSeason()) {
    OnSeasonOver.Raise();
    while (IsNewSeason()) NewSeason();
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
  QvPrefs::SetInt(SeasonPass::celebratedTier, BattlePassTier());
}

void UserData::UnlockNextTier() {
  SetBattlePassPoints(GetBattlePassPoints() + SeasonPass::BattlePassTierLength(), false, false);
}

// The change of seasons

// A player's first season begins without a change of seasons, so it is marked here as properly begun. Without the mark
// it could be taken for an old season, and the player would lose his pass.
void UserData::BeginFirstSeason() {
  UserDataInfo& info = userDataInfo;
  const int season = ProjectControl::GetCurrentSeasonOffset();
  if (season < 1 || !SeasonCalendar::TimeIsTrusted()) return;
  const bool behind = season < info.currentBattlePassSeason;
  if (behind != (info.seasonOfClock > 0)) Store(info.seasonOfClock, behind ? season : 0);
  const bool marked = info.currentBattlePassSeason != 0 && info.lastRolloverFinished != 0;
  if (marked) return;
  if (info.currentBattlePassSeason != 0 && info.currentBattlePassSeason != season) return;  // that season is over
  info.currentBattlePassSeason = info.lastRolloverFinished = season;
  SaveUserData(true);
}

// The season in which the player belongs: that of the clock. If it is earlier than his own, the clock has been ahead,
// and he goes back to the latest season that he has left. But if he played even that one long after today, today's
// clock must be wrong, and he stays where he is. Without such a season his first one may have begun while the clock was
// ahead: he stays there until the clock's season is over.
int UserData::DueSeason() const {
  const UserDataInfo& info = userDataInfo;
  const int season = ProjectControl::GetCurrentSeasonOffset();
  if (season >= info.currentBattlePassSeason) return season;
  if (const std::optional<int> left = SeasonsLeft::Latest(info.seasonsLeft, season)) {
    const DateTime played(SeasonsLeft::Find(info.seasonsLeft, *left)->dayTimestampTicks);
    return played - GameClock::UtcNow() > longestSeason ? info.currentBattlePassSeason : *left;
  }
  return info.seasonOfClock > 0 && info.seasonOfClock < season ? season : info.currentBattlePassSeason;
}

bool UserData::IsNewSeason() const {
  const int season = ProjectControl::GetCurrentSeasonOffset(), own = userDataInfo.currentBattlePassSeason;
  if (own < 1 || season < 1) return false;
  if (!SeasonCalendar::TimeIsTrusted()) return false;  // a wrong clock must not cost the pass that was paid for
  return own == season ? CurrentSeasonProgressIsImprobable() : own != DueSeason();
}

// Progress that nobody can have made since the season began must be that of an older one. A season that was properly
// begun is never doubted, however well the player does.
bool UserData::CurrentSeasonProgressIsImprobable() const {
  const int season = ProjectControl::GetCurrentSeasonOffset();
  if (userDataInfo.lastRolloverFinished == season) return false;
  const DateTime now = GameClock::UtcNow();
  if (int(userDataInfo.dailyCheckInProgress.size()) > now.Day()) return true;

  constexpr int firstDays = 6;
  const int* present = Lookup(userDataInfo.TrophySeasonRecords, season);
  const int* last = Lookup(userDataInfo.TrophySeasonRecords, season - 1);
  if (present && last && *last >= mostTrophiesKept && *last < *present && now.Day() < firstDays) return true;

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
  Give(Purse::Coins, coins);
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "battle_pass_bonus_bank",
                              .type_2 = std::to_string(bonusTiers),
                              .game_mode = std::to_string(coins)});
  return coins;
}

int UserData::CoinsBanked() const {
  const LeftCardSeason* left = SeasonsLeft::Find(userDataInfo.seasonsLeft, userDataInfo.currentBattlePassSeason);
  return left ? left->coinsBanked : 0;
}

int UserData::GetResetTrophies() const { return std::min(TotalTrophies(), mostTrophiesKept); }

int UserData::GetResetTrophies(int& minRewardReset) const {
  minRewardReset = mostTrophiesKept;
  return GetResetTrophies();
}

void UserData::LeaveSeason(int coinsBanked) {
  const UserDataInfo& info = userDataInfo;
  LeftCardSeason left{.season = info.currentBattlePassSeason,
                      .trophies = TotalTrophies(),
                      .trophyRewards = info.trophyRewardsProgress,
                      .coinsBanked = CoinsBanked() + coinsBanked,
                      .coopGames = PlayerPrefsHandler::Instance()->CoopModeCount()};
  EachSeasonValue(info, left, [](const auto& present, auto& kept) { kept = present; });
  SeasonsLeft::Keep(userDataInfo.seasonsLeft, std::move(left));
}

void UserData::EnterSeason(const LeftCardSeason& season) {
  UserDataInfo& info = userDataInfo;
  info.currentBattlePassSeason = info.lastRolloverFinished = season.season;
  info.seasonOfClock = 0;
  EachSeasonValue(info, season, [](auto& present, const auto& kept) { present = kept; });

  PlayerPrefsHandler::Instance()->SetSeenPassUnlockAnim(info.isVip);
  QvPrefs::SetInt(SeasonPass::celebratedTier, BattlePassTier());
  QvPrefs::SetInt(SeasonPass::seenHearts, info.battlePassPoints);
  LimitCoopGames(info.isVip ? coopGamesWithPass : coopGames, season.coopGames);
}

NewSeasonInfo UserData::NewSeason() {
  UserDataInfo& info = userDataInfo;
  const int season = DueSeason(), old = info.currentBattlePassSeason;
  const LeftCardSeason* known = SeasonsLeft::Find(info.seasonsLeft, season);
  LeftCardSeason next = known ? *known : NewToPlayer(season);
  const bool back = known && season < old;
  NewSeasonInfo result{.oldTrophy = TotalTrophies(), .oldSeason = back ? old : season - 1, .newSeason = season};
  StandardModule::PlayerStat::Report("Tutorial Complete", {.counter = "season_change",
                                                           .type = std::to_string(old),
                                                           .type_2 = std::to_string(season),
                                                           .game_mode = info.isVip ? "True" : "False",
                                                           .game_mode_2 = std::to_string(result.oldTrophy)});

  // What lies beyond the pass's last tier is paid while hearts and ownership are still those of the old season.
  result.coinsBanked = RewardBattlePassBonusBank();
  const LeftCardSeason* leftBefore = SeasonsLeft::Find(info.seasonsLeft, old);
  const bool boughtAhead = back && info.isVip && !(leftBefore && leftBefore->pass);
  LeaveSeason(result.coinsBanked);
  if (boughtAhead) {  // the pass is one for the season of the right clock as well, which may be a later one than `next`
    const int now = ProjectControl::GetCurrentSeasonOffset();
    if (now == season)
      next.pass = true;
    else
      SeasonsLeft::Keep(info.seasonsLeft, NewToPlayer(now, true));
  }
  EnterSeason(next);

  // Trophies, and the claimed rewards of the road above the trophies that are kept
  int minRewardReset = 0;
  const int kept = GetResetTrophies(minRewardReset);
  result.newTrophy = std::max(back ? result.oldTrophy : kept, next.trophies);
  if (!back) SetTrophyRecord(result.oldTrophy, season - 1);
  IncrementTrophyCount(result.newTrophy - result.oldTrophy);
  if (!back) ResetReceivedRewards(result.newTrophy, minRewardReset);
  for (const int reward : next.trophyRewards)
    if (!HasReceivedReward(reward)) info.trophyRewardsProgress.push_back(reward);

  if (!back) {
    info.userRecords.NewSeason();
    QuestManager::NewSeason();
  }
  SaveUserData(true);
  OnBattlePassChange.Raise();
  OnVipChange.Raise(info.isVip);
  OnNewSeason.Raise();
  return result;
}
