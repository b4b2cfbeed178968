#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cardgame/record/LevelBarStyle.h"
#include "game/cardgame/record/PlayerInfoStatic.h"

struct SpecialEventInfo;

// The cards of a player, to be looked at only. It follows the player's own line-up by itself, or shows the cards that
// it is given.
class StaticRosterDisplay : public Component {
 public:
  // A place for a card that is given.
  struct StaticPlayerCard {
    Ref<Image> playerImage;
    Ref<Text> cardName;
    Ref<Image> rarityImage;
    Ref<SceneObject> rarityShineImage;
    Ref<Text> additionalInfo;
    Ref<SceneObject> rosterCardContainer, lockedCard, damageDisplay;
    Ref<LevelBarStyle> barStyle;
  };
  using Cards = std::vector<const PlayerInfoStatic*>;
  using Labels = std::vector<std::pair<int, std::string>>;  // a text for the card of that id

  bool initializeUsingPlayerPrefab = true;  // the player's own line-up
  Ref<Transform> strikerContainer;          // a place in it, copied for each card
  Ref<Transform> inventoryItemContainer;    // holds the copies
  bool isMini = false;                      // the roof piece alone
  std::vector<StaticPlayerCard> staticPlayerCards;

  void ManualInitialize(const Cards& roster, bool isPlayer = true);
  void ManualInitializeWithLevel(const Cards& roster, const SpecialEventInfo& eventInfo, bool isPlayer = true);
  // Gives the places that were filled, with their cards.
  std::vector<std::pair<const StaticPlayerCard*, const PlayerInfoStatic*>> ManualInitializeWithInfo(
      const Cards& roster, const Labels& labels, bool showLocked = false, bool isPlayer = true);
  void SetGraphics(const PlayerInfoStatic& playerInfo, int index, bool isPlayer = true);
  void GoToInventory();
  MEMBERS(StaticRosterDisplay, Component, initializeUsingPlayerPrefab, strikerContainer, inventoryItemContainer, isMini,
          staticPlayerCards, GoToInventory)
};
FIELDS(StaticRosterDisplay::StaticPlayerCard, playerImage, cardName, rarityImage, rarityShineImage, additionalInfo,
       rosterCardContainer, lockedCard, damageDisplay, barStyle)
