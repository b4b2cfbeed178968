#pragma once
#include "engine/interface/Slider.h"
#include "engine/interface/Text.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/windows/QvWindow.h"

class PlayerPrefab;
class QvButton;

// Shows one stat of a card as a bar: its value at the current, the next and the last level.
class StatsGroup : public Component {
 public:
  std::vector<float> statRange;  // by level
  int currentLevel = 0;
  bool canUpgrade = false;
  float range = 0;  // value of a full bar
  Ref<Slider> progressGraphic, nextProgressGraphic, potentialGraphic;
  Ref<Text> overallText, overallUpgradeText;
  float Current_targetProgress = 0, Next_targetProgress = 0, Potential_targetProgress = 0;
  bool animateFill = true;
  float fillSpeedCurrent = 0.5f, fillSpeedNext = 0.5f, fillSpeedPotential = 0.5f;  // bar lengths per second

  virtual void Initialize(const std::vector<float>& values, int level, float range, bool canUpgrade);
  virtual void SetStat(bool useRedForDecreasingStat);
  void FillAtOnce();
  void OnUpdate() override;
  MEMBERS(StatsGroup, Component, progressGraphic, nextProgressGraphic, potentialGraphic, overallText,
          overallUpgradeText, animateFill, fillSpeedCurrent, fillSpeedNext, fillSpeedPotential)
};

// The window of a card. Shows its stats and the price of its next level, and lets the player upgrade it or put it into
// the line-up.
//   StatsWindowUpgrade.cpp: upgrading
class StatsWindow : public QvWindow {
 public:
  const PlayerInfoStatic* playerInfo = nullptr;
  bool canUpgrade = false;        // there are enough copies for the next level, as of the last SetUpgrade()
  bool canAffordUpgrade = false;  // `canUpgrade`, and the player has enough coins, too
  bool isUpgrading = false;       // an upgrade was bought: its animation runs until a new window replaces this one
  bool comparisonFound = false, allowCompare = false;
  std::string tutorial;  // the guide that has locked a button; nothing reads it so far

  // Texts
  Ref<Text> nameText, rarityText, kindText, descriptionText;
  Ref<Image> rarityChip, kindIcon;
  std::map<std::string, Tint> rarityColours;
  Ref<Text> cardStatus;  // what the next level needs, "MAX LEVEL", or where a locked card can be found

  // Upgrading and selecting
  Ref<SceneObject> upgradeContainer, upgradeXPRewardContainer, UpgradeParticle, flash;
  Ref<QvButton> upgradeButton;
  Ref<Text> upgradeXPReward;
  Ref<Text> copiesText;
  Ref<Slider> copiesBar;
  Ref<SceneObject> selectButton, selectedText, statsContainer, fingerPoint;

  // Tiles
  Ref<SceneObject> cardContainer, comparisonCardContainer, comparisonCardPanel, comparisonStatContainer;
  Ref<PlayerPrefab> playerPrefabInstance;  // the tile created last
  Ref<PlayerPrefab> cardTile;              // the tile of the card itself

  // Rows of stats. `statLines` in StatsWindow.cpp lists all except stat7, whose row stays as content defines it.
  Ref<StatsGroup> overall, stat1, stat2, stat3, stat4, stat5, stat6, stat7, stat8, stat9, stat10, stat11, stat12,
      stat13;
  Ref<StatsGroup> overallCompare, stat1Compare, stat2Compare, stat3Compare, stat4Compare, stat5Compare, stat6Compare,
      stat7Compare, stat8Compare, stat9Compare, stat10Compare, stat11Compare, stat12Compare, stat13Compare;

  virtual void Initialize(const PlayerInfoStatic* playerInfo);
  virtual void InstantiateCard(const PlayerInfoStatic* card, SceneObject* container);
  virtual void IsSelected();  // shows whether the card is in the line-up
  virtual bool IsLocked();    // shows and returns whether the card is locked
  virtual void SetOverall();
  virtual void SetComparisonOverall(const PlayerInfoStatic* comparisonInfo);
  virtual void SetUpgrade();
  virtual void UpgradeAnimation(Action<> afterUpgradeAction, int startCardLevel, int startCardCount,
                                int startUpgradeCost);
  virtual void PageChanged() { CloseWindow(); }
  void CompareTo(const PlayerInfoStatic* comparisonInfo);  // null: no comparison
  void RemoveNewCardBadge();
  void SetExperienceGains();
  Action<> AfterUpgradeAction();

  void BuyUpgrade();
  void SelectCard();

  // Guides leave only one of the buttons enabled.
  void HighlightUpgradeButtonStep(const std::string& tutorialID);
  void HighlightSelectButtonStep(const std::string& tutorialID);
  void EnableMainButtons();
  void TutorialAdvanceEnableMainButtons() { EnableMainButtons(); }
  void SetUpgradeButtonInteractable(bool on);
  void SetSelectButtonInteractable(bool on);
  void SetActiveFingerPoint(bool on) { ShowPart(fingerPoint, on); }

  void OnEnable() override;
  void FinishClose() override;
  MEMBERS(StatsWindow, QvWindow, nameText, rarityText, kindText, descriptionText, rarityChip, kindIcon, rarityColours,
          cardStatus, upgradeContainer, upgradeXPRewardContainer, UpgradeParticle, flash, upgradeButton,
          upgradeXPReward, copiesText, copiesBar, selectButton, selectedText, statsContainer, fingerPoint,
          cardContainer, comparisonCardContainer, comparisonCardPanel, comparisonStatContainer, overall, stat1, stat2,
          stat3, stat4, stat5, stat6, stat7, stat8, stat9, stat10, stat11, stat12, stat13, overallCompare, stat1Compare,
          stat2Compare, stat3Compare, stat4Compare, stat5Compare, stat6Compare, stat7Compare, stat8Compare,
          stat9Compare, stat10Compare, stat11Compare, stat12Compare, stat13Compare, BuyUpgrade, SelectCard)

 private:
  void CardChanged(const PlayerInfoStatic* card);
  void ShowTexts();
  void ReportTooExpensive();
  void Replace();
  Routine Animate(Action<> afterUpgradeAction, int startCardCount, int startUpgradeCost);
};
