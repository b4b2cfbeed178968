#include "game/shared/core/utilities/CubeTouch.h"

namespace Assets::Scripts {

REGISTER(CubeTouch)

}  // namespace Assets::Scripts
