#pragma once
#include "engine/assets/MeshData.h"
#include "engine/base/Json.h"
#include "game/driving/city/traffic/Lane.h"
#include "tools/city/Plan.h"
#include "tools/city/SignAtlas.h"

// The light at the far right corner of a crossing, for those who come along one of its streets.
struct SignalPost {
  engine::vec3 foot, ahead;  // where it stands, and the way that they drive
  float arm;                 // metres that it reaches to their left, over the street
};
// None where only two streets meet.
std::vector<SignalPost> SignalsAt(const PlanLayout& layout, const StreetPiece& crossing);

// What the game's RoadNetwork lays out: {"lanes": …, "junctions": …}.
engine::Json PlanTraffic(const PlanLayout& layout, const std::vector<Lane>& lanes);

// The lit lamps of every kind of post: meshes by the name that the plan gives them.
std::map<std::string, engine::MeshData> SignalLamps(const PlanLayout& layout, const SignAtlas& signs);
