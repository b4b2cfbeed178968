#pragma once
#include "game/Game.h"

// Checksums of files. Not used so far.
struct CheckerSums {
  std::string objectName = "CheckerFiles";
  std::vector<std::string> filesSums;
};
FIELDS(CheckerSums, objectName, filesSums)
