#pragma once
#include "engine/assets/Picture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// The city from above. North is up and east on the left, because the game shows the map from behind.
engine::Picture DrawMap(const PlanLayout& layout, const Solids& solids,
                        const std::vector<std::vector<engine::vec2>>& lakes);

// An overlay for this map, which covers an area while it is closed.
engine::Picture DrawVeil(const PlanLayout& layout, const std::string& area);
