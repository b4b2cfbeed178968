#include "game/cards/store/chests/DailyChestProgression.h"

#include "engine/base/Format.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"

REGISTER(DailyChestProgressItem)
REGISTER(DailyChestProgression)

void DailyChestProgressItem::SetClaimed(bool claimed) {
  ShowPart(claimedVisuals, claimed);
  ShowPart(unclaimedVisuals, !claimed);
}

void DailyChestProgression::OnStart() {
  UpdateVisuals();
  if (ChestSaveContainer* chests = ChestSaveContainer::IfAvailable()) chests->OpenWaitingChests();
}

void DailyChestProgression::OnUpdate() {
  if (!UserData::FinishedLoading()) return;
  ChestSaveContainer::CheckForDailyChestReset();
  UpdateVisuals();
  const TimeSpan left{UserData::Instance->userDataInfo.nextDailyChestResetTicks - GameClock::UtcNowTicks()};
  SetText(timerText, left.Hours() >= 1 ? Format("{0}h {1}m", left.Hours(), left.Minutes())
                                       : Format("{0}m {1}s", left.Minutes(), left.Seconds()));
}

void DailyChestProgression::UpdateVisuals() {
  if (!UserData::FinishedLoading()) return;
  const int limit = Remote().DailyChestUnlocks, used = UserData::Instance->userDataInfo.chestUnlocksToday;
  if (rewardPrefab && int(items.size()) < limit)
    KeepCopies(items, size_t(limit), rewardPrefab.Get(), rewardPrefab->object->Parent());
  for (int i = 0; i < std::min(limit, int(items.size())); ++i) items[i]->SetClaimed(i < used);
  ShowPart(timerContainer, used >= limit);
}
