#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"
#include "game/shared/core/text/LocalizedText.h"

// Announces the new season, after the player has seen the unclaimed rewards of the last one.
class RacePassSeasonResetPopup : public Component {
 public:
  Ref<Image> premiumRewardImage;           // the season's car; optional
  Ref<LocalizedText> carWords;             // text that promises this car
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
