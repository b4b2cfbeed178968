#pragma once
#include "engine/interface/Toggle.h"
#include "game/Game.h"

// Chooses one of the player's line-ups. The third and fourth belong to members.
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
};
