#pragma once
#include "game/Game.h"
#include "services/rooms/RoomClient.h"

// A player's way into the rooms of one game, with all that it needs around it: what proves who he is, where the rooms
// are, and the way back to his place after a lost line. Each game has one of its own, and neither touches the other's.
class RoomSession {
 public:
  services::rooms::RoomClient client;

  // `name` keeps the values that it stores apart from another's.
  explicit RoomSession(std::string name = {}) : name(std::move(name)) {}

  // Where the settings name that region. Without an answer there, this machine serves it, if it can.
  bool Connect(const std::string& region, const std::string& version, const std::string& user,
               const std::string& nickname);
  const std::string& Region() const { return region; }  // of the last connection

  // The way back
  void RememberRoom();             // he has entered one
  void ConnectAnew(bool lostNow);  // lostNow: the time away begins
  bool PlaceIsKept() const;        // as far as can be known from here
  bool Rejoin();                   // asks for the place in the last room
  bool RejoinAgain();              // the same after a refusal; false once there is no more hope
  int64_t MillisecondsAway() const;

 private:
  std::string Stored(const char* key) const { return key + name; }
  std::string LastRoomKey() const;

  static constexpr int rejoins = 3;
  const std::string name;
  std::string region;
  int triesRemaining = rejoins;
};
