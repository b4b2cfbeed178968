#include "game/driving/city/people/NearbyPeople.h"

#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/people/PedestrianSystem.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(NearbyPeople)

namespace {

constexpr float sight = 165;      // metres within which people are: a little more than `seenUntil` in tools/people
constexpr float hardlySeen = 95;  // from here on somebody may come or go before the player's eyes

std::optional<vec3> PlayerPlace() {
  const VKX_CarControllerV3* car = ThisDrive().currentCar.Get();
  if (car) return car->transform->WorldPosition();
  if (const Camera* camera = Camera::Main()) return camera->transform->WorldPosition();
  return std::nullopt;
}

bool MayChange(vec3 place, vec3 player) {
  return glm::distance(place, player) > hardlySeen || !PlayersView::Sees(place);
}

// Whether somebody who begins to walk here soon comes into view. Only those in the picture walk. Where the player would
// see him appear, he has to be far away.
bool WalksIntoView(vec3 place, vec3 goal, vec3 player) {
  constexpr float soon = 25;  // metres
  const float left = glm::distance(place, goal);
  const vec3 firstStep = glm::mix(place, goal, 1 / std::max(1.f, left));
  if (PlayersView::Sees(place) || PlayersView::Sees(firstStep)) return glm::distance(place, player) > hardlySeen;
  return PlayersView::InPicture(place) && PlayersView::Sees(glm::mix(place, goal, soon / std::max(soon, left)));
}

}  // namespace

// A car as people on foot have to watch out for it. Metres and seconds.
class NearbyPeople::ComingCar {
 public:
  vec3 at;
  float speed;
  explicit ComingCar(const VKX_CarControllerV3& car) : at(car.transform->WorldPosition()) {
    const RigidBody* rigid = car.Get<RigidBody>();
    const vec3 forward = car.transform->Forward();
    velocity = rigid ? rigid->Velocity() : vec3(0);
    speed = glm::length(vec2(velocity.x, velocity.z));
    nose = glm::normalize(vec3(forward.x, 0.0001f, forward.z));
    way = speed > 1 ? vec3(velocity.x, 0, velocity.z) / speed : nose;
    right = {way.z, 0, -way.x};
    const float across = std::abs(glm::dot(nose, right));
    wide = half.x + across * (half.y - half.x) + body;
    constexpr float races = 20, slides = 7;  // m/s
    constexpr float slid = 0.26f;            // sine of the angle between its nose and its way
    thrills = speed > races || (speed > slides && across > slid);
    if (thrills) clear = 1.5f;
  }
  bool Concerns(vec3 p) const { return Within(p, near + speed * ahead); }
  bool IsNear(vec3 p) const { return Within(p, near); }
  // Whether somebody beside its way can't help looking.
  bool Thrills(vec3 p) const {
    constexpr float behind = 12, aside = 11;  // metres
    const float along = glm::dot(p - at, way);
    return thrills && along > -behind && along < speed * ahead && std::abs(glm::dot(p - at, right)) < aside;
  }
  // Whether somebody is in its way, which is wider while it slides.
  bool Threatens(vec3 p) const {
    constexpr float ahead = 0.9f;
    const float along = glm::dot(p - at, way);
    return along > -half.y - body && along < half.y + body + speed * ahead &&
           std::abs(glm::dot(p - at, right)) < wide + clear;
  }
  // How far somebody in its way moves in this step, to be beside it in time.
  vec3 StepAside(vec3 p) const {
    constexpr float leaps = 5;  // m/s
    const float side = glm::dot(p - at, right), wanted = std::copysign(wide + clear, side);
    const float left = std::max((glm::dot(p - at, way) - half.y) / std::max(speed, 1.f), Time::fixedStep);  // seconds
    const float most = std::max(leaps, std::abs(wanted - side) / left) * Time::fixedStep;
    return right * std::clamp(wanted - side, -most, most);
  }
  // How far somebody has to move at once, if it would touch him in this step.
  vec3 PushOut(vec3 p) const {
    const vec3 next = at + velocity * Time::fixedStep, across(nose.z, 0, -nose.x);
    const float side = glm::dot(p - next, across), along = glm::dot(p - next, nose);
    if (std::abs(side) >= half.x + body || std::abs(along) >= half.y + body) return vec3(0);
    return across * (std::copysign(half.x + body, side) - side);
  }

 private:
  bool Within(vec3 p, float metres) const { return glm::dot(p - at, p - at) < metres * metres; }
  static constexpr float near = 50;         // metres: nobody farther away has to leap
  static constexpr float ahead = 1.4f;      // seconds: how early it is noticed
  static constexpr float body = 0.3f;       // from his middle to his side
  static constexpr vec2 half{1.05f, 2.6f};  // of the largest car's width and length
  vec3 velocity, nose, way, right;
  float wide;
  float clear = 0.6f;  // between it and somebody beside it
  bool thrills;
};

void NearbyPeople::OnStart() {
  for (PedestrianNode* node : FindAll<PedestrianNode>())
    if (!node->m_waitAtNode && node->m_nodes.size() >= 2) corners.push_back(node);
}

void NearbyPeople::OnUpdate() {
  constexpr float often = 0.25f, betweenSent = 1;  // seconds
  constexpr float moved = 10;                      // metres
  sinceFilled += Time::delta;
  sinceSent += Time::delta;
  const std::optional<vec3> player = PlayerPlace();
  if (!player || sinceFilled < often) return;
  sinceFilled = 0;
  if (glm::distance(*player, filledAround) < moved) {
    if (sinceSent < betweenSent) return;
    sinceSent = 0;
    return SendIntoView(*player);
  }
  NoteWays(*player);
  Fill(*player);
  filledAround = *player;
}

void NearbyPeople::NoteWays(vec3 around) {
  constexpr float farthest = sight + 60, piece = 14;  // metres
  ways.clear();
  for (const auto& from : corners) {
    const vec3 place = from->transform->WorldPosition();
    if (glm::distance(place, around) > farthest) continue;
    for (const auto& to : {from->m_nodes[0], from->m_nodes[1]}) {  // round the block, see PlannedStep
      const float length = glm::distance(place, to->transform->WorldPosition());
      ways.insert(ways.end(), size_t(std::max(1.f, std::round(length / piece))), {from, to});
    }
  }
}

void NearbyPeople::Fill(vec3 around) {
  PedestrianSystem* registry = PedestrianSystem::Instance();
  if (!registry || corners.empty()) return;
  constexpr float leftBehind = sight + 25;  // metres: from here on he is needed elsewhere
  const bool first = people.empty() || glm::distance(around, filledAround) > sight;  // the player came from elsewhere
  // The first `walkers` of them walk, the others stand.
  while (int(people.size()) < walkers + standers) {
    PedestrianObject* who = registry->SpawnOn(*corners.front());
    if (!who) return;
    who->object->SetActive(false);
    people.push_back({who});
  }
  for (int i = 0; i < walkers; ++i) {
    Person& person = people[size_t(i)];
    const bool active = person.who->object->Active();
    const vec3 place = person.who->transform->WorldPosition();
    if (active && glm::distance(place, around) < leftBehind) continue;
    // A player who comes to a place finds half of them around him, not behind the next houses.
    const float within = first && i % 2 == 0 ? sight * 0.45f : sight;
    if (!PutOnWay(person, around, within, first ? Comes::Anywhere : Comes::Unseen))
      person.who->object->SetActive(false);
  }
  StandAtSpots(around);
}

// People walk out of the picture, and only those in it walk: without this a street would be empty after some minutes.
void NearbyPeople::SendIntoView(vec3 around) {
  constexpr int enough = 18, atOnce = 3;
  int seen = 0;
  std::vector<Person*> away;
  for (int i = 0; i < std::min(walkers, int(people.size())); ++i) {
    Person& person = people[size_t(i)];
    const vec3 place = person.who->transform->WorldPosition();
    if (!person.who->object->Active() || !PlayersView::InPicture(place))
      away.push_back(&person);
    else
      seen += PlayersView::Sees(place);
  }
  for (int i = 0; i < std::min({atOnce, enough - seen, int(away.size())}); ++i)
    PutOnWay(*away[size_t(i)], around, sight, Comes::IntoView);
}

// Somewhere along a pavement, on his way to its end.
bool NearbyPeople::PutOnWay(Person& person, vec3 around, float within, Comes how) {
  constexpr int tries = 20;
  constexpr float clearOfCar = 8;  // metres
  for (int i = 0; i < tries && !ways.empty(); ++i) {
    const auto& [from, to] = PeopleLuck().OneOf(ways);
    const vec3 place = glm::mix(from->transform->WorldPosition(), to->transform->WorldPosition(), PeopleLuck().Value());
    const float away = glm::distance(place, around);
    if (away < clearOfCar || away > within) continue;
    if (how == Comes::Unseen && !MayChange(place, around)) continue;
    if (how == Comes::IntoView && !WalksIntoView(place, to->transform->WorldPosition(), around)) continue;
    person.who->object->SetActive(true);
    person.who->WalkFrom(place, *to);
    StepBack(person);
    return true;
  }
  return false;
}

void NearbyPeople::StandAtSpots(vec3 around) {
  constexpr float standSight = 120, leftStanding = standSight + 15;  // metres: where they appear, and where they go
  std::vector<Person*> idle;
  for (size_t i = size_t(walkers); i < people.size(); ++i) {
    Person& person = people[i];
    const bool stands = person.spot >= 0;
    if (stands && glm::distance(vec3(standing[size_t(person.spot)]), around) < leftStanding) continue;
    if (stands) taken.erase(person.spot);
    person.spot = -1;
    person.who->object->SetActive(false);
    idle.push_back(&person);
  }
  std::vector<std::pair<float, int>> near;
  for (size_t i = 0; i < standing.size(); ++i) {
    const float distance = glm::distance(vec3(standing[i]), around);
    if (distance < standSight && !taken.contains(int(i))) near.emplace_back(distance, int(i));
  }
  std::ranges::sort(near);
  for (const auto& [distance, spot] : near) {
    if (idle.empty()) break;
    Person& person = *idle.back();
    idle.pop_back();
    person.spot = spot;
    StepBack(person);
    taken.insert(spot);
    const vec4 place = standing[size_t(spot)];
    person.who->object->SetActive(true);
    person.who->StandAt(vec3(place), place.w);
  }
}

void NearbyPeople::StepBack(Person& person) {
  person.aside = vec3(0);
  person.leapt = person.thrilled = person.arms = 0;
  person.who->m_inCollision = false;
  SceneObject* model = person.who->m_meshObject.Get();
  if (!model) return;
  model->transform->SetPosition(vec3(0));
  model->transform->SetRotation(quat(1, 0, 0, 0));
  if (MeshRenderer* body = model->Get<MeshRenderer>()) body->values1.w = 0;
}

void NearbyPeople::OnFixedUpdate() {
  if (people.empty()) return;
  FindAll(cars);
  std::vector<ComingCar> all;
  for (const VKX_CarControllerV3* car : cars) all.emplace_back(*car);
  std::vector<const ComingCar*> coming;
  for (Person& person : people) {
    if (!person.who || !person.who->object->Active()) continue;
    const vec3 place = person.who->transform->WorldPosition();
    const bool calm = person.aside == vec3(0) && person.leapt + person.thrilled + person.arms == 0;
    coming.clear();
    for (const ComingCar& car : all)
      if (car.Concerns(place)) coming.push_back(&car);
    if (calm && coming.empty()) continue;
    LeapAside(person, coming);
    Cheer(person, coming);
  }
}

void NearbyPeople::Cheer(Person& person, const std::vector<const ComingCar*>& coming) const {
  constexpr float lasts = 1.1f;  // seconds after the car has gone by
  constexpr float raises = 5;    // times a second
  const vec3 place = person.who->transform->WorldPosition() + person.aside;
  person.thrilled = std::max(person.thrilled - Time::fixedStep, 0.f);
  for (const ComingCar* car : coming) {
    if (!car->Thrills(place)) continue;
    person.watched = car->at;
    person.thrilled = lasts;
  }
  const float before = person.arms;
  person.arms = MoveTowards(before, person.thrilled > 0 ? 1 : 0, raises * Time::fixedStep);
  if (before == 0 && person.arms == 0) return;
  person.who->m_inCollision = person.arms > 0;
  SceneObject* model = person.who->m_meshObject.Get();
  if (!model) return;
  const quat usual = person.who->transform->WorldRotation();
  const vec3 toCar(person.watched.x - place.x, 0, person.watched.z - place.z);
  if (glm::length(toCar) > 0.1f)
    model->transform->SetWorldRotation(glm::slerp(usual, LookRotation(toCar), person.arms));
  if (MeshRenderer* body = model->Get<MeshRenderer>()) body->values1.w = person.arms;
}

void NearbyPeople::LeapAside(Person& person, const std::vector<const ComingCar*>& coming) const {
  constexpr float steps = 1.5f;       // m/s, back to his way
  constexpr float leapTime = 0.45f;   // seconds
  constexpr float leapHeight = 0.5f;  // metres
  constexpr float leapsFrom = 3;      // m/s: a slower car only makes him step aside
  const float dt = Time::fixedStep;
  const vec3 root = person.who->transform->WorldPosition();
  vec3 place = root + person.aside;
  bool inDanger = false;
  for (const ComingCar* car : coming) {
    if (!car->IsNear(root)) continue;
    inDanger |= car->Threatens(root);
    if (car->Threatens(place)) {
      place += car->StepAside(place);
      if (car->speed > leapsFrom && person.leapt == 0) person.leapt = dt;
    }
    place += car->PushOut(place);
  }

  vec3 aside(place.x - root.x, 0, place.z - root.z);
  const float away = glm::length(aside);
  if (!inDanger && away > 0) aside *= std::max(0.f, away - steps * dt) / away;
  if (person.leapt > 0) person.leapt += dt;
  const float share = person.leapt / leapTime;
  if (share >= 1 && !inDanger) person.leapt = 0;
  const float high = share < 1 ? 4 * leapHeight * share * (1 - share) : 0;
  if (aside == person.aside && high == 0 && away == 0) return;
  person.aside = aside;
  if (SceneObject* model = person.who->m_meshObject.Get())
    model->transform->SetWorldPosition(root + aside + vec3(0, high, 0));
}
