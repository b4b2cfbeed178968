#include "engine/assets/Recording.h"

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

std::string Recording::Wav() const {
  Header h;
  h.dataSize = uint32_t(samples.size() * 2), h.size = h.dataSize + 36;
  h.channels = uint16_t(channels), h.rate = uint32_t(rate);
  h.frame = uint16_t(2 * channels), h.bytesPerSecond = h.rate * h.frame;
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
