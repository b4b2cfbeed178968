#include "game/driving/player/PlayerData.h"

#include "engine/draw/View.h"
#include "game/driving/player/MobileQualityPolicy.h"

namespace {

constexpr const char *file = "CarSave", *schema = "graphicSettingSchema";

}  // namespace

int PlayerData::SavedGraphicSetting() {
  const int raw = graphicSetting, canonical = MobileQualityPolicy::NormalizePreference(raw);
  if (SaveFileManager::Get(schema, 0, file) <= 0) {  // keeps what an older game had stored
    SaveFileManager::Set("graphicSettingWasPresent", graphicSetting.IsSet(), file);
    SaveFileManager::Set("graphicSettingBeforeCanonical", raw, file);
    SaveFileManager::Set(schema, 1, file);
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
