#pragma once
#include "tools/cars/Atlas.h"

// Photographs a car for lists and cards: from the front and a little above, on nothing but its own shadow.
class Thumbnail {
 public:
  struct Look {
    const engine::Picture &skin, &surface;  // with the pattern's shares, if it has one
    engine::vec3 colours[3];
  };
  static constexpr int width = 512, height = 288;
  explicit Thumbnail(const engine::Bounds& subject);  // the camera moves until this fills the picture

  void Draw(const engine::MeshData& mesh, const engine::mat4& place, const Look& look);
  engine::Picture Develop() const;

 private:
  static constexpr int fine = 3;  // samples across a pixel
  struct Sample {
    float depth = INFINITY;
    engine::vec3 shown{0};
  };
  engine::vec3 Shade(engine::vec3 place, engine::vec3 normal, engine::vec3 colour, float gloss, float glow) const;
  float Shadow(engine::vec2 sample) const;

  engine::Bounds subject;
  engine::vec3 eye;
  engine::mat4 view;  // world to samples
  std::vector<Sample> samples = std::vector<Sample>(size_t(width * fine) * size_t(height * fine));
};
