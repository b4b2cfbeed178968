#pragma once
#include "engine/interface/Toggle.h"
#include "game/Game.h"

// Chooses one of the player's line-ups. The last one belongs to owners of the season's pass: it shows a lock to others,
// and a tap tells them why.
class ToggleRoster : public Component {
 public:
  std::vector<Ref<Toggle>> rosterSelectButtons;
  Ref<SceneObject> recommendedDeckButton;

  void SetSelectedRosterToggle();
  void ToggleVipRosterInteractability(bool isVip);
  void TogglePointerClicked(int index);
  void ShowRecommendedDecks();

  void OnEnable() override;
  MEMBERS(ToggleRoster, Component, rosterSelectButtons, recommendedDeckButton, TogglePointerClicked,
          ShowRecommendedDecks)

 private:
  void PassChanged(bool isVip);
};
