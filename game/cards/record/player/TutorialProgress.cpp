#include "game/cards/record/player/TutorialProgress.h"

#include "game/cards/record/player/UserData.h"

void TutorialProgress::UpdateTutorialCompletion(const std::string& ID, int step) {
  if (ID.empty()) return LogError("Cannot update Tutorial Completion with a null or empty ID! Ignoring..");
  tutorialCompletion[ID] = step;
  if (UserData::Instance) UserData::Instance->SaveUserData(true);
}
