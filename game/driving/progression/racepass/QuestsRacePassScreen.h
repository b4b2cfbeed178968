#pragma once
#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/progression/racepass/RacePassScreen.h"
#include "game/driving/screens/TopMenuBar.h"

// The window for quests and the season pass, with a tab for each.
class QuestsRacePassScreen : public QvDialogMono {
 public:
  // Set by content
  Ref<Animator> animator, racePassScreenHeaderPanelAnimator;
  Ref<QuestsScreen> questsScreen;
  Ref<RacePassScreen> racePassScreen;
  std::vector<Ref<SceneObject>> questsHeaderAlertBadges, racePassHeaderAlertBadges;  // if a reward can be claimed
  Ref<SceneObject> questsScreenHeaderPanel, racePassScreenHeaderPanel;  // each shows both tabs, with its own selected
  Ref<Text> gemAmountText;

  void ShowRacePassScreen();
  void ShowQuestsScreen();
  void CloseScreen();
  void SetNotificationBadges();
  void SetDiamondValue(int change, int newValue);
  static std::string FormatNumber(int64_t num) { return TopMenuBar::ShortNumber(num); }  // 12.3k

  void OnEnable() override;
  void OnAndroidBackButtonPressed() override { CloseScreen(); }
  MEMBERS(QuestsRacePassScreen, QvDialogMono, animator, racePassScreenHeaderPanelAnimator, questsScreen, racePassScreen,
          questsHeaderAlertBadges, racePassHeaderAlertBadges, questsScreenHeaderPanel, racePassScreenHeaderPanel,
          gemAmountText, ShowRacePassScreen, ShowQuestsScreen, CloseScreen)

 private:
  void Open();
  void OnExperienceChanged();
};
