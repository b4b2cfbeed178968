#pragma once
#include "engine/assets/Picture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// The city from above: north up, east on the left, for the map is seen from behind.
engine::Picture DrawMap(const PlanLayout& layout, const Solids& solids,
                        const std::vector<std::vector<engine::vec2>>& lakes);

// Lies over the same map where a land is closed.
engine::Picture DrawVeil(const PlanLayout& layout, const std::string& area);
