#pragma once
#include "game/Game.h"

namespace StandardModule {

// Has no behaviour of its own, but content may refer to it. Not used so far.
class iOSReviewRequest : public Component {
 public:
  MEMBERS(iOSReviewRequest, Component)
};

}  // namespace StandardModule
