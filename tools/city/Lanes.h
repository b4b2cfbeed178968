#pragma once
#include "game/driving/city/traffic/Lane.h"
#include "tools/city/Plan.h"

constexpr float lanesBegin = 3;  // metres from the edge of a crossing; they end as far before the next one

std::vector<Lane> LayLanes(const PlanLayout& layout);
