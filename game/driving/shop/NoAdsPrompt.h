#pragma once
#include "engine/motion/Animator.h"
#include "game/shared/core/audio/ButtonAudio.h"
#include "game/shared/ui/QvDialogMono.h"

class QuestsRacePassScreen;

namespace UI {

// Asks once, after a mission, whether the player wants the season pass, which also removes ads.
class NoAdsPrompt : public QvDialogMono {
 public:
  static constexpr const char *EVENT_NAME = "Add to Cart", *EVENT_COUNTER = "ads_popup", *EVENT_SHOW = "popup_appears",
                              *EVENT_DISMISS = "tap_x", *EVENT_TOSHOP = "tap_removeads";
  Ref<QuestsRacePassScreen> racePassScreen;
  Ref<SceneObject> shop;  // nothing reads it so far
  Ref<ButtonAudio> buttonAudio;
  Ref<Animator> animator;

  void DismissPressed();
  void ShopPressed();  // the button itself closes the window
  void Hide() { object->SetActive(false); }

  void OnEnable() override;
  void OnAndroidBackButtonPressed() override { DismissPressed(); }
  MEMBERS(NoAdsPrompt, QvDialogMono, racePassScreen, shop, buttonAudio, animator, DismissPressed, ShopPressed, Hide)

 private:
  static void RecordAnswer(const char* type);
};

}  // namespace UI
