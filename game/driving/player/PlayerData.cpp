#include "game/driving/player/PlayerData.h"

#include "engine/draw/View.h"
#include "game/driving/player/MobileQualityPolicy.h"

namespace {

constexpr const char *saveFile = "CarSave", *schemaKey = "graphicSettingSchema";

}  // namespace

int PlayerData::SavedGraphicSetting() {
  const int raw = graphicSetting, canonical = MobileQualityPolicy::NormalizePreference(raw);
  if (SaveFileManager::Get(schemaKey, 0, saveFile) <= 0) {  // keeps a copy of what an older version had saved
    SaveFileManager::Set("graphicSettingWasPresent", graphicSetting.IsSet(), saveFile);
    SaveFileManager::Set("graphicSettingBeforeCanonical", raw, saveFile);
    SaveFileManager::Set(schemaKey, 1, saveFile);
  }
  if (canonical != raw) graphicSetting = canonical;
  return canonical;
}

int PlayerData::GraphicSetting() { return MobileQualityPolicy::Resolve(SavedGraphicSetting(), View::Quality()); }

void PlayerData::SetGraphicSetting(int value) {
  const int level = MobileQualityPolicy::NormalizePreference(value);
  if (level == SavedGraphicSetting()) return;
  graphicSetting = level;
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::QualitySettingUpdated);
}
