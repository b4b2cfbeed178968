#pragma once
#include <span>

#include "engine/play/PlayWatch.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// The current drive, for the rules that check it.
struct Drive {
  GameplayManager& game;
  VKX_CarControllerV3& car;
  const MissionData& mission;
  const DrivingHUD& hud;
  float duration;  // seconds since the player gained control

  vec3 Place() const { return car.transform->WorldPosition(); }
  std::optional<vec3> Goal() const;  // where the guide line should lead, if anywhere
};

// A condition for every moment of a drive. If it is broken for `patience` seconds, the script fails with `fault`.
struct RoadRule {
  const char* fault;
  float patience;  // seconds
  bool (*holds)(const Drive& drive);
  bool withOthers = false;  // also applies while other players are in the city
};
std::span<const RoadRule> DisplayRules();  // in DisplayWatch.cpp
