#pragma once
#include "game/Game.h"
#include "services/rooms/RoomClient.h"

// A player's connection to the room service: where it is, what proves the player's identity, and how to rejoin the last
// room after a lost connection. Each game has a session of its own.
class RoomSession {
 public:
  services::rooms::RoomClient client;

  // `name` keeps the stored values of this session apart from those of others.
  explicit RoomSession(std::string name = {}) : name(std::move(name)) {}

  // Connects to the region's service, and starts it if it is on this machine. Returns false if this program stays
  // offline, or the settings have no valid address. The service ties each user id to the first key it came with, so
  // store them together. Without `key`, the driving game's is used.
  bool Connect(const std::string& region, const std::string& version, const std::string& user,
               const std::string& nickname, const std::string& key = {});
  static std::string DrivingKey();                      // hexadecimal, in the driving game's save data
  const std::string& Region() const { return region; }  // of the last connection

  // Reconnecting
  void RememberRoom();           // call this when the player has entered it
  void Reconnect(bool lostNow);  // `lostNow`: starts measuring the time away
  bool IsSlotReserved() const;   // whether the slot in the last room is probably still reserved
  bool Rejoin();                 // asks for the slot in the last room
  bool RejoinAgain();            // tries again after a refusal; false after the last attempt
  int64_t MillisecondsAway() const;

 private:
  std::string StorageKey(const char* key) const { return key + name; }
  std::string LastRoomKey() const;

  static constexpr int maxRejoins = 3;
  const std::string name;
  std::string region;
  int triesRemaining = maxRejoins;
};
