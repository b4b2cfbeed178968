#pragma once
#include "game/Game.h"

// Types that content and save data refer to by name, without any behaviour of their own. Not used so far.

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
