#include "tools/art/Painter.h"

#include <algorithm>
#include <sstream>

using namespace engine;

namespace {

constexpr int curveSteps = 24, linesPerPixel = 5;

// Which fraction of each pixel a shape covers, within a rectangle of the picture.
struct Coverage {
  int left, top, width, height;
  std::vector<float> fraction;
  float* Row(int y) { return fraction.data() + size_t(y) * size_t(width); }
};

void AddSpan(float* row, int width, float from, float to, float weight) {
  from = std::clamp(from, 0.f, float(width));
  to = std::clamp(to, 0.f, float(width));
  for (int x = int(from); x < width && float(x) < to; ++x)
    row[x] += weight * (std::min(to, float(x + 1)) - std::max(from, float(x)));
}

// Rasterises outlines with several scan lines per pixel row. Each line is filled from every odd crossing to the next.
Coverage Rasterise(const std::vector<Outline>& outlines, ivec2 size, float margin) {
  vec2 low(1e9f), high(-1e9f);
  for (const Outline& outline : outlines)
    for (const vec2 p : outline) {
      low = glm::min(low, p);
      high = glm::max(high, p);
    }
  const ivec2 from = glm::clamp(ivec2(glm::floor(low - margin)), ivec2(0), size);
  const ivec2 to = glm::clamp(ivec2(glm::ceil(high + margin)), from, size);
  Coverage coverage{from.x, from.y, to.x - from.x, to.y - from.y, {}};
  coverage.fraction.resize(size_t(coverage.width) * size_t(coverage.height));
  std::vector<float> crossings;
  for (int line = 0; line < coverage.height * linesPerPixel; ++line) {
    const float y = float(coverage.top) + (float(line) + 0.5f) / linesPerPixel;
    crossings.clear();
    for (const Outline& outline : outlines)
      for (size_t i = 0; i < outline.size(); ++i) {
        const vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
        if ((a.y <= y) != (b.y <= y))
          crossings.push_back(a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y) - float(coverage.left));
      }
    std::sort(crossings.begin(), crossings.end());
    for (size_t i = 0; i + 1 < crossings.size(); i += 2)
      AddSpan(coverage.Row(line / linesPerPixel), coverage.width, crossings[i], crossings[i + 1], 1.f / linesPerPixel);
  }
  return coverage;
}

// Three passes of a box blur look almost like a Gaussian blur.
void Blur(Coverage& coverage, int radius) {
  const auto pass = [&](int count, int length, size_t pixelStride, size_t lineStride) {
    std::vector<float> line(size_t(length) + size_t(radius) * 2 + 1);
    for (int i = 0; i < count; ++i) {
      float* start = coverage.fraction.data() + size_t(i) * lineStride;
      std::fill(line.begin(), line.end(), 0.f);
      for (int k = 0; k < length; ++k) line[k + radius] = start[size_t(k) * pixelStride];
      float sum = 0;
      for (int k = 0; k < radius * 2; ++k) sum += line[k];
      for (int k = 0; k < length; ++k) {
        sum += line[k + radius * 2];
        start[size_t(k) * pixelStride] = sum / float(radius * 2 + 1);
        sum -= line[k];
      }
    }
  };
  for (int i = 0; i < 3; ++i) {
    pass(coverage.height, coverage.width, 1, size_t(coverage.width));
    pass(coverage.width, coverage.height, size_t(coverage.width), 1);
  }
}

// The colour at a fraction of the height: 0 at the top, 1 at the bottom. The stops must be in order.
Colour At(const Paint& paint, float fraction) {
  const auto& stops = paint.stops;
  for (size_t i = 1; i < stops.size(); ++i)
    if (fraction <= stops[i].first) {
      const float t = Clamp01((fraction - stops[i - 1].first) / std::max(1e-6f, stops[i].first - stops[i - 1].first));
      return Lerp(stops[i - 1].second, stops[i].second, t);
    }
  return stops.back().second;
}

}  // namespace

std::vector<Outline> ParsePath(const std::string& text) {
  std::vector<Outline> outlines;
  std::istringstream in(text);
  char command = 'M';
  const auto read = [&] {
    vec2 p;
    if (!(in >> p.x >> p.y)) throw std::runtime_error("a path ends too early: " + text);
    return p;
  };
  while (in >> std::ws && in.peek() != EOF) {
    if (std::isalpha(in.peek()) && in >> command && command == 'Z') continue;
    if (command == 'M') {
      outlines.push_back({read()});
      command = 'L';
      continue;
    }
    if (outlines.empty()) throw std::runtime_error("a path begins with M: " + text);
    Outline& outline = outlines.back();
    const vec2 a = outline.back();
    if (command == 'L') {
      outline.push_back(read());
    } else if (command == 'Q' || command == 'C') {
      vec2 b = read(), c = command == 'C' ? read() : b;
      const vec2 d = read();
      if (command == 'Q') {
        b = a + (b - a) * (2 / 3.f);
        c = d + (c - d) * (2 / 3.f);
      }
      for (int i = 1; i <= curveSteps; ++i) {
        const float t = float(i) / curveSteps, s = 1 - t;
        outline.push_back(a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t));
      }
    } else {
      throw std::runtime_error(std::string("unknown in a path: ") + command);
    }
  }
  return outlines;
}

void Painter::Fill(const std::vector<Outline>& outlines, const Paint& paint) {
  float top = 1e9f, bottom = -1e9f;
  for (const Outline& outline : outlines)
    for (const vec2 p : outline) {
      top = std::min(top, p.y);
      bottom = std::max(bottom, p.y);
    }
  Coverage coverage = Rasterise(outlines, {picture.width, picture.height}, paint.soft * 2);
  if (!coverage.width || !coverage.height) return;
  if (paint.soft > 0) Blur(coverage, std::max(1, int(paint.soft / 2)));
  for (int y = 0; y < coverage.height; ++y) {
    const Colour colour = At(paint, (float(coverage.top + y) + 0.5f - top) / std::max(1.f, bottom - top));
    for (int x = 0; x < coverage.width; ++x) {
      const float alpha = std::min(1.f, coverage.Row(y)[x]) * colour.a;
      if (alpha <= 0) continue;
      uint8_t* pixel = picture.At(coverage.left + x, coverage.top + y);
      const float alphaBelow = float(pixel[3]) / 255 * (1 - alpha), totalAlpha = alpha + alphaBelow;
      const float channels[] = {colour.r, colour.g, colour.b};
      for (int i = 0; i < 3; ++i)
        pixel[i] = uint8_t((channels[i] * 255 * alpha + float(pixel[i]) * alphaBelow) / totalAlpha + 0.5f);
      pixel[3] = uint8_t(totalAlpha * 255 + 0.5f);
    }
  }
}
