#include "game/driving/vehicles/kit/VKX_Light.h"

#include "engine/draw/View.h"

REGISTER(VKX_Light)

void VKX_Light::OnCreate() { car = object->GetInParents<VKX_CarControllerV3>(Inactive::Include); }

void VKX_Light::OnLateUpdate() {
  if (!car || !body) return;
  const bool isHeadLight = lightType == LightType::HeadLight;
  if (!isHeadLight && lightType != LightType::BrakeLight) return;
  const bool lowBeam = View::environment.lamps || car->lowBeamHeadLightsOn;
  float front = lowBeam ? frontLamps : 0;
  if (car->highBeamHeadLightsOn) front = highBeam;
  float rear = front > 0 ? rearLamps : 0;
  if (car->Enabled() && car->_brakeInput() > 0.1f) rear = brakeLamps;
  brightness = MoveTowards(brightness, isHeadLight ? front : rear, Time::delta * lampsChange);
  float& shown = isHeadLight ? body->values0.w : body->values1.x;
  shown = brightness;
}
