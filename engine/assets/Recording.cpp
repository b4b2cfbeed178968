#include "engine/assets/Recording.h"

#include <FLAC/stream_decoder.h>
#include <FLAC/stream_encoder.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <stdexcept>

namespace engine {
namespace {

// What Parse() has read so far. The decoder's callbacks get it as `self`.
struct Reading {
  std::string_view rest;
  Recording result{0, 0, {}};  // empty until the header has been read
  uint64_t expected = 0;       // samples
  bool damaged = false;
};

FLAC__StreamDecoderReadStatus SupplyBytes(const FLAC__StreamDecoder*, FLAC__byte* to, size_t* count, void* self) {
  std::string_view& rest = static_cast<Reading*>(self)->rest;
  *count = rest.copy(reinterpret_cast<char*>(to), *count);
  rest.remove_prefix(*count);
  return *count ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
}

void ReadHeader(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* part, void* self) {
  if (part->type != FLAC__METADATA_TYPE_STREAMINFO) return;
  const FLAC__StreamMetadata_StreamInfo& info = part->data.stream_info;
  Reading& reading = *static_cast<Reading*>(self);
  reading.expected = info.total_samples * info.channels;
  reading.damaged = info.bits_per_sample != 16 || info.channels > 2;
  reading.result.channels = int(info.channels);
  reading.result.rate = int(info.sample_rate);
  // At most two samples per byte, since a damaged header may announce more than fit into memory.
  reading.result.samples.reserve(std::min(reading.expected, uint64_t(reading.rest.size()) * 2));
}

FLAC__StreamDecoderWriteStatus ReadSamples(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                           const FLAC__int32* const* from, void* self) {
  Reading& reading = *static_cast<Reading*>(self);
  const size_t channels = frame->header.channels, count = frame->header.blocksize;
  if (reading.damaged || int(channels) != reading.result.channels) return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
  std::vector<int16_t>& samples = reading.result.samples;
  const size_t first = samples.size();
  samples.resize(first + count * channels);
  for (size_t channel = 0; channel < channels; ++channel)
    for (size_t i = 0; i < count; ++i) samples[first + i * channels + channel] = int16_t(from[channel][i]);
  return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
}

void MarkDamaged(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void* self) {
  static_cast<Reading*>(self)->damaged = true;
}

FLAC__StreamEncoderWriteStatus Append(const FLAC__StreamEncoder*, const FLAC__byte* bytes, size_t count, uint32_t,
                                      uint32_t, void* to) {
  static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(bytes), count);
  return FLAC__STREAM_ENCODER_WRITE_STATUS_OK;
}

}  // namespace

Recording Recording::HighPassed(float hertz, float resonance) const {
  // The cutoff frequency in radians per sample. It has to stay below π.
  const float omega = 6.2831853f * std::min(hertz / float(rate), 0.45f);
  const float cosine = std::cos(omega);
  const float width = std::sin(omega) / (2 * std::max(resonance, 0.1f));
  const float norm = 1 + width;

  // Filter coefficients: the gain of the input, and the feedback of the last two outputs.
  const float gain = (1 + cosine) / 2 / norm;
  const float feedback1 = 2 * cosine / norm, feedback2 = (width - 1) / norm;
  Recording passed = *this;
  for (size_t channel = 0; channel < size_t(channels); ++channel) {
    float in[2] = {}, out[2] = {};  // the last two samples, newest first
    for (size_t i = channel; i < samples.size(); i += size_t(channels)) {
      const float now = samples[i];
      const float filtered = gain * (now - 2 * in[0] + in[1]) + feedback1 * out[0] + feedback2 * out[1];
      in[1] = in[0];
      in[0] = now;
      out[1] = out[0];
      out[0] = filtered;
      passed.samples[i] = int16_t(std::clamp(filtered, -32768.f, 32767.f));
    }
  }
  return passed;
}

std::string Recording::Flac() const {
  const std::unique_ptr<FLAC__StreamEncoder, decltype(&FLAC__stream_encoder_delete)> owner(
      FLAC__stream_encoder_new(), &FLAC__stream_encoder_delete);
  FLAC__StreamEncoder* encoder = owner.get();
  const size_t count = samples.size() / size_t(channels);
  FLAC__stream_encoder_set_channels(encoder, uint32_t(channels));
  FLAC__stream_encoder_set_sample_rate(encoder, uint32_t(rate));
  FLAC__stream_encoder_set_compression_level(encoder, 8);  // the highest
  FLAC__stream_encoder_set_total_samples_estimate(encoder, count);
  const std::vector<FLAC__int32> wideSamples(samples.begin(), samples.end());
  std::string out;
  const bool written = FLAC__stream_encoder_init_stream(encoder, &Append, nullptr, nullptr, nullptr, &out) ==
                           FLAC__STREAM_ENCODER_INIT_STATUS_OK &&
                       FLAC__stream_encoder_process_interleaved(encoder, wideSamples.data(), uint32_t(count)) &&
                       FLAC__stream_encoder_finish(encoder);
  if (!written) throw std::runtime_error("the sound cannot be packed");
  return out;
}

Recording Recording::Parse(std::string_view flac) {
  Reading reading{flac};
  const std::unique_ptr<FLAC__StreamDecoder, decltype(&FLAC__stream_decoder_delete)> decoder(
      FLAC__stream_decoder_new(), &FLAC__stream_decoder_delete);
  const bool read =
      FLAC__stream_decoder_init_stream(decoder.get(), &SupplyBytes, nullptr, nullptr, nullptr, nullptr, &ReadSamples,
                                       &ReadHeader, &MarkDamaged, &reading) == FLAC__STREAM_DECODER_INIT_STATUS_OK &&
      FLAC__stream_decoder_process_until_end_of_stream(decoder.get());
  if (!read || reading.damaged || !reading.result.rate || reading.result.samples.size() != reading.expected)
    throw std::runtime_error("damaged sound, or of a kind that is not read");
  return std::move(reading.result);
}

}  // namespace engine
