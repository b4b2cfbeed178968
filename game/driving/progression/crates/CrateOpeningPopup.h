#pragma once
#include "engine/interface/CanvasParticles.h"
#include "engine/motion/Animator.h"
#include "game/driving/progression/crates/BonusPartListItem.h"
#include "game/driving/progression/crates/CratesListItem.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/crates/SoftLight.h"
#include "game/shared/ui/QvDialogMono.h"

// Shows how a crate opens: the case shakes, springs open, glows in the colour of the reward and then reveals it. A tap
// anywhere skips the animation.
class CrateOpeningPopup : public QvDialogMono {
 public:
  // Set by content
  Ref<BonusPartListItem> rewardView;
  Ref<Text> rewardNameText;
  Ref<Text> modText;  // the part and the car that a mod is for; otherwise empty
  Ref<CrateCase> crate;
  Ref<SoftLight> glow, leak;  // light behind the case, and from its gap
  Ref<Image> beams;
  Ref<CanvasParticles> sparks;
  Ref<Animator> animator;  // "Open", then "Shown"

  Event<> OnPopupOpened, OnPopupClosed;

  void PopulateWithRewards(int crateId, const CratesSystem::ObtainedRewards& rewards);
  void Continue();  // skips the animation, or closes the popup if it is over

  void OnAndroidBackButtonPressed() override { Continue(); }
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(CrateOpeningPopup, QvDialogMono, rewardView, rewardNameText, modText, crate, glow, leak, beams, sparks,
          animator, Continue)

 private:
  void ShowCar(const CratesSystem::CrateRewardInstance& reward);
};
