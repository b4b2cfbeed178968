#pragma once
#include <optional>
#include <vector>

#include "engine/base/Members.h"

namespace StandardUI::Scripts::Utils {

// Loads the list of seasons, one for each month, and finds the current one.
struct SeasonManager {
  struct SeasonData {  // not used yet
    void ReadJson(const engine::Json&, engine::ReadContext&) {}
    engine::Json WriteJson() const { return engine::Json::object(); }
  };
  struct SeasonList {
    std::vector<SeasonData> Seasons;
  };
  static inline std::optional<SeasonList> seasonList;
  static inline int currentSeasonIdx = 0;  // 0 = January

  static void GetSeasonData();  // call it at the start, when the content has loaded
  static void FindCurrentSeason();
};
FIELDS(SeasonManager::SeasonList, Seasons)

}  // namespace StandardUI::Scripts::Utils
