#include "engine/draw/Sprites.h"
#include "game/driving/vehicles/kit/ExhaustFire.h"

// Creates the lights when they are first needed, since most cars never show them. `positions` are relative to the lower
// box of the body, −1 to 1.
void VKX_CarControllerV3::ShowIndicators(std::vector<Ref<ParticleSystem>>& lights, bool on,
                                         std::initializer_list<vec3> positions) {
  if (on && lights.empty()) {
    const SceneObject* original = Template::Load("vehicles/indicator");
    const SceneObject* bottom = object->Child("Bottom");
    const BoxCollider* body = bottom ? bottom->Get<BoxCollider>() : nullptr;
    if (!original || !body) return;
    for (const vec3 position : positions) {
      SceneObject* light = CopyObject(original, object);
      light->transform->SetPosition(body->centre + position * body->size * 0.5f);
      lights.push_back(light->Get<ParticleSystem>());
    }
  }
  for (const auto& light : lights)
    if (light) light->emitting = on;
}

void VKX_CarControllerV3::ShowFireAndIndicators() {
  if (VKX_Settings::Instance().dontUseAnyParticleEffects) return;
  if (useExhaustFlame && !exhaustFire && IsNitroBurning())
    if (const SceneObject* fire = Template::Load("vehicles/exhaust"))
      exhaustFire = CopyObject(fire, object)->Get<ExhaustFire>();

  constexpr float blink = 0.8f;  // seconds
  const bool lit = indicatorsOn != IndicatorsOn::Off && std::fmod(indicatorTimer, blink) < blink / 2;
  ShowIndicators(rightIndicators, lit && indicatorsOn != IndicatorsOn::Left, {{0.9f, 0.2f, 0.97f}, {0.9f, 0.3f, -1}});
  ShowIndicators(leftIndicators, lit && indicatorsOn != IndicatorsOn::Right, {{-0.9f, 0.2f, 0.97f}, {-0.9f, 0.3f, -1}});
}
