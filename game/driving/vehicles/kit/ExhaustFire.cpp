#include "game/driving/vehicles/kit/ExhaustFire.h"

#include "engine/draw/View.h"

REGISTER(ExhaustFire)

namespace {

constexpr float burstLasts = 0.45f;                         // seconds
constexpr float longer = 1.6f;                              // share by which a flame is longer just after it was lit
constexpr vec2 lastSpits[] = {{0, 0.08f}, {0.15f, 0.22f}};  // seconds after the tank has run dry, from and to
constexpr float lightByDay = 0.5f, lightByNight = 0.55f;
constexpr vec3 asphalt{0.24f, 0.23f, 0.24f};

// Lies on the road, from below the car to where the light of firelight.glsl ends.
std::shared_ptr<Mesh> RoadBehind() {
  static const std::shared_ptr<Mesh> mesh = [] {
    constexpr float wide = 3.2f, under = 1.4f, behind = 3.4f;  // metres
    MeshData data;
    for (const vec2 corner : {vec2(-wide, -behind), vec2(wide, -behind), vec2(-wide, under), vec2(wide, under)}) {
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
  for (const auto& flame : flames) {  // they are all alike
    life = flame->life;
    speed = flame->speed;
    rate = flame->rate;
  }
  Place();
}

// At the ends of two pipes below the bumper.
void ExhaustFire::Place() {
  const SceneObject* bottom = car ? car->object->Child("Bottom") : nullptr;
  const BoxCollider* box = bottom ? bottom->Get<BoxCollider>() : nullptr;
  const GroundShadow* shadow = car ? car->Get<GroundShadow>() : nullptr;
  if (!box || !shadow) return;
  body = shadow->body;
  constexpr vec3 rearEnd(0, -0.62f, -1.02f);  // from the middle of the box, in halves of its size
  constexpr float pipe = 0.26f;               // of its width, to either side
  transform->SetPosition(box->centre + rearEnd * box->size * 0.5f);
  for (size_t i = 0; i < flames.size(); ++i)
    flames[i]->transform->SetPosition({(i ? pipe : -pipe) * box->size.x, 0, 0});
  road->transform->SetPosition({0, 0.03f - shadow->above - transform->Position().y, 0});
  road->SetMesh(RoadBehind());
}

void ExhaustFire::CoverBody() {
  if (!body) return;
  tail->levels.clear();
  for (MeshLevel level : body->levels) {
    if (level.until > VKX_CarControllerV3::finestUntil) continue;
    const auto lit = std::make_shared<Material>(*body->MaterialOf(level, 0));
    lit->shader = "firelight";
    lit->defines = "PAINT";
    lit->order = 71;  // after the paint that it brightens
    lit->blend = Blend::Add;
    level.material = lit;
    tail->levels.push_back(level);
  }
}

void ExhaustFire::Light(float strength) {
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

bool ExhaustFire::Flames() {
  constexpr float leastGas = 0.15f;
  const bool burns = car->NitroBurns() && car->gasInput > leastGas;  // also while the gears change
  if (std::exchange(burnt, burns) != burns) {
    if (burns) CoverBody();
    changed = Time::now;
  }
  const auto now = [since = Time::now - changed](vec2 spit) {
    return since >= double(spit.x) && since < double(spit.y);
  };
  return burns || std::ranges::any_of(lastSpits, now);
}

void ExhaustFire::OnLateUpdate() {
  if (!car) return;
  const bool fire = Flames();
  const float burst = std::max(0.f, 1 - float(Time::now - changed) / burstLasts);
  for (const auto& flame : flames) {
    flame->emitting = fire;
    flame->rate = rate * (1 + burst);
    flame->life = life * (1 + 0.3f * burst);
    flame->speed = speed * (1 + longer * burst);
  }
  light = MoveTowards(light, fire ? 1 + 1.5f * burst : 0, 20 * Time::delta);
  Light(light);
}
