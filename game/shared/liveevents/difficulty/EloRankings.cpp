#include "game/shared/liveevents/difficulty/EloRankings.h"

#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace StandardModules::DynamicDifficulty::Generic {

const EloRankings& EloRankings::Instance() {
  static const EloRankings instance = [] {
    EloRankings loaded;
    const std::optional<std::string> text = Resources::Text("EloRankings");
    if (!text)
      LogWarning("[EloRankings] Failed to load EloRankings from Resources - creating empty instance");
    else
      Guard("[EloRankings]", [&] { FromText(*text, "[EloRankings]", loaded); });
    loaded.PopulateDivisions();
    return loaded;
  }();
  return instance;
}

void EloRankings::PopulateDivisions() {
  EloDivisions.clear();
  for (const Ranking& rank : rankings) {
    // The range of a rank should be divisible by its divisions: the remainder belongs to none of them.
    for (int number = 1; number <= rank.divisions; ++number) {
      const int step = (rank.eloMax - rank.eloMin) / rank.divisions;
      EloDivision division{.name = UpperCase(rank.name) + " " + ToRomanNumeral(number),
                           .number = number,
                           .icon = nullptr,
                           .eloMax = rank.eloMin + number * step,
                           .eloMin = rank.eloMin + (number - 1) * step};
      if (number <= int(rank.rankIcons.size())) division.icon = AssetManager::GetSprite(rank.rankIcons[number - 1]);
      EloDivisions.push_back(std::move(division));
    }
  }
}

std::string EloRankings::ToRomanNumeral(int number) {
  constexpr const char* numerals[] = {"I", "II", "III", "IV", "V"};
  return number >= 1 && number <= 5 ? numerals[number - 1] : "?";
}

}  // namespace StandardModules::DynamicDifficulty::Generic
