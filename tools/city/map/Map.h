#pragma once
#include "engine/assets/Picture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// The city from above. In the picture, north is up, but east is on the left: the game shows the map from behind, which
// mirrors it. `lakes` are the shorelines of all lakes.
engine::Picture DrawMap(const PlanLayout& layout, const Solids& solids,
                        const std::vector<std::vector<engine::vec2>>& lakes);

// An overlay for this map, which covers an area while it is closed.
engine::Picture DrawVeil(const PlanLayout& layout, const std::string& area);
