#include "game/driving/missions/map/MiniMap_LineColor.h"

REGISTER(MiniMap_LineColor)

void MiniMap_LineColor::OnCreate() {
  _image = Get<Image>();
  if (!_image) LogError("[MiniMap_LineColor] there is no image on {}", object->name);
}

void MiniMap_LineColor::OnUpdate() {
  if (!_image || duration <= 0) return;
  const double passes = Time::now / double(duration);
  const float fraction = Clamp01(1 - float(std::abs(std::fmod(passes, 2) - 1)));  // from 0 to 1 and back
  _image->colour = Lerp(colorA, colorB, fraction);
}
