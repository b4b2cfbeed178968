#pragma once
#include "game/driving/player/cars/CarData.h"

struct CarSaveData;

// Returns the stats of a car with its stars (the levels of its parts) and mods, or of a new car if `owned` is null.
// Both the road and the garage use these stats, so the garage never promises too much.
CarStat CarNumbers(const CarDataInfo& car, const CarSaveData* owned);
// Factor for the push off the line and out of bends. It rises with each star of the engine, so that players feel every
// one of them.
float PushFactor(const CarSaveData& owned);
// Returns how many more stars the car needs until its acceleration rises. Engine and turbo count together, but only as
// far as the rest of the car keeps up. 0 if it can't rise any more.
int StarsUntilFasterAcceleration(const CarSaveData& owned);
std::string FasterAccelerationText(int stars);  // in the player's language
// Says what a new star of the engine does immediately, and how many more it takes until acceleration rises.
std::string EngineStarBenefit(int starsUntilFaster);
CarStat CarNumbersWithNextStar(const CarDataInfo& car, const CarSaveData& owned, const std::string& partName);
