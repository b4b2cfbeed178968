#pragma once
#include <span>

#include "engine/play/PlayWatch.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// The player on the road, as the watches see him.
struct Drive {
  GameplayManager& game;
  VKX_CarControllerV3& car;
  const MissionData& mission;
  const DrivingHUD& display;
  float lasts;  // seconds since the player may drive

  vec3 Place() const { return car.transform->WorldPosition(); }
  std::optional<vec3> Goal() const;  // where he is led, if anywhere
};

struct RuleOfRoad {
  const char* fault;
  float patience;  // seconds
  bool (*holds)(const Drive& drive);
  bool amongFriends = false;  // it also holds in a city of friends
};
std::span<const RuleOfRoad> RulesOfDisplay();  // DisplayWatch.cpp
