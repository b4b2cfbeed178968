/*
 * Registers PauseMenu, whose methods each hand their qualified name to NotBuilt. No method calls
 * another, so resuming, restarting, rewinding and quitting share no state or order here.
 */
#include "game/screens/PauseMenu.h"

#include "game/screens/EntryPanel.h"

REGISTER(PauseMenu)
void PauseMenu::UpdateSetActive(bool) { NotBuilt("PauseMenu::UpdateSetActive"); }
void PauseMenu::ResumeGame() { NotBuilt("PauseMenu::ResumeGame"); }
void PauseMenu::RestartMission() { NotBuilt("PauseMenu::RestartMission"); }
void PauseMenu::CheckConditionsAndRestartMission() { NotBuilt("PauseMenu::CheckConditionsAndRestartMission"); }
void PauseMenu::QuitGame() { NotBuilt("PauseMenu::QuitGame"); }
void PauseMenu::RewindMission() { NotBuilt("PauseMenu::RewindMission"); }
void PauseMenu::OnAndroidBackButtonPressed() { NotBuilt("PauseMenu::OnAndroidBackButtonPressed"); }
