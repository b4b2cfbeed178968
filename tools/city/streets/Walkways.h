#pragma once
#include "game/driving/city/people/WalkPlan.h"
#include "tools/city/Plan.h"

// Plans where pedestrians walk: round the blocks, and over the zebra crossings of junctions with traffic lights.
// Junctions have the same indices as in PlanTraffic().
std::vector<PlannedStep> PlanWalkways(const PlanLayout& layout);
