#include "game/driving/vehicles/kit/CarGlances.h"

#include "engine/draw/View.h"
#include "engine/scene/Layers.h"
#include "game/driving/missions/guidance/WayPointTracker.h"  // up: where the course leads
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

constexpr float gap = 0.08f;  // metres between the car and what it slides past

vec3 CentreOf(const BoxCollider& box) { return box.transform->ToWorld(box.centre); }

// Metres from the middle of a box to its farthest point in a direction.
float HalfExtentAlong(const BoxCollider& box, vec3 direction) {
  const vec3 along = glm::abs(glm::inverse(box.transform->WorldRotation()) * direction);
  return glm::dot(along, glm::abs(box.size * box.transform->WorldScale())) / 2;
}

// Metres between two boxes in a direction; negative if they overlap.
float GapAlong(const BoxCollider& from, const BoxCollider& to, vec3 direction) {
  return glm::dot(CentreOf(to) - CentreOf(from), direction) - HalfExtentAlong(from, direction) -
         HalfExtentAlong(to, direction);
}

// Whether this may be the end of a guard rail, or a fence, behind which there may be no ground.
bool IsRail(const BoxCollider& box) {
  static const uint32_t rails = Layers::Mask({"Obstacles"});
  return rails >> box.object->layer & 1;
}

// Whether the car only brushes a wall. It slides along by itself then.
bool Brushes(const BoxCollider& other, vec3 normal, vec3 approach) {
  constexpr float flat = 0.35f;         // sine of the angle between the car's way and the wall
  constexpr float shortestWall = 2.2f;  // metres
  return std::abs(glm::dot(normal, approach)) < flat && 2 * HalfExtentAlong(other, approach) > shortestWall;
}

// Whether the car can pass the other box once it has moved `metresAside` to that side.
bool HasRoomBeside(const BoxCollider& car, const BoxCollider& other, vec3 approach, vec3 passingSide,
                   float metresAside) {
  constexpr float kerb = 0.35f;  // metres
  const float ahead = std::max(0.f, GapAlong(car, other, approach) + 2 * HalfExtentAlong(other, approach));
  const vec3 middle = CentreOf(car) + passingSide * metresAside + approach * (ahead / 2) + vec3(0, kerb, 0);
  const vec3 half(HalfExtentAlong(car, passingSide) - gap, car.size.y / 2, HalfExtentAlong(car, approach) + ahead / 2);
  Collider* found[16];
  const int count = Physics::OverlapBox(middle, half, LookRotation(approach), found);
  return std::none_of(found, found + count, [&](const Collider* c) {
    return c != &other && !c->Body() && c->GetType().IsA(BoxCollider::StaticType());
  });
}

}  // namespace

// How far the car has to move to which side to pass an obstacle.
struct CarGlances::Sidestep {
  vec3 side;
  float metres;
};

void CarGlances::OnCollisionEnter(const Collision& collision) {
  constexpr float minSpeed = 6, minSpeedOnThrottle = 2;  // m/s
  constexpr float minUpright = 0.8f;                     // vertical component of the car's up vector
  const auto isBox = [](const Collider* c) { return c && c->GetType().IsA(BoxCollider::StaticType()); };
  if (!isBox(collision.mine) || !isBox(collision.other) || collision.other->Body()) return;
  if (car.rigid->Ignores(collision.other)) return;  // another part of the car has already touched it
  const vec3 flat = Flat(velocityBefore);
  const float pace = glm::length(flat);
  const bool isGrounded = std::ranges::any_of(car.allWheelColliders, [](const Ref<VKX_WheelCollider>& wheel) {
    return wheel && wheel->wheelCollider().Grounded();
  });
  const float minPace = car.gasInput > 0.5f ? minSpeedOnThrottle : minSpeed;
  if (!isGrounded || pace < minPace || car.transform->Up().y < minUpright) return;

  const bool isSliding = !obstacles.empty();
  if (!isSliding) approach = flat / pace;
  auto &mine = static_cast<BoxCollider&>(*collision.mine), &other = static_cast<BoxCollider&>(*collision.other);
  if (!isSliding && Brushes(other, collision.contacts[0].normal, approach)) return;
  if (const auto way = FindSidestep(mine, other, pace)) return StartSlidingPast(mine, other, *way);
  if (!car.isMine.value_or(true)) return;  // a copy of another player's car turns as the original does
  if (isSliding) return SlideAlong(collision.contacts[0].normal);
  TurnAlong(collision.contacts[0].normal);
}

void CarGlances::OnFixedUpdate() {
  if (!obstacles.empty()) SlidePast();
  if (deflection != vec3(0)) Deflect();
  velocityBefore = car.rigid->Velocity();
  spinBefore = car.rigid->AngularVelocity();
}

// Finds the shorter way past the obstacle on which there is room. A car that is already sliding past another one has to
// stay on that side.
std::optional<CarGlances::Sidestep> CarGlances::FindSidestep(const BoxCollider& mine, const BoxCollider& other,
                                                             float pace) const {
  constexpr float maxSidestep = 1.2f, maxSidestepNarrow = 2.4f;  // metres
  constexpr float narrowWidth = 2.6f;                            // metres: the width of a bench or a parked car
  constexpr float past = 3;  // metres beyond the near end of a barrier, where the car would be behind it
  // The nose may be up to two steps deep inside the obstacle. If the obstacle reaches back further than that, it is
  // beside the car, or it is a wall.
  const float ahead = GapAlong(mine, other, approach);
  const bool isInFront = ahead > -2 * pace * Time::fixedStep - gap;
  if (!isInFront || other.continues) return {};

  const bool isSliding = !obstacles.empty();
  const vec3 right(approach.z, 0, -approach.x);
  const float most = isSliding || 2 * HalfExtentAlong(other, right) < narrowWidth ? maxSidestepNarrow : maxSidestep;
  const vec3 beyond = CentreOf(mine) + approach * (ahead + HalfExtentAlong(mine, approach) + past);
  const bool closesCourse = RoadProbes::CourseWalls() >> other.object->layer & 1;  // the car must not get behind it
  Sidestep ways[] = {{right, -GapAlong(mine, other, -right) + gap}, {-right, -GapAlong(mine, other, right) + gap}};
  if (ways[0].metres >= ways[1].metres) std::swap(ways[0], ways[1]);
  for (const Sidestep& way : ways) {
    if (closesCourse && car.IsOffCourse(beyond + way.side * way.metres)) continue;
    if (way.metres > most) continue;
    if (isSliding && way.side != passingSide) continue;
    if ((isSliding && !IsRail(other)) || HasRoomBeside(mine, other, approach, way.side, way.metres)) return way;
  }
  return {};
}

void CarGlances::StartSlidingPast(BoxCollider& mine, BoxCollider& other, const Sidestep& way) {
  constexpr float halfPost = 0.2f;                            // metres: half the width of a thick post
  constexpr float keptAfterTouch = 0.92f, keptHeadOn = 0.4f;  // fractions of the speed that are kept
  if (obstacles.empty()) {
    // The more of the bumper is hit, the more speed is lost, and by far the most in the middle.
    const float overlap = Clamp01(
        (way.metres - gap) / (HalfExtentAlong(mine, way.side) + std::min(HalfExtentAlong(other, way.side), halfPost)));
    velocityBefore *= Lerp(keptAfterTouch, keptHeadOn, overlap * overlap * overlap);
  }
  obstacles.push_back(&other);
  bumper = &mine;
  passingSide = way.side;
  slideEnd = Time::now + 1;
  car.rigid->IgnoreCollider(&other);
  car.rigid->SetVelocity(velocityBefore);
  car.rigid->SetAngularVelocity(spinBefore);
}

// If an obstacle stands close to a wall, there is no room to pass it on that side. Then the car drives along the wall.
void CarGlances::SlideAlong(vec3 wallNormal) {
  if (std::abs(wallNormal.y) > 0.5f || deflection != vec3(0)) return;
  wallNormal = glm::normalize(vec3(wallNormal.x, 0, wallNormal.z));
  const vec3 along = velocityBefore - wallNormal * glm::dot(velocityBefore, wallNormal);
  if (glm::dot(along, approach) <= 0) return;
  deflection = along + wallNormal;  // and away from the wall at 1 m/s
  passingSide = vec3(0);
  slideEnd = Time::now + 0.6;
}

// Turns the car along a wall in the direction of the course. Without a course it goes where it was moving and steering.
void CarGlances::TurnAlong(vec3 wallNormal) {
  constexpr float minHeadOn = 0.75f;  // how directly the car has to hit the wall: in flatter hits it turns by itself
  constexpr float clearance = 9;      // metres along the wall
  constexpr float minImpact = 10;     // m/s into the wall
  constexpr float redirected = 0.3f;  // fraction of the impact speed that the car keeps along the wall, at least
  if (std::abs(wallNormal.y) > 0.5f) return;
  wallNormal = glm::normalize(vec3(wallNormal.x, 0, wallNormal.z));
  const float into = -glm::dot(velocityBefore, wallNormal);
  const vec3 right(-wallNormal.z, 0, wallNormal.x);
  if (into < minImpact || glm::dot(approach, wallNormal) > -minHeadOn) return;
  const WayPointTracker* course = car.Course();
  const vec3 position = car.transform->WorldPosition();
  const vec3 wanted =
      course ? course->GetCurrentWaypoint() - position : velocityBefore + car.transform->Right() * car.steerInput;
  vec3 along = glm::dot(wanted, right) < 0 ? -right : right;
  const auto blocked = [&](vec3 direction) {
    const Hit hit = Physics::Ray(position + vec3(0, 0.5f, 0), direction, clearance);
    return hit && !hit.collider->Body();
  };
  if (blocked(along)) along = -along;
  if (blocked(along)) return;
  deflection = along * std::max(glm::dot(velocityBefore, along), redirected * into) + wallNormal;
  slideEnd = Time::now + 0.6;
}

// Frees a car that is wedged between a post and boards while its driver is on the throttle: turns it to where there is
// room, preferably along the course.
void CarGlances::TurnToFreeSpace() {
  constexpr float clearance = 5, escapeSpeed = 5;  // metres, m/s
  constexpr vec3 bumperHeight(0, 0.5f, 0);         // metres
  const vec3 position = car.transform->WorldPosition(), ahead = car.transform->Forward();
  const WayPointTracker* course = car.Course();
  const vec3 wanted = course ? course->GetCurrentWaypoint() - position : ahead;
  float best = -INFINITY;
  for (const float degrees : {60.f, -60.f, 90.f, -90.f, 120.f, -120.f, 150.f, -150.f}) {
    const vec3 out = FromEuler({0, car.transform->Angles().y + degrees, 0}) * vec3(0, 0, 1);
    const float progress = glm::dot(out, wanted);
    if (progress <= best || Physics::Ray(position + bumperHeight, out, clearance)) continue;
    best = progress;
    deflection = out * escapeSpeed - ahead;
    slideEnd = Time::now + 0.8;
  }
}

// Turns the car towards `deflection`, and keeps it moving in that direction until it has turned.
void CarGlances::Deflect() {
  constexpr float maxRate = 4.5f;      // radians per second
  constexpr float settleTime = 0.08f;  // seconds in which the rest of the turn is made
  const vec3 ahead = car.transform->Forward();
  const float remaining = std::atan2(glm::dot(deflection, car.transform->Right()), glm::dot(deflection, ahead));
  if (std::abs(remaining) < 0.1f || car.teleportedThisUpdate || Time::now > slideEnd) {
    deflection = vec3(0);
    return;
  }
  car.rigid->SetVelocity({deflection.x, car.rigid->Velocity().y, deflection.z});
  car.rigid->SetAngularVelocity({0, glm::clamp(remaining / settleTime, -maxRate, maxRate), 0});
}

// Moves the car sideways until it is clear of the obstacles.
void CarGlances::SlidePast() {
  constexpr float maxRate = 9;              // m/s to the side
  constexpr float settleTime = 0.05f;       // seconds in which the rest of the distance is covered
  constexpr float minSidewaysSpeed = 1.5f;  // m/s to the side
  constexpr float sidewaysPerSpeed = 0.7f;  // additional m/s to the side per m/s of speed
  float metresAside = 0;                    // still to go
  for (const Ref<BoxCollider>& obstacle : obstacles)
    if (obstacle && GapAlong(*obstacle, *bumper, approach) < 0)
      metresAside = std::max(metresAside, gap - GapAlong(*obstacle, *bumper, passingSide));
  HidePost();
  const bool isOver = metresAside <= 0.01f || Time::now > slideEnd;
  const vec3 velocity = car.rigid->Velocity();
  const float most = std::min(minSidewaysSpeed + sidewaysPerSpeed * std::abs(glm::dot(velocity, approach)), maxRate);
  const float wanted = isOver ? 0 : std::min(metresAside / settleTime, most);
  car.rigid->SetVelocity(velocity + passingSide * (wanted - glm::dot(velocity, passingSide)));
  car.rigid->SetAngularVelocity(car.rigid->AngularVelocity() * vec3(1, 0, 1));  // otherwise the tyres would turn it
  if (isOver) StopSlidingPast();
}

// Hides a slim post until the car is beside it. Otherwise it would stick out of the roof.
void CarGlances::HidePost() const {
  constexpr float radius = 0.6f;  // metres
  if (car.externalController || !obstacles.back()) return;
  const vec3 post = CentreOf(*obstacles.back());
  View::hiddenCircle = {post.x, post.z, HalfExtentAlong(*obstacles.back(), passingSide) < radius ? radius : 0};
}

void CarGlances::Stop() {
  deflection = vec3(0);
  StopSlidingPast();
}

void CarGlances::StopSlidingPast() {
  if (!car.externalController) View::hiddenCircle = vec3(0);
  obstacles.clear();
  car.rigid->IgnoreCollider(nullptr);
}
