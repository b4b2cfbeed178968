#include "game/tutorial/CratesFTUE.h"

#include "game/save/QvPrefs.h"

REGISTER(CratesFTUE)

bool CratesFTUE::HasCratesTutorialBeenShown() { return QvPrefs::GetBool("HasCratesTutorialBeenShown"); }
void CratesFTUE::SetHasCratesTutorialBeenShown(bool shown) { QvPrefs::SetBool("HasCratesTutorialBeenShown", shown); }

bool CratesFTUE::SkipFtuesForUpgradedPlayer() {
  const std::string lastVersion = QvPrefs::GetString("lastVersion");
  if (lastVersion.empty() || lastVersion == "0") return false;
  if (!HasCratesTutorialBeenShown()) SetHasCratesTutorialBeenShown(true);
  return true;
}

void CratesFTUE::TryStartTutorial(bool) { NotBuilt("CratesFTUE::TryStartTutorial"); }
void CratesFTUE::StartTutorialPhase1() { NotBuilt("CratesFTUE::StartTutorialPhase1"); }
void CratesFTUE::OnEventHappend(Tandrel::EventType) {}
