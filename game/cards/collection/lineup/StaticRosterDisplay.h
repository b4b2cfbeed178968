#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/cards/collection/LevelBarStyle.h"

struct PlayerInfoStatic;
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
  using Filled = std::vector<std::pair<const StaticPlayerCard*, const PlayerInfoStatic*>>;

  // Sizes and places that a card's picture gets, whatever its template says, by the experiment "playerStyle".
  // PlayerPrefab.h has them, too.
  static constexpr vec2 Style0Icon{98.5f, 106.3f}, Style1Icon{80}, Style2IconPos{0, 27}, Style3IconPos{0, 24};

  bool initializeUsingPlayerPrefab = true;  // the player's own line-up
  Ref<SceneObject> strikerContainer;        // a place in it, copied for each card
  Ref<SceneObject> inventoryItemContainer;  // holds the copies
  bool isMini = false;                      // only the roof pieces of the trucks
  std::vector<StaticPlayerCard> staticPlayerCards;

  // The five cards of these ids, null where there is none; with fewer ids the first five of the catalogue.
  static Cards LineUpOf(const std::vector<int>& ids, const Cards& catalogue);

  // The player's own line-up
  void UpdateRosterDisplay();
  void UpdateCard(const PlayerInfoStatic* playerInfo, int rosterSlot);
  void ClearChildren();

  // Given cards, none of them null: take out those that LineUpOf has not found. With more cards than places nothing
  // is drawn. `isPlayer` changes nothing.
  void ManualInitialize(const Cards& roster, bool isPlayer = true);
  void ManualInitializeWithLevel(const Cards& roster, const SpecialEventInfo& eventInfo, bool isPlayer = true);
  Filled ManualInitializeWithInfo(const Cards& roster, const Labels& labels, bool showLocked = false,
                                  bool isPlayer = true);
  void SetGraphics(const PlayerInfoStatic& playerInfo, int index, bool isPlayer = true);
  void GoToInventory();  // to the page with all cards

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(StaticRosterDisplay, Component, initializeUsingPlayerPrefab, strikerContainer, inventoryItemContainer, isMini,
          staticPlayerCards, GoToInventory)

 private:
  bool HasPlacesFor(const Cards& roster) const;
  void Draw(const StaticPlayerCard& place, const PlayerInfoStatic& card);
  void SetPlayerImageSize(const StaticPlayerCard& place, const PlayerInfoStatic& card) const;  // shows the level, too
  void EnableNameText(const Ref<Text>& name);
  std::string GetPathToPlayerSprite(const PlayerInfoStatic& card) const;
  std::string GetPathToRaritySprite(const PlayerInfoStatic& card) const;

  int playerStyle = 0;
};
FIELDS(StaticRosterDisplay::StaticPlayerCard, playerImage, cardName, rarityImage, rarityShineImage, additionalInfo,
       rosterCardContainer, lockedCard, damageDisplay, barStyle)
