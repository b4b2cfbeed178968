#pragma once
#include "engine/physics/RigidBody.h"
#include "game/Game.h"
#include "services/rooms/NetView.h"

// The ball of free roaming. In a room everybody sees the same one: one player's program moves it, all others follow.
class Ball : public Component, public services::rooms::Streamed {
 public:
  Ref<RigidBody> rb;

  // Puts the ball in its place when a ride begins. In an online room the master does it for all.
  static void BringOut(bool online);
  bool IsMine() const;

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
  std::optional<State> told;  // received from the program that moves the ball
};
