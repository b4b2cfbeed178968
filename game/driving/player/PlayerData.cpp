#include "game/driving/player/PlayerData.h"

#include "engine/draw/View.h"
#include "game/driving/player/MobileQualityPolicy.h"

namespace {

constexpr const char *saveFile = "CarSave", *schemaKey = "graphicSettingSchema";

}  // namespace

int PlayerData::SavedGraphicSetting() {
  const int saved = graphicSetting;
  if (SaveFileManager::Get(schemaKey, 0, saveFile) <= 0) {  // keeps a copy of what an older version had saved
    SaveFileManager::Set("graphicSettingWasPresent", graphicSetting.IsSet(), saveFile);
    SaveFileManager::Set("graphicSettingBeforeCanonical", saved, saveFile);
    SaveFileManager::Set(schemaKey, 1, saveFile);
  }
  const int level = MobileQualityPolicy::NormalizePreference(saved);
  if (level != saved) graphicSetting = level;
  return level;
}

int PlayerData::GraphicSetting() { return MobileQualityPolicy::Resolve(SavedGraphicSetting(), View::Quality()); }

void PlayerData::SetGraphicSetting(int value) {
  const int level = MobileQualityPolicy::NormalizePreference(value);
  if (level == SavedGraphicSetting()) return;
  graphicSetting = level;
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::QualitySettingUpdated);
}
