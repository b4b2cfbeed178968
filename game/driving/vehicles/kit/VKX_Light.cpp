#include "game/driving/vehicles/kit/VKX_Light.h"

#include "engine/draw/View.h"

REGISTER(VKX_Light)

void VKX_Light::OnCreate() { car = object->GetInParents<VKX_CarControllerV3>(Inactive::Include); }

void VKX_Light::OnLateUpdate() {
  if (!car || !body) return;
  const bool night = View::environment.lamps, front = lightType == LightType::HeadLight;
  if (!front && lightType != LightType::BrakeLight) return;
  const bool braking = car->Enabled() && car->_brakeInput() > 0.1f;
  // StrengthOf() in FrameBlock.cpp knows how bright lamps are by night, and while a car brakes.
  const float beam = car->highBeamHeadLightsOn ? 6.f : night || car->lowBeamHeadLightsOn ? 3.f : 0.f;
  const float wanted = front ? beam : braking ? 4.5f : beam > 0 ? 1.8f : 0.f;
  shown = MoveTowards(shown, wanted, Time::delta * 20);  // a bulb needs a moment
  (front ? body->values0.w : body->values1.x) = shown;
}
