#include "game/shared/device/iOSReviewRequest.h"

namespace StandardModule {

REGISTER(iOSReviewRequest)

}  // namespace StandardModule
