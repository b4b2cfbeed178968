#pragma once
#include "game/Game.h"

// Why the playback of a recorded match was stopped.
enum class ShutdownCode : int {
  NoShutdown,
  GenericError,
  GetMetadataError,
  GetRecordingError,
  NoMatchingMetadataFound,
  MissingRecording,
  IsTutorial,
  IsMultiplayer,
  IsRecordMode,
  NotReadyByAiInit,
  NotReadyByBridgeControllerSetAiTowers,
  GenericRemoveCassette,
  WolfEffect,
  NoRecordsLeft,
  NoBossTargetsToDequeue,
  NoBossTitlesToRoll,
  CreateOpponentLoadoutIsMultiplayer,
  WrongBossForArena,
  MatchupMissing5Towers,
  RunningCoopTutorial,
  NoUsableTapesFound,
  NoCassettesInBucket,
  MatchupCancelled,
  GoapIsPlaying,
  WrongTowersForPerkUpgrade,
  CantModifyMatchup,
  CassetteHasDifferentCardsThanAIManager,
  BossTargetingWrongTower,
  StackedRecordingTowers,
  IsSoloMode,
  ActionOutOfRange,
  CouldNotFindBucketForTrophyRange,
  GrabbedWrongRecording,
  NotReadyByHeuristicGetAiTowerDeck,
  HoleSetNotMatching,
  RecordingDidntGetToThisBossRound
};

struct CassetteMetadata {
  std::string path;
  int arena = 0;
  std::string game_type;
  float critical_mul = 1, opp_critical_mul = 1;
  int trophies = 0;
  std::string uuid;
  int player_wins = 0, player_loses = 0;
  int64_t recording_time = 0;
  int cardPerk0 = -1, cardPerk1 = -1, cardPerk2 = -1, cardPerk3 = -1, cardPerk4 = -1;

  int PlayerWinRatio100() const;  // wins per 100 losses
  std::string ToString() const;
};
FIELDS(CassetteMetadata, path, arena, game_type, critical_mul, opp_critical_mul, trophies, uuid, player_wins,
       player_loses, recording_time, cardPerk0, cardPerk1, cardPerk2, cardPerk3, cardPerk4)

// A recorded match of a real player, replayed as an opponent.
class Cassette {
 public:
  struct Record {
    int wave = 0;
    float timeSinceWaveStart = 0;  // seconds
    std::string action;
    std::string ToString() const;
  };
  std::vector<Record> records;
  ::CassetteMetadata CassetteMetadata;
  std::vector<std::string> bossTitlesToRoll;
};

// Holds the recording that the current match replays.
class CassettePlayer : public Cassette {
 public:
  static CassettePlayer& Instance();
  static bool UseAndReady();  // whether the opponent is a recording

  bool Use() const { return use; }
  void SetUse(bool on);
  void SetRemoveCassette(bool remove) { removeCassette = remove; }  // only stored: nothing reads it so far
  ShutdownCode ShutdownReason() const { return shutdownReason; }
  void SetShutdownReason(ShutdownCode reason);  // keeps the first reason; to stop the playback, call SetUse(false)

  void Init();  // clears the recording and turns it off
  void SetMetadata(const ::CassetteMetadata& cassetteDBinfo);
  // Appends to the existing actions. Throws if a line is invalid, but keeps the lines before it.
  void SetRecording(const std::string& recording);

 private:
  bool use = false, removeCassette = false;
  ShutdownCode shutdownReason = ShutdownCode::NoShutdown;
};
