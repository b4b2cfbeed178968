#pragma once
#include "game/garage/CarData.h"

struct CarSaveData;

// What a car's stars and mods make of it. These are its numbers on the road, in the panel and against others online;
// the panel asks once more with a star more, and so never promises too much. Without a record of the player's car they
// are those of a new one.
CarStat CarNumbers(const CarDataInfo& car, const CarSaveData* owned);
// Engine and turbo count together, and only as far as the rest of the car keeps up: so many stars are missing until the
// engine pulls harder again. 0: it can't get better.
int StarsUntilEnginePulls(const CarSaveData& owned);
std::string EnginePullsAfter(int stars);  // in the player's language
CarStat CarNumbersWithNextStar(const CarDataInfo& car, const CarSaveData& owned, const std::string& partName);
