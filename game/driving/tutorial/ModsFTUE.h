#pragma once
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/tutorial/GarageGuide.h"

class BonusPartsPopup;

// Explains mods, the bonus parts that make a car faster: where to find them, and how to equip one. Starts when the
// engine or another part first reaches its highest level. Players who have no mod get a free one. Leaving the garage or
// closing the mods ends the guide; it restarts the next time.
class ModsFTUE : public GarageGuide {
 public:
  // Set by content
  Ref<BonusPartsPopup> bonusPartsPopup;
  std::vector<Ref<SceneObject>> firstStageClickModsButton, secondStageEquipFreeMod, thirdStageClickYesToEquipPopup;
  Ref<SceneObject> engineModHighlight, bodyModHighlight, brakesModHighlight, turboModHighlight, wheelsModHighlight;

  static bool HasModsTutorialBeenShown();
  static void SetHasModsTutorialBeenShown(bool shown);
  bool IsAboutToRun() const override { return _tutorialActive; }
  void TryStartTutorial(const std::string& partName);
  void AbortTutorial();

  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;
  MEMBERS(ModsFTUE, GarageGuide, bonusPartsPopup, firstStageClickModsButton, secondStageEquipFreeMod,
          thirdStageClickYesToEquipPopup, engineModHighlight, bodyModHighlight, brakesModHighlight, turboModHighlight,
          wheelsModHighlight, TryStartTutorial, AbortTutorial)

 private:
  void OnCarPartUpgraded(int carId, const std::string& partName, int newLevel);
  void OnUpgradesWindowOpened(int carId);
  void StartPhase1(const std::string& partName);
  void OnModsOpened(const std::string& partName);
  void GiveMod(const std::string& partName);
  void StartPhase2();
  void OnPartSelected();
  void OnPartApplied();
  void Finish();
  void HandOverToCrates();
  void CleanUp(bool hideMessage);
  void HideHighlights();

  bool _tutorialActive = false;
  int _carId = -1;
  RoutineHandle _delayedCratesFTUECoroutine;
};
