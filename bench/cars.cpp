// Drives every car that players can own with 0, 1, 5 and 25 stars, and compares the measured values with those in the
// garage.
//
//   bench/run cars
//   bench/run cars calibrate
//
// Calibrate after changing a car: this adjusts its levels in the catalogue, so that equal values in the garage mean
// equal performance. The races depend on it, so tune them again afterwards (`bench/run fairness`). Cars that already
// perform as the garage says stay as they are.
#include <re2/re2.h>

#include <set>

#include "engine/base/File.h"
#include "tests/game/driving/garage/MeasureCar.h"

namespace {

void PrintTable(const std::vector<CarDataInfo>& cars) {
  std::set<std::tuple<int, int, std::string, int>> rows;  // tier, stars, name, id
  for (const CarDataInfo& car : cars)
    for (const int stars : {0, 1, 5, 25}) rows.emplace(car.Tier, stars, car.PrefabName, car.Id);
  fmt::print("{:12} {:>4} {:>5}  {:>9} {:>6}  {:>8} {:>6}  {:>7} {:>6}  {:>8} {:>6}\n", "car", "tier", "stars",
             "top speed", "road", "power", "0-100", "braking", "way", "grip", "corner");
  for (const auto& [tier, stars, name, id] : rows) {
    const Driven d = MeasureCar(id, stars);
    fmt::print("{:12} {:4} {:5}  {:9.0f} {:6.1f}  {:8.2f} {:6.3f}  {:7.2f} {:6.2f}  {:8.3f} {:6.3f}\n", name, tier,
               stars, d.panel.MaxSpeed, d.top, d.panel.Acceleration, d.sprint, d.panel.Braking, d.stop,
               d.panel.Grip * 1000, d.corner);
  }
}

// From one level to the next, an additional gear change during the measurement may cost more than the star gains. Every
// star has to be felt all the same, so it gains at least a third of what the garage shows.
void LetEachStarCount(std::vector<CarStat>& levels, float CarStat::* torque, float CarStat::* factor) {
  constexpr float leastShare = 0.35f;
  for (size_t i = 1; i < levels.size(); ++i) {
    const CarStat& before = levels[i - 1];
    CarStat& now = levels[i];
    const float shown = now.*torque / before.*torque, least = 1 + (shown - 1) * leastShare;
    now.*factor = std::max(now.*factor, before.*factor * least / shown);
  }
}

// Finds the factors that make a car as good on the road as its numbers say, for each star.
void Calibrate(CarDataInfo& car) {
  // What the shown numbers mean: seconds to 100 km/h, and metres from there to a stop. Each is `ofOne` times the number
  // to the power of `power`.
  const struct Promise {
    float CarStat::*shown, CarStat::*torque, CarStat::*factor;
    float ofOne, power;
    float (Course::*drive)();
  } promises[] = {
      {&CarStat::Acceleration, &CarStat::EngineTorque, &CarStat::Pull, 9.05f, -1.06f, &Course::Sprint},
      {&CarStat::Braking, &CarStat::BrakeTorque, &CarStat::Hold, 55.5f, -1.09f, &Course::Stop},
  };
  for (const Promise& p : promises) {
    constexpr int rounds = 4;
    constexpr float enough = 0.005f;  // nobody feels a smaller difference, and each calibration would leave another one
    const auto measure = [&](const CarStat& stat) { return (Course(car.Id, &stat).*p.drive)(); };
    const auto compare = [&](const CarStat& stat) {  // 1 = as shown
      return measure(stat) / (p.ofOne * std::pow(stat.*p.shown, p.power));
    };
    const auto performsAsShown = [&](const CarStat& stat) { return std::abs(compare(stat) - 1) < enough; };
    if (std::ranges::all_of(car.StatInfo, performsAsShown)) continue;
    for (CarStat& stat : car.StatInfo) {
      stat.*p.factor = 1;
      for (int i = 0; i < rounds; ++i) stat.*p.factor *= compare(stat);
    }
    LetEachStarCount(car.StatInfo, p.torque, p.factor);
    // Then the garage shows what was measured. The product of torque and factor, which drives the car, stays the same.
    for (CarStat& stat : car.StatInfo) {
      const float more = std::pow(measure(stat) / p.ofOne, 1 / p.power) / (stat.*p.shown);
      stat.*p.torque *= more;
      stat.*p.factor /= more;
    }
  }
}

// Writes the levels of a car into the text of the catalogue. Whatever hasn't changed keeps its spelling and layout.
void Store(const CarDataInfo& car, std::string& catalogue) {
  size_t at = catalogue.find(fmt::format("{{\"Id\": {},", car.Id));
  for (const CarStat& stat : car.StatInfo) {
    at = catalogue.find("{\"EngineTorque\"", at);
    const size_t length = catalogue.find('}', at) + 1 - at;
    const Json before = ParseJson(catalogue.substr(at, length));
    Json level = before;
    const auto rounded = [](float factor) { return std::round(double(factor) * 10'000) / 10'000; };
    level["EngineTorque"] = std::lround(stat.EngineTorque);
    level["BrakeTorque"] = std::lround(stat.BrakeTorque);
    level["Pull"] = rounded(stat.Pull);
    level["Hold"] = rounded(stat.Hold);
    std::string text = level.dump();
    RE2::GlobalReplace(&text, "[:,]", "\\0 ");
    if (level != before) catalogue.replace(at, length, text);
    ++at;
  }
}

}  // namespace

int main(int count, char** arguments) {
  const bool calibrates = count == 2 && std::string_view(arguments[1]) == "calibrate";
  if (count > 1 && !calibrates) throw std::runtime_error("use: bench/run cars [calibrate]");
  std::vector<CarDataInfo> cars;
  {
    TestApp app;
    cars = CarDataManager::Instance()->staticData->CarsData;
  }
  std::erase_if(cars, [](const CarDataInfo& car) { return car.Npc; });
  if (!calibrates) {
    PrintTable(cars);
    return 0;
  }
  const std::string file = "content/resources/Data/CarData.json";
  std::string catalogue = ReadFileOrThrow(file);
  for (CarDataInfo& car : cars) {
    Calibrate(car);
    Store(car, catalogue);
  }
  WriteFile(file, catalogue);
  return 0;
}
