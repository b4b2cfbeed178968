#pragma once
#include "services/Answers.h"

namespace services {

// Shows the store's own dialog for rating the game. The store doesn't say whether the player has rated it.
class Reviews {
 public:
  static engine::Task<int> Request();  // 0: the dialog is ready
  static engine::Task<int> Launch();   // 0: the dialog is closed
};

}  // namespace services
