#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/startup/bundles/AssetManager.h"

const std::vector<int> UserData::defaultExperienceLevels{0,    20,   70,    170,   370,   770,   1770,
                                                         3770, 8770, 18770, 48770, 88770, 168770};

void UserData::LoadExperienceThresholds() {
  ExperienceLevels = defaultExperienceLevels;
  const auto text = AssetManager::Available() ? AssetManager::Instance()->LoadExpData() : std::nullopt;
  if (!text)
    return Log("Could not load Experience thresholds - Can't read file! Using defaults ({})",
               fmt::join(ExperienceLevels, ","));
  UserExp settings;
  if (!Guard("[UserData] experience", [&] { FromText(*text, "experience", settings); })) return;
  ExperienceLevels = std::move(settings.expLevels);
  ExperienceModifier = settings.expModifier;
  CriticalModifier = settings.critModifier;
}

int UserData::CurrentExperienceLevel() const {
  const auto next = std::ranges::find_if(ExperienceLevels, [&](int needed) { return needed > ExperiencePoints(); });
  if (next == ExperienceLevels.end()) return int(ExperienceLevels.size());
  return std::max(int(next - ExperienceLevels.begin()), 1);
}

std::vector<int> UserData::ExperienceBonus() { return {0, 5, 10, 13, 15, 17, 19, 20, 21, 22, 23, 24, 25}; }

void UserData::CalculateExperiencePoints() {
  const Inventory& cards = *Inventory::Instance();
  int sum = 0;
  for (const PlayerInfoStatic* card : cards.playerInfoStatic) {
    if (!cards.upgradeInfo.ContainsKey(card->rarity)) continue;
    const std::vector<int>& perLevel = cards.upgradeInfo[card->rarity].experience;
    const int levels = std::min(card->Level(), int(perLevel.size()));
    sum = std::accumulate(perLevel.begin(), perLevel.begin() + levels, sum);
  }
  if (sum > 0) SetExperiencePoints(sum);
}

void UserData::CalculateUpgradeModifier() {
  int levels = 0;
  for (const PlayerInfoStatic* card : Inventory::Instance()->playerInfoStatic) levels += card->Level();
  CalculateUpgradeModifier(levels);
}

void UserData::CalculateUpgradeModifier(int totalUpgrades) {
  SetUpgradeModifier(ExperienceModifier * float(totalUpgrades) + 1);
}

float UserData::CurrentCriticalMultiplier() const {
  return ProjectControl::DefaultCriticalMultiplier() + CriticalModifier * float(ExperiencePoints());
}
