#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "game/cards/collection/exchange/ExchangeSettings.h"
#include "game/cards/windows/QvWindow.h"

class ExchangeController;

// A card that may be exchanged, with the copies that are left of it; or one that is only shown.
class ExchangePlayerPrefab : public Component {
 public:
  Ref<Button> qvButton;
  Ref<SceneObject> card;  // where the card's own tile goes
  Ref<Image> rarityImage;
  std::vector<Tint> rarityColours;  // in the order of cardRarities
  Ref<Text> availableCountText;
  Ref<SceneObject> lockedContainer;  // over a card that cannot be chosen

  const PlayerInfoStatic* Player() const { return player; }
  int Count() const { return count; }
  int RequiredCount() const;
  void SetPlayer(const PlayerInfoStatic* player, ExchangeController* controller, int count);
  void SetRarityVisuals(const std::string& rarity);
  void AddToSelected();
  void GiveBack();
  void ToggleValidForSelection(const std::string& rarity);
  MEMBERS(ExchangePlayerPrefab, Component, qvButton, card, rarityImage, rarityColours, availableCountText,
          lockedContainer, AddToSelected)

 private:
  void ShowCount();
  const PlayerInfoStatic* player = nullptr;
  Ref<ExchangeController> controller;
  int count = 0;
};

// One of the two places for the cards that the player gives away.
class ExchangeSelectedPlayer : public Component {
 public:
  Ref<Text> requiredSelectionText;
  Ref<ExchangePlayerPrefab> playerPrefab;

  void Show(const PlayerInfoStatic* player, const ExchangeInput* input);  // none: it is empty
  MEMBERS(ExchangeSelectedPlayer, Component, requiredSelectionText, playerPrefab)
};

// Where spare copies of two cards become a card of the same rarity.
//   ExchangeTiles.cpp: the other classes here
class ExchangeController : public QvWindow {
 public:
  // Empty and −1: none.
  static inline Event<const std::string& /*rarity*/, int /*card*/, int /*card*/> OnSelectedPlayersChanged;

  Ref<ExchangeSelectedPlayer> selectedPlayer1, selectedPlayer2;
  Ref<ExchangePlayerPrefab> resultPlayer;
  Ref<Text> resultRarity, costText, descriptionText, subDescriptionText, eventEndsInText, exchangesLeftText,
      exchangablePlayersText, noPlayersText;
  Ref<Group> costCanvasGroup;  // pale until a card is chosen
  Ref<SceneObject> previewWindowButton, exchangeResultContainer, cardGridContainer, noCardsContainer;
  Ref<ScrollView> scrollRect;
  Ref<ExchangePlayerPrefab> exchangePlayerPrefab;
  std::string commonResult, rareResult, epicResult, legendaryResult;  // icons of the confirmation popup

  // While the cards change
  Ref<SceneObject> exchangePlayersAnimation, resultPlayerTransform;
  float exchangePlayersAnimationLength = 4;  // seconds
  Ref<ExchangePlayerPrefab> animPlayer1, animPlayer2;

  const CardList& SelectedPlayers() const { return selectedPlayers; }
  CardList GetExchangeablePlayers() const;  // empty: he has not enough
  bool ValidSelection(const PlayerInfoStatic* card) const;
  void PlayerSelected(const PlayerInfoStatic* card);
  void PlayerDeselected(int place);
  void RemoveFirst() { PlayerDeselected(0); }
  void RemoveSecond() { PlayerDeselected(1); }
  void ExchangeButtonClick();
  bool ExchangeSelectedPlayers();  // tells whether it happened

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
  void Pinch(const ExchangeInput& input);  // he can't pay
  Routine ShowExchange(const PlayerInfoStatic* in1, const PlayerInfoStatic* in2, const PlayerInfoStatic* result,
                       int count);
  ExchangePlayerPrefab* TileOf(const PlayerInfoStatic* card) const;
  const ExchangeInput* CurrentInput() const;

  std::vector<Ref<ExchangePlayerPrefab>> tiles;
  CardList selectedPlayers;  // at most two
};

// Shows the possible results while it is held. After a click or a key they stay until the next press, as a tooltip.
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
  double shownSince = 0;  // real time
  bool stays = false;
  int64_t pressedIn = 0;  // the frame
};
