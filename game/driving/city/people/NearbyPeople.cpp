#include "game/driving/city/people/NearbyPeople.h"

#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Sprites.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/people/PedestrianSystem.h"
#include "game/driving/city/people/WalkPlan.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(NearbyPeople)

namespace {

// Metres from the player within which there are pedestrians
constexpr float sight = peopleSeenUntil + 5;
constexpr float noticeDistance = 95;  // metres; farther away, pedestrians may appear and disappear in view

std::optional<vec3> PlayerPosition() {
  const VKX_CarControllerV3* car = ThisDrive().currentCar.Get();
  if (car) return car->transform->WorldPosition();
  if (const Camera* camera = Camera::Main()) return camera->transform->WorldPosition();
  return std::nullopt;
}

bool CanAppear(vec3 position, vec3 player) {
  return glm::distance(position, player) > noticeDistance || !PlayersView::CanSee(position);
}

// Whether a pedestrian who starts walking here will soon come into view. The position has to be on screen, behind a
// building, because pedestrians only walk while they are drawn. If it is visible already, it has to be far away.
bool WalksIntoView(vec3 position, vec3 goal, vec3 player) {
  constexpr float soon = 25;  // metres
  const float remaining = glm::distance(position, goal);
  const vec3 firstStep = glm::mix(position, goal, 1 / std::max(1.f, remaining));
  if (PlayersView::CanSee(position) || PlayersView::CanSee(firstStep))
    return glm::distance(position, player) > noticeDistance;
  return PlayersView::IsOnScreen(position) &&
         PlayersView::CanSee(glm::mix(position, goal, soon / std::max(soon, remaining)));
}

// Where a pedestrian ends up who moves from one position towards another: in front of a wall, a guard rail or the
// boards of a race, if there are any in between.
vec3 MoveUpToWall(vec3 from, vec3 to) {
  static const uint32_t walls = Layers::Mask({"Obstacles", "Building"}) | RoadProbes::CourseWalls();
  constexpr vec3 hips(0, 0.5f, 0);     // below the top of a guard rail
  constexpr float clearOfWall = 0.3f;  // metres
  const vec3 way(to.x - from.x, 0, to.z - from.z);
  const float length = glm::length(way);
  if (length < 0.001f) return to;
  const Hit wall = Physics::Ray(from + hips, way / length, length + clearOfWall, walls);
  return wall ? from + way / length * std::max(0.f, wall.distance - clearOfWall) : to;
}

// Whether the boards of a race stand at this position, or the spectators behind them.
bool IsInBoards(vec3 position) {
  constexpr vec3 hips(0, 0.8f, 0);
  return std::ranges::any_of(PedestrianNode::Closures(), [&](const auto& closure) {
    Collider* boards[1];
    return Physics::OverlapSphere(position + hips, closure.clearance, boards, closure.layers) > 0;
  });
}

// Whether boards or spectators are at this position or on the way to the node, or no way leads on from there.
bool IsClosed(vec3 position, const PedestrianNode* goal) {
  return IsInBoards(position) || (goal && !goal->IsOpenFrom(position));
}

}  // namespace

// A car that pedestrians have to watch out for. Lengths are metres, times are seconds.
class NearbyPeople::ApproachingCar {
 public:
  vec3 carPosition;
  float speed;
  explicit ApproachingCar(const VKX_CarControllerV3& car) : carPosition(car.transform->WorldPosition()) {
    const RigidBody* rigid = car.Get<RigidBody>();
    const vec3 forward = car.transform->Forward();
    velocity = rigid ? rigid->Velocity() : vec3(0);
    speed = glm::length(vec2(velocity.x, velocity.z));
    heading = glm::normalize(vec3(forward.x, 0.0001f, forward.z));
    travelDirection = speed > 1 ? vec3(velocity.x, 0, velocity.z) / speed : heading;
    right = {travelDirection.z, 0, -travelDirection.x};
    const float slip = std::abs(glm::dot(heading, right));  // sine of the angle between heading and movement
    halfPathWidth = halfSize.x + slip * (halfSize.y - halfSize.x) + bodyRadius;
    constexpr float racingSpeed = 20, slidingSpeed = 7;  // m/s
    constexpr float minSlip = 0.26f;                     // about 15 degrees
    isExciting = speed > racingSpeed || (speed > slidingSpeed && slip > minSlip);
    if (isExciting) clearance = 1.5f;
  }
  bool Concerns(vec3 p) const { return Within(p, near + speed * secondsAhead); }
  bool IsNear(vec3 p) const { return Within(p, near); }
  // Whether a pedestrian beside the car's path would look at it.
  bool Excites(vec3 p) const {
    constexpr float behind = 12, aside = 11;  // metres
    const float along = glm::dot(p - carPosition, travelDirection);
    return isExciting && along > -behind && along < speed * secondsAhead &&
           std::abs(glm::dot(p - carPosition, right)) < aside;
  }
  // Whether a pedestrian is in the car's path, which is wider while it slides.
  bool Threatens(vec3 p) const {
    constexpr float dangerTime = 0.9f, strolling = 2;  // seconds before the car arrives; m/s
    const float along = glm::dot(p - carPosition, travelDirection), ahead = std::max(speed, strolling) * dangerTime;
    const float behind = speed < strolling ? ahead : 0;  // pedestrians also walk into a car that stands
    return along > -halfSize.y - bodyRadius - behind && along < halfSize.y + bodyRadius + ahead &&
           std::abs(glm::dot(p - carPosition, right)) < halfPathWidth + clearance;
  }
  // How far a pedestrian in the car's path has to move in this step, to be out of the way in time.
  vec3 StepAside(vec3 p) const {
    constexpr float jumpSpeed = 5;  // m/s
    const float side = glm::dot(p - carPosition, right), wanted = std::copysign(halfPathWidth + clearance, side);
    const float distance = std::abs(glm::dot(p - carPosition, travelDirection)) - halfSize.y;
    const float remaining = std::max(distance / std::max(speed, 1.f), Time::fixedStep);  // seconds
    const float maxStep = std::max(jumpSpeed, std::abs(wanted - side) / remaining) * Time::fixedStep;
    return right * std::clamp(wanted - side, -maxStep, maxStep);
  }
  // How far a pedestrian has to move at once, if the car would hit them in this step.
  vec3 PushOut(vec3 p) const {
    const vec3 next = carPosition + velocity * Time::fixedStep, across(heading.z, 0, -heading.x);
    const float side = glm::dot(p - next, across), along = glm::dot(p - next, heading);
    if (std::abs(side) >= halfSize.x + bodyRadius || std::abs(along) >= halfSize.y + bodyRadius) return vec3(0);
    return across * (std::copysign(halfSize.x + bodyRadius, side) - side);
  }

 private:
  bool Within(vec3 p, float metres) const { return glm::dot(p - carPosition, p - carPosition) < metres * metres; }
  static constexpr float near = 50;             // metres; pedestrians farther away never have to jump
  static constexpr float secondsAhead = 1.4f;   // how early pedestrians notice the car
  static constexpr float bodyRadius = 0.3f;     // of a pedestrian
  static constexpr vec2 halfSize{1.05f, 2.6f};  // half the width and length of the largest car
  vec3 velocity, heading, travelDirection, right;
  float halfPathWidth;     // of the path in which the car would hit a pedestrian
  float clearance = 0.6f;  // distance that pedestrians keep to its sides
  bool isExciting;
};

void NearbyPeople::OnStart() {
  for (PedestrianNode* node : FindAll<PedestrianNode>())
    if (!node->m_waitAtNode && node->m_nodes.size() >= 2) corners.push_back(node);
}

void NearbyPeople::OnUpdate() {
  constexpr float fillInterval = 0.25f, sendInterval = 1;  // seconds
  constexpr float minMoved = 10;                           // metres
  fillTimer += Time::delta;
  sendTimer += Time::delta;
  const std::optional<vec3> player = PlayerPosition();
  if (!player || fillTimer < fillInterval) return;
  fillTimer = 0;
  if (glm::distance(*player, filledAround) < minMoved) {
    if (sendTimer < sendInterval) return;
    sendTimer = 0;
    return SendIntoView(*player);
  }
  CollectWays(*player);
  Fill(*player);
  filledAround = *player;
}

void NearbyPeople::CollectWays(vec3 around) {
  constexpr float farthest = sight + 60, unitLength = 14;  // metres
  ways.clear();
  for (const auto& from : corners) {
    const vec3 position = from->transform->WorldPosition();
    if (glm::distance(position, around) > farthest) continue;
    // The two directions around the block, see PlannedStep.
    for (const auto& to : {from->m_nodes[0], from->m_nodes[1]}) {
      const float length = glm::distance(position, to->transform->WorldPosition());
      if (length < unitLength && to == from->m_nodes[1]) continue;  // beside a curve, the way back has its own path
      ways.insert(ways.end(), size_t(std::max(1.f, std::round(length / unitLength))), {from, to});
    }
  }
  constexpr int waysForEach = 4;
  wanted = std::min(walkers, int(ways.size()) / waysForEach);
}

void NearbyPeople::Fill(vec3 around) {
  PedestrianSystem* registry = PedestrianSystem::Instance();
  if (!registry || corners.empty()) return;
  constexpr float maxDistance = sight + 25;  // metres; pedestrians farther away are moved
  const bool justArrived = people.empty() || glm::distance(around, filledAround) > sight;
  // The first `walkers` of them walk, the others stand.
  while (int(people.size()) < walkers + standers) {
    PedestrianObject* pedestrian = registry->SpawnOn(*corners.front());
    if (!pedestrian) return;
    pedestrian->object->SetActive(false);
    people.push_back({pedestrian});
  }
  for (int i = 0; i < walkers; ++i) {
    Person& person = people[i];
    const bool active = person.pedestrian->object->Active();
    const vec3 position = person.pedestrian->transform->WorldPosition();
    const bool isNear = active && glm::distance(position, around) < maxDistance;
    if (isNear && !IsClosed(position, person.pedestrian->m_currentNode.Get())) continue;
    // When the player has just arrived, half of the pedestrians are placed close by, not behind the next buildings.
    const float within = justArrived && i % 2 == 0 ? sight * 0.45f : sight;
    if (i >= wanted || !PlaceOnWay(person, around, within, justArrived ? Placement::Anywhere : Placement::Unseen))
      person.pedestrian->object->SetActive(false);
  }
  PlaceStanding(around);
}

// Pedestrians who walk off the screen stop there. Without this, the street would be empty after a few minutes.
void NearbyPeople::SendIntoView(vec3 around) {
  constexpr int enough = 18;  // pedestrians in view; if there are that many, no others are sent
  constexpr int atOnce = 3;   // sent per call, at most
  int seen = 0;
  std::vector<Person*> away;
  for (int i = 0; i < std::min(wanted, int(people.size())); ++i) {
    Person& person = people[i];
    const vec3 position = person.pedestrian->transform->WorldPosition();
    if (!person.pedestrian->object->Active() || !PlayersView::IsOnScreen(position))
      away.push_back(&person);
    else if (PlayersView::CanSee(position))
      ++seen;
  }
  for (int i = 0; i < std::min({atOnce, enough - seen, int(away.size())}); ++i)
    PlaceOnWay(*away[i], around, sight, Placement::IntoView);
}

// Places a pedestrian somewhere along a pavement, walking to its end.
bool NearbyPeople::PlaceOnWay(Person& person, vec3 around, float within, Placement placement) {
  constexpr int tries = 20;
  constexpr float clearOfCar = 8;  // metres
  if (ways.empty()) return false;
  for (int i = 0; i < tries; ++i) {
    const auto& [from, to] = PedestrianRandom().OneOf(ways);
    const vec3 position =
        glm::mix(from->transform->WorldPosition(), to->transform->WorldPosition(), PedestrianRandom().Value());
    const float away = glm::distance(position, around);
    if (away < clearOfCar || away > within) continue;
    if (placement == Placement::Unseen && !CanAppear(position, around)) continue;
    if (placement == Placement::IntoView && !WalksIntoView(position, to->transform->WorldPosition(), around)) continue;
    if (IsClosed(position, to.Get())) continue;
    person.pedestrian->object->SetActive(true);
    person.pedestrian->WalkFrom(position, *to);
    ResetPose(person);
    return true;
  }
  return false;
}

// Moves standing pedestrians who are far away, or in the boards of a race, to free positions near the player, the
// nearest first.
void NearbyPeople::PlaceStanding(vec3 around) {
  constexpr float appearWithin = 120, disappearBeyond = appearWithin + 15;  // metres
  std::vector<Person*> idle;
  for (size_t i = size_t(walkers); i < people.size(); ++i) {
    Person& person = people[i];
    const bool stands = person.spot >= 0;
    const vec3 position = stands ? vec3(standing[person.spot]) : vec3(0);
    if (stands && glm::distance(position, around) < disappearBeyond && !IsInBoards(position)) continue;
    if (stands) taken.erase(person.spot);
    person.spot = -1;
    person.pedestrian->object->SetActive(false);
    idle.push_back(&person);
  }
  std::vector<std::pair<float, int>> near;
  for (size_t i = 0; i < standing.size(); ++i) {
    const float distance = glm::distance(vec3(standing[i]), around);
    if (distance < appearWithin && !taken.contains(int(i))) near.emplace_back(distance, int(i));
  }
  std::ranges::sort(near);
  for (const auto& [distance, spot] : near) {
    if (idle.empty()) break;
    if (IsInBoards(vec3(standing[spot]))) continue;
    Person& person = *idle.back();
    idle.pop_back();
    person.spot = spot;
    ResetPose(person);
    taken.insert(spot);
    const vec4 position = standing[spot];
    person.pedestrian->object->SetActive(true);
    person.pedestrian->StandAt(vec3(position), position.w);
  }
}

// Walking pedestrians keep to the right of their path, because those in the other direction use the same one.
vec3 NearbyPeople::Person::UsualOffset() const {
  constexpr float keepRight = 0.3f;  // metres
  return {spot < 0 ? keepRight : 0, 0, 0};
}

void NearbyPeople::ResetPose(Person& person) {
  person.aside = vec3(0);
  person.jumpTime = person.watchTime = person.arms = 0;
  person.pedestrian->m_inCollision = false;
  SceneObject* model = person.pedestrian->m_meshObject.Get();
  if (!model) return;
  model->transform->SetPosition(person.UsualOffset());
  model->transform->SetRotation(quat(1, 0, 0, 0));
  if (MeshRenderer* body = model->Get<MeshRenderer>()) body->values1.w = 0;
  if (GroundShadow* shadow = model->Get<GroundShadow>()) shadow->lift = 0;
}

void NearbyPeople::OnFixedUpdate() {
  if (people.empty()) return;
  FindAll(cars);
  std::vector<ApproachingCar> allCars;
  for (const VKX_CarControllerV3* car : cars) allCars.emplace_back(*car);
  std::vector<const ApproachingCar*> approaching;
  for (Person& person : people) {
    if (!person.pedestrian || !person.pedestrian->object->Active()) continue;
    const vec3 position = person.pedestrian->transform->WorldPosition();
    const bool calm = person.aside == vec3(0) && person.jumpTime + person.watchTime + person.arms == 0;
    approaching.clear();
    for (const ApproachingCar& car : allCars)
      if (car.Concerns(position)) approaching.push_back(&car);
    if (calm && approaching.empty()) continue;
    JumpAside(person, approaching);
    Cheer(person, approaching);
  }
}

void NearbyPeople::Cheer(Person& person, const std::vector<const ApproachingCar*>& approaching) const {
  constexpr float watchDuration = 1.1f;  // seconds after the car has passed
  constexpr float raiseSpeed = 5;        // change of `arms` per second
  const vec3 position = person.pedestrian->transform->WorldPosition() + person.aside;
  person.watchTime = std::max(person.watchTime - Time::fixedStep, 0.f);
  for (const ApproachingCar* car : approaching) {
    if (!car->Excites(position)) continue;
    person.watchedPosition = car->carPosition;
    person.watchTime = watchDuration;
  }
  if (person.aside != vec3(0)) person.watchTime = 0;  // those who had to leap aside walk back
  const float before = person.arms;
  person.arms = MoveTowards(before, person.watchTime > 0 ? 1 : 0, raiseSpeed * Time::fixedStep);
  if (before == 0 && person.arms == 0) return;
  person.pedestrian->m_inCollision = person.arms > 0;
  SceneObject* model = person.pedestrian->m_meshObject.Get();
  if (!model) return;
  const quat usual = person.pedestrian->transform->WorldRotation();
  const vec3 toCar(person.watchedPosition.x - position.x, 0, person.watchedPosition.z - position.z);
  if (glm::length(toCar) > 0.1f)
    model->transform->SetWorldRotation(glm::slerp(usual, LookRotation(toCar), person.arms));
  if (MeshRenderer* body = model->Get<MeshRenderer>()) body->values1.w = person.arms;
}

void NearbyPeople::JumpAside(Person& person, const std::vector<const ApproachingCar*>& approaching) const {
  constexpr float returnSpeed = 1.5f;    // m/s, back to the path
  constexpr float jumpDuration = 0.45f;  // seconds
  constexpr float jumpHeight = 0.5f;     // metres
  constexpr float jumpFrom = 3;          // m/s; pedestrians only step aside for slower cars
  const float dt = Time::fixedStep;
  const vec3 root = person.pedestrian->transform->ToWorld(person.UsualOffset());
  vec3 position = root + person.aside;
  bool inDanger = false;
  for (const ApproachingCar* car : approaching) {
    if (!car->IsNear(root)) continue;
    inDanger |= car->Threatens(root);
    if (car->Threatens(position)) {
      position = MoveUpToWall(root, position + car->StepAside(position));
      if (car->speed > jumpFrom && person.jumpTime == 0) person.jumpTime = dt;
    }
    position += car->PushOut(position);
  }

  vec3 aside(position.x - root.x, 0, position.z - root.z);
  const float away = glm::length(aside);
  if (!inDanger && away > 0) aside *= std::max(0.f, away - returnSpeed * dt) / away;
  const bool hasJumped = person.jumpTime > 0;
  if (hasJumped) person.jumpTime += dt;
  const float fraction = person.jumpTime / jumpDuration;
  if (fraction >= 1 && !inDanger) person.jumpTime = 0;
  const float height = fraction < 1 ? 4 * jumpHeight * fraction * (1 - fraction) : 0;
  if (aside == person.aside && !hasJumped && away == 0) return;
  person.aside = aside;
  SceneObject* model = person.pedestrian->m_meshObject.Get();
  if (!model) return;
  model->transform->SetWorldPosition(root + aside + vec3(0, height, 0));
  if (GroundShadow* shadow = model->Get<GroundShadow>()) shadow->lift = height / model->transform->Scale().y;
}
