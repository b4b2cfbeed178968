#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A sound as interleaved 16-bit samples.
struct Recording {
  int channels = 1, rate = 44100;
  std::vector<int16_t> samples;

  float Seconds() const { return float(samples.size()) / float(channels * rate); }
  // A high-pass filter: removes the sound below a frequency. `resonance` is the gain at that frequency.
  Recording HighPassed(float hertz, float resonance) const;
  std::string Flac() const;                       // lossless
  static Recording Parse(std::string_view flac);  // throws if it is damaged, or isn't 16-bit mono or stereo
};

}  // namespace engine
