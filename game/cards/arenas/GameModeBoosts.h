#pragma once
#include <set>

#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/cards/record/matches/BoostedModes.h"

// Offers a boost: in return for watching an ad, the next match won with PLAY pays more.
class GameModeBoosts : public Component, public BoostedModes {
 public:
  using BoostMode = ::BoostMode;
  static constexpr int MIN_BOOST_ARENA = 2;  // counted from 0, so players read "Arena 3"

  Ref<Button> pvpBoostButton, coopBoostButton;
  std::string boostRewardsSprite;  // the picture in the popup

  static bool ShouldShowButtonFor(BoostMode mode);
  void ShowBoostPopup(BoostMode mode);
  static void Boost(BoostMode mode);

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(GameModeBoosts, Component, pvpBoostButton, coopBoostButton, boostRewardsSprite, ShowBoostPopup)

 private:
  void UpdateBoostButton(BoostMode mode, bool shouldDisplay);
  void StartBoostRewarded(BoostMode mode);

  std::set<BoostMode> activeBoostButtons;  // the buttons that are shown
  static inline bool showingAd = false;
};

// A menu button for one type of match, decorated while that type is boosted.
class GameModeButton : public Component {
 public:
  bool isPVP = false;
  Ref<Button> button;
  Ref<SceneObject> boostedVisuals;
  Ref<Text> entryFee;

  void ShowBoostVisuals(BoostMode mode, bool show);
  void OnEnable() override;
  MEMBERS(GameModeButton, Component, isPVP, button, boostedVisuals, entryFee)
};

// The GameModeButton of PLAY.
class PvpModeButton : public GameModeButton {
 public:
  MEMBERS(PvpModeButton, GameModeButton)
};
