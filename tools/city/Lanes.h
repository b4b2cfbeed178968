#pragma once
#include "game/driving/city/traffic/Lane.h"
#include "tools/city/Plan.h"

std::vector<Lane> LayLanes(const PlanLayout& layout);
