#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Scene;
}

// Answers questions that the general code of the card game asks about this particular game, such as its scenes.
struct ProjectControl {
  struct Performance {
    int cardId = 0;
    float damage = 0, share = 0;  // share: 0 to 1
  };

  static int GetPlayerAttackLevel() { return 0; }
  static int GetPlayerDefenceLevel();  // the experience level
  static int GetOpponentAttackLevel() { return 0; }
  static int GetOpponentDefenceLevel();
  static int GetPlayerLife() { return 0; }
  static int GetOpponentLife() { return 0; }
  static int GetCurrentWave();  // streets fed in a co-op match, minus 1
  static std::vector<Performance> GetPlayerPerformance() { return {}; }
  static std::vector<Performance> GetOpponentPerformance() { return {}; }
  static int TutorialTrophyWin() { return 3; }
  static bool Photon_SendExpLevel() { return false; }
  static bool Photon_SendCritMul() { return false; }
  static float GetPlayerCritMultiplier();
  static float GetOpponentCritMultiplier() { return 1; }

  // See SeasonCalendar. GetCurrentSeason is the number of the season pass, GetCurrentSeasonOffset that of the season.
  static int GetCurrentSeason();
  static int GetCurrentSeasonOffset();
  static std::string GetCurrentSeasonName();
  static int64_t GetSeasonEndTimeTicks();
  static int64_t GetSeasonStartTimeTicks();

  static bool IsOwnScene(const engine::Scene* scene);  // the menu or a match
  static void SetTutorialProfiles(bool, bool) {}
  static bool PlayMenuMusic() { return true; }
  static std::string GetCardNoun(bool capitalized, bool plural, bool getLocalized);
  static bool HasRecordsPopup() { return false; }
  static int DefaultStartingResource() { return 0; }
  static float DefaultCriticalMultiplier() { return 0; }
};
