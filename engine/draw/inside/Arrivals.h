#pragma once

namespace engine {

class Texture;

// Whether the graphics side has all of a picture; sends more of it until that real time.
bool HasArrived(const Texture& texture, double until);

}  // namespace engine
