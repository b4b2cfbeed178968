#include "tools/sounds/Track.h"

using namespace engine;

namespace {

// Runs a filter over the samples. For a loop, it first runs once without any effect, so that its state at the start
// matches that at the end.
template <class Step>
void Filter(Track& track, Step step) {
  if (track.isLoop)
    for (const float x : track.samples) step(x);
  for (float& x : track.samples) x = step(x);
}

}  // namespace

void Track::Add(float from, float seconds, const std::function<float(float)>& f) {
  if (from < 0) from = isLoop ? from + Seconds() : 0;
  const size_t start = size_t(from * rate), count = size_t(seconds * rate);
  for (size_t i = 0; i < count; ++i) {
    size_t index = start + i;
    if (index >= samples.size()) {
      if (!isLoop) return;
      index %= samples.size();
    }
    samples[index] += f(float(i) / rate);
  }
}

void Track::BandPass(float frequency, float sharpness) {
  const float w = twoPi * frequency / rate, alpha = std::sin(w) / (2 * sharpness), a0 = 1 + alpha;
  float x1 = 0, x2 = 0, y1 = 0, y2 = 0;
  Filter(*this, [&](float x) {
    const float y = (alpha * (x - x2) + 2 * std::cos(w) * y1 - (1 - alpha) * y2) / a0;
    x2 = x1;
    x1 = x;
    y2 = y1;
    y1 = y;
    return y;
  });
}

void Track::LowPass(float frequency) {
  const float coefficient = 1 - std::exp(-twoPi * frequency / rate);
  float a = 0, b = 0;
  Filter(*this, [&](float x) {
    a += coefficient * (x - a);
    b += coefficient * (a - b);
    return b;
  });
}

void Track::HighPass(float frequency) {
  const float coefficient = 1 - std::exp(-twoPi * frequency / rate);
  float low = 0;
  Filter(*this, [&](float x) {
    low += coefficient * (x - low);
    return x - low;
  });
}

void Track::Drive(float gain) {
  for (float& x : samples) x = std::tanh(x * gain);
}

void Track::Normalise(float peak) {
  float largest = 1e-6f;
  for (const float x : samples) largest = std::max(largest, std::abs(x));
  for (float& x : samples) x *= peak / largest;
}

void Track::SetLoudness(float power) {
  Track audible = *this;  // small speakers can't play the bass
  audible.HighPass(260);
  double sum = 1e-9;
  for (size_t i = 0; i < samples.size(); ++i) {
    const double x = double(audible.samples[i]) + 0.25 * double(samples[i]);
    sum += x * x;
  }
  Drive(power / float(std::sqrt(sum / double(samples.size()))));
}

Recording Track::Take() const {
  Recording r;
  r.rate = rate;
  r.samples.reserve(samples.size());
  for (const float x : samples) r.samples.push_back(int16_t(std::lround(glm::clamp(x, -1.f, 1.f) * 32767)));
  return r;
}
