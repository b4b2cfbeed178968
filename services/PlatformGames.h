#pragma once
#include <string>
#include <vector>

#include "services/Answers.h"

namespace services {

// Stores the player's achievements with the platform, which collects them for all of the player's games. The local
// version stores them in the data folder, and counts the player as signed in if the setting "games.signedIn" is on.
class PlatformGames {
 public:
  struct Achievement {
    std::string id;
    double percent = 0;
  };
  static bool SignedIn();
  static engine::Task<std::vector<Achievement>> LoadAchievements();
  static engine::Task<> ReportProgress(std::string id, double percent);  // never lowers the progress
  static void ShowAchievements();                                        // the platform's own screen
};

}  // namespace services
