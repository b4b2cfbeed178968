#include "game/driving/missions/props/Ball.h"

#include "engine/scene/Template.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/shared/core/RemoteValues.h"

REGISTER(Ball)

using services::rooms::NetView;

namespace {

constexpr const char* ballTemplate = "MultiPlayerProps/ball_low";
constexpr float leapsFrom = 15;  // metres; a copy that is so far off jumps to the ball
constexpr float catchesUp = 5;   // m/s for each metre that it is behind; it turns alike

}  // namespace

void Ball::BringOut(bool online) {
  SceneObject* known = FindByTag("Ball");
  if (known && !known->Get<NetView>()) Destroy(std::exchange(known, nullptr));  // of an earlier offline ride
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

// ReadStream() takes the same three values in this order. Other values need another
// VKX_PhotonManager::LIVE_RACE_PROTOCOL_VERSION.
Json Ball::WriteStream() {
  const quat turn = transform->WorldRotation();
  return Json::array({ToJson(transform->WorldPosition()), ToJson(vec4(turn.x, turn.y, turn.z, turn.w)),
                      ToJson(rb ? rb->Velocity() : vec3(0))});
}

void Ball::ReadStream(const Json& values, double) {
  State state;
  vec4 turn(0, 0, 0, 1);
  const bool sound = values.is_array() && values.size() == 3 && FromJson(values[0], state.position).empty() &&
                     FromJson(values[1], turn).empty() && FromJson(values[2], state.velocity).empty() &&
                     glm::length(turn) > 0.5f;
  if (!sound) return;
  state.rotation = glm::normalize(quat(turn.w, turn.x, turn.y, turn.z));
  state.received = Time::now;
  told = state;
}

void Ball::OnFixedUpdate() {
  if (!told || IsMine()) return;
  if (glm::distance(transform->WorldPosition(), told->position) >= leapsFrom)
    return transform->SetWorldPose(told->position, told->rotation);
  const float share = glm::clamp(Time::delta * catchesUp, 0.f, 1.f);
  const vec3 now = told->position + told->velocity * float(Time::now - told->received);
  transform->SetWorldPose(glm::mix(transform->WorldPosition(), now, share),
                          glm::slerp(transform->WorldRotation(), told->rotation, share));
}
