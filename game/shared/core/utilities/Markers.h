#pragma once
#include "game/Game.h"

// Not used so far.

// Types that content and save data refer to by name, without any behaviour of their own.

class ISerializable {};  // what the framework may store

struct CheckerSums {
  std::string objectName = "CheckerFiles";
  std::vector<std::string> filesSums;
};
FIELDS(CheckerSums, objectName, filesSums)

namespace StandardModule {

class iOSReviewRequest : public Component {
 public:
  MEMBERS(iOSReviewRequest, Component)
};

}  // namespace StandardModule
