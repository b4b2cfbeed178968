#pragma once
#include "services/Answers.h"

namespace services {

// Whether the hosted services can be used on this device, and the id by which they know it.
class Cloud {
 public:
  static engine::Task<int> CheckDependencies();  // 0: all is there
  static std::string InstallationId();
};

}  // namespace services
