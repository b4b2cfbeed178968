#pragma once
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "game/driving/player/UIState.h"
#include "game/driving/progression/racepass/RacePassLevelMarks.h"
#include "game/driving/progression/racepass/RacePassListItem.h"

class QuestsScreen;

// The track of the season: free rewards in one row, premium rewards in another, and levels between them. It is rebuilt
// whenever the player's points or pass change.
class RacePassScreen : public Component {
 public:
  // Set by content
  Ref<QuestsScreen> questsScreen;
  Ref<Animator> animator;
  Ref<ScrollView> scrollRect;
  Ref<Transform> contentPanel;  // the part that scrolls
  Ref<RacePassListItem> racePassListItemPrefab;
  Ref<RacePassLevelProgressDot> levelProgressDot;
  Ref<StackLayout> vipLayoutGroup;  // the premium row; its gap and padding also position the levels and lines
  Ref<SceneObject> vipRacePassItemsParent, freeRacePassItemsParent, progressDotContainer;
  Ref<Transform> progressLine, currentLevelProgressLine;
  Ref<Text> currentLevelExperienceProgressText, currentLevelText, seasonText, seasonResetTimer;
  Ref<Transform> tierLine;  // placed before the first level that hasn't been reached
  Ref<SceneObject> tierLineTierZero;
  Ref<Animator> racePassTutorialPopupAnimator;
  std::vector<Ref<Text>> tierPurchasePriceTexts;
  Ref<SceneObject> racePassInactiveObject, racepassActiveOverlay;  // without and with the premium pass

  Event<> OnRacePassScreenOpened, OnRacePassScreenClosed, OnRacePassTierPurchased;

  void OpenRacePassScreen() { OpenRacePassScreenFrom(UIState::GARAGE); }
  void OpenRacePassScreenFrom(UIState);  // the old state isn't needed
  void OnCloseButtonClicked();
  void OnQuestsScreenButtonClicked();
  void OnActivateRacePassClicked();
  void OnRacePassPurchaseTierButtonClicked();
  void SetSeasonTextElements();  // repeated every minute; closes the screen if a new season begins
  void TryShowRacePassTutorialPopup();
  void CloseTutorialPopup();

  void OnEnable() override;
  MEMBERS(RacePassScreen, Component, questsScreen, animator, scrollRect, contentPanel, racePassListItemPrefab,
          levelProgressDot, vipLayoutGroup, vipRacePassItemsParent, freeRacePassItemsParent, progressDotContainer,
          progressLine, currentLevelProgressLine, currentLevelExperienceProgressText, currentLevelText, seasonText,
          seasonResetTimer, tierLine, tierLineTierZero, racePassTutorialPopupAnimator, tierPurchasePriceTexts,
          racePassInactiveObject, racepassActiveOverlay, OpenRacePassScreen, OnCloseButtonClicked,
          OnQuestsScreenButtonClicked, OnActivateRacePassClicked, OnRacePassPurchaseTierButtonClicked,
          CloseTutorialPopup)

 private:
  void ShowSeason();
  void PopulateRacePassItems();
  void AddCell(const Ref<SceneObject>& row, const std::vector<const RacePassReward*>& rewards, size_t i);
  void ShowLevel();
  void OnSkinUnlocked(const std::string& skinGuid);
  void OnBonusPartObtained(const CarBonusPart& part);
  Routine UpdateSeasonLater();

  std::vector<Ref<SceneObject>> _instantiatedItems;  // of both rows
  std::vector<Ref<RacePassLevelProgressDot>> _instantiatedProgressDots;
  RoutineHandle seasonTimer;
};
