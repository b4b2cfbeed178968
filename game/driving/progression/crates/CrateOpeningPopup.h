#pragma once
#include "engine/interface/CanvasParticles.h"
#include "engine/motion/Animator.h"
#include "game/driving/progression/crates/BonusPartListItem.h"
#include "game/driving/progression/crates/CratesListItem.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/crates/SoftLight.h"
#include "game/shared/ui/QvDialogMono.h"

// The moment in which a crate opens: the case shakes, springs open and glows in the colour of what is in it, and then
// shows it. A press on anything ends it sooner.
class CrateOpeningPopup : public QvDialogMono {
 public:
  // What content sets
  Ref<BonusPartListItem> rewardView;
  Ref<Text> rewardNameText;
  Ref<Text> modText;  // which part of which car a mod is for; else empty
  Ref<CrateCase> crate;
  Ref<SoftLight> glow, leak;  // behind the case, and through its seam; they and the beams take the reward's colour
  Ref<Image> beams;
  Ref<CanvasParticles> sparks;
  Ref<Animator> animator;  // "Open", then "Shown"

  Event<> OnPopupOpened, OnPopupClosed;

  void PopulateWithRewards(int crateId, const CratesSystem::ObtainedRewards& rewards);
  void Continue();  // shows what is in it at once; then closes

  void OnAndroidBackButtonPressed() override { Continue(); }
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(CrateOpeningPopup, QvDialogMono, rewardView, rewardNameText, modText, crate, glow, leak, beams, sparks,
          animator, Continue)

 private:
  void ShowCar(const CratesSystem::CrateRewardInstance& reward);
};
