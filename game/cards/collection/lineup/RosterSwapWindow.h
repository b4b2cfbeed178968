#pragma once
#include "game/Game.h"

class RosterCardContainer;
struct PlayerInfoStatic;

// Lets the player put a card into the line-up: shows the slots for its type, with their current cards. A tap on one of
// them swaps the cards.
class RosterSwapWindow : public Component {
 public:
  Ref<SceneObject> cardContainer;           // shows the new card
  Ref<SceneObject> strikerContainer;        // template for a slot
  Ref<SceneObject> inventoryItemContainer;  // parent of the slots
  bool eventWindow = false;                 // for the line-up of the open event

  void Initialize(const PlayerInfoStatic* playerInfo);

  void OnStart() override;
  MEMBERS(RosterSwapWindow, Component, cardContainer, strikerContainer, inventoryItemContainer, eventWindow)

 private:
  void AddSlot(const PlayerInfoStatic* currentCard, int rosterSlot);
  void SwapCard(int rosterSlot);
  void SwapCardEvent(int rosterSlot);
  void Close();

  const PlayerInfoStatic* playerInfo = nullptr;  // the new card
};

// Keeps its object wiggling, to show that it can be tapped.
class WiggleUI : public Component {
 public:
  void OnStart() override;
  void OnFixedUpdate() override;
  MEMBERS(WiggleUI, Component)

 private:
  float randomizer = 0;  // time offset in seconds, so that not all objects wiggle in step
};
