#pragma once
#include <deque>

#include "game/cards/record/Inventory.h"

class InventoryPrefab;
class KxScrollSnapBehaviour;
class PlayerPrefab;
class RosterSection;

// The page with all cards: the player's line-up on top, then a section for each type of card, which lists the cards
// that the player owns before the locked ones. The line-ups of events build their lists here, too.
//   InventoryRosters.cpp: changes to line-ups
class InventoryDisplay : public Component {
 public:
  enum class InventorySectionMode { ByRarity, ByAcquired };
  enum class InventorySortMode { RarityAscending, RarityDescending, ArenaAscending, ArenaDescending };
  static constexpr int pagesAbove = 2;           // the line-up and the header, which come before the first section
  static inline Ref<InventoryDisplay> Instance;  // the one created last

  Ref<InventoryPrefab> inventorySectionPrefab;  // a template
  Ref<SceneObject> collectionPrefab;            // a template: the header with the number of cards found
  Ref<PlayerPrefab> playerPrefabForTutorial;    // the tile that a guide points at
  Ref<SceneObject> contentContainer;            // its children are the pages of the list
  Ref<KxScrollSnapBehaviour> scrollSnap;
  int cardsInRow = 4;                                                   // in the lists that AddRows() makes
  InventorySectionMode sectionMode = InventorySectionMode::ByAcquired;  // ignored if there are several types of cards
  InventorySortMode sortMode = InventorySortMode::ArenaAscending;
  bool UseNativeScrollRect = false;  // nothing reads it so far

  struct ShownCard {
    Ref<PlayerPrefab> tile;
    int sectionIndex = 0;
  };
  std::map<int, ShownCard> acquiredPlayerInstances, unacquiredPlayerInstances;  // by card id
  std::deque<Ref<PlayerPrefab>> unusedPlayerPrefabs;
  bool populating = false, shouldRepopulate = false;
  Ref<RosterSection> rosterSection;

  InventorySortMode SortMode() const { return sortMode; }

  // Filling a list. For an event, `validPlayers` are the cards that it allows, and `useDefaultInventory` adds all cards
  // that the player owns. PopulateContentContainer() does nothing while the page is still being filled.
  void Repopulate() { shouldRepopulate = true; }  // in the next OnLateUpdate()
  void PopulateContentContainer(SceneObject* container, bool inEventRoster, bool useDefaultInventory,
                                const std::vector<int>& validPlayers = {});
  void ClearContent(SceneObject* container);
  InventoryPrefab* GetInventoryPrefab(SceneObject* parent);  // a new section
  PlayerPrefab* GetPlayerPrefab(SceneObject* parent);        // a tile to fill: an unused one, or a new one
  PlayerPrefab* GetPlayerPrefab(int ID) const;               // the tile that shows this card, or null
  void ChangeSortMode();                                     // to the next one

  // Line-ups
  void UpdateSelected(const PlayerInfoStatic* card, int slot);  // puts the card into that slot
  void SetSelectedRoster(int rosterIndex);
  void SendLoadoutEditEvent();

  // For guides
  void ScrollToTopScreen();
  // Scrolls to the section of a card, or to the top if the player doesn't own the card. `pagesBefore` is the number of
  // pages before the first section, usually `pagesAbove`.
  void ScrollToSpecificPlayer(int ID, bool jump, int pagesBefore);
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
    bool titleOnly = false, rowOnly = false;  // both false: the title with the cards below it
  };
  Routine ShowOneByOne();
  void SetupPages();
  std::vector<Section> Sections() const;
  std::vector<Section> SectionsByType() const;
  std::vector<Section> SectionsByAcquired() const;
  std::vector<Section> SectionsByRarity() const;
  std::vector<Section> SectionsOfEvent(bool useDefaultInventory, const std::vector<int>& validPlayers) const;
  void AddRows(std::vector<Section>& sections, const std::string& title, const CardList& cards) const;
  CardList Sorted(CardList cards, InventorySortMode mode) const;
  void ShowSection(const Section& section, SceneObject* container, int index, bool inEventRoster);
  void PlaceHeader(SceneObject* container);
  void ChangeInteraction(bool on, int excludedID);
  void ShowAll();  // in one frame, unlike ShowOneByOne()

  Ref<SceneObject> lineUp, collectionHeader;  // above the sections
};
