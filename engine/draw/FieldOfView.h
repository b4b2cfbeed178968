#pragma once

namespace engine {

// The vertical field of view, in degrees, of a camera in a window with this aspect ratio (width by height). In portrait
// it is widened until enough fits horizontally.
float VerticalFieldOfView(float fieldOfView, float aspect);

}  // namespace engine
