#include "tools/city/Ball.h"

#include "engine/assets/MeshBuilder.h"

using namespace engine;

namespace {

constexpr float radius = 1.5f;  // metres; the template's collider has the same
constexpr int panels = 8, slices = 24, rings = 12;

vec3 OnSphere(int slice, int ring) {
  const float around = 2 * pi * float(slice) / slices, down = pi * float(ring) / rings;
  return radius * vec3(std::sin(down) * std::sin(around), std::cos(down), std::sin(down) * std::cos(around));
}

}  // namespace

// A beach ball: coloured panels between white ones, and white caps.
void PlaceBall(const Objects& objects, const vec3& ground, Json& scene) {
  constexpr uint32_t colours[panels] = {0xff4fa3, 0xf4f4f0, 0x28d7f0, 0xf4f4f0, 0xffc21f, 0xf4f4f0, 0x41e29a, 0xf4f4f0};
  MeshBuilder ball;
  for (int slice = 0; slice < slices; ++slice)
    for (int ring = 0; ring < rings; ++ring) {
      const bool cap = ring == 0 || ring == rings - 1;
      ball.colour = HexColour(cap ? 0xf4f4f0 : colours[slice * panels / slices]);
      const vec3 a = OnSphere(slice, ring), b = OnSphere(slice + 1, ring), c = OnSphere(slice + 1, ring + 1),
                 d = OnSphere(slice, ring + 1);
      if (ring > 0) ball.Triangle(a, b, c, a + b + c);
      if (ring < rings - 1) ball.Triangle(a, c, d, a + c + d);
    }
  MeshData mesh;
  AddPart(mesh, ball, "prop");
  objects.Level("ball", mesh);
  scene.push_back(
      {{"name", "BallSpawnPoint"}, {"tag", ballTag}, {"position", Objects::Numbers(ground + vec3(0, radius, 0))}});
}
