#pragma once
#include "game/driving/city/people/WalkPlan.h"
#include "tools/city/Plan.h"

// Plans where pedestrians walk: round the blocks, and over the zebra crossings of junctions with traffic lights.
std::vector<PlannedStep> PlanWalkways(const PlanLayout& layout);
