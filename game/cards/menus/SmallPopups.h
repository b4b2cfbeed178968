#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/TextField.h"
#include "game/cards/collection/lineup/StaticRosterDisplay.h"
#include "game/cards/windows/QvWindow.h"

// A popup that content may add after a release. It has two links of its own, and those to the communities.
class CustomPopup : public QvWindow {
 public:
  bool manualCloseOnly = true;     // a tap beside the window does nothing
  bool closeOnButtonPress = true;  // after a link; GoToEvents always closes it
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

// A panel that a screen may carry: it says that the player is out of coins or gems, and leads to the shop. Once hidden,
// also together with its screen, its buttons do nothing until SetActivePinchPopUp() is called again.
class PinchPopUp : public Component {
 public:
  Ref<Button> closeButton, shopButton;

  void SetActivePinchPopUp(bool isActive, Action<> onCloseClick, Action<> onShopClick);
  void OnDisable() override;
  MEMBERS(PinchPopUp, Component, closeButton, shopButton)

 private:
  Action<> closeListener, shopListener;  // those that the buttons call now
};

// Line-ups that fit the player's arena.
struct RecommendedDeckEntryData {
  int arena = 0;
  std::vector<int> cardID;  // the first five are the line-up
};
FIELDS(RecommendedDeckEntryData, arena, cardID)
struct RecommendedDeckEntries {
  std::vector<RecommendedDeckEntryData> RecommendedDecks;
};
FIELDS(RecommendedDeckEntries, RecommendedDecks)

class RecommendedDeckEntry : public Component {
 public:
  std::vector<Ref<Text>> PlayerCardLevels;
  Ref<StaticRosterDisplay> playerRoster;

  void PopulateData(const std::vector<int>& playerTowerIDs, const std::vector<const PlayerInfoStatic*>& playerStatic);
  MEMBERS(RecommendedDeckEntry, Component, PlayerCardLevels, playerRoster)
};

class RecommendedDecks : public Component {
 public:
  Ref<SceneObject> recommendedEntryContainer;
  Ref<RecommendedDeckEntry> recommendedDeckEntryObj;  // a template

  void InitializeRecommendedDecks();
  void UpdateRecommendedDecks(const std::vector<RecommendedDeckEntryData>& entries);
  // The entries of this arena and the one before, the last ones first. If `arena` is beyond the data, those of the
  // highest arena in it.
  static std::vector<const RecommendedDeckEntryData*> Fitting(const std::vector<RecommendedDeckEntryData>& entries,
                                                              int arena);
  void OnStart() override;
  MEMBERS(RecommendedDecks, Component, recommendedEntryContainer, recommendedDeckEntryObj)
};
