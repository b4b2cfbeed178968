#pragma once
#include "game/Game.h"

// Tells friends that the player is there, sees who of them is, and brings messages.
class QvChatClient {
 public:
  static int64_t MinTicksToBeOnline();  // whoever was there later is online

  Task<> SendPrivateMessage(const std::string& targetPhotonId, const std::string& message);
  void CheckMessages();
  void UpdateOnlineTime();
  void UpdateOnlineFriends();
};
