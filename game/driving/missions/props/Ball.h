#pragma once
#include "engine/physics/RigidBody.h"
#include "game/Game.h"
#include "services/rooms/NetView.h"

// The ball in free roaming. All players in a room see the same one: it is simulated by one player's game, and the
// others follow.
class Ball : public Component, public services::rooms::Streamed {
 public:
  Ref<RigidBody> rb;

  // Creates the ball when free roaming begins. In an online room, only the master client does so.
  static void Spawn(bool online);
  bool IsMine() const;  // whether this game simulates it

  Json WriteStream() override;
  void ReadStream(const Json& values, double sent) override;
  void OnStart() override;
  void OnFixedUpdate() override;
  MEMBERS(Ball, Component, rb)

 private:
  struct State {
    vec3 position{0};
    quat rotation{1, 0, 0, 0};
    vec3 velocity{0};
    double received = 0;  // game time
  };
  std::optional<State> remoteState;  // received from the game that simulates the ball
};
