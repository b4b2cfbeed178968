#pragma once
#include "game/ui/windows/QvWindow.h"

struct ChestInfo;
enum class ChestOrigin : int;
class ChestSlotPrefab;

// One chest, what it may hold, and what can be done with it: one from a place of the player, one for sale, or the Crowd
// Chest.
class ChestPurchaseWindow : public QvWindow {
 public:
  bool highlightUnlockButton = false, highlightBuyButton = false;  // by the guide

  void Initialize(ChestInfo& chestInfo, int price, const Ref<Image>& image, bool showPurchaseButton, bool dailyDeal,
                  ChestOrigin origin);
  void InitializeSlotChest(ChestInfo& chestInfo, int price, ChestSlotPrefab& chestSlotPrefab);

  bool Chest_ReadyToOpen() const;
  bool Chest_InCountdown() const;
  int Chest_TimeToOpen() const;  // seconds

  MEMBERS(ChestPurchaseWindow, QvWindow)
};
