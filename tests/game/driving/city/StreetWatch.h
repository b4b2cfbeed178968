#pragma once
#include "engine/draw/Camera.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "tests/game/driving/city/FillStreets.h"

// Counts the cars or people in view, and how often one of them pops in or out while the player can notice it.
class ViewCount {
 public:
  // All in metres. Cars or people in view count within `countRange`, pop-ins within `popInRange`. Anything that moves
  // more than `maxStep` between two samples has popped out and in again.
  ViewCount(float countRange, float popInRange, float maxStep)
      : countRange(countRange), popInRange(popInRange), maxStep(maxStep) {}

  void Note(vec3 from, const std::map<const Component*, vec3>& all, float passed) {
    const auto wouldNotice = [&](vec3 position) {
      return glm::distance(position, from) < popInRange && PlayersView::WouldNotice(position);
    };
    int inView = 0;
    for (const auto& [who, position] : all) {
      inView += glm::distance(position, from) < countRange && PlayersView::CanSee(position);
      const auto was = before.find(who);
      const bool jumped = was == before.end() || glm::distance(was->second, position) > maxStep;
      if (samples && jumped && wouldNotice(position)) ++popIns;
    }
    for (const auto& [who, position] : before) {
      const auto is = all.find(who);
      if (is != all.end() && glm::distance(is->second, position) < maxStep) continue;
      // It may just have driven out of view, so the position it would have reached has to be in view, too.
      const auto was = earlier.find(who);
      const vec3 expected = was == earlier.end() ? position : position + position - was->second;
      if (wouldNotice(position) && PlayersView::WouldNotice(expected)) ++popIns;
    }
    earlier = std::exchange(before, all);
    ++samples;
    seen += inView;
    emptyFor = inView ? 0 : emptyFor + passed;
    longest = std::max(longest, emptyFor);
  }
  float Mean() const { return float(seen) / float(std::max(samples, 1)); }

  int popIns = 0;     // how often one popped in or out while the player could notice it
  float longest = 0;  // longest time with nobody in view, in seconds

 private:
  float countRange, popInRange, maxStep, emptyFor = 0;
  int samples = 0, seen = 0;
  std::map<const Component*, vec3> before, earlier;
};

// Finds traffic jams: cars that have stood for more than a minute. No light stays red for so long.
class Jams {
 public:
  void Note(const std::map<const Component*, vec3>& cars, float passed) {
    constexpr float moved = 2;     // metres
    constexpr float tooLong = 60;  // seconds
    for (const auto& [car, position] : cars) {
      Stop& stop = stops[car];
      if (glm::distance(stop.position, position) > moved) stop = {position, 0};
      stop.seconds += passed;
      longest = std::max(longest, stop.seconds);
      if (stop.seconds > tooLong) carSeconds += passed;
    }
  }
  float longest = 0;     // longest time that a car has stood, in seconds
  float carSeconds = 0;  // summed over all cars that stood for too long

 private:
  struct Stop {
    vec3 position{INFINITY};
    float seconds = 0;
  };
  std::map<const Component*, Stop> stops;
};

// A player who stands beside a street of the built city, and watches who is in view.
struct StreetWatch {
  // Initial counters, copied for each run.
  inline static const ViewCount noCars{150, 150, 10}, noPeople{165, 90, 6};
  TestApp app;
  VKX_CarControllerV3* player = nullptr;
  ViewCount cars = noCars, people = noPeople;
  Jams jams;

  StreetWatch() {
    GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
    Scene::LoadNow("game_newroadnetwork");
    app.Run(0.5f);
  }

  // Returns a pose at the kerb of the street nearest to `near`, or in its lane, facing along the street.
  std::pair<vec3, quat> PoseOnStreet(vec2 near, bool inLane = false) {
    constexpr float toKerb = 3.9f;    // metres from the outermost lane
    constexpr float sameStreet = 12;  // metres; lanes within this distance belong to the same street
    constexpr vec3 pivot(0, 0.45f, 0);
    const TrafficSystemNode* lane = nullptr;
    float least = INFINITY;
    const auto ahead = [](const TrafficSystemNode& node) {
      return glm::normalize(node.m_connectedNodes.front()->transform->WorldPosition() -
                            node.transform->WorldPosition());
    };
    const auto nodes = FindAll<TrafficSystemNode>();
    for (const TrafficSystemNode* node : nodes) {
      if (node->m_connectedNodes.size() != 1 || !node->m_connectedChangeLaneNodes.empty()) continue;
      const vec3 at = node->transform->WorldPosition();
      const float away = glm::distance(vec2(at.x, at.z), near);
      if (away >= least) continue;
      least = away;
      lane = node;
    }
    const vec3 at = lane->transform->WorldPosition(), way = ahead(*lane), right(way.z, 0, -way.x);
    const quat heading = LookRotation(vec3(way.x, 0, way.z));
    if (inLane) return {at + pivot, heading};
    float outermost = 0;
    for (const TrafficSystemNode* node : nodes) {
      const vec3 there = node->transform->WorldPosition() - at;
      if (glm::length(there) < sameStreet && node->m_connectedNodes.size() == 1 && glm::dot(ahead(*node), way) > 0.9f)
        outermost = std::max(outermost, glm::dot(there, right));
    }
    return {at + right * (outermost + toKerb) + pivot, heading};
  }

  void StandAt(vec3 position, quat heading, float seconds) {
    constexpr float warmUp = 30;  // seconds before counting begins
    constexpr float step = 0.1f;  // seconds
    player = CopyAt(Template::Load("Playable Cars/Bellwick"), position, heading)->Get<VKX_CarControllerV3>();
    player->Get<RigidBody>()->SetKinematic(true);
    Camera* eye = (new SceneObject("Eye"))->Add<Camera>();
    eye->transform->SetWorldPose(position + heading * vec3(0, 2.5f, -6), heading);
    FillStreets(*player, 1);
    cars = noCars;
    people = noPeople;
    jams = {};
    for (float t = -warmUp; t < seconds; t += step) {
      std::map<const Component*, vec3> driving, walking;
      for (PedestrianObject* person : FindAll<PedestrianObject>()) {
        walking[person] = person->transform->WorldPosition();
        person->isVisible = PlayersView::IsOnScreen(walking[person]);  // nothing is rendered in tests
      }
      app.Step(step);
      if (t < 0) continue;
      for (const auto* car : FindAll<TrafficSystemVehicle>()) driving[car] = car->transform->WorldPosition();
      cars.Note(position, driving, step);
      people.Note(position, walking, step);
      jams.Note(driving, step);
    }
    Destroy(player->object);
    Destroy(eye->object);
    app.Step();
  }
};
