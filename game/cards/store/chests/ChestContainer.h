#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/cards/record/chests/ChestSlotInfo.h"
#include "game/shared/core/Singleton.h"

class ChestPurchaseWindow;

// A chest in its slot on the home page. A tap opens the chest if it is ready, and otherwise shows what it may contain.
class ChestSlotPrefab : public Component {
 public:
  enum class ChestSlotState { TapToUnlock, Locked, CountingDown, ReadyToOpen };

  // Set by content: the closed and the open chest, and the parts that belong to each state.
  Ref<Image> normalChestImage, readyToOpenChestImage;
  Ref<Text> chestNameText, arenaText;
  Ref<Text> waitingTime;                 // how long the countdown will take
  Ref<Text> timeToOpen, costToOpenText;  // during the countdown
  Ref<SceneObject> tapToUnlockOverlay, lockedOverlay, countdownOverlay, readyToOpenOverlay;
  Ref<SceneObject> chestPreviewPrefab;  // the template of the chest window

  void Initialize(int slotId);
  ChestSlotInfo* ChestSlot() const;  // null once it has been opened
  ChestSlotState State() const { return currentState; }
  int GetCostToOpen() const;  // gems, at the moment
  static int GetCostToOpen(float minutesLeft);
  static std::string TimeText(TimeSpan left);  // "3h, 12m", below a minute "42s"
  void OnChestClickedListener();
  void DestroyChestPrefab();

  void OnUpdate() override;
  MEMBERS(ChestSlotPrefab, Component, normalChestImage, readyToOpenChestImage, chestNameText, arenaText, waitingTime,
          timeToOpen, costToOpenText, tapToUnlockOverlay, lockedOverlay, countdownOverlay, readyToOpenOverlay,
          chestPreviewPrefab, OnChestClickedListener)

 private:
  void SetInfo();   // shows what stays the same
  void SetState();  // updates the rest
  void ShowCountdown(ChestSlotInfo& chest);
  bool IsNext(const ChestSlotInfo& chest) const;
  void SetAnimated(bool animated);
  void ReportLongCountdown(const ChestSlotInfo& chest) const;
  void AutoOpen();

  int slotId = -1;
  bool countdownSeen = false;
  ChestSlotState currentState = ChestSlotState::Locked;
};

// Holds the four chest slots of the home page, and a view for each chest in them.
class ChestContainer : public StrictSingleton<ChestContainer> {
 public:
  Ref<ChestSlotPrefab> chestSlotPrefab;  // the template
  std::vector<Ref<SceneObject>> slots;
  Ref<SceneObject> byThemselves;  // shown instead if chests open automatically

  ChestContainer() { autoFlagDDOL = false; }
  void AddChestToMenuSlot(int slotId);
  ChestSlotPrefab* Shown(int slotId) const;  // null if the slot is empty

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(ChestContainer, Component, chestSlotPrefab, slots, byThemselves)
};
