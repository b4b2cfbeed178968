#pragma once
#include "game/driving/tutorial/GarageGuide.h"
#include "game/driving/tutorial/InputBlock.h"
#include "game/shared/core/EventManager.h"

class CrateOpeningPopup;
class CratesPopup;
class CurrencyShopPopup;

// Shows a new player how to open his first crate: points at the crates button, sees to it that a crate can be opened,
// and waits until he has done so. Meanwhile nothing else on the screen can be pressed. A player who closes the crates
// too early is led back to them, and a guide that was interrupted begins again at the next visit to the garage.
class CratesFTUE : public GarageGuide, public Tandrel::IEventNotifiable {
 public:
  // What content sets
  Ref<Button> racePassButton, questsButton;  // off until the crates are open
  Ref<CratesPopup> cratesPopup;
  Ref<CurrencyShopPopup> shopPopup;                                    // the older shop
  Ref<CrateOpeningPopup> crateOpeningPopup, newShopCrateOpeningPopup;  // of the older way and of the newer shop
  std::vector<Ref<SceneObject>> firstStageClickCratesButton, secondStageOpenFreeCrate,
      secondStageOpenFreeCrateNewShop;  // pointers
  Ref<SceneObject> firstCrateIsFree;    // said beside the first pointer, unless he has had today's free one

  Event<> OnCratesTutorialComplete;

  static bool HasCratesTutorialBeenShown();
  static void SetHasCratesTutorialBeenShown(bool shown);
  bool IsRunning() const { return _isRunning; }
  bool IsAboutToRun() const override { return _isRunning || resuming; }
  // A player of a version without these guides knows crates and mods: both count as seen. True for such a player.
  static bool SkipFtuesForUpgradedPlayer();
  void TryStartTutorial(bool bypassKeyCheck);  // false: only if crates are unlocked
  void StartTutorialPhase1();
  void CancelTutorial();  // makes the screen usable again; the guide restarts another time

  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;
  void OnDestroy() override;
  MEMBERS(CratesFTUE, GarageGuide, racePassButton, questsButton, cratesPopup, shopPopup, crateOpeningPopup,
          newShopCrateOpeningPopup, firstStageClickCratesButton, secondStageOpenFreeCrate,
          secondStageOpenFreeCrateNewShop, firstCrateIsFree, TryStartTutorial, StartTutorialPhase1)

 private:
  enum class Stage { None, PointAtCrates, Explain, OpenACrate, CrateIsOpen, Farewell };
  static bool CanPresentTutorial();
  CurrencyShopPopup* NewShop() const;  // none in the older arrangement
  const std::vector<Ref<SceneObject>>& SecondStagePointers() const;
  bool CratesAreOpen() const;
  void BeginTutorial();
  void SetIsRunning(bool running);
  void SetOtherButtons(bool interactable);
  Routine Resume();
  void PointAtCrates(bool shown);
  void OnCratesOpened();
  void GrantKeysIfNeeded();
  void StartTutorialPhase2();
  void OnExplained();
  void OnCrateOpeningPopupOpened();
  void OnCrateOpeningPopupClosed();
  void StartTutorialPhase3();
  void TutorialFinish();
  void OnOtherPopupOpen();
  void OnOtherPopupClose();
  void OnKeyObtained();
  void StartWhenFree();

  Stage stage = Stage::None;
  Ref<CrateOpeningPopup> _currentPopup;
  InputBlock block;
  bool _isRunning = false, _tutorialBlocked = false;
  RoutineHandle resuming;
};
