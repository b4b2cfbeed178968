#include "tools/cars/Body.h"

// Extras of a single car, which shares its body with others: wings, scoops, lamps, pipes. They are placed along the
// lines of the body, so all of them fit every body.

using namespace engine;

namespace {

constexpr int dull = 60, paintGloss = 160, shiny = 200;  // from 0 to 255
const vec3 carbon = HexColour(0x17191e), chrome = HexColour(0xb4b8c0), lamp = HexColour(0xf6f2e2);

class ExtrasMaker {
 public:
  ExtrasMaker(const Shape& body, int detail)
      : s(body), fine(detail == 0), steps(std::array{12, 6, 2}[size_t(detail)]) {}

  void Lip();
  void Wing(float height, float width, float chord);  // in metres; the width is a fraction of the body's
  void Fin();
  void Scoop();
  void Lamps();
  void Rails();
  void Pipes();

  MeshBuilder mesh;

 private:
  // Gives this look to everything that `work` adds.
  template <typename Work>
  void As(Fittings::Look look, vec3 colour, int gloss, const Work& work) {
    const size_t from = mesh.vertices.size();
    mesh.colour = look == Fittings::Look::Painted ? vec3(1) : colour;
    mesh.data[0] = uint8_t(gloss);
    work();
    Atlas::SetLook(mesh, from, look);
  }
  // Returns the z of the rear end of the upper surface: the tail, or the rear edge of the roof.
  float Edge() const {
    constexpr float step = 0.02f, steep = 0.45f;
    float z = s.data.back + 0.04f;
    while (z < 0 && s.top(z + 0.08f) - s.top(z) > steep * 0.08f) z += step;
    return z;
  }
  vec2 Roof() const {  // its front edge, behind the windscreen, and its rear edge
    float high = 0;
    for (float z = -1.5f; z < 1.5f; z += 0.05f) high = std::max(high, s.top(z) - 0.06f);
    vec2 ends(1.5f, -1.5f);
    while (ends.x > 0 && s.top(ends.x) < high) ends.x -= 0.02f;
    while (ends.y < 0 && s.top(ends.y) < high) ends.y += 0.02f;
    return ends;
  }
  vec3 SurfacePoint(float side, float z) const {  // a point on the upper surface; `side`: −1 to 1 across
    return {side * s.railWidth(z), s.top(z) - s.railDrop(z) * side * side, z};
  }

  const Shape& s;
  const bool fine;
  const int steps;
};

// A lip spoiler at the end of the boot lid or the roof.
void ExtrasMaker::Lip() {
  As(Fittings::Look::Painted, vec3(1), paintGloss, [&] {
    const float z = Edge();
    std::vector<vec3> front, back, below;
    for (int i = 0; i <= steps; ++i) {
      const float t = float(i) / float(steps) * 2 - 1;
      const vec3 p = SurfacePoint(t * 0.96f, z + 0.03f * t * t);
      front.push_back(p + vec3(0, 0.004f, 0.17f));
      back.push_back(p + vec3(0, 0.075f, -0.07f));
      below.push_back(p + vec3(0, 0.01f, -0.03f));
    }
    bodywork::Ribbon(mesh, front, back, {0, 1, 0});
    bodywork::Ribbon(mesh, back, below, {0, -0.3f, -1});
  });
}

void ExtrasMaker::Wing(float height, float width, float chord) {
  const float z = std::max(Edge(), s.data.back + 0.12f), half = s.waistWidth(z) * width, deck = s.top(z);
  As(Fittings::Look::Fixed, carbon, dull, [&] {
    std::vector<vec3> front, back, lowFront, lowBack;
    for (int i = 0; i <= steps; ++i) {
      const float t = float(i) / float(steps) * 2 - 1;
      const vec3 p(t * half, deck + height - 0.03f * t * t, z - 0.02f + 0.05f * t * t);
      front.push_back(p + vec3(0, 0, chord / 2));
      back.push_back(p + vec3(0, chord * 0.14f, -chord / 2));
      lowFront.push_back(front.back() - vec3(0, 0.016f, 0));
      lowBack.push_back(back.back() - vec3(0, 0.024f, 0));
    }
    bodywork::Ribbon(mesh, front, back, {0, 1, 0});
    bodywork::Ribbon(mesh, lowFront, lowBack, {0, -1, 0});
    bodywork::Ribbon(mesh, back, lowBack, {0, 0, -1});
    bodywork::Ribbon(mesh, front, lowFront, {0, 0, 1});
    for (const float side : {-0.55f, 0.55f})
      mesh.Box({side * half - 0.013f, deck - 0.06f, z - 0.06f},
               {side * half + 0.013f, deck + height - 0.01f, z + 0.05f});
  });
  As(Fittings::Look::Painted, vec3(1), paintGloss, [&] {
    for (const float side : {-half, half})
      mesh.Box({side - 0.009f, deck + height - 0.12f, z - chord * 0.66f},
               {side + 0.009f, deck + height + 0.06f, z + chord * 0.62f}, true);
  });
}

// A vertical fin along the middle, as on cars that are built for top speed.
void ExtrasMaker::Fin() {
  As(Fittings::Look::Painted, vec3(1), paintGloss, [&] {
    const float back = Edge(), front = back + 1.05f;
    for (const float side : {-0.011f, 0.011f})
      for (int i = 0; i < steps; ++i) {
        const auto at = [&](int k, bool top) {
          const float t = float(k) / float(steps), z = Lerp(front, back, t);
          return vec3(side, s.top(z) - 0.01f + (top ? 0.24f * glm::smoothstep(0.f, 1.f, t) : 0), z);
        };
        mesh.Quad(at(i, false), at(i + 1, false), at(i + 1, true), at(i, true), {side, 0, 0});
      }
    const float high = s.top(back);
    mesh.Box({-0.011f, high - 0.01f, back - 0.01f}, {0.011f, high + 0.23f, back});
  });
}

// An air intake for a big engine, on the hood in front of the windscreen.
void ExtrasMaker::Scoop() {
  const float z = s.data.axles.x - 0.28f, low = s.top(z + 0.26f) - 0.03f, high = s.top(z) + 0.085f;
  As(Fittings::Look::Painted, vec3(1), paintGloss, [&] {
    const vec3 a(-0.24f, high, z + 0.24f), b(0.24f, high, z + 0.24f), c(0.19f, s.top(z - 0.34f) + 0.005f, z - 0.34f),
        d(-0.19f, c.y, c.z), down(0, high - low, 0);
    mesh.Quad(a, b, c, d, {0, 1, 0});
    mesh.Quad(a, d, d - vec3(0.03f, 0.03f, 0), a - down - vec3(0.04f, 0, 0), {-1, 0.3f, 0});
    mesh.Quad(b, c, c + vec3(0.03f, -0.03f, 0), b - down + vec3(0.04f, 0, 0), {1, 0.3f, 0});
  });
  As(Fittings::Look::Fixed, HexColour(0x050506), 0, [&] {
    mesh.Quad({-0.27f, low, z + 0.235f}, {0.27f, low, z + 0.235f}, {0.23f, high - 0.012f, z + 0.235f},
              {-0.23f, high - 0.012f, z + 0.235f}, {0, 0, 1});
  });
}

// Four round lamps over the windscreen.
void ExtrasMaker::Lamps() {
  const float z = Roof().x - 0.06f, y = s.top(z) + 0.085f, half = s.railWidth(z) * 0.72f;
  const int sides = fine ? 14 : 6;
  As(Fittings::Look::Fixed, carbon, dull, [&] {
    mesh.Tube({-half - 0.08f, y - 0.075f, z}, {half + 0.08f, y - 0.075f, z}, 0.016f, 0.016f, fine ? 8 : 4, true, true);
    for (int i = 0; i < 4; ++i) {
      const float x = Lerp(-half, half, float(i) / 3);
      mesh.Tube({x, y, z - 0.07f}, {x, y, z + 0.03f}, 0.045f, 0.082f, sides);
    }
  });
  As(Fittings::Look::Fixed, lamp, shiny, [&] {
    for (int i = 0; i < 4; ++i) {
      const float x = Lerp(-half, half, float(i) / 3);
      mesh.Tube({x, y, z + 0.015f}, {x, y, z + 0.024f}, 0.074f, 0.070f, sides, true);
    }
  });
}

void ExtrasMaker::Rails() {
  As(Fittings::Look::Fixed, chrome, shiny, [&] {
    const vec2 roof = Roof();
    for (const float side : {-0.86f, 0.86f})
      for (int i = 0; i < steps; ++i) {
        const auto at = [&](int k) {
          const float t = float(k) / float(steps), ends = std::min(t, 1 - t) < 0.01f ? 0.f : 0.055f;
          return SurfacePoint(side, Lerp(roof.x - 0.12f, roof.y + 0.08f, t)) + vec3(0, ends, 0);
        };
        mesh.Tube(at(i), at(i + 1), 0.017f, 0.017f, fine ? 8 : 4);
      }
  });
}

// Exhaust pipes along the sills, from the front wheels to the rear ones.
void ExtrasMaker::Pipes() {
  As(Fittings::Look::Fixed, chrome, shiny, [&] {
    const float front = s.data.axles.x - s.data.archRadius - 0.1f, back = s.data.axles.y + s.data.archRadius + 0.16f;
    for (const float side : {-1.f, 1.f}) {
      const float y = s.sill(0) + 0.045f, x = side * (s.HalfWidth(0, y + 0.02f) + 0.028f);
      mesh.Tube({x, y, front}, {x, y, back}, 0.042f, 0.046f, fine ? 12 : 5, false, true);
      mesh.Tube({x, y, back + 0.02f}, {x + side * 0.05f, y, back - 0.07f}, 0.046f, 0.050f, fine ? 12 : 5);
    }
  });
}

}  // namespace

MeshData Body::Extras(int detail, const std::vector<std::string>& which) const {
  ExtrasMaker car(shape, detail);
  const std::map<std::string_view, std::function<void()>> extras{{"lip", [&] { car.Lip(); }},
                                                                 {"wing", [&] { car.Wing(0.24f, 0.92f, 0.26f); }},
                                                                 {"high wing", [&] { car.Wing(0.40f, 0.98f, 0.32f); }},
                                                                 {"low wing", [&] { car.Wing(0.13f, 0.86f, 0.20f); }},
                                                                 {"fin", [&] { car.Fin(); }},
                                                                 {"scoop", [&] { car.Scoop(); }},
                                                                 {"lamps", [&] { car.Lamps(); }},
                                                                 {"rails", [&] { car.Rails(); }},
                                                                 {"pipes", [&] { car.Pipes(); }}};
  for (const std::string& extra : which) {
    const auto found = extras.find(extra);
    if (found == extras.end()) throw std::runtime_error("nobody knows how to fit a " + extra);
    found->second();
  }
  MeshData mesh;
  AddPart(mesh, car.mesh, MaterialOf(detail));
  return mesh;
}
