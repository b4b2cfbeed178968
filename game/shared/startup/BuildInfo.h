#pragma once
#include "engine/base/Members.h"

namespace standardmodules::Scripts {

// What this build was made from. A build for players comes with resources/BuildInfo.json; a developer's own build has
// none.
struct BuildInfo {
  std::string commitHash = "-1", buildTime, manifestVersion, nonCompliantSubmodules;
  bool submodulesCompliant = true, hasCriticalMismatch = false;

  static const BuildInfo& Load();
};
FIELDS(BuildInfo, commitHash, buildTime, manifestVersion, nonCompliantSubmodules, submodulesCompliant,
       hasCriticalMismatch)

}  // namespace standardmodules::Scripts
