#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/cards/collection/LevelBarStyle.h"

struct PlayerInfoStatic;
struct SpecialEventInfo;

// Shows a line-up that can't be changed here: either the player's own, which is updated automatically, or cards that
// are passed in.
class StaticRosterDisplay : public Component {
 public:
  // A slot for a card that is passed in.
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
  using Labels = std::vector<std::pair<int, std::string>>;  // card ids, each with a text for that card
  // The slots that were filled, each with its card.
  using Filled = std::vector<std::pair<const StaticPlayerCard*, const PlayerInfoStatic*>>;

  // Size and position of a card's picture, for each value of the experiment "playerStyle". They override those of the
  // template. PlayerPrefab.h has the same ones.
  static constexpr vec2 Style0Icon{98.5f, 106.3f}, Style1Icon{80}, Style2IconPos{0, 27}, Style3IconPos{0, 24};

  bool initializeUsingPlayerPrefab = true;  // the player's own line-up
  Ref<SceneObject> strikerContainer;        // template for a slot
  Ref<SceneObject> inventoryItemContainer;  // parent of the slots
  bool isMini = false;                      // show only the roofs of the trucks
  std::vector<StaticPlayerCard> staticPlayerCards;

  // The five cards with these ids, null for unknown ones. With fewer than five ids, the first five cards of the
  // catalogue.
  static Cards LineUpOf(const std::vector<int>& ids, const Cards& catalogue);

  // The player's own line-up
  void UpdateRosterDisplay();
  void UpdateCard(const PlayerInfoStatic* playerInfo, int rosterSlot);
  void ClearChildren();

  // Shows the given cards. None of them may be null, so remove those that LineUpOf() didn't find. If there are more
  // cards than slots, nothing is drawn. `isPlayer` is ignored.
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
  bool HasSlotsFor(const Cards& roster) const;
  void Draw(const StaticPlayerCard& cardSlot, const PlayerInfoStatic& card);
  void SetPlayerImageSize(const StaticPlayerCard& cardSlot, const PlayerInfoStatic& card) const;
  void EnableNameText(const Ref<Text>& name);
  std::string GetPathToPlayerSprite(const PlayerInfoStatic& card) const;
  std::string GetPathToRaritySprite(const PlayerInfoStatic& card) const;

  int playerStyle = 0;
};
FIELDS(StaticRosterDisplay::StaticPlayerCard, playerImage, cardName, rarityImage, rarityShineImage, additionalInfo,
       rosterCardContainer, lockedCard, damageDisplay, barStyle)
