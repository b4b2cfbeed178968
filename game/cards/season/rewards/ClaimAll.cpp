#include "game/cards/season/rewards/ClaimAll.h"

#include "game/shared/save/QvPrefs.h"

namespace {

constexpr const char* skipChestOpening = "SkipChestOpening";

}  // namespace

SkipChestOpening::SkipChestOpening() : before(QvPrefs::GetInt(skipChestOpening)) {
  QvPrefs::SetInt(skipChestOpening, 1);
}

bool SkipChestOpening::Wanted() { return QvPrefs::GetInt(skipChestOpening) == 1; }

SkipChestOpening::~SkipChestOpening() { QvPrefs::SetInt(skipChestOpening, before); }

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
