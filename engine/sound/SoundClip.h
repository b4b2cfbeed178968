#pragma once
#include <map>
#include <memory>

#include "engine/assets/Recording.h"

namespace engine {

// A recording to play, content sounds/PATH.flac. With two channels it comes from nowhere in particular.
class SoundClip {
 public:
  std::string path;
  Recording recording;  // empty where it is long: only the device has it

  // Shared while somebody holds it. Throws when it does not exist.
  static std::shared_ptr<SoundClip> Load(std::string_view path);

  float Seconds() const { return longSeconds > 0 ? longSeconds : recording.Seconds(); }
  uint32_t Buffer(float highPass, float resonance) const;  // on the sound device
  ~SoundClip();

 private:
  friend struct SoundDevice;
  float longSeconds = 0;
  mutable std::map<std::pair<float, float>, uint32_t> buffers;  // by what is filtered out
};

}  // namespace engine
