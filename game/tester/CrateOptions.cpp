// Opens many crates in a row, and logs the quantity of each kind of reward in percent of the number of crates: one coin
// in each crate counts as 100%. The player keeps the rewards.
#include "engine/base/Format.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/tester/SROptions.h"

namespace {

constexpr int tierCount = 6;  // the tiers of cars; CarTierOf() returns 0 to 5
using PerTier = std::array<int, tierCount>;

struct CrateOpeningTally {
  OrderedMap<CrateRewardTypes, int> recievedRewards;  // the quantity of each kind of reward
  int totalRewardsRecieved = 0;                       // the number of crates, since each contains one reward
  PerTier carsRecievedPerTierBreakdown{};
  std::map<CarBonusPartRarity, PerTier> partsRecieved;
};

// Returns "1%, 2%)". Callers add the opening bracket.
std::string Percentages(const PerTier& counts) {
  const int total = std::accumulate(counts.begin(), counts.end(), 0);
  std::vector<std::string> percentages;
  for (const int count : counts) percentages.push_back(NumberText(float(count) * 100 / float(total)));
  return fmt::format("{}%)", fmt::join(percentages, "%, "));
}

void Report(const CrateOpeningTally& tally) {
  bool hasCars = false, hasParts = false;
  for (const auto& [type, quantity] : tally.recievedRewards) {
    const double percentage = double(float(quantity) * 100 / float(tally.totalRewardsRecieved));
    Log("   type {}: {}%", NameOf(type), NumberText(std::nearbyint(percentage * 100) / 100));
    hasCars |= CarTierOf(type).has_value();
    hasParts |= ModRarityOf(type).has_value();
  }
  if (hasParts) {
    Log("   Of recieved Car Parts, here are the tier breakdowns:");
    for (const auto& [rarity, perTier] : tally.partsRecieved)
      Log("      {} parts per tier: ({}", NameOf(rarity), Percentages(perTier));
  }
  if (hasCars)
    Log("   Of recieved Cars, here are the tier breakdowns: ({}", Percentages(tally.carsRecievedPerTierBreakdown));
}

}  // namespace

class CrateOptions : public OptionGroup {
 public:
  void Open10BronzeCrates() { OpenNCrates(0, 10); }
  void Open100BronzeCrates() { OpenNCrates(0, 100); }
  void Open10SilverCrates() { OpenNCrates(1, 10); }
  void Open100SilverCrates() { OpenNCrates(1, 100); }
  void Open10GoldCrates() { OpenNCrates(2, 10); }
  void Open100GoldCrates() { OpenNCrates(2, 100); }
  void OpenCustomCrates(int crateType, int count) {
    constexpr const char* names[] = {"Bronze", "Silver", "Gold"};
    crateType = std::clamp(crateType, 0, int(std::size(names)) - 1);
    count = std::clamp(count, 1, 1000);
    Log("Opening {} {} crates...", count, names[crateType]);
    OpenNCrates(crateType, count);
  }
  MEMBERS(CrateOptions, OptionGroup, Open10BronzeCrates, Open100BronzeCrates, Open10SilverCrates, Open100SilverCrates,
          Open10GoldCrates, Open100GoldCrates, OpenCustomCrates)

 private:
  void OpenNCrates(int crateId, int n) {
    tally = {};
    if (auto* player = PlayerInfo::IfAvailable()) player->OnCarBonusPartObtained.Add(this, &CrateOptions::CountPart);
    if (auto* crates = CratesSystem::IfAvailable())
      crates->OnCrateRewardsReceived.Add(this, &CrateOptions::CountRewards);
    const bool opened = Guard("[SRDebug] crates", [&] {
      for (int i = 0; i < n; ++i) CratesSystem::Instance()->OpenCrate(crateId, /*isFree*/ false);
    });
    if (auto* player = PlayerInfo::IfAvailable()) player->OnCarBonusPartObtained.Remove(this, &CrateOptions::CountPart);
    if (auto* crates = CratesSystem::IfAvailable())
      crates->OnCrateRewardsReceived.Remove(this, &CrateOptions::CountRewards);
    if (!opened) return;
    Log("Opened {} crates, rewards:", n);
    Report(tally);
  }

  void CountRewards(int, const CratesSystem::ObtainedRewards& rewards) {
    for (const auto& [reward, quantity] : rewards) {
      tally.recievedRewards[reward.RewardType] += quantity;
      if (const auto tier = CarTierOf(reward.RewardType)) ++tally.carsRecievedPerTierBreakdown.at(size_t(*tier));
      ++tally.totalRewardsRecieved;
    }
  }

  // Doesn't count parts that fit all cars of a tier, because they don't name any car.
  void CountPart(const CarBonusPart& part) {
    if (part.ValidCarIds.empty()) return;
    const CarDataInfo* car = CarDataManager::Instance()->GetCarData(part.ValidCarIds.front());
    if (!car || car->Tier < 0 || car->Tier >= tierCount) return;
    ++tally.partsRecieved[CarBonusPartRarity(part.Rarity)][car->Tier];
  }

  CrateOpeningTally tally;
};
REGISTER(CrateOptions)

namespace {

const OptionsOf<CrateOptions> crateOptions({
    {"Open10BronzeCrates", "Crates - Bronze", "Open 10 Bronze Crates and show reward breakdown"},
    {"Open100BronzeCrates", "Crates - Bronze", "Open 100 Bronze Crates and show reward breakdown"},
    {"Open10SilverCrates", "Crates - Silver", "Open 10 Silver Crates and show reward breakdown"},
    {"Open100SilverCrates", "Crates - Silver", "Open 100 Silver Crates and show reward breakdown"},
    {"Open10GoldCrates", "Crates - Gold", "Open 10 Gold Crates and show reward breakdown"},
    {"Open100GoldCrates", "Crates - Gold", "Open 100 Gold Crates and show reward breakdown"},
    {"OpenCustomCrates", "Crates - Flexible",
     "Open custom number of crates (crateType: 0=Bronze, 1=Silver, 2=Gold; count: 1-1000)"},
});

}  // namespace
