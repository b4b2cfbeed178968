#pragma once
#include "game/cards/collection/lineup/StaticRosterDisplay.h"

// Line-ups that content recommends for an arena.
struct RecommendedDeckEntryData {
  int arena = 0;
  std::vector<int> cardID;  // the first five are the line-up
};
FIELDS(RecommendedDeckEntryData, arena, cardID)

struct RecommendedDeckEntries {
  std::vector<RecommendedDeckEntryData> RecommendedDecks;
};
FIELDS(RecommendedDeckEntries, RecommendedDecks)

// Shows one of the recommended line-ups. Some names call a card a tower.
class RecommendedDeckEntry : public Component {
 public:
  std::vector<Ref<Text>> PlayerCardLevels;
  Ref<StaticRosterDisplay> playerRoster;

  void PopulateData(const std::vector<int>& playerTowerIDs, const std::vector<const PlayerInfoStatic*>& playerStatic);
  MEMBERS(RecommendedDeckEntry, Component, PlayerCardLevels, playerRoster)
};

// Lists the line-ups that are recommended for the player's arena.
class RecommendedDecks : public Component {
 public:
  Ref<SceneObject> recommendedEntryContainer;
  Ref<RecommendedDeckEntry> recommendedDeckEntryObj;  // a template

  void InitializeRecommendedDecks();
  void UpdateRecommendedDecks(const std::vector<RecommendedDeckEntryData>& entries);
  // The entries for this arena and the previous one, in reverse order. If `arena` is beyond the data, those for the
  // highest arena in it.
  static std::vector<const RecommendedDeckEntryData*> Fitting(const std::vector<RecommendedDeckEntryData>& entries,
                                                              int arena);
  void OnStart() override;
  MEMBERS(RecommendedDecks, Component, recommendedEntryContainer, recommendedDeckEntryObj)
};
