#pragma once
#include "game/garage/CarData.h"

struct CarSaveData;

// What a car's stars and mods make of it. These are its numbers on the road, in the panel and against others online;
// the panel asks once more with a star more, and so never promises too much. Without a record of the player's car they
// are those of a new one.
CarStat CarNumbers(const CarDataInfo& car, const CarSaveData* owned);
CarStat CarNumbersWithNextStar(const CarDataInfo& car, const CarSaveData& owned, const std::string& partName);
