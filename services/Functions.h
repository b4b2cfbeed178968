#pragma once
#include <string>

#include "services/Answers.h"

namespace services {

// Functions that run on the maker's servers. The local version answers as content/settings/functions.json says.
class Functions {
 public:
  static engine::Task<engine::Json> Call(std::string name, engine::Json data = {});
};

}  // namespace services
