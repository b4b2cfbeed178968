#pragma once
#include "game/shared/save/SaveFile.h"

// Records when each device last saved the player's game, by its id. Stored with each copy of the game, in "meta", it
// shows whether that copy is older or newer than another one, or was played on independently, whatever the clocks say.
// Even after a crash or a lost connection, a device recognises its own progress in the cloud.
class PlayHistory {
 public:
  static constexpr const char *Key = "playedOn", *PlayersFile = "CarSave";
  // Keys that are no progress, because they also change while nobody plays: gas refills, the store reports a
  // subscription, and opening the map selects a zone and today's event.
  static constexpr std::string_view NoProgress[] = {"energy",
                                                    "racePassSubscribed",
                                                    "currentZoneId",
                                                    "lastPlayedZoneIdClip",
                                                    "currentEventMissionNumber",
                                                    "attemptedCurrentEventMission",
                                                    "completedCurrentEventMission"};
  static std::string& ThisDevice();  // its id; tests simulate several devices with it

  explicit PlayHistory(SaveFile& meta);
  void Played(int64_t when);                      // the game was saved on this device
  void Add(const PlayHistory& other);             // merges the history of another copy
  bool Includes(const PlayHistory& other) const;  // includes all progress of the other copy
  void Store(SaveFile& meta) const { meta.Set(Key, saves); }
  static void Forget(SaveFile& meta) { meta.Set(Key, decltype(saves)()); }

 private:
  OrderedMap<std::string, int64_t> saves;  // UTC ticks
};
