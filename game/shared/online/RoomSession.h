#pragma once
#include "game/Game.h"
#include "services/rooms/RoomClient.h"

// A player's connection to the rooms of one game, with all that belongs to it: what proves who he is, where the rooms
// are, and the way back to his place after a lost connection. Each game has a separate one.
class RoomSession {
 public:
  services::rooms::RoomClient client;

  // `name` keeps the stored values of this session apart from those of others.
  explicit RoomSession(std::string name = {}) : name(std::move(name)) {}

  // Connects to the service that the settings name for the region. One on this machine is started first, if need be.
  // False when this program stays offline, or the settings name no address that can be read. An id belongs to the key
  // that came with it first, so each is stored beside its own; without one it is the driver's.
  bool Connect(const std::string& region, const std::string& version, const std::string& user,
               const std::string& nickname, const std::string& key = {});
  static std::string KeyOfDriver();                     // hexadecimal, in the saved game
  const std::string& Region() const { return region; }  // of the last connection

  // The way back
  void RememberRoom();             // after the player has entered it
  void ConnectAnew(bool lostNow);  // lostNow: the time away is counted from now
  bool PlaceIsKept() const;        // as far as can be known from here
  bool Rejoin();                   // asks for the place in the last room
  bool RejoinAgain();              // the same after a refusal; false after the last try
  int64_t MillisecondsAway() const;

 private:
  std::string Stored(const char* key) const { return key + name; }
  std::string LastRoomKey() const;

  static constexpr int rejoins = 3;
  const std::string name;
  std::string region;
  int triesRemaining = rejoins;
};
