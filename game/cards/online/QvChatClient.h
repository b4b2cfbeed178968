#pragma once
#include "game/Game.h"

// Exchanges messages and online times with the player's friends.
class QvChatClient {
 public:
  static constexpr double onlineTimeout = 30;  // seconds after a player's last update
  static int64_t MinTicksToBeOnline();         // players seen after this time are online

  Task<> SendPrivateMessage(const std::string& targetPhotonId, const std::string& message);
  void CheckMessages();        // fetches new ones
  void UpdateOnlineTime();     // the player's own, which friends read
  void UpdateOnlineFriends();  // finds out who is online
};
