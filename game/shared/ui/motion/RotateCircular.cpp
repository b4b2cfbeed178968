#include "game/shared/ui/motion/RotateCircular.h"

#include "engine/interface/Rect.h"

REGISTER(RotateCircular)

void RotateCircular::OnStart() { center = static_cast<Rect&>(*transform).At(); }

void RotateCircular::OnUpdate() {
  angle += rotateSpeed * Time::delta;
  static_cast<Rect&>(*transform).SetAt(center + vec2(std::sin(angle), std::cos(angle)) * radius);
}
