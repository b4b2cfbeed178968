#include "engine/draw/inside/SmoothAndGlow.h"

#include <emmintrin.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "engine/base/Parallel.h"

namespace engine {
namespace {

static_assert(glowBlock == 8, "Add(), Mean() and bright.glsl work on eight pixels at a time");

__m128i Load(const uint8_t* p) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(p)); }
__m128i Difference(__m128i a, __m128i b) { return _mm_or_si128(_mm_subs_epu8(a, b), _mm_subs_epu8(b, a)); }

// Where a channel changes across a pixel, blends it half and half with the average of its neighbours along the edge.
void SmoothRow(const uint8_t* from, uint8_t* to, int width, int height, int y) {
  const int rowBytes = width * 4;
  const uint8_t* middle = from + y * rowBytes;
  const uint8_t* above = from + std::min(y + 1, height - 1) * rowBytes;
  const uint8_t* below = from + std::max(y - 1, 0) * rowBytes;
  uint8_t* out = to + y * rowBytes;
  std::memcpy(out, middle, size_t(rowBytes));
  const __m128i threshold = _mm_set1_epi8(22);  // of 255; smaller changes aren't edges, as in smooth.glsl
  const __m128i zero = _mm_setzero_si128();
  for (int offset = 16; offset < rowBytes - 16; offset += 16) {  // four pixels at a time
    const __m128i m = Load(middle + offset), right = Load(middle + offset + 4), left = Load(middle + offset - 4);
    const __m128i up = Load(above + offset), down = Load(below + offset);
    const __m128i horizontalChange = Difference(right, left), verticalChange = Difference(up, down),
                  largestChange = _mm_max_epu8(horizontalChange, verticalChange);
    const __m128i horizontalEdge = _mm_cmpeq_epi8(largestChange, verticalChange);
    const __m128i neighbours = _mm_or_si128(_mm_and_si128(horizontalEdge, _mm_avg_epu8(right, left)),
                                            _mm_andnot_si128(horizontalEdge, _mm_avg_epu8(up, down)));
    const __m128i unchanged = _mm_cmpeq_epi8(_mm_subs_epu8(largestChange, threshold), zero);
    const __m128i mixed = _mm_avg_epu8(m, neighbours);
    _mm_storeu_si128(reinterpret_cast<__m128i*>(out + offset),
                     _mm_or_si128(_mm_and_si128(unchanged, m), _mm_andnot_si128(unchanged, mixed)));
  }
}

// Red, green, blue and an unused value of two pixels side by side, in fixed-point numbers with 5 fractional bits.
using TwoPixels = short __attribute__((vector_size(16)));
__m128i ToBytes(TwoPixels a, TwoPixels b) { return _mm_packus_epi16(__m128i(a >> 5), __m128i(b >> 5)); }

struct alignas(16) Cell {
  float light[4];  // red, green, blue, unused; 0 to 255
  void Add(const Cell& other, float fraction) {
    for (int k = 0; k < 4; ++k) light[k] += other.light[k] * fraction;
  }
};

// Blurs the light twice, near and wide, each time along rows and then along columns. Steps that only need their own row
// are done together, so that the threads wait for each other less often.
class Glow {
 public:
  void Make(const uint8_t* from, int width, int height, float strength) {
    w = width / glowBlock;
    h = height / glowBlock;
    for (auto* cells : {&means, &nearRows, &nearBlur, &wideRows, &total}) cells->resize(size_t(w) * size_t(h));
    ParallelFor(h, [&](int y) {
      for (int x = 0; x < w; ++x) At(means, x, y) = Mean(from, width, x, y);
      for (int x = 0; x < w; ++x) At(nearRows, x, y) = Spread(means, x, y, nearGlowStep, 0);
    });
    ParallelFor(h, [&](int y) {
      for (int x = 0; x < w; ++x) At(nearBlur, x, y) = Spread(nearRows, x, y, 0, nearGlowStep);
      for (int x = 0; x < w; ++x) At(wideRows, x, y) = Spread(nearBlur, x, y, wideGlowStep, 0);
    });
    ParallelFor(h, [&](int y) {
      for (int x = 0; x < w; ++x) {
        Cell sum{};
        sum.Add(At(nearBlur, x, y), nearGlow * strength);
        sum.Add(Spread(wideRows, x, y, 0, wideGlowStep), wideGlow * strength);
        At(total, x, y) = sum;
      }
    });
  }

  // Interpolates between the centres of neighbouring blocks, which are `glowBlock` pixels apart.
  void Add(uint8_t* row, int width, int y) const {
    const float blockY = std::clamp((float(y) + 0.5f) / glowBlock - 0.5f, 0.f, float(h - 1));
    const int low = int(blockY), high = std::min(low + 1, h - 1);
    const float fraction = blockY - float(low);
    TwoPixels left = Fixed(0, low, high, fraction);
    for (int x = -1; x < w; ++x) {
      const TwoPixels right = Fixed(std::min(x + 1, w - 1), low, high, fraction);
      // Eight steps lead from centre to centre. The first pixel is half a step from the left one.
      const TwoPixels change = right - left, step = change >> 3, second = {0, 0, 0, 0, 1, 1, 1, 1};
      const TwoPixels start = left + (change >> 4) + step * second;
      for (int i = 0; i < glowBlock; i += 4) {
        const int pixel = x * glowBlock + glowBlock / 2 + i;
        if (pixel < 0 || pixel + 4 > width) continue;
        const TwoPixels these = start + step * short(i), next = start + step * short(i + 2);
        __m128i* const out = reinterpret_cast<__m128i*>(row + pixel * 4);
        _mm_storeu_si128(out, _mm_adds_epu8(_mm_loadu_si128(out), ToBytes(these, next)));
      }
      left = right;
    }
  }

 private:
  using Cells = std::vector<Cell>;
  const Cell& At(const Cells& cells, int x, int y) const { return cells[size_t(y) * size_t(w) + size_t(x)]; }
  Cell& At(Cells& cells, int x, int y) const { return cells[size_t(y) * size_t(w) + size_t(x)]; }

  static Cell Mean(const uint8_t* from, int width, int x, int y) {
    uint32_t sum[3] = {0, 0, 0};
    const __m128i alpha = _mm_set1_epi32(int(0xFF000000));
    for (int j = 0; j < glowBlock; ++j) {
      const uint8_t* p = from + ((y * glowBlock + j) * width + x * glowBlock) * 4;
      const __m128i glowing = _mm_and_si128(_mm_or_si128(Load(p), Load(p + 16)), alpha);
      // Skips pixels that don't glow, which are most of them.
      if (_mm_movemask_epi8(_mm_cmpeq_epi8(glowing, _mm_setzero_si128())) == 0xFFFF) continue;
      for (int i = 0; i < glowBlock; ++i, p += 4)
        for (int k = 0; k < 3; ++k) sum[k] += uint32_t(p[k]) * p[3];
    }
    constexpr float whole = glowBlock * glowBlock * 255;
    return {{float(sum[0]) / whole, float(sum[1]) / whole, float(sum[2]) / whole, 0}};
  }
  Cell Spread(const Cells& from, int x, int y, int dx, int dy) const {
    Cell sum{};
    for (int t = -3; t <= 3; ++t)
      sum.Add(At(from, std::clamp(x + t * dx, 0, w - 1), std::clamp(y + t * dy, 0, h - 1)), glowWeights[std::abs(t)]);
    return sum;
  }
  // The light of a column between two rows of cells, for both pixels.
  TwoPixels Fixed(int x, int low, int high, float fraction) const {
    const __m128 a = _mm_load_ps(At(total, x, low).light), b = _mm_load_ps(At(total, x, high).light);
    const __m128 mixed = _mm_add_ps(a, _mm_mul_ps(_mm_sub_ps(b, a), _mm_set1_ps(fraction)));
    const __m128i whole = _mm_cvtps_epi32(_mm_mul_ps(mixed, _mm_set1_ps(32)));
    return TwoPixels(_mm_packs_epi32(whole, whole));
  }

  int w = 0, h = 0;  // in blocks
  Cells means, nearRows, nearBlur, wideRows, total;
};

}  // namespace

void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow) {
  static Glow glowMap;
  const bool hasGlow = glow > 0 && width >= glowBlock && height >= glowBlock;
  if (hasGlow) glowMap.Make(from, width, height, glow);
  constexpr int bands = 24;
  ParallelFor(bands, [&](int band) {
    for (int y = height * band / bands; y < height * (band + 1) / bands; ++y) {
      SmoothRow(from, to, width, height, y);
      if (hasGlow) glowMap.Add(to + y * width * 4, width, y);
    }
  });
}

}  // namespace engine
