#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/ui/QvDialogMono.h"

// Lists the rewards that the player had not claimed when the last season ended: premium rewards first, equal ones added
// up.
class SeasonRolloverScreen : public QvDialogMono {
 public:
  static inline Event<> onPopupDismissed;

  // Set by content
  Ref<Text> seasonText, collectButtonText;
  Ref<SceneObject> collectText;
  Ref<SceneObject> premiumRewardPrefab, rewardParent;  // the template is also used for free rewards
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
