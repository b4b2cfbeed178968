#pragma once
#include <string>

#include "services/Answers.h"

namespace services {

// Calls functions on our servers, by name or by web address. While the setting "functions.local" is on, this machine
// answers instead.
class Functions {
 public:
  static std::string Address();  // the beginning of their web addresses
  static engine::Task<engine::Json> Call(std::string name, engine::Json data = {});
  static void ServeLocally();  // called at startup; call it again after changing the settings
};

}  // namespace services
