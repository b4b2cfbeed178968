#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"
#include "game/shared/core/text/LocalizedText.h"

// Announces the new season once the player has seen what the last one still had for him.
class RacePassSeasonResetPopup : public Component {
 public:
  Ref<Image> premiumRewardImage;           // the season's car; may be missing
  Ref<LocalizedText> carWords;             // promise that car
  Ref<Animator> racePassSeasonResetPopup;  // the popup itself
  Ref<Text> seasonResetText, seasonResetTimer;
  Event<> OnPopopOpen, OnPopopClose;

  void DisableRacePassSeasonResetPopup();
  void OnStart() override;
  MEMBERS(RacePassSeasonResetPopup, Component, premiumRewardImage, carWords, racePassSeasonResetPopup, seasonResetText,
          seasonResetTimer, DisableRacePassSeasonResetPopup)

 private:
  void OnRacePassSeasonReset();
  void OnRolloverSeen();
  Routine ShowRacePassSeasonResetWhenAvailable();
  void Show();
  RoutineHandle waiting;
};
