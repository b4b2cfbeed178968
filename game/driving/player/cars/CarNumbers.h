#pragma once
#include "game/driving/player/cars/CarData.h"

struct CarSaveData;

// The numbers of a car with its stars and mods. The same ones count on the road, in the panel and against others
// online; the panel also asks for them with one star more, so it never promises too much. Without a record of the
// player's car they are those of a new one.
CarStat CarNumbers(const CarDataInfo& car, const CarSaveData* owned);
// Each star of the engine is felt at once: off the line and out of bends the car is thrown forward so many times as
// hard.
float PushOfStars(const CarSaveData& owned);
// Engine and turbo count together, and only as far as the rest of the car keeps up: this many stars are missing until
// the engine pulls harder again. 0: it can't get better.
int StarsUntilEnginePulls(const CarSaveData& owned);
std::string EnginePullsAfter(int stars);  // in the player's language
// What a star of the engine is good for at once, and how many it takes until the engine pulls harder.
std::string EngineStarBrings(int starsUntilPull);
CarStat CarNumbersWithNextStar(const CarDataInfo& car, const CarSaveData& owned, const std::string& partName);
