#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace Standardmodules::QvDailyChallenge {

// What a player has done in the daily challenges. The game that plays them keeps the totals; this record keeps how far
// he has come on each day, by the key of its date.
struct DailyChallengeUserInfo {
  static constexpr size_t daysKept = 10;
  static constexpr const char* KEY_CLEAR_DC_SAVED_FILE = "ClearedDCSavedFiles";
  struct DCSavedProgress {
    int64_t lastPlayedUTCTicks = 0;  // or when it was made
    std::string mappingKeyForCalendarIO, progress;
  };
  using Progress = OrderedMap<std::string, DCSavedProgress>;

  int64_t lastShownDailyChallengeTicks = 0, lastCompletedDailyChallengeTicks = 0;
  int64_t lastCompletedDailyChallengeTicks_NoReset = 0;
  int dailyChallengeWinStreak = 0;
  int64_t lastIncreasedWinStreakTicks = 0;
  bool isPortedToNewStructure = false;
  int gamesCompletedTotal = 0;
  std::optional<OrderedMap<std::string, std::string>> savedDailyChallenges;  // of older versions; none once ported
  std::optional<Progress> savedDailyChallengesWithMeta;

  bool IsSavedDailyChallengesNullOrEmpty() const { return GetCount() == 0; }
  // A new record keeps no day before this. Called again, it forgets all of them.
  void InitSavedDailyChallengeDataStructure() { savedDailyChallengesWithMeta.emplace(); }
  const Progress& GetSavedDailyChallengesEnumerator() const;  // oldest entry first
  bool ContainsDate(const std::string& date) const { return Lookup(date); }
  DCSavedProgress GetValue(const std::string& date) const;
  int GetCount() const { return savedDailyChallengesWithMeta ? int(savedDailyChallengesWithMeta->size()) : 0; }

  // A day that is known gets new progress and keeps the rest. With `removeOldestProgress` no more than `daysKept` stay.
  void AddOrUpdate(const std::string& date, const std::string& mappingKey, const std::string& value,
                   bool removeOldestProgress);
  void UpdateTime(const std::string& date);  // it is being played
  void Remove(const std::string& date);
  void CleanUpOldSavedFiles();      // all but the last `daysKept`
  void PortToNewDCSaveStructure();  // once: `savedDailyChallenges` takes the place of all days

 private:
  const DCSavedProgress* Lookup(const std::string& date) const;
  void RemoveOldest();
};
FIELDS(DailyChallengeUserInfo::DCSavedProgress, lastPlayedUTCTicks, mappingKeyForCalendarIO, progress)
FIELDS(DailyChallengeUserInfo, lastShownDailyChallengeTicks, lastCompletedDailyChallengeTicks,
       lastCompletedDailyChallengeTicks_NoReset, dailyChallengeWinStreak, lastIncreasedWinStreakTicks,
       isPortedToNewStructure, gamesCompletedTotal, savedDailyChallenges, savedDailyChallengesWithMeta)

// Where the record is stored.
struct DailyChallengeSaveInfoHandler {
  static constexpr const char *File = "dcdata", *Key = "UserInfo";

  static void Save(const DailyChallengeUserInfo& data);  // with the next save; refused until the save files are there

  // Takes over what older versions had in a file of its own; none when there is nothing that can be read. Such a file
  // is deleted only once the record is stored in its new place. With `checkForLegacySave` a still older file is taken
  // over first; its record is stored, but not returned.
  static std::optional<DailyChallengeUserInfo> LoadPreSept2024Save(bool checkForLegacySave);
};

}  // namespace Standardmodules::QvDailyChallenge

using Standardmodules::QvDailyChallenge::DailyChallengeSaveInfoHandler;
using Standardmodules::QvDailyChallenge::DailyChallengeUserInfo;
