#include "game/core/utilities/Markers.h"

namespace StandardModule {

REGISTER(iOSReviewRequest)

}  // namespace StandardModule
