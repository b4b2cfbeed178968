#include "game/driving/vehicles/kit/VKX_Light.h"

#include "engine/draw/View.h"

REGISTER(VKX_Light)

void VKX_Light::OnCreate() { car = object->GetInParents<VKX_CarControllerV3>(Inactive::Include); }

void VKX_Light::OnLateUpdate() {
  if (!car || !body) return;
  const bool night = View::environment.lamps, isHeadLight = lightType == LightType::HeadLight;
  if (!isHeadLight && lightType != LightType::BrakeLight) return;
  const bool braking = car->Enabled() && car->_brakeInput() > 0.1f;
  const float beam = car->highBeamHeadLightsOn ? highBeam : night || car->lowBeamHeadLightsOn ? frontLamps : 0.f;
  const float wanted = isHeadLight ? beam : braking ? brakeLamps : beam > 0 ? rearLamps : 0.f;
  brightness = MoveTowards(brightness, wanted, Time::delta * lampsChange);
  (isHeadLight ? body->values0.w : body->values1.x) = brightness;
}
