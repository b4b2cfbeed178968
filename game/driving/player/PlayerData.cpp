#include "game/driving/player/PlayerData.h"

#include "engine/draw/View.h"

namespace {

constexpr const char *file = "CarSave", *schema = "graphicSettingSchema";

int Canonical(int quality) { return quality < 0 || quality > 3 ? -1 : std::min(quality, 2); }

}  // namespace

int PlayerData::SavedGraphicSetting() {
  const int raw = graphicSetting, canonical = Canonical(raw);
  if (SaveFileManager::Get(schema, 0, file) <= 0) {  // keeps what an older game had stored
    SaveFileManager::Set("graphicSettingWasPresent", graphicSetting.IsSet(), file);
    SaveFileManager::Set("graphicSettingBeforeCanonical", raw, file);
    SaveFileManager::Set(schema, 1, file);
  }
  if (canonical != raw) graphicSetting = canonical;
  return canonical;
}

int PlayerData::GraphicSetting() {
  const int saved = SavedGraphicSetting();
  return saved >= 0 ? saved : std::clamp(View::Quality(), 0, 2);
}

void PlayerData::SetGraphicSetting(int value) {
  if (Canonical(value) == SavedGraphicSetting()) return;
  graphicSetting = Canonical(value);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::QualitySettingUpdated);
}
