#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Toggle.h"
#include "game/cards/menus/quests/ActiveQuest.h"
#include "game/cards/windows/QvWindow.h"

class QuestsWindow;

// One quest in the list (QuestDisplayPrefab.cpp).
class QuestDisplayPrefab : public Component {
 public:
  struct QuestIcon {
    std::vector<QuestType> questTypes;
    std::string icon;
    Tint colour;
  };
  Ref<Image> questIcon, questProgressBar;
  Ref<Text> questDescription, questProgress, questRewards, lockTimeDisplay;
  std::vector<Ref<SceneObject>> questCompleteObjects;  // shown once it has been redeemed
  // `readyObject` is shown while the reward can be collected, `bonusObject` for bonus quests.
  Ref<SceneObject> readyObject, bonusObject;
  Ref<SceneObject> lockContainer, placeholderContainer;
  Ref<Group> shown;  // the whole row, faded once it has been redeemed
  Ref<Button> redeemQuestButton, adRefreshButton;
  Tint barUnderWay, barDone;
  std::string defaultQuestIcon = "quests";
  std::vector<QuestIcon> questIcons;

  ActiveQuest quest;

  void SetQuestDisplay(const ActiveQuest& activeQuest, bool isRefresh = false);
  void FillBar();  // animates it from empty to the current progress
  bool Locked() const { return quest.lockedTime.timeRemaining > 0; }
  QuestCategory Category() const { return quest.questCategory; }

  void Press();
  bool CanBeCollected() const { return quest.complete && !quest.redeemed; }
  bool FitsDailyLimit() const;  // all of its hearts still fit into the daily limit
  bool RequestQuestRedeem();    // returns false if nothing can be collected now
  void RequestQuestRefresh();
  void OnUpdate() override;
  MEMBERS(QuestDisplayPrefab, Component, questIcon, questProgressBar, questDescription, questProgress, questRewards,
          lockTimeDisplay, questCompleteObjects, readyObject, bonusObject, lockContainer, placeholderContainer, shown,
          redeemQuestButton, adRefreshButton, barUnderWay, barDone, defaultQuestIcon, questIcons, Press,
          RequestQuestRefresh)

 private:
  void SetIcon();
  void SetProgressDisplay();
  void RequestQuestAd();
  void QuestRewardsPopup(const std::vector<QuestReward>& rewards) const;
};
FIELDS(QuestDisplayPrefab::QuestIcon, questTypes, icon, colour)

// Lists the player's quests, in tabs.
class QuestsWindow : public QvWindow {
 public:
  struct QuestContainer {
    std::vector<QuestCategory> questCategories;
    Ref<SceneObject> categoryContainer;   // holds its quests
    Ref<SceneObject> categoryScrollSnap;  // the list around it, shown while the tab is on
    Ref<Toggle> containerToggle;
    Ref<SceneObject> tabNotification, lockObject;
    Ref<Text> questRefreshTimer;
    int questCount = 0;
    std::vector<Ref<QuestDisplayPrefab>> displayedQuests;

    bool Holds(QuestCategory category) const;
    void UpdateQuestRefreshTimer();
    void Notify(bool notify) { ShowPart(tabNotification, notify); }
    void Lock(bool locked);
  };
  Ref<QuestDisplayPrefab> questPrefab;
  std::vector<QuestContainer> questContainers;  // a tab each

  void PopulateActiveQuests();
  void RebuildActiveQuests();  // the same after a short delay, in which the redeemed quest is still shown
  void RefreshRows();          // updates the present rows
  void SelectCorrectTab();     // opens another tab if the open one is empty
  // These three update each tab: its badge, its lock, and whether it is shown.
  void CheckNotificationStatus();
  void CheckLockStatus();
  void CheckVisibleStatus();
  void TabToggleChanged();
  // Collects the finished quests of the open tab one after the other, if their hearts still fit into the daily limit.
  void CollectOthers();
  void ToastQuestUnlockTime(int week);
  // For a guide that points at the first quest of tab `questIndex`: the position of its message, and the size of the
  // highlight in multiples of the quest's button.
  void SetFTUEParameters(vec2 messagePosition, const std::string& text, vec2 sizeFactors, int questIndex);

  void OnStart() override;
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(QuestsWindow, QvWindow, questPrefab, questContainers, TabToggleChanged)

 private:
  QuestContainer* TabOf(QuestCategory category);  // null if content has no tab for it
  void OpenFirstTab();
  void OpenTab(const QuestContainer* open);
  void CheckForNewQuests();
  void HandleTutorial();

  bool tutorialChecked = false;  // the guides have been told that the window is open
  // What a guide highlights and says: see SetFTUEParameters()
  vec2 questMessagePos{0}, questOverlayMod{1};
  std::string questMessageText;
  int questIndex = 0;  // of the tab
};
FIELDS(QuestsWindow::QuestContainer, questCategories, categoryContainer, categoryScrollSnap, containerToggle,
       tabNotification, lockObject, questRefreshTimer)

// The quests button on the home page.
class CardQuestsButton : public Component {
 public:
  void Open();
  void OnUpdate() override;
  MEMBERS(CardQuestsButton, Component, Open)
};
