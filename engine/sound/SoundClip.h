#pragma once
#include <map>
#include <memory>

#include "engine/assets/Recording.h"

namespace engine {

// A sound to play, from sounds/PATH.flac in the content folder. Stereo sounds have no position in the world.
class SoundClip {
 public:
  std::string path;
  Recording recording;  // empty for long recordings, which are only kept on the device

  // Shared while in use. Throws if it doesn't exist.
  static std::shared_ptr<SoundClip> Load(std::string_view path);

  float Seconds() const { return longSeconds > 0 ? longSeconds : recording.Seconds(); }
  uint32_t Buffer(float highPass, float resonance) const;  // on the sound device, made if needed; see SoundSource
  ~SoundClip();

 private:
  friend struct SoundDevice;
  float longSeconds = 0;                                        // length of a long recording; 0 for others
  mutable std::map<std::pair<float, float>, uint32_t> buffers;  // by high-pass frequency and resonance
};

}  // namespace engine
