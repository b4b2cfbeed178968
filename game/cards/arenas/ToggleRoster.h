#pragma once
#include "engine/interface/Toggle.h"
#include "game/Game.h"

// Lets the player choose one of their line-ups. The last one requires the season pass. Without it, the tab shows a lock
// and a tap explains why.
class ToggleRoster : public Component {
 public:
  std::vector<Ref<Toggle>> rosterSelectButtons;
  Ref<SceneObject> recommendedDeckButton;

  void SetSelectedRosterToggle();
  void ToggleVipRosterInteractability(bool isVip);  // only shows or hides the lock
  void TogglePointerClicked(int index);
  void ShowRecommendedDecks();

  void OnEnable() override;
  MEMBERS(ToggleRoster, Component, rosterSelectButtons, recommendedDeckButton, TogglePointerClicked,
          ShowRecommendedDecks)

 private:
  void PassChanged(bool isVip);
};
