#include "game/cards/season/rewards/ClaimAll.h"

#include "game/cards/record/chests/SkipChestOpening.h"

int ClaimAll(int rewards, const std::function<bool(int index)>& claimable,
             const std::function<void(int index)>& claim) {
  const SkipChestOpening skip;
  int taken = 0;
  for (bool changed = true; changed;) {
    changed = false;
    for (int i = 0; i < rewards; ++i) {
      if (!claimable(i)) continue;
      claim(i);
      if (claimable(i)) continue;
      changed = true;
      ++taken;
    }
  }
  return taken;
}
