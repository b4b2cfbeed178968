#pragma once
#include <string>

#include "services/Answers.h"

namespace services {

// Functions on our servers, called by name or by web address. Call() takes the answers from the setting
// "functions.answers". Web requests to them are answered on this machine while the setting "functions.local" is on.
class Functions {
 public:
  static std::string Address();  // the beginning of their web addresses
  static engine::Task<engine::Json> Call(std::string name, engine::Json data = {});
  // Called at startup. Call it again if the address changes. Switching "functions.local" off takes a restart.
  static void ServeLocally();
};

}  // namespace services
