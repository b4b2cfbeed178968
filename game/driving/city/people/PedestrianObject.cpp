#include "game/driving/city/people/PedestrianObject.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/motion/Animator.h"
#include "engine/physics/Physics.h"
#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/people/PedestrianSystem.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(PedestrianObject)
REGISTER(PedestrianModel)

namespace {

// Gives a pedestrian random clothes and a random rhythm. The values are explained in content/shaders/person.glsl, which
// expects the colour of the top as linear light: about its square.
void Dress(MeshRenderer& model, const PedestrianSystem& people) {
  if (people.tops.empty() || people.trousers.empty()) return;
  const Colour top = PedestrianRandom().OneOf(people.tops);
  model.values0 = {top.r * top.r, top.g * top.g, top.b * top.b, 0};
  model.values1.y = PedestrianRandom().Value();
  model.values1.z = PackColour(PedestrianRandom().OneOf(people.trousers));
}

}  // namespace

void PedestrianModel::OnSeen(bool seen) {
  if (PedestrianObject* walker = object->GetInParents<PedestrianObject>()) walker->BecomeVisible(seen);
}

void PedestrianObject::OnCreate() {
  m_speed = PedestrianRandom().Range(m_minSpeed, m_maxSpeed);
  m_prevPedestrianNodes.assign(size_t(std::max(m_nodeVisitThreshold, 0)), nullptr);
  if (m_meshObject) model = m_meshObject->Get<MeshRenderer>();
  PedestrianSystem* people = PedestrianSystem::Instance();
  if (!people) return;
  if (model) Dress(*model, *people);
  people->RegisterObject(this);
}

void PedestrianObject::OnEnable() {
  DetermineSpeed(PedestrianRandom().Range(m_minSpeed, m_maxSpeed), false);
  DetermineAnimation();
}

void PedestrianObject::OnStart() { Run(StartWalking()); }

Routine PedestrianObject::StartWalking() {
  if (const PedestrianSystem* people = PedestrianSystem::Instance()) {
    const float aside = people->m_globalLanePosVariation;
    m_speedVariation = PedestrianRandom().Range(0.f, people->m_globalSpeedVariation);
    m_lanePosXVariation = PedestrianRandom().Range(-aside, aside);
    m_lanePosZVariation = PedestrianRandom().Range(-aside, aside);
  }
  DetermineSpeed(0, true);  // stands still at first
  co_await Seconds(PedestrianRandom().Range(m_startMovingDelayMin, m_startMovingDelayMax));
  DetermineSpeed(PedestrianRandom().Range(m_minSpeed, m_maxSpeed), false);
}

void PedestrianObject::BecomeVisible(bool seen) {
  isVisible = seen;
  if (seen) DetermineAnimation();
}

void PedestrianObject::Spawn(vec3 a_pos, PedestrianNode* a_startNode, Transform* pedestrianParent) {
  transform->SetWorldPosition(a_pos - m_offsetPosVal);
  m_currentNode = a_startNode;
  object->SetParent(pedestrianParent ? pedestrianParent->object : nullptr);
}

void PedestrianObject::WalkFrom(vec3 position, PedestrianNode& to) {
  const vec3 way = to.transform->WorldPosition() - position;
  transform->SetWorldPose(position, glm::dot(way, way) > 0.01f ? LookRotation(way) : quat(1, 0, 0, 0));
  std::ranges::fill(m_prevPedestrianNodes, nullptr);
  m_nodeVisitIndex = 0;
  m_currentNode = &to;
  ThresholdReached = false;
  m_speedStoredWhileWaiting = 0;
  DetermineSpeed(PedestrianRandom().Range(m_minSpeed, m_maxSpeed), false);
}

void PedestrianObject::StandAt(vec3 position, float heading) {
  transform->SetWorldPose(position, FromEuler({0, heading, 0}));
  m_currentNode = nullptr;
  DetermineSpeed(0, true);
}

void PedestrianObject::DetermineSpeed(float a_speed, bool a_overrideCurrentSpeed) {
  m_speed = a_speed;
  m_currentSpeed = a_overrideCurrentSpeed ? a_speed : (a_speed + m_speedVariation) * m_percentageOfSpeedToUse;
}

void PedestrianObject::DetermineAnimation() {
  constexpr float runFrom = 0.35f;  // fraction of the maximum speed
  if (m_animator) {
    m_animator->SetFlag("idle", m_currentSpeed <= 0);
    if (m_currentSpeed > 0) m_animator->SetFlag(m_animationWalkStr, true);
    m_animator->SetNumber("speed", m_currentSpeed / m_maxSpeed);
    return;
  }
  if (!m_animation) return;
  const bool runs = m_currentSpeed / (m_maxSpeed + m_speedVariation) > runFrom;
  const std::string& moving = runs ? m_animationRunStr : m_animationWalkStr;
  const std::string& clip = m_currentSpeed <= 0 ? m_animationIdleStr : moving;
  if (m_animation->State() != clip) m_animation->Play(clip);
}

bool PedestrianObject::HasVisitedNode(const PedestrianNode* a_node) const {
  return std::ranges::any_of(m_prevPedestrianNodes, [&](const auto& node) { return node && node == a_node; });
}

bool PedestrianObject::IsVehicle(const SceneObject* obj) {
  return obj && (obj->GetInParents<TrafficSystemVehicle>() || obj->GetInParents<VKX_CarControllerV3>());
}

Routine PedestrianObject::WaitThenReturnToPath(int seconds) {
  co_await Seconds(float(seconds));
  m_inCollision = false;
}

Routine PedestrianObject::DestroyInSeconds(float seconds) {
  co_await Seconds(seconds);
  co_await FadeOutAndDestroy();
}

Routine PedestrianObject::FadeOutAndDestroy() {
  object->SetActive(false);
  co_await NextFrame();
}

void PedestrianObject::Destroy() {
  if (PedestrianSystem* people = PedestrianSystem::Instance()) people->UnRegisterObject(this);
}

void PedestrianObject::OnUpdate() {
  if (!isVisible) return;
  if (!m_currentNode) {
    m_speed = m_currentSpeed = 0;
  } else if (!m_inCollision) {
    if (ThresholdReached)
      LeaveNode();
    else
      WalkToNode();
  }

  // Matches the legs to the walking speed. The model's shader moves them, so it only has to be told of changes.
  constexpr float stride = 1.35f;  // metres for two steps
  const bool walks = m_currentNode && !m_inCollision;
  const float strides = walks ? m_currentSpeed / stride : 0;  // per second
  if (!model || strides == gait) return;
  gait = strides;
  model->values1.x = strides;
}

void PedestrianObject::WalkToNode() {
  const vec3 position = transform->WorldPosition(), node = m_currentNode->transform->WorldPosition();
  const vec3 way = node - position;
  const float distance = glm::length(way), step = m_currentSpeed * Time::delta;
  if (distance * distance < 1e-10f) {
    ThresholdReached = true;
    return;
  }
  transform->SetWorldPosition(distance <= step ? node : position + way * (step / distance));
  if (m_lookAtNode) {
    const vec3 look = node + vec3(m_lanePosXVariation, 0, m_lanePosZVariation) - (position + m_offsetPosVal);
    const float length = glm::length(look);
    const quat now = transform->WorldRotation();
    if (length > 0.00001f)
      transform->SetWorldRotation(glm::slerp(now, LookRotation(look / length), Clamp01(m_rotationSpeed * Time::delta)));
  }
  if (m_onlyRotYAxis) transform->SetWorldRotation(FromEuler({0, ToEuler(transform->WorldRotation()).y, 0}));
}

// Stops while pedestrians have to wait at the node. Otherwise chooses the next one.
void PedestrianObject::LeaveNode() {
  if (m_currentNode->m_waitAtNode) {
    if (m_speed != 0) m_speedStoredWhileWaiting = m_speed;
    m_speed = m_currentSpeed = 0;
    return;
  }
  if (m_speedStoredWhileWaiting != 0) DetermineSpeed(std::exchange(m_speedStoredWhileWaiting, 0.f), false);
  if (!m_prevPedestrianNodes.empty()) {
    m_prevPedestrianNodes[m_nodeVisitIndex] = m_currentNode;
    m_nodeVisitIndex = (m_nodeVisitIndex + 1) % int(m_prevPedestrianNodes.size());
  }
  m_currentNode = m_currentNode->NextNode(*this);
  if (!m_currentNode) Log("warning null current node for pedestrian name : {}", object->name);
  ThresholdReached = false;
}

// Vehicles pass through pedestrians instead of pushing them.
void PedestrianObject::OnCollisionEnter(Collision& collision) {
  if (!IsVehicle(collision.other->object) || collision.mine->isTrigger) return;
  collision.mine->SetEnabled(false);
  collision.mine->isTrigger = true;
  collision.mine->SetEnabled(true);
}
