#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/TextField.h"
#include "game/cards/collection/lineup/StaticRosterDisplay.h"
#include "game/cards/windows/QvWindow.h"

// A popup that content can add after a release. It can have two links of its own, and links to the communities.
class CustomPopup : public QvWindow {
 public:
  bool manualCloseOnly = true;     // taps outside of the window do nothing
  bool closeOnButtonPress = true;  // after opening a link; GoToEvents() always closes it
  std::string customLink, customLink2;

  void GoToDiscord();
  void GoToReddit();
  void GoToEvents();
  void GoToCustomLink() { Follow(customLink); }
  void GoToCustomLink2() { Follow(customLink2); }

  void OnEnable() override;
  MEMBERS(CustomPopup, QvWindow, manualCloseOnly, closeOnButtonPress, customLink, customLink2, GoToDiscord, GoToReddit,
          GoToEvents, GoToCustomLink, GoToCustomLink2)

 private:
  void Follow(const std::string& link);
};

// Asks for a rating in the store.
class RatePopup : public QvWindow {
 public:
  Ref<TextField> inputField;

  void GoToGameRating();
  void AskLaterClose();

  void OnEnable() override;
  MEMBERS(RatePopup, QvWindow, inputField, GoToGameRating, AskLaterClose)
};

// A panel for other screens, which says that the player has run out of coins or gems, and leads to the shop. Once it
// has been hidden, even together with its screen, its buttons do nothing until the next call of SetActivePinchPopUp().
class PinchPopUp : public Component {
 public:
  Ref<Button> closeButton, shopButton;

  void SetActivePinchPopUp(bool isActive, Action<> onCloseClick, Action<> onShopClick);
  void OnDisable() override;
  MEMBERS(PinchPopUp, Component, closeButton, shopButton)

 private:
  Action<> closeListener, shopListener;  // currently set on the buttons
};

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
