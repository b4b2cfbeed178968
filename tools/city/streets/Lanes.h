#pragma once
#include "game/driving/city/traffic/Lane.h"
#include "tools/city/Plan.h"

// Metres from the edge of a junction to the first node of a lane, and from its last node to the next junction.
constexpr float laneInset = 3;

// The lanes of the city's traffic, and the turns from each of them into others.
std::vector<Lane> LayLanes(const PlanLayout& layout);
