#include "engine/assets/Recording.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

namespace engine {
namespace {

struct Header {
  char riff[4] = {'R', 'I', 'F', 'F'};
  uint32_t size = 0;
  char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
  uint32_t formatSize = 16;
  uint16_t format = 1, channels = 1;
  uint32_t rate = 0, bytesPerSecond = 0;
  uint16_t frame = 0, bits = 16;
  char data[4] = {'d', 'a', 't', 'a'};
  uint32_t dataSize = 0;
};
static_assert(sizeof(Header) == 44);

}  // namespace

Recording Recording::HighPassed(float hertz, float resonance) const {
  const float turn = 6.2831853f * std::min(hertz / float(rate), 0.45f), cosine = std::cos(turn),
              width = std::sin(turn) / (2 * std::max(resonance, 0.1f)), all = 1 + width;
  const float through = (1 + cosine) / 2 / all, first = 2 * cosine / all, second = (width - 1) / all;
  Recording passed = *this;
  for (size_t channel = 0; channel < size_t(channels); ++channel) {
    float in[2] = {}, out[2] = {};  // the last two samples
    for (size_t i = channel; i < samples.size(); i += size_t(channels)) {
      const float now = samples[i], heard = through * (now - 2 * in[0] + in[1]) + first * out[0] + second * out[1];
      in[1] = in[0];
      in[0] = now;
      out[1] = out[0];
      out[0] = heard;
      passed.samples[i] = int16_t(std::clamp(heard, -32768.f, 32767.f));
    }
  }
  return passed;
}

std::string Recording::Wav() const {
  Header h;
  h.dataSize = uint32_t(samples.size() * 2);
  h.size = h.dataSize + 36;
  h.channels = uint16_t(channels);
  h.rate = uint32_t(rate);
  h.frame = uint16_t(2 * channels);
  h.bytesPerSecond = h.rate * h.frame;
  std::string out(sizeof h + h.dataSize, '\0');
  std::memcpy(out.data(), &h, sizeof h);
  std::memcpy(out.data() + sizeof h, samples.data(), h.dataSize);
  return out;
}

Recording Recording::Parse(std::string_view wav) {
  Header h;
  const Header plain;
  if (wav.size() < sizeof h) throw std::runtime_error("damaged sound");
  std::memcpy(static_cast<void*>(&h), wav.data(), sizeof h);
  wav.remove_prefix(sizeof h);
  if (std::memcmp(h.wave, plain.wave, 8) || h.bits != 16 || !h.rate || h.channels < 1 || h.channels > 2 ||
      h.dataSize > wav.size())
    throw std::runtime_error("damaged sound, or of a kind that is not read");
  Recording r{h.channels, int(h.rate), std::vector<int16_t>(h.dataSize / 2)};
  std::memcpy(r.samples.data(), wav.data(), r.samples.size() * 2);
  return r;
}

}  // namespace engine
