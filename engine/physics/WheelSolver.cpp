// Solves all wheels of a body together. Springs, tyres, brakes and anti-roll bars are treated as dampers on the body's
// velocity at the end of the step, so a single 6 x 6 system gives that velocity exactly. This holds a parked car still
// on a slope, and is stable with any stiffness.
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/WheelCollider.h"

namespace engine {

REGISTER(WheelCollider)

namespace {

constexpr float dt = Time::fixedStep;    // seconds, the length of the step
constexpr double stopStiffness = 20;     // multiple of the spring's stiffness once the spring is fully compressed
constexpr double stopDamping = 40'000;   // newtons per m/s, in addition to the damper
constexpr double rollingDrag = 0.015;    // rolling resistance, as a fraction of the load
constexpr float minGroundCosine = 0.2f;  // between ground normal and the car's up; steeper ground carries no wheel
constexpr double maxGripLoad = 3;        // multiple of the load at rest; a harder landing doesn't add more grip
constexpr int maxIterations = 8;         // for making tyre forces and velocity consistent
constexpr double convergence = 0.002;  // fraction of the load at rest; smaller changes of the forces end the iteration

// A velocity of the body, or a Jacobian: the linear part first, then the angular part.
struct Vector6 {
  double v[6];
};
double Dot(const Vector6& a, const Vector6& b) {
  double sum = 0;
  for (int i = 0; i < 6; ++i) sum += a.v[i] * b.v[i];
  return sum;
}

// Six linear equations: the lower triangle of their symmetric matrix, and the right-hand side.
struct System {
  double a[6][6] = {}, b[6] = {};
  // Adds an impulse along the Jacobian `j`: `r`, minus `k` times the body's velocity in that direction.
  void Add(const Vector6& j, double k, double r) {
    for (int row = 0; row < 6; ++row) {
      const double kj = k * j.v[row];
      for (int column = 0; column <= row; ++column) a[row][column] += kj * j.v[column];
      b[row] += r * j.v[row];
    }
  }
  Vector6 Solve() const {  // Cholesky decomposition without square roots: L D Lᵀ
    double l[6][6], ld[6], inverse[6];
    Vector6 x;
    for (int i = 0; i < 6; ++i) {
      double pivot = a[i][i];
      x.v[i] = b[i];
      for (int j = 0; j < i; ++j) {
        ld[j] = a[i][j];
        for (int k = 0; k < j; ++k) ld[j] -= ld[k] * l[j][k];
        l[i][j] = ld[j] * inverse[j];
        pivot -= ld[j] * l[i][j];
        x.v[i] -= l[i][j] * x.v[j];
      }
      inverse[i] = 1 / std::max(pivot, 1e-9);
    }
    for (int i = 5; i >= 0; --i) {
      x.v[i] *= inverse[i];
      for (int k = i + 1; k < 6; ++k) x.v[i] -= l[k][i] * x.v[k];
    }
    return x;
  }
};

std::vector<WheelCollider*> allWheels;  // the wheels of a body are next to each other

}  // namespace

float FrictionCurve::At(float slip) const {
  if (slip < extremumSlip) {
    const float t = slip / extremumSlip;
    return extremumValue * t * (1.5f - 0.5f * t * t);
  }
  const float end = std::max(asymptoteSlip, extremumSlip * 1.2f);
  return Lerp(extremumValue, asymptoteValue, glm::smoothstep(extremumSlip, end, slip));
}

class WheelSolver {
 public:
  void Step(RigidBody& carBody, std::span<WheelCollider* const> carWheels);

 private:
  struct State {
    WheelCollider* wheel;
    vec3 point, normal, ahead, side;
    Vector6 up, along, across;  // Jacobians: how the body's velocity moves the contact point in these directions
    Vector6 rise;               // the same for the top of the suspension, along the body's up
    double springForce;         // newtons
    double stiffness;           // newtons per m/s, over this step
    double load = 0;            // newtons
    double inertia;             // of the wheel's rotation
    double gripLoad = 0;        // newtons; the load that counts for the grip, which `maxGripLoad` limits
    double dampAlong = 0;       // newtons per m/s
    double dampAcross = 0;      // newtons per m/s
    double dampBrake = 0;       // newton metres per radian per second
    double forceAlong = 0;      // newtons
    double forceAcross = 0;     // newtons
    double nextOmega = 0;       // radians per second at the end of the step

    // The load that the spring would put on the tyre if the body had this velocity.
    double LoadAt(const Vector6& v) const { return std::max(0.0, springForce - stiffness * Dot(up, v)); }
    // How strongly inertia, damping and brake hold the wheel back in this step, in newton metres per radian per second.
    double Resistance() const { return inertia / dt + wheel->dampingRate + dampBrake; }
    // The wheel's angular velocity if it didn't touch the road.
    double FreeOmega() const { return (inertia * wheel->omega / dt + wheel->motorTorque) / Resistance(); }
    // The damping that acts on the body. It is less than `dampAlong`, because the wheel can turn instead.
    double DampAlongOnBody() const {
      return dampAlong / (1 + dampAlong * wheel->radius * wheel->radius / Resistance());
    }
  };
  // The Jacobian of a point on the body: multiplied by the body's velocity, it gives the point's speed in `direction`.
  Vector6 JacobianAt(vec3 direction, vec3 point) const {
    const vec3 arm = glm::cross(point - centre, direction);
    return {{direction.x, direction.y, direction.z, arm.x, arm.y, arm.z}};
  }
  // The phases of a step, in their order
  void WakeIfDriven();
  void FindGroundedWheels();
  void FindAntiRollBars();
  void FindLoads(const System& bodyEquations);
  Vector6 SolveTyres(const System& bodyEquations);
  void ApplyForces(const Vector6& v);

  Bounds WheelRayBounds() const;  // encloses all rays that search for the ground
  bool FindGround(State& s, const Nearby& nearby);
  void UpdateTyre(State& s, const Vector6& v, double omega) const;
  void SpinFreely(WheelCollider& wheel) const;
  System EquationsWithoutWheels() const;
  System WithSprings(const System& bodyEquations) const;
  void StoreResult(State& s, const Vector6& v);

  // A spring that acts on the difference in travel of two wheels.
  struct AntiRollBar {
    Vector6 rise;       // State::rise of the first wheel minus that of the second
    double strength;    // newtons at full travel
    double difference;  // extension of the first spring minus that of the second, as fractions of their travel
    double travel;      // metres of suspension travel
  };

  RigidBody* body = nullptr;
  btRigidBody* bullet = nullptr;
  std::span<WheelCollider* const> wheels;
  vec3 centre{0}, up{0}, ahead{0};
  float restLoad = 0;  // newtons on each wheel while the car is at rest
  Vector6 startVelocity{};
  std::vector<State> groundedWheels;
  std::vector<AntiRollBar> bars;
};

Bounds WheelSolver::WheelRayBounds() const {
  Bounds reach;
  for (const WheelCollider* w : wheels) {
    const vec3 top = w->transform->WorldPosition();
    reach.Add(top);
    reach.Add(top - up * (w->suspensionDistance + w->radius));
  }
  return reach;
}

// Casts the ray below a wheel. `nearby` only contains objects within WheelRayBounds().
bool WheelSolver::FindGround(State& s, const Nearby& nearby) {
  WheelCollider& w = *s.wheel;
  const vec3 top = w.transform->WorldPosition();
  Hit hits[4];
  const float reach = w.suspensionDistance + w.radius;
  const int count = nearby.RayAll(top, -up, reach, hits);
  const Hit* ground = nullptr;
  for (int i = 0; i < count && !ground; ++i)
    if (glm::dot(hits[i].normal, up) > minGroundCosine) ground = &hits[i];
  w.grounded = ground;
  w.compression = ground ? reach - ground->distance : 0;
  if (!ground) {
    w.hit = {};
    return false;
  }
  w.hit.point = ground->point;
  w.hit.normal = ground->normal;
  w.hit.collider = ground->collider;
  s.point = ground->point + up * w.forceAppPointDistance;
  s.normal = ground->normal;
  const vec3 heading = glm::angleAxis(glm::radians(w.steerAngle), up) * ahead;
  s.ahead = glm::normalize(heading - s.normal * glm::dot(heading, s.normal));
  s.side = glm::cross(s.normal, s.ahead);
  s.up = JacobianAt(s.normal, s.point);
  s.along = JacobianAt(s.ahead, s.point);
  s.across = JacobianAt(s.side, s.point);
  s.rise = JacobianAt(up, top);
  s.springForce = double(w.spring) * std::min(w.compression, w.suspensionDistance);
  s.stiffness = double(w.spring) * dt + w.damper;
  if (w.compression > w.suspensionDistance) {  // fully compressed
    s.springForce =
        double(w.spring) * w.suspensionDistance + stopStiffness * w.spring * (w.compression - w.suspensionDistance);
    s.stiffness += stopStiffness * w.spring * dt + stopDamping;
  }
  s.inertia = 0.5 * w.mass * w.radius * w.radius;
  return true;
}

// Models tyre and brake as dampers that give the curve's force at the current slip. Longitudinal and lateral slip are
// combined, so a locked or spinning wheel loses its side grip.
void WheelSolver::UpdateTyre(State& s, const Vector6& v, double omega) const {
  const WheelCollider& w = *s.wheel;
  const double speed = std::max(std::abs(Dot(s.along, v)), 0.001);
  // Slip as a multiple of the slip at which the force peaks.
  const double slipAlong = (Dot(s.along, v) - w.radius * omega) / (speed * w.forward.extremumSlip);
  const double slipAcross = Dot(s.across, v) / (speed * w.sideways.extremumSlip);
  const double slip = std::max(std::sqrt(slipAlong * slipAlong + slipAcross * slipAcross), 0.0001);
  const auto damper = [&](const FrictionCurve& curve) {
    const double value = double(curve.stiffness) * curve.At(float(slip * curve.extremumSlip));
    return s.gripLoad * value / (slip * curve.extremumSlip * speed);
  };
  s.dampAlong = damper(w.forward) * w.slidingGrip;
  s.dampAcross = damper(w.sideways);
  s.dampBrake = (w.brakeTorque + w.drag + rollingDrag * s.load * w.radius) / std::max(std::abs(omega), 0.001);
}

void WheelSolver::SpinFreely(WheelCollider& w) const {
  const float inertia = 0.5f * w.mass * w.radius * w.radius;
  w.omega += dt * w.motorTorque / inertia;
  w.omega = MoveTowards(w.omega, 0, dt * w.brakeTorque / inertia) / (1 + dt * w.dampingRate / inertia);
}

// The equations of the body with its anti-roll bars.
System WheelSolver::EquationsWithoutWheels() const {
  System system;
  const float mass = 1 / bullet->getInvMass();
  const btMatrix3x3 inertia = bullet->getInvInertiaTensorWorld().inverse();
  for (int i = 0; i < 3; ++i) {
    system.a[i][i] = mass;
    for (int j = 0; j <= i; ++j) system.a[3 + i][3 + j] = inertia[i][j];
  }
  const btVector3 force = bullet->getTotalForce() + bullet->getGravity() * mass, torque = bullet->getTotalTorque();
  for (int i = 0; i < 3; ++i) {
    system.b[i] = mass * startVelocity.v[i] + dt * force[i];
    system.b[3 + i] = dt * torque[i];
    for (int j = 0; j < 3; ++j) system.b[3 + i] += inertia[i][j] * startVelocity.v[3 + j];
  }
  for (const AntiRollBar& bar : bars)
    system.Add(bar.rise, dt * dt * bar.strength / bar.travel, -dt * bar.strength * bar.difference);
  return system;
}

// Adds the springs that press their wheel on the ground.
System WheelSolver::WithSprings(const System& bodyEquations) const {
  System system = bodyEquations;
  for (const State& s : groundedWheels)
    if (s.load > 0) system.Add(s.up, dt * s.stiffness, dt * s.springForce);
  return system;
}

void WheelSolver::StoreResult(State& s, const Vector6& v) {
  WheelCollider& w = *s.wheel;
  w.omega = float(s.nextOmega);
  const double ahead = Dot(s.along, v), speed = std::max(std::abs(ahead), 1.0);
  w.hit.load = float(s.load);
  w.hit.forwardSlip = float((w.radius * s.nextOmega - ahead) / speed);
  w.hit.sidewaysSlip = float(Dot(s.across, v) / speed);
}

void WheelSolver::FindAntiRollBars() {
  bars.clear();
  for (const WheelCollider* w : wheels) {
    const WheelCollider* other = w->antiRollWheel.Get();
    if (!other || w->antiRollStrength <= 0) continue;
    const auto find = [&](const WheelCollider* wheel) {
      return std::find_if(groundedWheels.begin(), groundedWheels.end(),
                          [&](const State& s) { return s.wheel == wheel; });
    };
    const auto left = find(w), right = find(other);
    if (left == groundedWheels.end() && right == groundedWheels.end()) continue;
    const auto extension = [](const WheelCollider* wheel) {
      if (!wheel->grounded) return 1.0;
      return 1 - double(std::min(wheel->compression, wheel->suspensionDistance)) / wheel->suspensionDistance;
    };
    AntiRollBar bar{{}, w->antiRollStrength, extension(w) - extension(other), w->suspensionDistance};
    for (int i = 0; i < 6; ++i)
      bar.rise.v[i] =
          (left != groundedWheels.end() ? left->rise.v[i] : 0) - (right != groundedWheels.end() ? right->rise.v[i] : 0);
    bars.push_back(bar);
  }
}

// A parked car sleeps until somebody drives, brakes or steers.
void WheelSolver::WakeIfDriven() {
  bool changed = false;
  for (WheelCollider* w : wheels) {
    changed = changed || w->motorTorque != 0 || w->brakeTorque != w->lastBrake || w->steerAngle != w->lastSteer;
    w->lastBrake = w->brakeTorque;
    w->lastSteer = w->steerAngle;
  }
  if (changed) bullet->activate(true);
}

// Finds the wheels that touch the ground, and how far their springs are compressed. The others turn freely.
void WheelSolver::FindGroundedWheels() {
  const Nearby nearby(WheelRayBounds(), ~0u, body);
  groundedWheels.clear();
  for (WheelCollider* w : wheels) {
    State s;
    s.wheel = w;
    if (FindGround(s, nearby))
      groundedWheels.push_back(s);
    else
      SpinFreely(*w);
  }
}

// The velocity that the body would have with springs and anti-roll bars alone gives the load on each tyre, and so its
// grip.
void WheelSolver::FindLoads(const System& bodyEquations) {
  for (State& s : groundedWheels) s.load = s.LoadAt(startVelocity);
  const Vector6 v = WithSprings(bodyEquations).Solve();
  for (State& s : groundedWheels) {
    s.load = s.LoadAt(v);
    s.gripLoad = std::min(s.load, maxGripLoad * restLoad);
    UpdateTyre(s, startVelocity, s.wheel->omega);
    s.nextOmega = s.wheel->omega;
  }
}

// The forces of the tyres depend on the slip, and the slip depends on the velocity that results from the forces. A few
// iterations make the two consistent. Returns the body's velocity at the end of the step.
Vector6 WheelSolver::SolveTyres(const System& bodyEquations) {
  const System base = WithSprings(bodyEquations);
  Vector6 v;
  for (int iteration = 0; iteration < maxIterations; ++iteration) {
    System system = base;
    for (const State& s : groundedWheels) {
      if (s.load <= 0) continue;
      system.Add(s.along, dt * s.DampAlongOnBody(), dt * s.DampAlongOnBody() * s.wheel->radius * s.FreeOmega());
      system.Add(s.across, dt * s.dampAcross, 0);
    }
    v = system.Solve();
    double change = 0;
    for (State& s : groundedWheels) {
      const double along = s.load > 0 ? -s.DampAlongOnBody() * (Dot(s.along, v) - s.wheel->radius * s.FreeOmega()) : 0;
      const double across = s.load > 0 ? -s.dampAcross * Dot(s.across, v) : 0;
      change = std::max({change, std::abs(along - s.forceAlong), std::abs(across - s.forceAcross)});
      s.forceAlong = along;
      s.forceAcross = across;
      s.nextOmega = s.FreeOmega() - s.wheel->radius * along / s.Resistance();
    }
    if (iteration > 0 && change < convergence * restLoad) break;
    for (State& s : groundedWheels)
      if (s.load > 0) UpdateTyre(s, v, s.nextOmega);
  }
  return v;
}

// The physics step adds everything else that acts on the body, such as a wall.
void WheelSolver::ApplyForces(const Vector6& v) {
  btVector3 force(0, 0, 0), torque(0, 0, 0);
  const auto push = [&](const Vector6& j, double f) {
    force += btVector3(float(j.v[0] * f), float(j.v[1] * f), float(j.v[2] * f));
    torque += btVector3(float(j.v[3] * f), float(j.v[4] * f), float(j.v[5] * f));
  };
  for (State& s : groundedWheels) {
    if (s.load > 0) s.load = s.LoadAt(v);
    push(s.up, s.load);
    push(s.along, s.forceAlong);
    push(s.across, s.forceAcross);
    StoreResult(s, v);
  }
  for (const AntiRollBar& bar : bars)
    push(bar.rise, -bar.strength * (bar.difference + dt * Dot(bar.rise, v) / bar.travel));
  bullet->applyCentralForce(force);
  bullet->applyTorque(torque);
}

void WheelSolver::Step(RigidBody& carBody, std::span<WheelCollider* const> carWheels) {
  body = &carBody;
  bullet = carBody.Bullet();
  wheels = carWheels;
  WakeIfDriven();
  if (!bullet->isActive()) return;

  centre = FromBullet(bullet->getWorldTransform().getOrigin());
  up = body->transform->Up();
  ahead = body->transform->Forward();
  restLoad = -Physics::gravity.y / bullet->getInvMass() / float(wheels.size());
  const btVector3 linear = bullet->getLinearVelocity(), spin = bullet->getAngularVelocity();
  startVelocity = {{linear.x(), linear.y(), linear.z(), spin.x(), spin.y(), spin.z()}};

  FindGroundedWheels();
  FindAntiRollBars();
  const System bodyEquations = EquationsWithoutWheels();
  FindLoads(bodyEquations);
  ApplyForces(SolveTyres(bodyEquations));
}

void StepWheels() {
  static WheelSolver solver;  // one for all bodies, so that its lists keep their memory
  size_t first = 0;
  while (first < allWheels.size()) {
    RigidBody* body = allWheels[first]->body.Get();
    size_t count = 1;
    while (first + count < allWheels.size() && allWheels[first + count]->body == body) ++count;
    if (body && body->Bullet() && !body->Kinematic()) solver.Step(*body, std::span(allWheels).subspan(first, count));
    first += count;
  }
}

void WheelCollider::OnEnable() {
  body = object->GetInParents<RigidBody>(Inactive::Include);
  const auto last =
      std::find_if(allWheels.rbegin(), allWheels.rend(), [&](const WheelCollider* w) { return w->body == body; });
  allWheels.insert(last == allWheels.rend() ? allWheels.end() : last.base(), this);  // behind `last`
}

void WheelCollider::OnDisable() {
  std::erase(allWheels, this);
  grounded = false;
  hit = {};
}

void WheelCollider::SetAntiRoll(WheelCollider& left, WheelCollider& right, float strength) {
  left.antiRollWheel = &right;
  left.antiRollStrength = strength;
}

}  // namespace engine
