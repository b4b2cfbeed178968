#pragma once
#include <string>
#include <vector>

#include "services/Answers.h"

namespace services {

// What the platform keeps for a player across all his games: how far he is with the achievements of this one. The local
// version keeps it in the data folder, and knows the player when the setting "games.signedIn" says so.
class PlatformGames {
 public:
  struct Achievement {
    std::string id;
    double percent = 0;
  };
  static bool SignedIn();
  static engine::Task<std::vector<Achievement>> LoadAchievements();
  static engine::Task<> ReportProgress(std::string id, double percent);  // progress never goes back
  static void ShowAchievements();                                        // the platform's own screen
};

}  // namespace services
