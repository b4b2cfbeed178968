#pragma once

namespace engine {
class Camera;
}

namespace Qv::City {

// The camera through which the player sees the city. The garage has its own.
engine::Camera* ViewCamera();

}  // namespace Qv::City
