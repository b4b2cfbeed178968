// A car that meets a post, a tree or the corner of a house with a part of its bumper slides past and drives on. One
// that meets a long wall head-on is thrown round, along it.
#include "engine/draw/View.h"
#include "game/driving/missions/guidance/WayPointTracker.h"  // up: where the course leads
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

constexpr float gap = 0.08f;  // metres between the car and what it slides past

vec3 CentreOf(const BoxCollider& box) { return box.transform->ToWorld(box.centre); }

// Metres from the middle of a box to its farthest point in a direction.
float HalfAlong(const BoxCollider& box, vec3 direction) {
  const vec3 along = glm::abs(glm::inverse(box.transform->WorldRotation()) * direction);
  return glm::dot(along, glm::abs(box.size * box.transform->WorldScale())) / 2;
}

// Metres from one box to the other in this direction; below 0 they overlap.
float Between(const BoxCollider& from, const BoxCollider& to, vec3 direction) {
  return glm::dot(CentreOf(to) - CentreOf(from), direction) - HalfAlong(from, direction) - HalfAlong(to, direction);
}

// Whether nothing stands where the car will be beside the other box, once it has moved so far to that side.
bool HasRoomBeside(const BoxCollider& car, const BoxCollider& other, vec3 way, vec3 aside, float by) {
  constexpr float kerb = 0.35f;  // metres
  const float ahead = std::max(0.f, Between(car, other, way) + 2 * HalfAlong(other, way));
  const vec3 middle = CentreOf(car) + aside * by + way * (ahead / 2) + vec3(0, kerb, 0);
  const vec3 half(HalfAlong(car, aside) - gap, car.size.y / 2, HalfAlong(car, way) + ahead / 2);
  Collider* found[16];
  const int count = Physics::OverlapBox(middle, half, LookRotation(way), found);
  return std::none_of(found, found + count, [&](const Collider* c) {
    return c != &other && !c->Body() && c->GetType().IsA(BoxCollider::StaticType());
  });
}

}  // namespace

void VKX_CarControllerV3::GlanceOff(const Collision& collision) {
  constexpr float rolls = 6, drivesOn = 2;             // m/s, the slowest without gas and with it
  constexpr float farthest = 1.2f, pastNarrow = 2.4f;  // metres to the side
  constexpr float narrow = 2.6f;                       // metres: a bench, a parked car
  constexpr float upright = 0.8f;                      // of the car's up
  constexpr float post = 0.2f;                         // metres, half of a thick one
  constexpr float afterTouch = 0.92f, headOn = 0.4f;   // of the speed
  const auto isBox = [](const Collider* c) { return c && c->GetType().IsA(BoxCollider::StaticType()); };
  if (!isBox(collision.mine) || !isBox(collision.other) || collision.other->Body()) return;
  if (rigid->Passes(collision.other)) return;  // another part of the car has touched it, too
  auto &mine = static_cast<BoxCollider&>(*collision.mine), &other = static_cast<BoxCollider&>(*collision.other);
  const vec3 flat(velocityBefore.x, 0, velocityBefore.z);
  const float pace = glm::length(flat);
  const bool drives = std::ranges::any_of(allWheelColliders, [](const Ref<VKX_WheelCollider>& wheel) {
    return wheel && wheel->wheelCollider().Grounded();
  });
  if (!drives || pace < (gasInput > 0.5f ? drivesOn : rolls) || transform->Up().y < upright) return;
  const bool slides = !touched.empty();
  if (!slides) way = flat / pace;
  // What reaches further back than the car's nose, which may be two steps deep in it, stands beside it or is a wall.
  const bool before = Between(mine, other, way) > -2 * pace * Time::fixedStep - gap;
  const vec3 right(way.z, 0, -way.x);
  const float toRight = -Between(mine, other, -right) + gap, toLeft = -Between(mine, other, right) + gap;
  const float most = slides || 2 * HalfAlong(other, right) < narrow ? pastNarrow : farthest;
  const bool closes = RoadProbes::CourseWalls() >> other.object->layer & 1;  // nobody gets behind it
  constexpr float past = 3;  // metres from their near end: there he would be behind them, or on their wrong side
  const vec3 there = CentreOf(mine) + way * (Between(mine, other, way) + HalfAlong(mine, way) + past);
  for (const bool nearer : {true, false}) {
    if (!before) break;
    const bool goesRight = (toRight < toLeft) == nearer;
    const float by = goesRight ? toRight : toLeft;
    const vec3 side = goesRight ? right : -right;
    if (closes && IsOffCourse(there + side * by)) continue;
    if (by > most || (slides ? side != aside : !HasRoomBeside(mine, other, way, side, by))) continue;
    // The more of the bumper it meets, the more speed is lost, by far the most with the middle.
    const float met = Clamp01((by - gap) / (HalfAlong(mine, right) + std::min(HalfAlong(other, right), post)));
    touched.push_back(&other);
    bumper = &mine;
    aside = side;
    lastSlide = Time::now + 1;
    rigid->PassThrough(&other);
    if (!slides) velocityBefore *= Lerp(afterTouch, headOn, met * met * met);
    rigid->SetVelocity(velocityBefore);
    rigid->SetAngularVelocity(spinBefore);
    return;
  }
  const bool copy = !isMine.value_or(true);  // it turns as its owner's car does
  if (copy) return;
  if (slides)
    SlideAlong(collision.contacts[0].normal);
  else
    TurnAlong(collision.contacts[0].normal);
}

// What it slides past stands close to a wall: there is no more room to that side.
void VKX_CarControllerV3::SlideAlong(vec3 wall) {
  if (std::abs(wall.y) > 0.5f || thrown != vec3(0)) return;
  wall = glm::normalize(vec3(wall.x, 0, wall.z));
  const vec3 along = velocityBefore - wall * glm::dot(velocityBefore, wall);
  if (glm::dot(along, way) <= 0) return;
  thrown = along + wall;
  aside = vec3(0);
  lastSlide = Time::now + 0.6;
}

// Of the two ways along a wall the one that the course takes, or else the one that the car was turning to.
void VKX_CarControllerV3::TurnAlong(vec3 normal) {
  constexpr float steep = 0.75f;              // of the way, against the wall: flatter hits turn the car by themselves
  constexpr float free = 9;                   // metres along it
  constexpr float slowest = 10, kept = 0.3f;  // m/s into the wall, and the share of them that is turned
  if (std::abs(normal.y) > 0.5f) return;
  normal = glm::normalize(vec3(normal.x, 0, normal.z));
  const float into = -glm::dot(velocityBefore, normal);
  const vec3 right(-normal.z, 0, normal.x);
  if (into < slowest || glm::dot(way, normal) > -steep) return;
  const WayPointTracker* course = Course();
  const vec3 place = transform->WorldPosition();
  const vec3 wanted = course ? course->GetCurrentWaypoint() - place : velocityBefore + transform->Right() * steerInput;
  vec3 along = glm::dot(wanted, right) < 0 ? -right : right;
  const auto blocked = [&](vec3 direction) {
    const Hit hit = Physics::Ray(place + vec3(0, 0.5f, 0), direction, free);
    return hit && !hit.collider->Body();
  };
  if (blocked(along)) along = -along;
  if (blocked(along)) return;
  thrown = along * std::max(glm::dot(velocityBefore, along), kept * into) + normal;
  lastSlide = Time::now + 0.6;
}

// Who stands between a post and boards and gives gas gets out to where there is room, best along the course.
void VKX_CarControllerV3::TurnOut() {
  constexpr float free = 5, leaves = 5;  // metres, m/s
  constexpr vec3 bumper(0, 0.5f, 0);     // metres
  const vec3 place = transform->WorldPosition(), ahead = transform->Forward();
  const WayPointTracker* course = Course();
  const vec3 wanted = course ? course->GetCurrentWaypoint() - place : ahead;
  float best = -INFINITY;
  for (const float degrees : {60.f, -60.f, 90.f, -90.f, 120.f, -120.f, 150.f, -150.f}) {
    const vec3 out = FromEuler({0, transform->Angles().y + degrees, 0}) * vec3(0, 0, 1);
    const float leads = glm::dot(out, wanted);
    if (leads <= best || Physics::Ray(place + bumper, out, free)) continue;
    best = leads;
    thrown = out * leaves - ahead;
    lastSlide = Time::now + 0.8;
  }
}

void VKX_CarControllerV3::BeThrown() {
  constexpr float quickest = 4.5f, calm = 0.08f;  // radians a second; seconds in which the rest of the turn is made
  const vec3 ahead = transform->Forward();
  const float left = std::atan2(glm::dot(thrown, transform->Right()), glm::dot(thrown, ahead));
  if (std::abs(left) < 0.1f || teleportedThisUpdate || Time::now > lastSlide) {
    thrown = vec3(0);
    return;
  }
  rigid->SetVelocity({thrown.x, rigid->Velocity().y, thrown.z});
  rigid->SetAngularVelocity({0, glm::clamp(left / calm, -quickest, quickest), 0});
}

void VKX_CarControllerV3::SlidePast() {
  constexpr float quickest = 9, calm = 0.05f;   // m/s to the side; seconds in which the rest of the way is made
  constexpr float crawls = 1.5f, share = 0.7f;  // m/s to the side; more of it for a car that drives
  float by = 0;                                 // metres that are left
  for (const Ref<BoxCollider>& thing : touched)
    if (thing && Between(*thing, *bumper, way) < 0) by = std::max(by, gap - Between(*thing, *bumper, aside));
  LeaveOutPost();
  const bool over = by <= 0.01f || Time::now > lastSlide;
  const vec3 velocity = rigid->Velocity();
  const float most = std::min(crawls + share * std::abs(glm::dot(velocity, way)), quickest);
  const float wanted = over ? 0 : std::min(by / calm, most);
  rigid->SetVelocity(velocity + aside * (wanted - glm::dot(velocity, aside)));
  rigid->SetAngularVelocity(rigid->AngularVelocity() * vec3(1, 0, 1));  // its tyres would turn it
  if (over) PassNothing();
}

// Until the car is beside it, a post would stand through the roof.
void VKX_CarControllerV3::LeaveOutPost() const {
  constexpr float around = 0.6f;  // metres
  if (externalController || !touched.back()) return;
  const vec3 post = CentreOf(*touched.back());
  View::leftOut = {post.x, post.z, HalfAlong(*touched.back(), aside) < around ? around : 0};
}

void VKX_CarControllerV3::PassNothing() {
  if (!externalController) View::leftOut = vec3(0);
  touched.clear();
  rigid->PassThrough(nullptr);
}
