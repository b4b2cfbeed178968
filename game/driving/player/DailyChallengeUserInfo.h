#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace Standardmodules::QvDailyChallenge {

// The player's progress in daily challenges, by date. This game offers none. One that does must also update the times
// and totals below.
struct DailyChallengeUserInfo {
  static constexpr size_t maxSavedDays = 10;
  static constexpr const char* KEY_CLEAR_DC_SAVED_FILE = "ClearedDCSavedFiles";
  struct DCSavedProgress {
    int64_t lastPlayedUTCTicks = 0;  // or when the entry was created
    std::string mappingKeyForCalendarIO, progress;
  };
  using Progress = OrderedMap<std::string, DCSavedProgress>;

  int64_t lastShownDailyChallengeTicks = 0, lastCompletedDailyChallengeTicks = 0;
  int64_t lastCompletedDailyChallengeTicks_NoReset = 0;
  int dailyChallengeWinStreak = 0;
  int64_t lastIncreasedWinStreakTicks = 0;
  bool isPortedToNewStructure = false;
  int gamesCompletedTotal = 0;
  std::optional<OrderedMap<std::string, std::string>> savedDailyChallenges;  // from older versions, until ported
  std::optional<Progress> savedDailyChallengesWithMeta;

  bool IsSavedDailyChallengesNullOrEmpty() const { return GetCount() == 0; }
  // Call this once before storing days in a new object. Calling it again deletes all days.
  void InitSavedDailyChallengeDataStructure() { savedDailyChallengesWithMeta.emplace(); }
  const Progress& GetSavedDailyChallengesEnumerator() const;  // oldest entry first
  bool ContainsDate(const std::string& date) const { return Lookup(date); }
  DCSavedProgress GetValue(const std::string& date) const;
  int GetCount() const { return savedDailyChallengesWithMeta ? int(savedDailyChallengesWithMeta->size()) : 0; }

  // Sets the progress of a day, or adds the day. If there are `maxSavedDays` already and `removeOldestProgress` is set,
  // the new day replaces the one that was played longest ago.
  void AddOrUpdate(const std::string& date, const std::string& mappingKey, const std::string& value,
                   bool removeOldestProgress);
  void UpdateTime(const std::string& date);  // call when the day is played
  void Remove(const std::string& date);
  void CleanUpOldSavedFiles();      // removes all but the last `maxSavedDays`
  void PortToNewDCSaveStructure();  // call once: replaces all days with `savedDailyChallenges`

 private:
  const DCSavedProgress* Lookup(const std::string& date) const;
  void RemoveOldest();
};
FIELDS(DailyChallengeUserInfo::DCSavedProgress, lastPlayedUTCTicks, mappingKeyForCalendarIO, progress)
FIELDS(DailyChallengeUserInfo, lastShownDailyChallengeTicks, lastCompletedDailyChallengeTicks,
       lastCompletedDailyChallengeTicks_NoReset, dailyChallengeWinStreak, lastIncreasedWinStreakTicks,
       isPortedToNewStructure, gamesCompletedTotal, savedDailyChallenges, savedDailyChallengesWithMeta)

// Saves and migrates a DailyChallengeUserInfo.
struct DailyChallengeSaveInfoHandler {
  static constexpr const char *File = "dcdata", *Key = "UserInfo";

  static void Save(const DailyChallengeUserInfo& data);  // fails until the save files are loaded

  // Moves the content of an older version's file to today's save file, and returns it. With `checkForLegacySave`, first
  // does the same with an even older file, but doesn't return its content.
  static std::optional<DailyChallengeUserInfo> LoadPreSept2024Save(bool checkForLegacySave);
};

}  // namespace Standardmodules::QvDailyChallenge

using Standardmodules::QvDailyChallenge::DailyChallengeSaveInfoHandler;
using Standardmodules::QvDailyChallenge::DailyChallengeUserInfo;
