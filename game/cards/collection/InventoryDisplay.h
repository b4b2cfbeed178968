#pragma once
#include <deque>

#include "game/cards/record/Inventory.h"

class InventoryPrefab;
class KxScrollSnapBehaviour;
class PlayerPrefab;
class RosterSection;

// The page with all cards of the player: his line-up on top, then a section for each kind, with the cards that he owns
// before those still to win. Rosters of events build their lists here, too.
//   InventoryRosters.cpp: cards that change their place in a line-up
class InventoryDisplay : public Component {
 public:
  enum class InventorySectionMode { ByRarity, ByAcquired };
  enum class InventorySortMode { RarityAscending, RarityDescending, ArenaAscending, ArenaDescending };  // see Sorted
  static constexpr int pagesAbove = 2;           // of the list, before the first section
  static inline Ref<InventoryDisplay> Instance;  // the last one made

  Ref<InventoryPrefab> inventorySectionPrefab;  // a template
  Ref<SceneObject> collectionPrefab;            // a template: the header with the number of cards found
  Ref<PlayerPrefab> playerPrefabForTutorial;    // the tile that a guide points at
  Ref<SceneObject> contentContainer;            // its children are the pages of the list
  Ref<KxScrollSnapBehaviour> scrollSnap;
  int cardsInRow = 4;                                                   // in lists that are not divided by kind
  InventorySectionMode sectionMode = InventorySectionMode::ByAcquired;  // only counts while there is one kind of cards
  InventorySortMode sortMode = InventorySortMode::ArenaAscending;
  bool UseNativeScrollRect = false;  // nothing reads it so far

  struct ShownCard {
    Ref<PlayerPrefab> tile;
    int row = 0;  // of the list, counted from the first section
  };
  std::map<int, ShownCard> acquiredPlayerInstances, unacquiredPlayerInstances;  // by id of the card
  std::deque<Ref<PlayerPrefab>> unusedPlayerPrefabs;
  bool populating = false, shouldRepopulate = false;
  Ref<RosterSection> rosterSection;

  InventorySortMode SortMode() const { return sortMode; }

  // Filling the list. `validPlayers` are the cards of an event, with `useDefaultInventory` also all that he owns. The
  // list of an event stays as it is while this page itself is being filled.
  void Repopulate() { shouldRepopulate = true; }  // with the next frame
  void PopulateContentContainer(SceneObject* container, bool inEventRoster, bool useDefaultInventory,
                                const std::vector<int>& validPlayers = {});
  void ClearContent(SceneObject* container);
  InventoryPrefab* GetInventoryPrefab(SceneObject* parent);
  PlayerPrefab* GetPlayerPrefab(SceneObject* parent);
  PlayerPrefab* GetPlayerPrefab(int ID) const;  // that shows this card, or none
  void ChangeSortMode();                        // to the next one

  // Line-ups
  void UpdateSelected(const PlayerInfoStatic* card, int slot);  // puts it there
  void SetSelectedRoster(int rosterIndex);
  void SendLoadoutEditEvent();

  // Showing the way
  void ScrollToTopScreen();
  // To a card that he owns, else to the top. `bonus`: usually pagesAbove.
  void ScrollToSpecificPlayer(int ID, bool jump, int bonus);
  void ShowFingerPointOnCards(bool isActive);
  void DisablePlayerPrefabInteraction(int excludedID);
  void EnablePlayerPrefabInteraction();

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnLateUpdate() override;
  void OnFocus(bool focused) override;
  MEMBERS(InventoryDisplay, Component, inventorySectionPrefab, collectionPrefab, contentContainer, scrollSnap,
          cardsInRow, ChangeSortMode)

 private:
  struct Section {
    std::string title, type;
    CardList cards;
    bool headOnly = false, rowOnly = false;
  };
  Routine ShowOneByOne();
  void Finish();
  std::vector<Section> Sections() const;
  std::vector<Section> SectionsOfKinds() const;
  std::vector<Section> SectionsByAcquired() const;
  std::vector<Section> SectionsByRarity() const;
  std::vector<Section> SectionsOfEvent(bool useDefaultInventory, const std::vector<int>& validPlayers) const;
  void AddRows(std::vector<Section>& sections, const std::string& title, const CardList& cards) const;
  CardList Sorted(CardList cards, InventorySortMode mode) const;
  void ShowSection(const Section& section, SceneObject* container, int row, bool inEventRoster);
  void PlaceHead(SceneObject* container);
  void ChangeInteraction(bool on, int excludedID);
  void ShowAll();

  Ref<SceneObject> lineUp, collectionHeader;  // above the sections
};
