#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "game/cards/collection/exchange/ExchangeSettings.h"
#include "game/cards/windows/QvWindow.h"

class ExchangeController;

// The tile of a card that can be exchanged, with the number of copies left. Also used for cards that are only shown.
class ExchangePlayerPrefab : public Component {
 public:
  Ref<Button> qvButton;
  Ref<SceneObject> card;  // parent of the card's own tile
  Ref<Image> rarityImage;
  std::vector<Tint> rarityColours;  // in the order of cardRarities
  Ref<Text> availableCountText;
  Ref<SceneObject> lockedContainer;  // over a card that cannot be chosen

  const PlayerInfoStatic* Player() const { return player; }
  int Count() const { return count; }
  int RequiredCount() const;
  void SetPlayer(const PlayerInfoStatic* player, ExchangeController* controller, int count);
  void SetRarityVisuals(const std::string& rarity);
  void AddToSelected();  // moves the required copies into a slot
  void GiveBack();       // returns them
  // Locks the tile if its card can't be added to a selection of this rarity. Empty: nothing is selected.
  void ToggleValidForSelection(const std::string& rarity);
  MEMBERS(ExchangePlayerPrefab, Component, qvButton, card, rarityImage, rarityColours, availableCountText,
          lockedContainer, AddToSelected)

 private:
  void ShowCount();
  const PlayerInfoStatic* player = nullptr;
  Ref<ExchangeController> controller;
  int count = 0;
};

// One of the two slots for the cards that the player gives away.
class ExchangeSelectedPlayer : public Component {
 public:
  Ref<Text> requiredSelectionText;
  Ref<ExchangePlayerPrefab> playerPrefab;

  void Show(const PlayerInfoStatic* player, const ExchangeInput* input);  // a null `player` empties the slot
  MEMBERS(ExchangeSelectedPlayer, Component, requiredSelectionText, playerPrefab)
};

// The window where the player exchanges spare copies of two cards for another card of the same rarity.
//   ExchangeTiles.cpp: the other classes of this header
class ExchangeController : public QvWindow {
 public:
  // Without a selection, the rarity is empty and the ids are −1.
  static inline Event<const std::string& /*rarity*/, int /*card*/, int /*card*/> OnSelectedPlayersChanged;

  Ref<ExchangeSelectedPlayer> selectedPlayer1, selectedPlayer2;
  Ref<ExchangePlayerPrefab> resultPlayer;
  Ref<Text> resultRarity, costText, descriptionText, subDescriptionText, eventEndsInText, exchangesLeftText,
      exchangablePlayersText, noPlayersText;
  Ref<Group> costCanvasGroup;  // half transparent until a card is selected
  Ref<SceneObject> previewWindowButton, exchangeResultContainer, cardGridContainer, noCardsContainer;
  Ref<ScrollView> scrollRect;
  Ref<ExchangePlayerPrefab> exchangePlayerPrefab;
  std::string commonResult, rareResult, epicResult, legendaryResult;  // icons of the confirmation popup

  // The exchange animation
  Ref<SceneObject> exchangePlayersAnimation, resultPlayerTransform;
  float exchangePlayersAnimationLength = 4;  // seconds
  Ref<ExchangePlayerPrefab> animPlayer1, animPlayer2;

  const CardList& SelectedPlayers() const { return selectedPlayers; }
  CardList GetExchangeablePlayers() const;  // empty if the player doesn't have enough copies
  bool ValidSelection(const PlayerInfoStatic* card) const;
  void PlayerSelected(const PlayerInfoStatic* card);
  void PlayerDeselected(int slot);
  void RemoveFirst() { PlayerDeselected(0); }
  void RemoveSecond() { PlayerDeselected(1); }
  void ExchangeButtonClick();
  bool ExchangeSelectedPlayers();  // returns false if nothing was exchanged

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(ExchangeController, QvWindow, selectedPlayer1, selectedPlayer2, resultPlayer, resultRarity, costText,
          descriptionText, subDescriptionText, eventEndsInText, exchangesLeftText, exchangablePlayersText,
          noPlayersText, costCanvasGroup, previewWindowButton, exchangeResultContainer, cardGridContainer,
          noCardsContainer, scrollRect, exchangePlayerPrefab, commonResult, rareResult, epicResult, legendaryResult,
          exchangePlayersAnimation, resultPlayerTransform, exchangePlayersAnimationLength, animPlayer1, animPlayer2,
          RemoveFirst, RemoveSecond, ExchangeButtonClick)

 private:
  void PopulateContainer();
  void SetTextInfo();
  void ShowSelection();
  void ExchangeContinuePopup();
  void Pinch(const ExchangeInput& input);  // tells the player that they can't pay, and leads to the shop
  Routine ShowExchange(const PlayerInfoStatic* in1, const PlayerInfoStatic* in2, const PlayerInfoStatic* result,
                       int count);
  ExchangePlayerPrefab* TileOf(const PlayerInfoStatic* card) const;
  const ExchangeInput* CurrentInput() const;  // null without a selection

  std::vector<Ref<ExchangePlayerPrefab>> tiles;
  CardList selectedPlayers;  // at most two
};

// A button that shows the possible results while it is held. After a click or a key press they stay until the next one,
// like a tooltip.
class ExchangePreviewWindow : public Button {
 public:
  Ref<ExchangeController> exchangeController;
  Ref<Text> potentialResultsText;
  Ref<SceneObject> potentialResultsContainer;

  void Show();
  void Press() override;
  void OnUpdate() override;
  void OnDisable() override;
  MEMBERS(ExchangePreviewWindow, Button, exchangeController, potentialResultsText, potentialResultsContainer, Show)

 private:
  double shownSince = 0;  // Time::RealNow(), in seconds
  bool pinned = false;    // the results stay after the button is released
  int64_t pressFrame = 0;
};
