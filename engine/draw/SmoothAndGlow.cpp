#include "engine/draw/SmoothAndGlow.h"

#include <emmintrin.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

#include "engine/base/Parallel.h"

namespace engine {
namespace {

constexpr int block = 8;  // the glow is made from the means of blocks this wide

__m128i Load(const uint8_t* p) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(p)); }
__m128i Difference(__m128i a, __m128i b) { return _mm_or_si128(_mm_subs_epu8(a, b), _mm_subs_epu8(b, a)); }

// Where a channel changes across a pixel, half of it becomes the mean of the two neighbours along the edge.
void SmoothRow(const uint8_t* from, uint8_t* to, int width, int height, int y) {
  const int row = width * 4;
  const uint8_t* middle = from + y * row;
  const uint8_t* above = from + std::min(y + 1, height - 1) * row;
  const uint8_t* below = from + std::max(y - 1, 0) * row;
  uint8_t* out = to + y * row;
  std::memcpy(out, middle, size_t(row));
  const __m128i least = _mm_set1_epi8(22), zero = _mm_setzero_si128();
  for (int x = 16; x < row - 16; x += 16) {
    const __m128i m = Load(middle + x), right = Load(middle + x + 4), left = Load(middle + x - 4);
    const __m128i up = Load(above + x), down = Load(below + x);
    const __m128i across = Difference(right, left), along = Difference(up, down), most = _mm_max_epu8(across, along);
    const __m128i flatEdge = _mm_cmpeq_epi8(most, along);
    const __m128i neighbours = _mm_or_si128(_mm_and_si128(flatEdge, _mm_avg_epu8(right, left)),
                                            _mm_andnot_si128(flatEdge, _mm_avg_epu8(up, down)));
    const __m128i calm = _mm_cmpeq_epi8(_mm_subs_epu8(most, least), zero);
    const __m128i mixed = _mm_avg_epu8(m, neighbours);
    _mm_storeu_si128(reinterpret_cast<__m128i*>(out + x),
                     _mm_or_si128(_mm_and_si128(calm, m), _mm_andnot_si128(calm, mixed)));
  }
}

class Glow {
 public:
  void Make(const uint8_t* from, int width, int height, float strength) {
    w = width / block, h = height / block;
    const size_t count = size_t(w) * size_t(h);
    means.assign(count, {}), wide = near = scratch = means;
    ParallelFor(h, [&](int y) {
      for (int x = 0; x < w; ++x) means[Index(x, y)] = Mean(from, width, x, y);
    });
    Blur(means, scratch, 1, 0, 1), Blur(scratch, near, 0, 1, 1);
    Blur(near, scratch, 1, 0, 3), Blur(scratch, wide, 0, 1, 3);
    for (size_t i = 0; i < count; ++i)
      for (size_t k = 0; k < 3; ++k) near[i][k] = (near[i][k] * 0.6f + wide[i][k] * 0.9f) * strength;
  }
  void Add(uint8_t* row, int width, int y) const {
    const float fy = std::clamp((float(y) + 0.5f) / block - 0.5f, 0.f, float(h - 1));
    const int y0 = int(fy), y1 = std::min(y0 + 1, h - 1);
    const float ty = fy - float(y0);
    for (int x = 0; x < width; ++x) {
      const float fx = std::clamp((float(x) + 0.5f) / block - 0.5f, 0.f, float(w - 1));
      const int x0 = int(fx), x1 = std::min(x0 + 1, w - 1);
      const float tx = fx - float(x0);
      for (size_t k = 0; k < 3; ++k) {
        const float a = near[Index(x0, y0)][k] * (1 - tx) + near[Index(x1, y0)][k] * tx;
        const float b = near[Index(x0, y1)][k] * (1 - tx) + near[Index(x1, y1)][k] * tx;
        row[x * 4 + int(k)] = uint8_t(std::min(255.f, float(row[x * 4 + int(k)]) + a * (1 - ty) + b * ty));
      }
    }
  }

 private:
  using Cell = std::array<float, 3>;
  size_t Index(int x, int y) const { return size_t(y) * size_t(w) + size_t(x); }
  static Cell Mean(const uint8_t* from, int width, int x, int y) {
    uint32_t sum[3] = {0, 0, 0};
    for (int j = 0; j < block; ++j) {
      const uint8_t* p = from + ((y * block + j) * width + x * block) * 4;
      for (int i = 0; i < block; ++i, p += 4)
        for (int k = 0; k < 3; ++k) sum[k] += uint32_t(p[k]) * p[3];
    }
    constexpr float all = block * block * 255;
    return {float(sum[0]) / all, float(sum[1]) / all, float(sum[2]) / all};
  }
  void Blur(const std::vector<Cell>& from, std::vector<Cell>& to, int dx, int dy, int step) const {
    static constexpr float weights[] = {0.03f, 0.11f, 0.22f, 0.28f, 0.22f, 0.11f, 0.03f};
    ParallelFor(h, [&](int y) {
      for (int x = 0; x < w; ++x) {
        Cell sum{};
        for (int t = -3; t <= 3; ++t) {
          const Cell& c = from[Index(std::clamp(x + t * dx * step, 0, w - 1), std::clamp(y + t * dy * step, 0, h - 1))];
          for (size_t k = 0; k < 3; ++k) sum[k] += weights[t + 3] * c[k];
        }
        to[Index(x, y)] = sum;
      }
    });
  }
  int w = 0, h = 0;
  std::vector<Cell> means, near, wide, scratch;
};

}  // namespace

void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow) {
  static Glow shine;
  if (glow > 0) shine.Make(from, width, height, glow);
  constexpr int bands = 24;
  ParallelFor(bands, [&](int band) {
    for (int y = height * band / bands; y < height * (band + 1) / bands; ++y) {
      SmoothRow(from, to, width, height, y);
      if (glow > 0) shine.Add(to + y * width * 4, width, y);
    }
  });
}

}  // namespace engine
