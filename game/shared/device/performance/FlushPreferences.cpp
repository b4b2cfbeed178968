#include "game/shared/device/performance/FlushPreferences.h"

#include "engine/platform/Preferences.h"
#include "game/shared/save/SaveFileManager.h"

namespace Qv::Utils::Performance {

Task<bool> FlushPreferences() {
  if (SaveFileManager::LoadedStatus() == LoadStatus::Loaded) {
    SaveFileManager::GetSaveFile("PrefData").MarkDirty();
    SaveFileManager::SaveNow();
  }
  return Task<bool>::Run(Preferences::Flush);
}

}  // namespace Qv::Utils::Performance
