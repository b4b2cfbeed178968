#pragma once

namespace engine {
class Camera;
}

namespace Qv::City {

// The camera that the city is seen by: that of the garage while the player is there.
engine::Camera* ViewCamera();

}  // namespace Qv::City
