#pragma once
#include "game/core/EventManager.h"

class CrateOpeningPopup;
class CratesPopup;
class CurrencyShopPopup;

// Shows a new player how to open his first crate: points at the crates button, sees to it that a crate can be opened,
// and waits until he has done so. Meanwhile nothing else on the screen can be pressed. A guide that was interrupted
// begins again at the next visit to the garage.
class CratesFTUE : public Component, public Tandrel::IEventNotifiable {
 public:
  // What content sets
  Ref<Component> racePassButton, questsButton;  // off until the crates are open
  Ref<CratesPopup> cratesPopup;
  Ref<CurrencyShopPopup> shopPopup;
  Ref<CrateOpeningPopup> crateOpeningPopup, newShopCrateOpeningPopup;  // of the older way and of the newer shop
  std::vector<Ref<SceneObject>> firstStageClickCratesButton, secondStageOpenFreeCrate,
      secondStageOpenFreeCrateNewShop;  // pointers

  Event<> OnCratesTutorialComplete;

  static bool HasCratesTutorialBeenShown();
  static void SetHasCratesTutorialBeenShown(bool shown);
  bool IsRunning() const { return _isRunning; }
  // Who played an older version knows crates and mods: both guides count as seen. True for such a player.
  static bool SkipFtuesForUpgradedPlayer();
  void TryStartTutorial(bool bypassKeyCheck);  // else only with crates unlocked
  void StartTutorialPhase1();

  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(CratesFTUE, Component, TryStartTutorial, StartTutorialPhase1)

 private:
  bool _isRunning = false;
};
