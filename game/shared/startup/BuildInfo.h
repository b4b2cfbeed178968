#pragma once
#include "engine/base/Members.h"

namespace standardmodules::Scripts {

// Tells from which sources this build was made, and when. Comes from resources/BuildInfo.json, which only builds for
// players contain.
struct BuildInfo {
  // The game only uses the first two. The commit is "-1" if it is unknown.
  std::string commitHash = "-1", buildTime, manifestVersion, nonCompliantSubmodules;
  bool submodulesCompliant = true, hasCriticalMismatch = false;

  static const BuildInfo& Load();
};
FIELDS(BuildInfo, commitHash, buildTime, manifestVersion, nonCompliantSubmodules, submodulesCompliant,
       hasCriticalMismatch)

}  // namespace standardmodules::Scripts
