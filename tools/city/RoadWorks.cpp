// They dug up everything but the finish.
#include "tools/city/Stunts.h"

using namespace engine;

namespace {

struct Thing {
  const char* name;
  vec3 size;          // metres
  float force;        // with which it flies
  const char* sound;  // below things/
  void (*build)(MeshBuilder& m, const vec3& size);
};

constexpr uint32_t orange = 0xff7a1e, white = 0xf4f4f0, wood = 0xc08a4e, steel = 0x9aa3ad, blue = 0x2f86c9;

void Slab(MeshBuilder& m, uint32_t colour, vec3 low, vec3 high) {
  m.colour = HexColour(colour);
  m.Box(low, high, true);
}

void Cone(MeshBuilder& m, const vec3& size) {
  Slab(m, 0x2a2d33, {-0.28f, 0, -0.28f}, {0.28f, 0.06f, 0.28f});
  const float height = size.y, bands[] = {0.06f, 0.35f, 0.58f, 0.8f, 1};
  for (int i = 0; i < 4; ++i) {
    m.colour = HexColour(i % 2 ? white : orange);
    const auto radius = [](float share) { return Lerp(0.2f, 0.04f, share); };
    m.Tube({0, bands[i] * height, 0}, {0, bands[i + 1] * height, 0}, radius(bands[i]), radius(bands[i + 1]), 8, i == 3);
  }
}

void Barrel(MeshBuilder& m, const vec3& size) {
  for (int i = 0; i < 5; ++i) {
    m.colour = HexColour(i % 2 ? white : orange);
    m.Tube({0, size.y * float(i) / 5, 0}, {0, size.y * float(i + 1) / 5, 0}, 0.34f, 0.34f, 10, i == 4);
  }
}

// Red and white boards on two feet, with a lamp.
void Barrier(MeshBuilder& m, const vec3& size) {
  const float half = size.x / 2;
  for (const float x : {-half + 0.2f, half - 0.2f}) {
    Slab(m, 0x2a2d33, {x - 0.08f, 0, -0.35f}, {x + 0.08f, 0.1f, 0.35f});
    Slab(m, steel, {x - 0.04f, 0, -0.04f}, {x + 0.04f, size.y, 0.04f});
    m.colour = HexColour(0xffc21f);
    m.Tube({x, size.y, 0}, {x, size.y + 0.2f, 0}, 0.09f, 0.09f, 7, true);
  }
  for (const float y : {0.45f, 0.85f})
    for (int i = 0; i < 6; ++i) {
      const float x = -half + size.x * float(i) / 6;
      Slab(m, i % 2 ? white : 0xe8404a, {x, y, -0.08f}, {x + size.x / 6, y + 0.24f, -0.04f});
    }
}

void Crate(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  Slab(m, 0xa87440, {-h + 0.05f, 0.05f, -h + 0.05f}, {h - 0.05f, size.y - 0.05f, h - 0.05f});
  for (const float y : {0.f, size.y - 0.14f}) Slab(m, wood, {-h, y, -h}, {h, y + 0.14f, h});
  for (const float x : {-h, h - 0.14f})
    for (const float z : {-h, h - 0.14f}) Slab(m, wood, {x, 0, z}, {x + 0.14f, size.y, z + 0.14f});
}

// Everybody on a site knows this small blue house.
void Toilet(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  Slab(m, blue, {-h, 0, -h}, {h, size.y - 0.2f, h});
  Slab(m, white, {-h - 0.06f, size.y - 0.2f, -h - 0.06f}, {h + 0.06f, size.y, h + 0.06f});
  Slab(m, 0x5fb0e6, {-h + 0.14f, 0.1f, -h - 0.03f}, {h - 0.14f, size.y - 0.4f, -h});
  Slab(m, white, {-0.2f, 1.45f, -h - 0.05f}, {0.2f, 1.75f, -h - 0.03f});
  Slab(m, 0x22262e, {h - 0.3f, 1, -h - 0.07f}, {h - 0.2f, 1.15f, -h - 0.03f});
}

void Sacks(MeshBuilder& m, const vec3& size) {
  for (int row = 0; row < 3; ++row)
    for (int i = 0; i < 3 - row; ++i) {
      const float x = (float(i) - float(2 - row) / 2) * 0.62f, y = float(row) * size.y / 3;
      Slab(m, (row + i) % 2 ? 0xd9c39a : 0xc9b082, {x - 0.29f, y, -0.4f}, {x + 0.29f, y + size.y / 3 - 0.02f, 0.4f});
    }
}

void Pipe(MeshBuilder& m, const vec3& size) {
  m.colour = HexColour(0xb9bec6);
  m.Tube({-size.x / 2, 0.45f, 0}, {size.x / 2, 0.45f, 0}, 0.45f, 0.45f, 10, true, true);
  m.colour = HexColour(0x2a2d33);
  for (const float side : {-1.f, 1.f})
    m.Tube({side * size.x / 2, 0.45f, 0}, {side * (size.x / 2 + 0.01f), 0.45f, 0}, 0.36f, 0.36f, 10, true, true);
}

const Thing cone{"cone", {0.56f, 0.85f, 0.56f}, 0.30f, "hollow", Cone},
    barrel{"barrel", {0.7f, 1.1f, 0.7f}, 0.30f, "hollow", Barrel},
    barrier{"barrier", {2.4f, 1.1f, 0.7f}, 0.32f, "wood", Barrier},
    crate{"crate", {1.1f, 1.1f, 1.1f}, 0.34f, "wood", Crate},
    toilet{"toilet", {1.2f, 2.4f, 1.2f}, 0.36f, "hollow", Toilet},
    sacks{"sacks", {1.9f, 0.9f, 0.8f}, 0.28f, "soft", Sacks}, pipes{"pipe", {3, 0.9f, 0.9f}, 0.34f, "metal", Pipe};

}  // namespace

void Stunts::RoadWorks() {
  Luck luck(uint32_t(course.track.number) + 40);
  for (const Thing* thing : {&cone, &barrel, &barrier, &crate, &toilet, &sacks, &pipes}) {
    MeshBuilder m;
    thing->build(m, thing->size);
    MeshData mesh;
    AddPart(mesh, m, "prop");
    objects.Level(std::string("city/works_") + thing->name, mesh);
  }
  const auto put = [&](const Thing& thing, vec3 place, float angle, float lift = 0) {
    const vec3 size = thing.size;
    Json with{{"RigidBody", {{"useGravity", false}, {"inertiaSize", Objects::Numbers(size)}}},
              {"BoxCollider", {{"isTrigger", true}, {"size", Objects::Numbers(size)}, {"centre", {0, size.y / 2, 0}}}},
              {"ConstantForce", Json::object()},
              {"SoundSource", {{"clip", std::string("things/") + thing.sound}, {"far", 60}}},
              {"ThisGoesFlyingWhenHit", {{"explosiveForce", thing.force}}},
              {"MeshRenderer", {{"levels", {{{"mesh", std::string("city/works_") + thing.name}, {"until", 260}}}}}}};
    children.push_back(Placed(fmt::format("Works_{}", children.size()), place + up * lift, angle, std::move(with)));
  };

  // One site after the other, each right across the road: there is no way round.
  const std::vector<vec3>& line = course.line;
  constexpr size_t first = 48, last = 30, apart = 26;  // metres after the start, before the goal, between sites
  int site = 0;
  for (size_t i = first; i + last < line.size(); i += apart, ++site) {
    const vec3 ahead = glm::normalize(line[i + 2] - line[i - 2]), right = RightOf(-ahead);
    const float angle = glm::degrees(std::atan2(ahead.x, ahead.z)), half = 5;
    const auto at = [&](float x, float z) { return line[i] + right * x + ahead * z; };
    switch (site % 7) {
      case 0:  // an arrow of cones
        for (int k = -4; k <= 4; ++k) put(cone, at(float(k) * 1.15f, -std::abs(float(k)) * 1.1f), 0);
        break;
      case 1:
        for (const float x : {-3.9f, -1.3f, 1.3f, 3.9f}) put(barrier, at(x, 0), angle + luck.Between(-8.f, 8.f));
        break;
      case 2:  // a wall of crates, three high
        for (int row = 0; row < 3; ++row)
          for (int k = 0; k < 4 - row; ++k)
            put(crate, at((float(k) - float(3 - row) / 2) * 1.2f, 0), angle, float(row) * 1.1f);
        for (const float x : {-half, -3.6f, 3.6f, half}) put(barrel, at(x, 0), 0);
        break;
      case 3:
        for (const float x : {-3.2f, 0.f, 3.2f})
          put(pipes, at(x, luck.Between(-0.8f, 0.8f)), angle + luck.Between(-9.f, 9.f));
        break;
      case 4:
        for (int k = -3; k <= 3; ++k) put(barrel, at(float(k) * 1.5f, k % 2 ? 1.4f : 0), 0);
        break;
      case 5:  // somebody may be in one of them
        for (const float x : {-4.2f, -1.4f, 1.4f, 4.2f}) put(toilet, at(x, 0), angle + luck.Between(-12.f, 12.f));
        break;
      default:
        for (const float x : {-4.2f, -2.1f, 0.f, 2.1f, 4.2f}) put(sacks, at(x, luck.Between(-0.6f, 0.6f)), angle);
    }
  }
}
