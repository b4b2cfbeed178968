#pragma once
#include "game/shared/save/SaveFile.h"

// When each device last saved the player's game, by the device's id. A copy of the game carries its history along in
// "meta". By it two copies are known as an earlier and a later one, or as played side by side, whatever the clocks say;
// a device that was killed, or lost its line, still knows its own play in the cloud.
class PlayHistory {
 public:
  static constexpr const char *Key = "playedOn", *PlayersFile = "CarSave";
  static constexpr std::string_view Refilled = "energy";  // by time alone, also where nobody plays
  static std::string& ThisDevice();                       // its id; tests play several devices

  explicit PlayHistory(SaveFile& meta);
  void Played(int64_t when);                   // saved on this device
  void Add(const PlayHistory& other);          // both copies have become one
  bool Holds(const PlayHistory& other) const;  // all that was played on the other copy
  void Store(SaveFile& meta) const { meta.Set(Key, saves); }
  static void Forget(SaveFile& meta) { meta.Set(Key, decltype(saves)()); }

 private:
  OrderedMap<std::string, int64_t> saves;  // UTC ticks
};
