#include "game/driving/vehicles/kit/ExhaustFire.h"

#include "engine/draw/View.h"

REGISTER(ExhaustFire)

namespace {

constexpr float burstDuration = 0.45f;  // seconds
constexpr float burstLength = 1.6f;     // how much longer a flame is at ignition, in multiples of its usual length
constexpr vec2 lastSpurts[] = {{0, 0.08f}, {0.15f, 0.22f}};  // start and end, in seconds after the flames have gone out
constexpr float lightByDay = 0.5f, lightByNight = 0.55f;
constexpr vec3 asphalt{0.24f, 0.23f, 0.24f};

// A rectangle on the road, from below the car to where the light of firelight.glsl ends.
std::shared_ptr<Mesh> RoadBehind() {
  static const std::shared_ptr<Mesh> mesh = [] {
    constexpr float halfWidth = 3.2f, under = 1.4f, behind = 3.4f;  // metres
    MeshData data;
    for (const vec2 corner :
         {vec2(-halfWidth, -behind), vec2(halfWidth, -behind), vec2(-halfWidth, under), vec2(halfWidth, under)}) {
      Vertex v;
      v.position = {corner.x, 0, corner.y};
      v.normal[1] = 32767;
      data.vertices.push_back(v);
    }
    data.indices = {0, 2, 1, 1, 2, 3};
    data.parts = {{"firelight", 0, 6, data.GetBounds()}};
    return std::make_shared<Mesh>(std::move(data));
  }();
  return mesh;
}

}  // namespace

void ExhaustFire::OnCreate() {
  car = object->GetInParents<VKX_CarControllerV3>(Inactive::Include);
  if (!flames.empty()) {  // they are all alike
    life = flames[0]->life;
    speed = flames[0]->speed;
    rate = flames[0]->rate;
  }
  Place();
}

// Puts the flames at the ends of two pipes below the bumper.
void ExhaustFire::Place() {
  const SceneObject* bottom = car ? car->object->Child("Bottom") : nullptr;
  const BoxCollider* box = bottom ? bottom->Get<BoxCollider>() : nullptr;
  const GroundShadow* shadow = car ? car->Get<GroundShadow>() : nullptr;
  if (!box || !shadow) return;
  body = shadow->body;
  constexpr vec3 rearEnd(0, -0.62f, -1.02f);  // from the middle of the box, relative to half its size
  constexpr float pipe = 0.26f;               // fraction of its width, to either side
  transform->SetPosition(box->centre + rearEnd * box->size * 0.5f);
  for (size_t i = 0; i < flames.size(); ++i)
    flames[i]->transform->SetPosition({(i ? pipe : -pipe) * box->size.x, 0, 0});
  road->transform->SetPosition({0, 0.03f - shadow->above - transform->Position().y, 0});  // just above the road
  road->SetMesh(RoadBehind());
}

void ExhaustFire::CopyBody() {
  if (!body) return;
  tail->levels.clear();
  for (MeshLevel level : body->levels) {
    if (level.until > VKX_CarControllerV3::maxDetailDistance) continue;
    const auto lit = std::make_shared<Material>(*body->MaterialOf(level, 0));
    lit->shader = "firelight";
    lit->defines = "PAINT";
    lit->order = 71;  // after the paint that it brightens
    lit->blend = Blend::Add;
    level.material = lit;
    tail->levels.push_back(level);
  }
}

void ExhaustFire::ShowLight(float strength) {
  const bool seen = strength > 0.01f;
  road->SetEnabled(seen && !car->isCarAirborne());
  tail->SetEnabled(seen && body);
  if (!seen) return;

  const float flicker = 0.9f + 0.1f * std::sin(float(Time::now) * 61) * std::sin(float(Time::now) * 37);
  strength *= flicker * (View::environment.lamps ? lightByNight : lightByDay);
  road->values0 = vec4(asphalt, strength);
  if (body) {
    tail->values0 = vec4(vec3(body->values0), strength);
    tail->transform->SetWorldPose(body->transform->WorldPosition(), body->transform->WorldRotation());
  }
  const vec3 fire = transform->WorldPosition() - transform->Forward() * 0.35f;
  for (const Ref<MeshRenderer>& lit : {road, tail}) lit->values1 = vec4(lit->transform->FromWorld(fire), 0);
}

bool ExhaustFire::UpdateFlames() {
  constexpr float minThrottle = 0.15f;
  const bool burns = car->IsNitroBurning() && car->gasInput > minThrottle;  // also during gear changes
  if (burns != wasBurning) {
    if (burns) CopyBody();
    wasBurning = burns;
    lastSwitch = Time::now;
  }
  const auto isSpurting = [since = Time::now - lastSwitch](vec2 spurt) {
    return since >= double(spurt.x) && since < double(spurt.y);
  };
  return burns || std::ranges::any_of(lastSpurts, isSpurting);
}

void ExhaustFire::OnLateUpdate() {
  if (!car) return;
  const bool fire = UpdateFlames();
  const float burst = std::max(0.f, 1 - float(Time::now - lastSwitch) / burstDuration);
  for (const auto& flame : flames) {
    flame->emitting = fire;
    flame->rate = rate * (1 + burst);
    flame->life = life * (1 + 0.3f * burst);
    flame->speed = speed * (1 + burstLength * burst);
  }
  lightStrength = MoveTowards(lightStrength, fire ? 1 + 1.5f * burst : 0, 20 * Time::delta);
  ShowLight(lightStrength);
}
