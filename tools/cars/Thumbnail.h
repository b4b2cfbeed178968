#pragma once
#include "tools/cars/Atlas.h"

// Renders a car for lists and cards: from the front and slightly above, on a transparent background with its shadow.
class Thumbnail {
 public:
  struct Look {
    const engine::Picture &skin, &surface;  // `surface` includes the fractions of the pattern, if there is one
    engine::vec3 colours[3];
  };
  static constexpr int width = 512, height = 288;
  explicit Thumbnail(const engine::Bounds& subject);  // zooms in until this fills the picture

  void Draw(const engine::MeshData& mesh, const engine::mat4& place, const Look& look);
  engine::Picture Develop() const;

 private:
  static constexpr int oversampling = 3;  // samples per pixel in each direction
  struct Sample {
    float depth = INFINITY;
    engine::vec3 shown{0};
  };
  engine::vec3 Shade(engine::vec3 position, engine::vec3 normal, engine::vec3 colour, float gloss, float glow) const;
  float Shadow(engine::vec2 sample) const;

  engine::Bounds subject;
  engine::vec3 eye;
  engine::mat4 view;  // world to samples
  std::vector<Sample> samples = std::vector<Sample>(size_t(width * oversampling) * size_t(height * oversampling));
};
