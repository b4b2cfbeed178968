#include "game/driving/missions/props/Ball.h"

#include "engine/scene/Template.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/shared/core/RemoteValues.h"

REGISTER(Ball)

using services::rooms::NetView;

namespace {

constexpr const char* ballTemplate = "MultiPlayerProps/ball_low";
constexpr float jumpDistance = 15;  // metres; a copy that is farther away jumps to the ball
constexpr float followRate = 5;     // per second: how quickly a copy follows the ball's position and rotation

}  // namespace

void Ball::Spawn(bool online) {
  SceneObject* known = FindByTag("Ball");
  if (known && !known->Get<NetView>()) Destroy(std::exchange(known, nullptr));  // left over from an offline ride
  const SceneObject* spot = FindByTag("ballSpawnPoint");
  if (known || !spot || Remote().OnlinePropsEnabled != 1) return;
  const vec3 place = spot->transform->WorldPosition();
  const quat turn = spot->transform->WorldRotation();
  if (!online)
    CopyAt(Template::Load(ballTemplate), place, turn);
  else if (VKX_PhotonManager::Rooms().IsMaster())
    VKX_PhotonManager::Rooms().Instantiate(ballTemplate, place, turn, true);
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
  const quat turn = transform->WorldRotation();
  return Json::array({ToJson(transform->WorldPosition()), ToJson(vec4(turn.x, turn.y, turn.z, turn.w)),
                      ToJson(rb ? rb->Velocity() : vec3(0))});
}

void Ball::ReadStream(const Json& values, double) {
  State state;
  vec4 turn(0, 0, 0, 1);
  const bool valid = values.is_array() && values.size() == 3 && FromJson(values[0], state.position).empty() &&
                     FromJson(values[1], turn).empty() && FromJson(values[2], state.velocity).empty() &&
                     glm::length(turn) > 0.5f;
  if (!valid) return;
  state.rotation = glm::normalize(quat(turn.w, turn.x, turn.y, turn.z));
  state.received = Time::now;
  remoteState = state;
}

void Ball::OnFixedUpdate() {
  if (!remoteState || IsMine()) return;
  if (glm::distance(transform->WorldPosition(), remoteState->position) >= jumpDistance)
    return transform->SetWorldPose(remoteState->position, remoteState->rotation);
  const float share = glm::clamp(Time::delta * followRate, 0.f, 1.f);
  const vec3 now = remoteState->position + remoteState->velocity * float(Time::now - remoteState->received);
  transform->SetWorldPose(glm::mix(transform->WorldPosition(), now, share),
                          glm::slerp(transform->WorldRotation(), remoteState->rotation, share));
}
