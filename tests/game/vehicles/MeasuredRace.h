#pragma once
#include "engine/physics/Physics.h"
#include "game/vehicles/ai/VKX_AICarController.h"
#include "tests/game/vehicles/PaceDriver.h"

// One race, step by step, with what can be told of it. It stands in for the race layer as far as drivers need one: it
// draws their archetypes and gives them a top speed. All that it knows of the race itself is in Begin.
class MeasuredRace {
 public:
  struct Setup {
    int track = 10;
    uint64_t seed = 1;
    float topSpeed = 115;  // of all rivals, km/h
    int playerCar = 0;
  };
  struct Rival {
    bool off = false;
    Ref<VKX_CarControllerV3> car;
    Ref<VKX_AICarController> driver;
    float corner = 0;   // g, held for three tenths of a second
    float still = 0;    // seconds, the longest time
    float pushes = 0;   // seconds, the longest time from behind with gas
    float standing = 0, pushing = 0;
    std::deque<vec3> ways;  // his velocities, the last few steps
  };

  MeasuredRace(TestApp& app, const Setup& setup) : app(app) { Begin(setup); }

  FirstDrive* drive = nullptr;
  std::vector<Rival> rivals;
  VKX_CarControllerV3* player = nullptr;
  int overtakes = 0;
  float seen = 0, driven = 0;  // seconds with a rival within 60 m, and all

  double Seconds() const { return Time::now - drive->started; }
  bool Over() const {  // everybody is in, or should be
    return Seconds() > 300 || std::all_of(drive->racers.begin(), drive->racers.end(),
                                          [](const FirstDrive::Racer& racer) { return racer.finished > 0; });
  }
  bool Finished(size_t rival) const { return drive->racers[rival].finished > 0; }

  void Step() {
    app.Step();
    bool near = false;
    std::vector<int> places;
    for (size_t i = 0; i < rivals.size(); ++i) {
      near |= glm::distance(rivals[i].car->transform->WorldPosition(), player->transform->WorldPosition()) < 60;
      places.push_back(drive->Position(drive->racers[i]));
      if (!Finished(i)) Watch(rivals[i]);
    }
    for (size_t i = 0; i < places.size() && !order.empty(); ++i) overtakes += places[i] < order[i];
    order = places;
    if (drive->racers.back().finished > 0) return;
    seen += near ? Time::fixedStep : 0;
    driven += Time::fixedStep;
  }

 private:
  void Begin(const Setup& setup) {
    Random::Seed(setup.seed);
    Scene::LoadNow("game_base");
    drive = Find<FirstDrive>();
    drive->track = setup.track;
    drive->carId = setup.playerCar;
    drive->topSpeed = setup.topSpeed;
    while (drive->racers.empty()) app.Step(0.1f);
    player = drive->racers.back().car.Get();
    for (const FirstDrive::Racer& racer : drive->racers) {
      if (!racer.driver) continue;
      racer.driver->archetype = AIArchetypeConfig(AIArchetypeConfig::GetRandomArchetype());
      racer.driver->cornerSpeedGripFactor = 1;
      racer.driver->lateralLaneOffset = 0;
      racer.car->maxspeed = setup.topSpeed;
      rivals.push_back({false, racer.car, racer.driver});
    }
    while (!drive->started) app.Step(0.02f);
  }

  void Watch(Rival& rival) {
    const VKX_CarControllerV3& car = *rival.car;
    rival.standing = car.speed < 5 ? rival.standing + Time::fixedStep : 0;
    if (std::getenv("EVENTS")) {
      const vec3 p = car.transform->WorldPosition();
      const float at = drive->way.Nearest(p);
      const vec3 dd = drive->way.Direction(at), off = p - drive->way.At(at);
      const float aside = off.x * dd.z - off.z * dd.x;
      if ((std::abs(aside) > 5.2f) != rival.off) {
        rival.off = !rival.off;
        std::printf("event t%.2f car %d %s at %.0f%+.1f v%.0f m%d L %s\n", Seconds(), int(&rival - &rivals[0]), rival.off ? "OFF" : "back", double(at), double(aside), double(car.speed), int(rival.driver->mistake), rival.driver->Debug().c_str());
      }
    }
    rival.still = std::max(rival.still, rival.standing);
    rival.pushing = Pushes(car) ? rival.pushing + Time::fixedStep : 0;
    rival.pushes = std::max(rival.pushes, rival.pushing);

    constexpr size_t part = 5, parts = 3;  // steps
    const vec3 velocity = car.rigid->Velocity();
    rival.ways.push_back({velocity.x, 0, velocity.z});
    if (rival.ways.size() <= part * parts) return;
    rival.ways.pop_front();
    float least = INFINITY;
    for (size_t i = 0; i + part < rival.ways.size(); i += part - 1) {
      const vec3 a = rival.ways[i], b = rival.ways[i + part - 1];
      const float speed = glm::length(b), seconds = float(part - 1) * Time::fixedStep;
      const float turn = speed > 5 ? std::asin(glm::clamp((a.x * b.z - a.z * b.x) / glm::length(a) / speed, -1.f, 1.f)) : 0;
      least = std::min(least, std::abs(turn) / seconds * speed / 9.81f);
    }
    if (std::getenv("CORN") && least > 2.82f) {
      float d = 99;
      for (auto& r : drive->racers) if (r.car.Get() != &car) d = std::min(d, glm::distance(r.car->transform->WorldPosition(), car.transform->WorldPosition()));
      const vec3 p = car.transform->WorldPosition();
      const float at = drive->way.Nearest(p);
      const vec3 dd = drive->way.Direction(at), off = p - drive->way.At(at);
      std::printf("corn t%.2f g%.2f near %.1f at %.0f%+.1f v%.0f m%d push %.2f\n", Seconds(), double(least), double(d), double(at), double(off.x * dd.z - off.z * dd.x), double(car.speed), int(rival.driver->mistake), double(rival.driver->rayInput));
    }
    rival.corner = std::max(rival.corner, least);
  }

  // With his foot down against the car in front.
  bool Pushes(const VKX_CarControllerV3& car) const {
    if (car.gasInput < 0.1f || car.direction != 1) return false;
    const BoxCollider* body = car.object->GetInChildren<BoxCollider>();
    const vec3 nose = body->centre + vec3(0, 0, body->size.z / 2 + 0.05f);
    Collider* found[8];
    const int count = Physics::OverlapBox(car.transform->ToWorld(nose), {0.6f, 0.1f, 0.05f}, car.transform->WorldRotation(),
                                          found, Layers::Mask({"Car", "AiCar", "PlayerCar"}));
    return std::any_of(found, found + count, [&](Collider* part) { return part->Body() != car.rigid.Get(); });
  }

  TestApp& app;
  std::vector<int> order;
};
