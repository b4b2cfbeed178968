#pragma once
#include "game/driving/city/people/WalkPlan.h"
#include "tools/city/Plan.h"

// People walk round the blocks, and over the zebras of crossings that have lights. Junctions are counted as
// PlanTraffic() lists them.
std::vector<PlannedStep> PlanWalkways(const PlanLayout& layout);
