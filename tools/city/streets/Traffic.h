#pragma once
#include "engine/assets/MeshData.h"
#include "engine/base/Json.h"
#include "game/driving/city/traffic/Lane.h"
#include "tools/city/Plan.h"
#include "tools/city/SignAtlas.h"

// A traffic light at the far right corner of a junction, for the cars that approach along one of its streets.
struct SignalPost {
  engine::vec3 foot, ahead;  // `ahead`: the direction in which these cars drive
  float arm;                 // metres that it reaches over the street, to their left
};
// Empty where only two streets meet.
std::vector<SignalPost> SignalsAt(const PlanLayout& layout, const StreetPiece& junction);
// The junctions with traffic lights, in the order of PlanTraffic(). PlannedStep::junction is an index into them.
std::vector<StreetPiece> JunctionsWithSignals(const PlanLayout& layout);

// The plan for the game's RoadNetwork: {"lanes": …, "junctions": …}.
engine::Json PlanTraffic(const PlanLayout& layout, const std::vector<Lane>& lanes);

// Meshes of the lit lamps for each kind of post, by the names that PlanTraffic() uses.
std::map<std::string, engine::MeshData> SignalLamps(const PlanLayout& layout, const SignAtlas& signs);
