#pragma once
#include "services/Answers.h"

namespace services {

// The store's own question for a rating. The store does not tell whether the player gave one.
class Reviews {
 public:
  static engine::Task<int> Request();  // 0: a flow is ready
  static engine::Task<int> Launch();   // 0: it has ended
};

}  // namespace services
