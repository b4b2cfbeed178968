#pragma once
#include "game/Game.h"

class RosterCardContainer;
struct PlayerInfoStatic;

// Puts one card into the line-up: shows the places that it can take, with the cards there now. A tap on one swaps them.
class RosterSwapWindow : public Component {
 public:
  Ref<SceneObject> cardContainer;           // shows the new card
  Ref<SceneObject> strikerContainer;        // a place, copied for each
  Ref<SceneObject> inventoryItemContainer;  // holds the copies
  bool eventWindow = false;                 // for the line-up of the event that is open

  void Initialize(const PlayerInfoStatic* playerInfo);

  void OnStart() override;
  MEMBERS(RosterSwapWindow, Component, cardContainer, strikerContainer, inventoryItemContainer, eventWindow)

 private:
  void AddPlace(const PlayerInfoStatic* holder, int rosterSlot);
  void SwapCard(int rosterSlot);
  void SwapCardEvent(int rosterSlot);
  void Close();

  const PlayerInfoStatic* playerInfo = nullptr;  // the new card
};

// Rocks its object all the time, to show that it can be tapped.
class WiggleUI : public Component {
 public:
  void OnStart() override;
  void OnFixedUpdate() override;
  MEMBERS(WiggleUI, Component)

 private:
  float randomizer = 0;  // seconds: not all rock alike
};
