#pragma once

namespace engine {

class Texture;

// Uploads more of a texture until that real time. Returns whether all of it is on the GPU.
bool ContinueUpload(const Texture& texture, double until);

}  // namespace engine
