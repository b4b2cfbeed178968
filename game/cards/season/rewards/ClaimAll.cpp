#include "game/cards/season/rewards/ClaimAll.h"

#include "game/cards/record/chests/SkipChestOpening.h"

int ClaimAll(int rewardCount, const std::function<bool(int index)>& claimable,
             const std::function<void(int index)>& claim) {
  const SkipChestOpening skip;
  int claimed = 0;
  for (bool changed = true; changed;) {
    changed = false;
    for (int i = 0; i < rewardCount; ++i) {
      if (!claimable(i)) continue;
      claim(i);
      if (claimable(i)) continue;
      changed = true;
      ++claimed;
    }
  }
  return claimed;
}
