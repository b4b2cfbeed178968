#pragma once
#include "services/Database.h"
#include "services/rooms/SharedData.h"

namespace services::rooms {
class RoomClient;
}

// Access to the social database. The room server of a single region keeps it, so that friends from all regions find
// each other, unless the settings define another address.
struct SocialService {
  static constexpr size_t longestMessage = 600;  // bytes

  static services::Database& Data();
  static services::rooms::RoomClient& Client();
  static std::vector<services::rooms::DataRule> Rules();  // what a player may do there
  static void Connect();  // as the card game's player; does nothing while there is a connection
  static void Disconnect();
  static bool IsAvailable();                            // whether it can be used now
  static std::string SafeKey(const std::string& text);  // replaces letters that aren't allowed in keys with '_'
};
