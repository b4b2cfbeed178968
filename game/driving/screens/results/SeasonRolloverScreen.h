#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/ui/QvDialogMono.h"

// What the last season of the race pass still had for the player: premium rewards first, equal ones added up.
class SeasonRolloverScreen : public QvDialogMono {
 public:
  static inline Event<> onPopupDismissed;

  // What content sets
  Ref<Text> seasonText, collectButtonText;
  Ref<SceneObject> collectText;
  Ref<SceneObject> premiumRewardPrefab, rewardParent;  // the template is used for free rewards, too
  Ref<ScrollView> scrollRect;

  void Init(const std::vector<PlayerInfo::RacePassItemObtained>& obtainedItems, int seasonNumber);
  void PopupDismissed();
  void OnAndroidBackButtonPressed() override { PopupDismissed(); }
  MEMBERS(SeasonRolloverScreen, QvDialogMono, seasonText, collectButtonText, collectText, premiumRewardPrefab,
          rewardParent, scrollRect, PopupDismissed)

 private:
  Routine ResetScroll();
  std::vector<Ref<SceneObject>> spawnedRewards;
  RoutineHandle scrollResetCoroutine;
};
