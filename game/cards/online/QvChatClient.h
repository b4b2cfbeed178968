#pragma once
#include "game/Game.h"

// Tells friends that the player is online, finds out which of them are, and fetches messages.
class QvChatClient {
 public:
  static constexpr double onlineTimeout = 30;  // seconds after a player's last update
  static int64_t MinTicksToBeOnline();         // players seen after this time are online

  Task<> SendPrivateMessage(const std::string& targetPhotonId, const std::string& message);
  void CheckMessages();
  void UpdateOnlineTime();
  void UpdateOnlineFriends();
};
