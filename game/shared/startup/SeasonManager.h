#pragma once
#include <optional>
#include <vector>

#include "engine/base/Members.h"

namespace StandardUI::Scripts::Utils {

// The list of seasons, and which one it is: one for each month.
struct SeasonManager {
  struct SeasonData {  // nothing of it is used yet
    void ReadJson(const engine::Json&, engine::ReadContext&) {}
    engine::Json WriteJson() const { return engine::Json::object(); }
  };
  struct SeasonList {
    std::vector<SeasonData> Seasons;
  };
  static inline std::optional<SeasonList> seasonList;
  static inline int currentSeasonIdx = 0;  // 0: January

  static void GetSeasonData();  // at the start, once the content is there
  static void FindCurrentSeason();
};
FIELDS(SeasonManager::SeasonList, Seasons)

}  // namespace StandardUI::Scripts::Utils
