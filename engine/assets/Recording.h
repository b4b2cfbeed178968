#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Sound as samples of 16 bits, interleaved by channel.
struct Recording {
  int channels = 1, rate = 44100;
  std::vector<int16_t> samples;

  float Seconds() const { return float(samples.size()) / float(channels * rate); }
  // Without the sound below a pitch. `resonance` says how many times louder the sound at that pitch becomes.
  Recording HighPassed(float hertz, float resonance) const;
  std::string Flac() const;                       // packed without loss
  static Recording Parse(std::string_view flac);  // throws when damaged
};

}  // namespace engine
