#pragma once
#include "engine/physics/RigidBody.h"
#include "game/Game.h"
#include "services/rooms/NetView.h"

// A thing that everybody in the room may push about. It rolls in its owner's program, where the copies of all cars push
// it, too; in the others it follows.
class SharedBody : public Component, public services::rooms::Streamed {
 public:
  struct Motion {
    vec3 position{0}, velocity{0}, spin{0};
  };

  static void BringBall();  // into a room without one: the first player does

  engine::Json WriteStream() override;
  void ReadStream(const engine::Json& values, double sent) override;
  void OnStart() override;
  void OnFixedUpdate() override;
  MEMBERS(SharedBody, Component)

 private:
  Ref<RigidBody> body;
  Ref<services::rooms::NetView> view;
  Motion received;
  double sentTime = 0;  // on the shared clock; 0: nothing yet
};
FIELDS(SharedBody::Motion, position, velocity, spin)
