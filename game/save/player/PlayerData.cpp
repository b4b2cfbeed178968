#include "game/save/player/PlayerData.h"

#include "engine/draw/View.h"

namespace {

int Canonical(int quality) { return quality >= 0 && quality <= 2 ? quality : quality == 3 ? 2 : -1; }

}  // namespace

int PlayerData::SavedGraphicSetting() {
  const int raw = graphicSetting, canonical = Canonical(raw);
  if (graphicSettingSchema <= 0) {  // keeps what an older game had stored
    graphicSettingWasPresent = graphicSetting.IsSet();
    graphicSettingBeforeCanonical = raw;
    graphicSettingSchema = 1;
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
