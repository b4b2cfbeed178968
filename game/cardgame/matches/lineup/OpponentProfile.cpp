/*
 * Registers Profile and OpponentProfile and holds the bodies of the second. The setters and the
 * level calculations pass their names to NotBuilt and store nothing, so an opponent's name, avatar
 * and level stay as they were. Trophies and avatar come back as 0.
 */
#include "game/cardgame/matches/OpponentProfile.h"

REGISTER(Profile)
REGISTER(OpponentProfile)

void OpponentProfile::SetProfile(int, bool) { NotBuilt("OpponentProfile::SetProfile"); }
void OpponentProfile::SetNameAndVIP() { NotBuilt("OpponentProfile::SetNameAndVIP"); }
void OpponentProfile::SetTutorialProfile() { NotBuilt("OpponentProfile::SetTutorialProfile"); }
void OpponentProfile::SetCustomProfile(const std::string&, const std::string&, int, int, int, bool) {
  NotBuilt("OpponentProfile::SetCustomProfile");
}
int OpponentProfile::CalculateTrophies(bool, bool, int, int, int) {
  NotBuilt("OpponentProfile::CalculateTrophies");
  return {};
}
int OpponentProfile::GetRandomOpponentAvatar(const std::string&) {
  NotBuilt("OpponentProfile::GetRandomOpponentAvatar");
  return {};
}
void OpponentProfile::CalculateExpLevel(const MatchupList&) { NotBuilt("OpponentProfile::CalculateExpLevel"); }
void OpponentProfile::CalculateAvgExpLevel(const MatchupList&, int) {
  NotBuilt("OpponentProfile::CalculateAvgExpLevel");
}
void OpponentProfile::OnCreate() { NotBuilt("OpponentProfile::OnCreate"); }

const std::vector<std::string>& OpponentProfile::Names() {
  NotBuilt("OpponentProfile::Names");
  // Names returns a reference, so the empty list must outlive the call. Being static it is built
  // once and shared; being empty, it has to be checked before a name is picked from it.
  static const std::vector<std::string> none;
  return none;
}
