#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"

#include "engine/physics/Collider.h"
#include "game/driving/city/traffic/TrafficSystemIntersection.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

REGISTER(TrafficSystemTrafficLight)

void TrafficSystemTrafficLight::OnCreate() {
  if (!m_intersection) m_intersection = object->GetInParents<TrafficSystemIntersection>(Inactive::Include);
  ShowPart(m_lightRedArrow, true);
  ShowPart(m_lightYellowArrow, false);
  ShowPart(m_lightGreenArrow, false);
}

void TrafficSystemTrafficLight::OnUpdate() {
  m_timeSinceGreen = m_status == Status::GREEN ? m_timeSinceGreen + Time::delta : 0;
}

void TrafficSystemTrafficLight::SetStatus(Status a_status, bool a_useLightArrows) {
  if (m_status != a_status) changedAt = Time::now;
  m_status = a_status;
  if (!m_lightRed || !m_lightYellow || !m_lightGreen) return;
  m_lightRed->SetActive(a_status == Status::RED);
  m_lightYellow->SetActive(a_status == Status::YELLOW);
  m_lightGreen->SetActive(a_status == Status::GREEN);
  if (!a_useLightArrows) return;
  ShowPart(m_lightRedArrow, a_status == Status::RED);
  ShowPart(m_lightYellowArrow, a_status == Status::YELLOW);
  ShowPart(m_lightGreenArrow, a_status == Status::GREEN);
}

bool TrafficSystemTrafficLight::IgnoreCanFitAcrossIntersectionCheck() const {
  return m_intersection && m_intersection->m_ignoreCanFitAcrossIntersectionCheck;
}

float TrafficSystemTrafficLight::DistanceToLine(vec3 position) const {
  return glm::dot(transform->WorldPosition() - position, transform->Forward()) - line;
}

void TrafficSystemTrafficLight::OnTriggerEnter(Collider& other) {
  TrafficSystemVehicle* vehicle = other.object->Get<TrafficSystemVehicle>();
  if (!vehicle) return;
  vehicle->AssignTrafficLight(this);
  if (vehicle->IsTurningIntoIncomingTraffic() && !m_turnLeftAnytime && m_intersection)
    m_intersection->AddToPriorityLightQueue(this);
}
