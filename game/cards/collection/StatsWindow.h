#pragma once
#include "engine/interface/Slider.h"
#include "engine/interface/Text.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/windows/QvWindow.h"

class PlayerPrefab;
class QvButton;

// One value of a card as a bar: now, with the next level, and at its best.
class StatsGroup : public Component {
 public:
  std::vector<float> statRange;  // by level
  int currentLevel = 0;
  bool canUpgrade = false;
  float range = 0;  // the value that fills the bar
  Ref<Slider> progressGraphic, nextProgressGraphic, potentialGraphic;
  Ref<Text> overallText, overallUpgradeText;
  float Current_targetProgress = 0, Next_targetProgress = 0, Potential_targetProgress = 0;
  bool animateFill = true;
  float fillSpeedCurrent = 0.5f, fillSpeedNext = 0.5f, fillSpeedPotential = 0.5f;  // shares of the bar per second

  virtual void Initialize(const std::vector<float>& values, int level, float range, bool canUpgrade);
  virtual void SetStat(bool useRedForDecreasingStat);
  void FillAtOnce();
  void OnUpdate() override;
  MEMBERS(StatsGroup, Component, progressGraphic, nextProgressGraphic, potentialGraphic, overallText,
          overallUpgradeText, animateFill, fillSpeedCurrent, fillSpeedNext, fillSpeedPotential)
};

// A card, large: what it can do, what its next level costs, and its way into the line-up.
//   StatsWindowUpgrade.cpp: upgrading
class StatsWindow : public QvWindow {
 public:
  const PlayerInfoStatic* playerInfo = nullptr;
  bool canUpgrade = false, canAffordUpgrade = false;  // when the window was filled
  bool isUpgrading = false;                           // bought: the old values stay until a new window comes
  bool comparisonFound = false, allowCompare = false;
  std::string tutorial;  // the guide that has locked a button

  // The card in words
  Ref<Text> nameText, rarityText, kindText, descriptionText;
  Ref<Image> rarityChip, kindIcon;
  std::map<std::string, Tint> rarityColours;
  Ref<Text> cardStatus;  // what is missing, if anything

  // Upgrading and choosing
  Ref<SceneObject> upgradeContainer, upgradeXPRewardContainer, UpgradeParticle, flash;
  Ref<QvButton> upgradeButton;
  Ref<Text> upgradeXPReward;
  Ref<Text> copiesText;
  Ref<Slider> copiesBar;
  Ref<SceneObject> selectButton, selectedText, statsContainer, fingerPoint;

  // Tiles
  Ref<SceneObject> cardContainer, comparisonCardContainer, comparisonCardPanel, comparisonStatContainer;
  Ref<PlayerPrefab> playerPrefabInstance;  // the last tile made
  Ref<PlayerPrefab> cardTile;              // that of the card itself

  // Rows of values. Those of stat7 stay as content has them: `statLines` in StatsWindow.cpp fills the others.
  Ref<StatsGroup> overall, stat1, stat2, stat3, stat4, stat5, stat6, stat7, stat8, stat9, stat10, stat11, stat12,
      stat13;
  Ref<StatsGroup> overallCompare, stat1Compare, stat2Compare, stat3Compare, stat4Compare, stat5Compare, stat6Compare,
      stat7Compare, stat8Compare, stat9Compare, stat10Compare, stat11Compare, stat12Compare, stat13Compare;

  virtual void Initialize(const PlayerInfoStatic* playerInfo);
  virtual void InstantiateCard(const PlayerInfoStatic* card, SceneObject* container);
  virtual void IsSelected();  // shows whether it is
  virtual bool IsLocked();    // shows it, too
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

  // A guide leaves only one of the buttons usable.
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
  void ShowWords();
  void ReportTooExpensive();
  void Replace();
  Routine Animate(Action<> afterUpgradeAction, int startCardCount, int startUpgradeCost);
};
