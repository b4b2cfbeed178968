#pragma once
#include "game/driving/city/traffic/Lane.h"
#include "tools/city/Plan.h"

// Metres from the edge of a junction to the first node, and from the last node to the next junction
constexpr float laneInset = 3;

std::vector<Lane> LayLanes(const PlanLayout& layout);
