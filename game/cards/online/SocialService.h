#pragma once
#include "services/Database.h"
#include "services/rooms/SharedData.h"

namespace services::rooms {
class RoomClient;
}

// Where the social database is: with the rooms of one region, so that friends of all regions find each other, or where
// the settings say.
struct SocialService {
  static services::Database& Data();
  static services::rooms::RoomClient& Client();
  static std::vector<services::rooms::DataRule> Rules();  // what a player may do there
  static void Connect();                                  // as the card game's player; also after a lost connection
  static void Disconnect();
  static bool IsThere();                                // it answers now
  static std::string SafeKey(const std::string& text);  // letters that a key must not hold become '_'
};
