#include "game/shared/core/utilities/Markers.h"

namespace StandardModule {

REGISTER(iOSReviewRequest)

}  // namespace StandardModule
