#include "game/driving/player/cars/CarNumbers.h"

#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/core/text/Say.h"

namespace {

// The row of StatInfo for the engine: the average level of Engine and Turbo, but at most the level of the whole car.
int PowerLevel(int engineAndTurbo, int cap) { return std::min(engineAndTurbo / 2, cap); }

}  // namespace

// Takes each stat from the row of StatInfo for the parts that improve it.
CarStat CarNumbers(const CarDataInfo& car, const CarSaveData* owned) {
  if (car.StatInfo.empty()) return {};
  const auto rowAt = [&](int level) -> const CarStat& {
    return car.StatInfo[std::clamp(level, 0, int(car.StatInfo.size()) - 1)];
  };
  if (!owned) return rowAt(0);
  if (car.Tier == -1) return rowAt(owned->TotalCarLevel());  // a starter car, see CarDataInfo::Tier

  const OrderedMap<std::string, int> levels = owned->GetCarPartLevel();
  const auto levelOf = [&](const char* part) { return LookupOr(levels, part, 0); };
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  const int cap =
      catalogue ? catalogue->GetOriginalUpgradeLevel(owned->GetBasePartsLevel(), owned->GetCarBonusPartStars()) : 0;
  const CarStat& power = rowAt(PowerLevel(levelOf("Engine") + levelOf("Turbo"), cap));
  const CarStat& wheels = rowAt(levelOf("Wheels"));
  const CarStat& brakes = rowAt(levelOf("Brakes"));

  static_assert(sizeof(CarStat) == 10 * sizeof(float), "which part does the new value come from?");
  static_assert(std::size(PlayerInfo::PART_TYPES) == 5, "which values does the new part improve?");
  CarStat stat;
  stat.MaxSpeed = rowAt(levelOf("Body")).MaxSpeed;
  stat.EngineTorque = power.EngineTorque;
  stat.Acceleration = power.Acceleration;
  stat.Pull = power.Pull;
  stat.BrakeTorque = brakes.BrakeTorque;
  stat.Braking = brakes.Braking;
  stat.Hold = brakes.Hold;
  stat.ExtremumSlip = wheels.ExtremumSlip;
  stat.ExtremumValue = wheels.ExtremumValue;
  stat.Grip = wheels.Grip;
  return stat;
}

float PushFactor(const CarSaveData& owned) {
  constexpr float perStar = 0.07f;
  return 1 + perStar * float(LookupOr(owned.GetCarPartLevel(), "Engine", 0));
}

int StarsUntilFasterAcceleration(const CarSaveData& owned) {
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  if (!catalogue) return 0;
  const OrderedMap<std::string, int> levels = owned.GetCarPartLevel();
  const int power = LookupOr(levels, "Engine", 0) + LookupOr(levels, "Turbo", 0);
  // With mods, `power` may already be above what stars can reach.
  const int maxPower = std::max(power, catalogue->MaxUpgradeLevel("Engine") + catalogue->MaxUpgradeLevel("Turbo"));
  const auto levelWith = [&](int more) {
    const int cap = catalogue->GetOriginalUpgradeLevel(owned.GetBasePartsLevel() + more, owned.GetCarBonusPartStars());
    return PowerLevel(std::min(power + more, maxPower), cap);
  };
  for (int more = 1; more <= catalogue->MaxLevel() - owned.GetBasePartsLevel(); ++more)
    if (levelWith(more) > levelWith(0)) return more;
  return 0;
}

std::string FasterAccelerationText(int stars) {
  return stars == 1 ? Say("One more star for faster acceleration")
                    : Say("{0} more stars for faster acceleration", stars);
}

std::string EngineStarBenefit(int starsUntilFaster) {
  const std::string start = Say("Quicker off the line!");
  return starsUntilFaster > 0 ? start + " " + FasterAccelerationText(starsUntilFaster) : start;
}

CarStat CarNumbersWithNextStar(const CarDataInfo& car, const CarSaveData& owned, const std::string& partName) {
  CarSaveData better = owned;
  better.UpgradeCarPart(partName);
  return CarNumbers(car, &better);
}
