#pragma once
#include <string>

#include "services/Answers.h"

namespace services {

// Functions that run on the maker's servers, called by name or by web address. While the setting "functions.local" is
// on, this machine answers in their place.
class Functions {
 public:
  static std::string Address();  // what their web addresses begin with
  static engine::Task<engine::Json> Call(std::string name, engine::Json data = {});
  static void ServeLocally();  // at the start; again after the settings changed
};

}  // namespace services
