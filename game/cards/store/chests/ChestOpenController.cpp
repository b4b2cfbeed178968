#include "game/cards/store/chests/ChestOpenController.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/SkipChestOpening.h"
#include "game/cards/store/chests/ChestOpenContainer.h"

REGISTER(ChestOpenController)

void ChestOpenController::OnCreate() {
  StrictSingleton::OnCreate();
  Inventory::OnChestsOpened.Add(this, [this](const Inventory::OpenedChests& opened) {
    if (IfAvailable() != this) return;
    const auto& [chest, type, cards, coins, gems, arena, origin, count] = opened;
    if (count > 1 || SkipChestOpening::IsActive())
      JumpToRewards(type, chest, cards, coins, gems, arena);
    else
      OpenChest(type, chest, cards, coins, gems, arena, origin);
  });
}

void ChestOpenController::OpenChest(ChestType chestType, ChestInfo& chestInfo, const CardCounts& playerCards,
                                    int numCoins, int numGems, int arenaId, ChestOrigin origin) {
  // While another chest is being opened, only the rewards of this one are shown. The player has them already.
  if (chestOpenContainer || !ChestsContainerPrefab)
    return JumpToRewards(chestType, chestInfo, playerCards, numCoins, numGems, arenaId);
  SceneObject* screen = CopyObject(ChestsContainerPrefab.Get(), object);
  chestOpenContainer = screen->Get<ChestOpenContainer>();
  PopupManager::PopupsBlocked = true;
  chestOpenContainer->OpenChest(chestType, chestInfo, playerCards, numCoins, numGems, arenaId, origin);
}

void ChestOpenController::JumpToRewards(ChestType, ChestInfo& chestInfo, const CardCounts& playerCards, int numCoins,
                                        int numGems, int) {
  ChestOpenContainer::ShowRewards(chestInfo, playerCards, numCoins, numGems);
}

bool ChestOpenController::PresentCards(const std::vector<CardItem>& cards, const Action<>& afterwards) {
  if (chestOpenContainer || !ChestsContainerPrefab) return false;
  chestOpenContainer = CopyObject(ChestsContainerPrefab.Get(), object)->Get<ChestOpenContainer>();
  chestOpenContainer->PresentCards(cards, afterwards);
  return true;
}

void ChestOpenController::FinishOpenChest(const Action<>& finishOpenChestAction) {
  if (!chestOpenContainer) return;                    // a second press in the same frame
  const Action<> afterwards = finishOpenChestAction;  // a copy: the original may belong to the screen
  // The popup with the rewards opens at the end of the frame. Without this screen, the menu would flash up until then.
  Destroy(chestOpenContainer->object, 0);
  chestOpenContainer = nullptr;
  PopupManager::PopupsBlocked = false;
  GameController* match = GameController::Instance.Get();
  if (match && match->matchType == MatchType::Tutorial &&
      match->ChestFTUECurrentState() == ChestFTUEState::ChestOpenForRewardCollection)
    match->SetChestFTUECurrentState(ChestFTUEState::RewardsCollected);
  afterwards();
}
