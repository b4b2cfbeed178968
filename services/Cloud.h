#pragma once
#include "services/Answers.h"

namespace services {

// Checks whether the hosted services can be used on this device. They identify the device by its installation id.
class Cloud {
 public:
  static engine::Task<int> CheckDependencies();  // 0 if nothing is missing
  static std::string InstallationId();
};

}  // namespace services
