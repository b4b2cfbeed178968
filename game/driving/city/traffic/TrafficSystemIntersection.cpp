#include "game/driving/city/traffic/TrafficSystemIntersection.h"

#include "game/driving/city/people/PedestrianNode.h"

REGISTER(TrafficSystemIntersection)

namespace {

void Show(const TrafficSystemIntersection::Lights& lights, TrafficSystemTrafficLight::Status status,
          bool arrows = false) {
  for (const auto& light : lights)
    if (light) light->SetStatus(status, arrows);
}

}  // namespace

void TrafficSystemIntersection::FindAllLights() {
  m_lights.clear();
  for (TrafficSystemTrafficLight* light : object->AllInChildren<TrafficSystemTrafficLight>(Inactive::Include))
    m_lights.push_back(light);
}

void TrafficSystemIntersection::OnEnable() {
  if (m_lightIndex >= int(m_lights.size())) m_lightIndex = 0;
  if (m_activateOnStart) ActivateLights();
}

void TrafficSystemIntersection::OnDisable() {
  changing.Stop();
  m_active = false;
}

void TrafficSystemIntersection::ActivateLights() {
  if (m_active) return;
  m_active = true;
  changing = Run(m_automatic ? ActivateLightsAuto() : ActivateLightsManually());
}

void TrafficSystemIntersection::AddToPriorityLightQueue(TrafficSystemTrafficLight* a_light) {
  if (a_light && !Contains(m_priorityLightQueue, a_light)) m_priorityLightQueue.push_back(a_light);
}

void TrafficSystemIntersection::Walk() {
  for (const auto& node : m_pedestrianNodes)
    if (node) node->m_waitAtNode = false;
}

void TrafficSystemIntersection::DontWalk() {
  for (const auto& node : m_pedestrianNodes)
    if (node) node->m_waitAtNode = true;
}

void TrafficSystemIntersection::CountVehiclePhase() {
  m_walkSequence = m_pedestrianNodes.empty() ? 0 : m_walkSequence + 1;
}

bool TrafficSystemIntersection::WalkIsDue() const {
  return !m_pedestrianNodes.empty() && m_walkSequence >= m_walkSequenceMax;
}

Routine TrafficSystemIntersection::ActivateLightsAuto() {
  while (m_active) {
    if (m_intersectionSystem == IntersectionSystem::DUAL)
      co_await DualPhase();
    else if (m_lightIndex < int(m_lights.size()))
      co_await SinglePhase();
    co_await NextFrame();
  }
}

Routine TrafficSystemIntersection::ActivateLightsManually() {
  if (m_intersectionSystem == IntersectionSystem::DUAL)
    co_await DualPhase();
  else if (m_lightIndex < int(m_lights.size()))
    co_await SinglePhase();
  co_await NextFrame();
  m_active = false;
}

// Ends with a short time in which all lights are red.
Routine TrafficSystemIntersection::GreenPhase(Lights lights, bool arrows) {
  Show(lights, Status::GREEN, arrows);
  if (!lights.empty() && lights.front()) co_await Seconds(lights.front()->m_greenDuration);
  Show(lights, Status::YELLOW, arrows);
  co_await Seconds(m_yellowDuration);
  Show(lights, Status::RED, arrows);
  co_await Seconds(m_redDuration);
}

Routine TrafficSystemIntersection::SinglePhase() {
  DontWalk();
  CountVehiclePhase();
  Show(m_lights, Status::RED);
  if (const Ref<TrafficSystemTrafficLight> light = m_lights[m_lightIndex]) co_await GreenPhase({light});
  if (WalkIsDue()) co_await PedestrianPhase();
  m_lightIndex = m_lightIndex + 1 < int(m_lights.size()) ? m_lightIndex + 1 : 0;
}

Routine TrafficSystemIntersection::DualPhase() {
  // PriorityPhase() changes it, and is cut short if the city is deactivated.
  const Finally restoreDual([this] { m_intersectionSystem = IntersectionSystem::DUAL; });
  DontWalk();
  CountVehiclePhase();
  Show(m_lightsAGreen ? m_lightsB : m_lightsA, Status::RED);
  co_await GreenPhase(m_lightsAGreen ? m_lightsA : m_lightsB);
  m_lightsAGreen = !m_lightsAGreen;

  if (!m_priorityLightQueue.empty() && m_walkSequence < m_walkSequenceMax) {
    CountVehiclePhase();
    co_await PriorityPhase();
  }
  if (WalkIsDue()) co_await PedestrianPhase();
}

// Temporarily makes the junction SINGLE, so that the car waiting to turn left may go.
Routine TrafficSystemIntersection::PriorityPhase() {
  constexpr bool arrows = true;
  m_intersectionSystem = IntersectionSystem::SINGLE;
  Show(m_priorityLightQueue, Status::RED, arrows);
  const Ref<TrafficSystemTrafficLight> light = m_priorityLightQueue.front();
  if (light) co_await GreenPhase({light}, arrows);
  std::erase_if(m_priorityLightQueue, [&](const auto& queued) { return !queued || queued == light; });
  co_await NextFrame();
}

Routine TrafficSystemIntersection::PedestrianPhase() {
  m_walkSequence = 0;
  Walk();
  co_await Seconds(m_walkDuration * m_dontWalkPercentage);
  DontWalk();
  co_await Seconds(m_walkDuration * (1 - m_dontWalkPercentage));
}
