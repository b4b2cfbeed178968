#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// A slot of a line-up, for one type of card.
class RosterCardContainer : public Component {
 public:
  Ref<Text> titleText, subtitleText;
  std::string type;
  int rosterSlot = 0;
  std::string tutorial;  // the guide that has locked its cards; nothing reads it so far

  void Initialize(const std::string& title, const std::string& subtitle, const std::string& type, int rosterSlot);
  void DisablePlayerPrefabInteraction(int excludedIndex);
  void EnablePlayerPrefabInteraction();
  void SetupPrefabEnable(const std::string& tutorialID) { tutorial = tutorialID; }
  void TutorialAdvanceEnableInteraction();
  MEMBERS(RosterCardContainer, Component, titleText, subtitleText, type, rosterSlot)
};
