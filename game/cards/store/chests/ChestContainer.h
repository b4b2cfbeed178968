#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/cards/record/chests/ChestSlotInfo.h"
#include "game/shared/core/Singleton.h"

class ChestPurchaseWindow;

// A chest in its place on the home page. A tap opens it when it is ready, and shows what is in it until then.
class ChestSlotPrefab : public Component {
 public:
  enum class ChestSlotState { TapToUnlock, Locked, CountingDown, ReadyToOpen };

  // What content sets: the chest, closed and open, and the parts that belong to each state.
  Ref<Image> normalChestImage, readyToOpenChestImage;
  Ref<Text> chestNameText, arenaText;
  Ref<Text> waitingTime;                 // how long its countdown will take
  Ref<Text> timeToOpen, costToOpenText;  // while it counts
  Ref<SceneObject> tapToUnlockOverlay, lockedOverlay, countdownOverlay, readyToOpenOverlay;
  Ref<SceneObject> chestPreviewPrefab;  // the template of the chest window

  void Initialize(int slotId);
  ChestSlotInfo* ChestSlot() const;  // none once it has been opened
  ChestSlotState State() const { return currentState; }
  int GetCostToOpen() const;  // gems, now
  static int GetCostToOpen(float minutesLeft);
  static std::string TimeText(TimeSpan left);  // "3h, 12m", below a minute "42s"
  void OnChestClickedListener();
  void DestroyChestPrefab();

  void OnUpdate() override;
  MEMBERS(ChestSlotPrefab, Component, normalChestImage, readyToOpenChestImage, chestNameText, arenaText, waitingTime,
          timeToOpen, costToOpenText, tapToUnlockOverlay, lockedOverlay, countdownOverlay, readyToOpenOverlay,
          chestPreviewPrefab, OnChestClickedListener)

 private:
  void SetInfo();
  void SetState();
  void ShowCountdown(ChestSlotInfo& chest);
  bool IsNext(const ChestSlotInfo& chest) const;  // what he could do now, so it moves
  void LetItMove(bool moves);
  void ReportLongCountdown(const ChestSlotInfo& chest) const;
  void OpenByItself();

  int slotId = -1;
  bool sawItCount = false;
  ChestSlotState currentState = ChestSlotState::Locked;
};

// Holds the four places of the home page, and a view for each chest in them.
class ChestContainer : public StrictSingleton<ChestContainer> {
 public:
  Ref<ChestSlotPrefab> chestSlotPrefab;  // the template
  std::vector<Ref<SceneObject>> slots;   // the places
  Ref<SceneObject> byThemselves;         // shown instead when chests open by themselves

  ChestContainer() { autoFlagDDOL = false; }
  void AddChestToMenuSlot(int slotId);
  ChestSlotPrefab* Shown(int slotId) const;  // none while that place is free

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(ChestContainer, Component, chestSlotPrefab, slots, byThemselves)
};
