#include "game/online/liverace/SharedBody.h"

#include "game/core/RemoteValues.h"
#include "game/online/liverace/VKX_PhotonManager.h"

REGISTER(SharedBody)

namespace {

constexpr float lostFrom = 10;                  // metres from its place: it is put there
constexpr float drawnTo = 3;                    // metres a second, for each metre that it is away
constexpr double longestRoll = 0.5;             // seconds it is thought to go on as it was
constexpr float farthest = 1e4, fastest = 100;  // metres, m/s: more comes from nobody honest

}  // namespace

void SharedBody::BringBall() {
  const SceneObject* place = FindByTag("ballSpawnPoint");
  if (!place || !VKX_PhotonManager::Rooms().IsMaster() || Remote().OnlinePropsEnabled != 1 || FindByTag("Ball")) return;
  VKX_PhotonManager::Rooms().Instantiate("MultiPlayerProps/ball_low", place->transform->WorldPosition(),
                                         place->transform->WorldRotation(), true);
}

void SharedBody::OnStart() {
  body = object->Get<RigidBody>();
  view = object->Get<services::rooms::NetView>();
  if (view) view->Observe(this);
}

Json SharedBody::WriteStream() {
  if (!body) return nullptr;
  return ToJson(Motion{transform->WorldPosition(), body->Velocity(), body->AngularVelocity()});
}

void SharedBody::ReadStream(const Json& values, double sent) {
  Motion motion;
  const bool read = values.is_object() && FromJson(values, motion).empty();
  if (!read || !(glm::length(motion.position) < farthest) || !(glm::length(motion.velocity) < fastest) ||
      !(glm::length(motion.spin) < fastest))
    return;
  received = motion;
  sentTime = sent;
}

void SharedBody::OnFixedUpdate() {
  if (!body || !view || view->IsMine() || sentTime == 0) return;
  const double age = glm::clamp(VKX_PhotonManager::Rooms().Time() - sentTime, 0.0, longestRoll);
  const vec3 away = received.position + received.velocity * float(age) - transform->WorldPosition();
  if (glm::length(away) > lostFrom) transform->SetWorldPosition(received.position);
  body->SetVelocity(received.velocity + away * drawnTo);
  body->SetAngularVelocity(received.spin);
}
