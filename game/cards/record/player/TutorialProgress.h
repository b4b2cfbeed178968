#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// How far the player has come in each guide of the card game's menus. It is part of the save data.
struct TutorialProgress {
  static constexpr int finished = 999;              // the step of a completed guide
  OrderedMap<std::string, int> tutorialCompletion;  // by the guide's ID: the step reached

  void UpdateTutorialCompletion(const std::string& ID, int step);  // also saves it
  int GetTutorialCompletion(const std::string& ID) const { return LookupOr(tutorialCompletion, ID, 0); }
  bool HasData(const std::string& ID) const { return tutorialCompletion.contains(ID); }
};
FIELDS(TutorialProgress, tutorialCompletion)
