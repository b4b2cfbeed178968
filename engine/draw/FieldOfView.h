#pragma once

namespace engine {

// The vertical angle in degrees that a camera with this field of view shows in a window of this aspect ratio, width by
// height. In portrait it is larger, so that enough fits horizontally.
float VerticalFieldOfView(float fieldOfView, float aspect);

}  // namespace engine
