#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// Lets the player page through maps of the city's areas and accept the first one. Not used so far.
class MapPrefabContainer : public Component {
 public:
  std::vector<Ref<SceneObject>> Maps;  // one picture for each area
  std::vector<std::string> mapNames;
  Ref<Button> PreviousButton, NextButton, acceptButton;
  Ref<Text> mapNameText, lockedMessageText, originalLockedMessageText;
  std::vector<Ref<SceneObject>> disableObjects;  // shown with the first area only
  int activeMap = 0;

  void SwitchMap(int incrementMap);
  void OnStart() override;
  MEMBERS(MapPrefabContainer, Component, Maps, mapNames, PreviousButton, NextButton, acceptButton, mapNameText,
          lockedMessageText, originalLockedMessageText, disableObjects, SwitchMap)

 private:
  void ShowName();
};
