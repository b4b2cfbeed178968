#pragma once

namespace engine {

class Texture;

// Uploads more of a texture until that real time. Returns true once nothing is left to upload.
bool ContinueUpload(const Texture& texture, double until);

}  // namespace engine
