#pragma once

namespace engine {

// Degrees from top to bottom that a camera of this field of view shows in a window of this shape, width by height: in
// an upright one the view opens until enough fits across.
float Opening(float fieldOfView, float aspect);

}  // namespace engine
