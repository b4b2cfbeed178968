/*
 * Defines the default experience table and the experience and upgrade members of UserData. Those
 * members pass their name to NotBuilt without reading the table, and the queries end in 0 or an
 * empty vector.
 */
#include "game/cardgame/record/player/UserData.h"

// Strictly ascending from 0, with steps of 20, 50, 100, 200, 400 and so on up to 80000. The vector
// is filled during static initialisation, so static initialisers in other source files must not
// rely on it.
const std::vector<int> UserData::defaultExperienceLevels{0,    20,   70,    170,   370,   770,   1770,
                                                         3770, 8770, 18770, 48770, 88770, 168770};

void UserData::LoadExperienceThresholds() { NotBuilt("UserData::LoadExperienceThresholds"); }
int UserData::CurrentExperienceLevel() const {
  NotBuilt("UserData::CurrentExperienceLevel");
  return 0;
}
std::vector<int> UserData::ExperienceBonus() {
  NotBuilt("UserData::ExperienceBonus");
  return {};
}
void UserData::CalculateExperiencePoints() { NotBuilt("UserData::CalculateExperiencePoints"); }
void UserData::CalculateUpgradeModifier() { NotBuilt("UserData::CalculateUpgradeModifier"); }
void UserData::CalculateUpgradeModifier(int) { NotBuilt("UserData::CalculateUpgradeModifier"); }
float UserData::CurrentCriticalMultiplier() const {
  NotBuilt("UserData::CurrentCriticalMultiplier");
  return 0;
}
