#include "game/cards/season/rewards/ClaimAll.h"

#include "game/cards/record/chests/SkipChestOpening.h"

int ClaimAll(int rewardCount, const std::function<bool(int index)>& claimable,
             const std::function<void(int index)>& claim) {
  const SkipChestOpening skip;
  int claimed = 0, claimedBefore = 0;
  do {
    claimedBefore = claimed;
    for (int i = 0; i < rewardCount; ++i) {
      if (!claimable(i)) continue;
      claim(i);
      if (!claimable(i)) ++claimed;
    }
  } while (claimed > claimedBefore);
  return claimed;
}
