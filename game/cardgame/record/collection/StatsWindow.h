/*
 * Declares the large window of a card and the bars it is made of. StatsWindow holds one StatsGroup
 * for the overall value and thirteen for single stats, and a second set of the same size for the
 * card compared with. A group keeps the values of its stat by level together with three target
 * fills: current, next and potential. Most steps are virtual, so a derived window can replace one
 * of them and keep the rest.
 */
#pragma once
#include "engine/interface/Text.h"
#include "game/cardgame/record/PlayerInfoStatic.h"
#include "game/ui/windows/QvWindow.h"

// Declaring these classes is enough for the Ref members below. PlayerPrefab.h likewise only
// declares StatsWindow, so neither header includes the other; an include here would start a circle
// as soon as the other side did the same.
class PlayerPrefab;
class QvButton;
class QvImage;
class StackLayout;

// One value of a card as a bar: now, with the next level, and at its best.
class StatsGroup : public Component {
 public:
  // Empty until it is filled, so currentLevel, which starts at 0, is not yet a valid index into
  // it.
  std::vector<float> statRange;  // by level
  int currentLevel = 0;
  bool canUpgrade = false;
  float range = 0;  // fills the bar
  Ref<Image> progressGraphic, nextProgressGraphic, potentialGraphic;
  Ref<Text> overallText, overallUpgradeText;
  // One target for each of the three graphics above, in the same order: progressGraphic,
  // nextProgressGraphic, potentialGraphic.
  float Current_targetProgress = 0, Next_targetProgress = 0, Potential_targetProgress = 0;
  bool animateFill = true;
  // At 0.5 a second a change of 0.25 takes half a second. The three rates are separate, so the
  // bars need not arrive together.
  float fillSpeedCurrent = 0.5f, fillSpeedNext = 0.5f, fillSpeedPotential = 0.5f;  // a second

  virtual void Initialize(const std::vector<float>& values, int level, float range, bool canUpgrade);
  virtual void SetStat(bool useRedForDecreasingStat);
  void OnUpdate() override;
  // Names the widgets and the animation settings. The state of a single card, from statRange to
  // range and the three targets, is left out.
  MEMBERS(StatsGroup, Component, progressGraphic, nextProgressGraphic, potentialGraphic, overallText,
          overallUpgradeText, animateFill, fillSpeedCurrent, fillSpeedNext, fillSpeedPotential)
};

// A card, large: what it can do, what its next level costs, and its way into the line-up.
class StatsWindow : public QvWindow {
 public:
  // A plain pointer: it does not keep the card alive, and it is null until one is set. The window
  // cannot change the card's fields through it.
  const PlayerInfoStatic* playerInfo = nullptr;
  bool canUpgrade = false, canAffordUpgrade = false;
  bool isUpgrading = false;  // bought: what is shown stays until the next window comes
  bool comparisonFound = false, allowCompare = false;
  std::string tutorial;  // the guide that has locked a button

  Ref<SceneObject> upgradeContainer, upgradeXPRewardContainer, UpgradeParticle;
  Ref<Text> priceText, upgradeXPReward;
  Ref<Image> upgradeButtonImage;
  Ref<QvImage> upgradeButtonArrowImage;
  // Shared ownership, so the texture lives at least as long as the window holds it.
  std::shared_ptr<Texture> upgradeButtonLowCardsSprite;
  Ref<Text> cardStatus, selectedText;
  Ref<SceneObject> statsContainer, selectButton, fingerPoint;
  Ref<SceneObject> cardContainer, comparisonCardContainer, comparisonStatContainer;
  Ref<SceneObject> cardPanel, comparisonCardPanel;
  Ref<PlayerPrefab> playerPrefabInstance;  // the last tile made

  // Single members, not an array, so they cannot be looped over by index. A further stat needs a
  // field here, its partner with Compare below, and both names in MEMBERS.
  Ref<StatsGroup> overall, stat1, stat2, stat3, stat4, stat5, stat6, stat7, stat8, stat9, stat10, stat11, stat12,
      stat13;
  // Partners of the groups above by name: stat4Compare goes with stat4, overallCompare with
  // overall.
  Ref<StatsGroup> overallCompare, stat1Compare, stat2Compare, stat3Compare, stat4Compare, stat5Compare, stat6Compare,
      stat7Compare, stat8Compare, stat9Compare, stat10Compare, stat11Compare, stat12Compare, stat13Compare;

  virtual void Initialize(const PlayerInfoStatic* playerInfo);
  virtual void InstantiateCard(const PlayerInfoStatic* card, SceneObject* container);
  virtual void IsSelected();
  virtual bool IsLocked();
  virtual void SetOverall();
  virtual void SetComparisonOverall(const PlayerInfoStatic* comparisonInfo);
  virtual void SetUpgrade();
  // The three numbers are copies taken at the call, so a later change to the card does not alter
  // them.
  virtual void UpgradeAnimation(Action<> afterUpgradeAction, int startCardLevel, int startCardCount,
                                int startUpgradeCost);
  virtual void PageChanged(int newPage);
  // Not virtual, unlike SetComparisonOverall: a derived window that declares its own CompareTo
  // hides this one, and calls through a StatsWindow pointer still come here.
  void CompareTo(const PlayerInfoStatic* comparisonInfo);  // null: with none
  void RemoveNewCardBadge();
  void SetExperienceGains();
  Action<> AfterUpgradeAction();

  void BuyUpgrade();
  void SelectCard();

  // A guide asks for one button only.
  void HighlightUpgradeButtonStep(const std::string& tutorialID);
  void HighlightSelectButtonStep(const std::string& tutorialID);
  void EnableMainButtons();
  void TutorialAdvanceEnableMainButtons();
  void SetUpgradeButtonInteractable(bool on);
  void SetSelectButtonInteractable(bool on);
  void SetActiveFingerPoint(bool on);

  void OnEnable() override;
  // BuyUpgrade and SelectCard are methods listed among the fields, so renaming either means
  // changing this list too. State such as playerInfo, isUpgrading, tutorial and
  // playerPrefabInstance is left out.
  MEMBERS(StatsWindow, QvWindow, upgradeContainer, upgradeXPRewardContainer, UpgradeParticle, priceText,
          upgradeXPReward, upgradeButtonImage, upgradeButtonArrowImage, upgradeButtonLowCardsSprite, cardStatus,
          selectedText, statsContainer, selectButton, fingerPoint, cardContainer, comparisonCardContainer,
          comparisonStatContainer, cardPanel, comparisonCardPanel, overall, stat1, stat2, stat3, stat4, stat5, stat6,
          stat7, stat8, stat9, stat10, stat11, stat12, stat13, overallCompare, stat1Compare, stat2Compare, stat3Compare,
          stat4Compare, stat5Compare, stat6Compare, stat7Compare, stat8Compare, stat9Compare, stat10Compare,
          stat11Compare, stat12Compare, stat13Compare, BuyUpgrade, SelectCard)

 private:
  void CardChanged(const PlayerInfoStatic* card);
};
