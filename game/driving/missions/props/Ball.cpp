#include "game/driving/missions/props/Ball.h"

#include "engine/scene/Template.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/shared/core/RemoteValues.h"

REGISTER(Ball)

using services::rooms::NetView;

namespace {

constexpr const char* ballTemplate = "MultiPlayerProps/ball_low";
constexpr float jumpDistance = 15;   // metres; if the ball is farther from the received position, it jumps there
constexpr float followRate = 5;      // per second: how quickly it otherwise moves to the received position and rotation
constexpr float maxForecast = 0.3f;  // seconds for which it rolls on if nothing is received
constexpr float maxReceived = 1e5f;  // metres, or m/s; larger values are ignored, because they would break the physics

}  // namespace

void Ball::Spawn(bool online) {
  SceneObject* existing = FindByTag("Ball");
  if (existing && !existing->Get<NetView>())
    Destroy(std::exchange(existing, nullptr));  // left over from offline free roaming
  const SceneObject* spawnPoint = FindByTag("ballSpawnPoint");
  if (existing || !spawnPoint || Remote().OnlinePropsEnabled != 1) return;
  const vec3 spawnPosition = spawnPoint->transform->WorldPosition();
  const quat orientation = spawnPoint->transform->WorldRotation();
  if (!online)
    CopyAt(Template::Load(ballTemplate), spawnPosition, orientation);
  else if (VKX_PhotonManager::Rooms().IsMaster())
    VKX_PhotonManager::Rooms().Instantiate(ballTemplate, spawnPosition, orientation, true);
}

bool Ball::IsMine() const {
  const NetView* view = object->Get<NetView>();
  return !view || view->IsMine();
}

void Ball::OnStart() {
  if (!rb) rb = Get<RigidBody>();
  if (NetView* view = object->Get<NetView>()) view->Observe(this);
}

// ReadStream() expects these three values in the same order. If they change,
// VKX_PhotonManager::LIVE_RACE_PROTOCOL_VERSION has to change, too.
Json Ball::WriteStream() {
  const quat orientation = transform->WorldRotation();
  return Json::array({ToJson(transform->WorldPosition()),
                      ToJson(vec4(orientation.x, orientation.y, orientation.z, orientation.w)),
                      ToJson(rb ? rb->Velocity() : vec3(0))});
}

void Ball::ReadStream(const Json& values, double) {
  const auto isPossible = [](vec3 value) { return glm::length(value) < maxReceived; };  // false for NaN, too
  State state;
  vec4 orientation(0, 0, 0, 1);
  const bool valid = values.is_array() && values.size() == 3 && FromJson(values[0], state.position).empty() &&
                     FromJson(values[1], orientation).empty() && FromJson(values[2], state.velocity).empty() &&
                     isPossible(state.position) && isPossible(state.velocity) &&
                     std::abs(glm::length(orientation) - 1) < 0.1f;
  if (!valid) return;
  state.rotation = glm::normalize(quat(orientation.w, orientation.x, orientation.y, orientation.z));
  state.received = Time::now;
  remoteState = state;
}

void Ball::OnFixedUpdate() {
  if (!remoteState || IsMine()) return;
  if (glm::distance(transform->WorldPosition(), remoteState->position) >= jumpDistance)
    return transform->SetWorldPose(remoteState->position, remoteState->rotation);
  const float fraction = glm::clamp(Time::delta * followRate, 0.f, 1.f);
  const float age = std::min(float(Time::now - remoteState->received), maxForecast);
  const vec3 expected = remoteState->position + remoteState->velocity * age;
  transform->SetWorldPose(glm::mix(transform->WorldPosition(), expected, fraction),
                          glm::slerp(transform->WorldRotation(), remoteState->rotation, fraction));
}
