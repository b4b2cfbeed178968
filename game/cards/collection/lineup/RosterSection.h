#pragma once
#include "engine/interface/Text.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchType.h"

namespace engine {
class Rect;
}
class KxScrollSnapBehaviour;
class PlayerPrefab;
class RosterCardContainer;

// The player's line-up at the head of his collection. Matches don't need it: see LineUps.
class RosterSection : public Component {
 public:
  Ref<SceneObject> inventoryItemContainer;  // where the places are made …
  Ref<SceneObject> strikerContainer;        // … as copies of this one
  // None: nobody asks UpdateSelected to keep one yet.
  Ref<PlayerPrefab> playerPrefabForTutorial;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  Ref<Text> pullText;             // of all cards together
  bool ScrollToSelection = true;  // a tap on a card leads to its kind, else it opens the card

  virtual const ::Roster* Roster() const;  // kind → a card for each place; none while there is no collection
  virtual void UpdateSelected(const PlayerInfoStatic* card, int rosterSlot, bool keepInstanceFortutorial,
                              bool inEventRoster);
  virtual void UpdateLevel() {}
  Ref<RosterCardContainer> GetRosterCardContainer(const PlayerInfoStatic* card, int rosterSlot) const;
  Ref<Rect> ShowFingerPointOnCards(bool isActive);
  void UpdateTutorialRosterClick();
  void ScrollToSection(const std::string& playerType);
  void ShowNewPlace(const PlayerInfoStatic* card);  // it drives in

  void OnStart() override;
  MEMBERS(RosterSection, Component, inventoryItemContainer, strikerContainer, scrollSnap, pullText, ScrollToSelection)

 protected:
  void MakePlaces(bool inEventRoster);
  void ShowPull();
  void DriveIn(const PlayerInfoStatic* card, float delay);
  void Tapped(const PlayerInfoStatic* card, bool inEventRoster);
};
