#pragma once
#include "services/Answers.h"

namespace services {

// What all hosted services are built on.
class Cloud {
 public:
  static engine::Task<int> CheckDependencies();  // 0: all is there
  static std::string InstallationId();
};

}  // namespace services
