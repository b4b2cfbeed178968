#pragma once
#include "engine/base/Members.h"

namespace standardmodules::Scripts {

// Sources and time of this build, from resources/BuildInfo.json. Only builds for players contain this file.
struct BuildInfo {
  std::string commitHash = "-1", buildTime, manifestVersion, nonCompliantSubmodules;
  bool submodulesCompliant = true, hasCriticalMismatch = false;

  static const BuildInfo& Load();
};
FIELDS(BuildInfo, commitHash, buildTime, manifestVersion, nonCompliantSubmodules, submodulesCompliant,
       hasCriticalMismatch)

}  // namespace standardmodules::Scripts
