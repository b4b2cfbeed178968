#pragma once
#include "game/driving/tutorial/GarageGuide.h"
#include "game/driving/tutorial/InputBlock.h"
#include "game/shared/core/EventManager.h"

class CrateOpeningPopup;
class CratesPopup;
class CurrencyShopPopup;

// Shows a new player how to open a crate (FTUE means first-time user experience): points at the crates button, makes
// sure that the player has enough keys, and waits until a crate has been opened. Everything else on the screen is
// disabled meanwhile. A player who closes the crates window too early is led back to it, and a guide that is
// interrupted before a crate has been opened restarts on the next visit to the garage.
class CratesFTUE : public GarageGuide, public Tandrel::IEventNotifiable {
 public:
  // Set by content
  Ref<Button> racePassButton, questsButton;  // disabled until the player opens the crates window
  Ref<CratesPopup> cratesPopup;
  Ref<CurrencyShopPopup> shopPopup;                                    // the old shop
  Ref<CrateOpeningPopup> crateOpeningPopup, newShopCrateOpeningPopup;  // in the old layout, and in the new shop
  std::vector<Ref<SceneObject>> firstStageClickCratesButton, secondStageOpenFreeCrate,
      secondStageOpenFreeCrateNewShop;  // fingers that point at what to press
  Ref<SceneObject> firstCrateIsFree;    // next to the first pointer, unless today's free crate has been opened

  Event<> OnCratesTutorialComplete;

  static bool HasCratesTutorialBeenShown();
  static void SetHasCratesTutorialBeenShown(bool shown);
  bool IsRunning() const { return stage != Stage::None; }
  bool IsAboutToRun() const override { return IsRunning() || resuming; }
  // Players who updated from a version without these guides already know crates and mods, so both guides are marked as
  // seen. Returns true for such a player.
  static bool SkipFtuesForUpgradedPlayer();
  void TryStartTutorial(bool bypassKeyCheck);  // `bypassKeyCheck`: even if crates are still locked
  void StartTutorialPhase1();
  void CancelTutorial();  // enables the screen again; without an opened crate, the guide restarts later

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
  CurrencyShopPopup* NewShop() const;  // null in the old layout
  const std::vector<Ref<SceneObject>>& SecondStagePointers() const;
  bool IsCratesWindowOpen() const;
  void BeginTutorial();  // without checking the conditions of TryStartTutorial
  static void MarkAsRunning(bool running);
  void EnableRacePassAndQuests(bool interactable);
  Routine Resume();
  void PointAtCrates(bool shown);
  void OnCratesWindowOpened();
  void GrantKeysIfNeeded();
  void StartTutorialPhase2();
  void OnExplained();
  void OnCrateOpeningPopupOpened();
  void OnCrateOpeningPopupClosed();
  void StartTutorialPhase3();
  void TutorialFinish();
  void OnOldShopOpened();
  void StartWhenFree();  // calls TryStartTutorial as soon as no other window is open

  Stage stage = Stage::None;
  Ref<CrateOpeningPopup> _currentPopup;
  InputBlock block;
  RoutineHandle resuming;
};
