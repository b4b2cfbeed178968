#pragma once
#include <random>

#include "game/Game.h"

// Win rates, random numbers and cloud paths for matches against recorded opponents. Not used so far.

// How often a recorded opponent should let the player win, depending on the match type and on a value of the player's.
struct UserCassetteRow {
  std::string mode, bucketKey;
  int bucketValue = 0;
  float targetPlayerWinPercentage = 0;
  int wavesReachedToRecord = 0;
  std::string ToString() const;
};
FIELDS(UserCassetteRow, mode, bucketKey, bucketValue, targetPlayerWinPercentage, wavesReachedToRecord)

// If there are no rows, no matches are recorded.
struct UserCassetteConfig {
  std::vector<UserCassetteRow> userCassetteRows;

  static UserCassetteConfig Load();
  // These two return 0, and write to the log, if no row matches.
  float GetTargetPlayerWinPercentage(const std::string& mode, int bucketValue) const;
  float GetWavesReachedToRecord(const std::string& mode, int bucketValue) const;
  // These two always return 0 and log an error: a row can only be found by mode and value.
  float GetTargetPlayerWinPercentage(const std::string& mode) const;
  float GetWavesReachedToRecord(const std::string& mode) const;
  std::string ToString() const;

 private:
  const UserCassetteRow* Find(const std::string& mode, int bucketValue) const;
};
FIELDS(UserCassetteConfig, userCassetteRows)

// Provides the random numbers for matches against a cassette, which is a recorded opponent. In boss waves, it draws the
// same numbers as during the recording.
class CassetteController : public Component {
 public:
  static CassetteController& Instance();

  UserCassetteConfig userCassetteConfig;
  std::string PreviousMatchupRecordingID;

  std::mt19937& GetRandom(bool isPlayer, bool isBossWave);

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(CassetteController, Component)

 private:
  static inline Ref<CassetteController> _instance;
  std::optional<std::mt19937> syncedRandom, otherRandom;
  bool initialized = false;
};

// Paths of recordings in the cloud. Nothing reads or writes them.
struct CassetteFirebase {
  static constexpr const char *WinCountChild = "winCount", *LoseCountChild = "loseCount",
                              *CassetteMetadataPath = "metadata", *CassetteUserPath = "cassettes_user",
                              *RecordingUserPath = "recordings", *RecordingDownloadPath = "recordings",
                              *RecordingUploadPath = "recordings";
  static constexpr bool ProdURL = true;
  static constexpr const char *CassetteDownloadPath = ProdURL ? "cassettes" : "cassettes_dev",
                              *CassetteUploadPath = ProdURL ? CassetteUserPath : "cassettes_dev";
  static std::string Version();  // the game's version, in a form that fits into a path
  static void Create();
  static int MaxUserWinCassettes() { return 0; }
  static int MaxUserLoseCassettes() { return 0; }
  static std::string GetCassetteMetadataPath() { return CassetteMetadataPath; }
};
