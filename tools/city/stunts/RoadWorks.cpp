// Obstacle courses: one construction site after the other, up to the finish. Also the cones in the bends of races.
#include "tools/city/stunts/Obstacles.h"
#include "tools/city/stunts/Stunts.h"

using namespace engine;

static_assert(Course::spacing == 1, "here points of the course's line are counted as metres");

void Stunts::PlaceObstacle(const Obstacle& obstacle, vec3 position, float angle, float lift) {
  const std::string name = std::string("city/works_") + obstacle.name;
  MeshBuilder m;
  obstacle.build(m, obstacle.size);
  MeshData mesh;
  AddPart(mesh, m, "prop");
  objects.Level(name, mesh);
  const vec3 size = obstacle.size;
  Json with{{"RigidBody", {{"useGravity", false}, {"inertiaSize", Objects::Numbers(size)}}},
            {"BoxCollider", {{"isTrigger", true}, {"size", Objects::Numbers(size)}, {"centre", {0, size.y / 2, 0}}}},
            {"ConstantForce", Json::object()},
            {"SoundSource", {{"clip", std::string("things/") + obstacle.sound}, {"far", 60}}},
            {"ThisGoesFlyingWhenHit", {{"explosiveForce", obstacle.force}}},
            {"MeshRenderer", {{"levels", {{{"mesh", name}, {"until", 260}}}}}}};
  children.push_back(Placed(fmt::format("Works_{}", children.size()), position + up * lift, angle, std::move(with)));
}

// Cones along the outer kerb of each bend, where they are hit by cars that go wide.
void Stunts::Cones() {
  constexpr float minCurvature = 1 / 30.f;  // radians per metre
  constexpr float fromKerb = 1.4f;          // metres
  constexpr size_t spacing = 5;             // metres between cones
  constexpr size_t clearZone = 40;          // metres without cones at the start and the finish
  const std::vector<vec3>& line = course.line;
  for (size_t i = clearZone; i + clearZone < line.size(); i += spacing) {
    const float turn = course.CurvatureAt(i), half = course.HalfWidth(i);
    if (std::abs(turn) < minCurvature || half == 0) continue;
    const vec3 right = RightVector(glm::normalize(line[i + 2] - line[i - 2]));
    PlaceObstacle(ObstaclesOf(-1).small, line[i] + right * ((turn > 0 ? -1.f : 1.f) * (half - fromKerb)), 0);
  }
}

void Stunts::RoadWorks() {
  SeededRandom rng(uint32_t(course.track.number) + 40);
  const ObstacleSet& obstacles = ObstaclesOf(course.track.number);
  const auto put = [this](const Obstacle& obstacle, vec3 position, float angle, float lift = 0) {
    PlaceObstacle(obstacle, position, angle, lift);
  };

  // Each site blocks a whole street. Only avenues and boulevards have room to drive around it.
  const std::vector<vec3>& line = course.line;
  constexpr size_t first = 48;    // metres from the start to the first site
  constexpr size_t last = 30;     // metres from the last site to the finish, at least
  constexpr size_t spacing = 26;  // metres between sites
  constexpr float half = 5;       // metres; half the width of a site
  int site = 0;
  for (size_t i = first; i + last < line.size(); i += spacing, ++site) {
    const vec3 ahead = glm::normalize(line[i + 2] - line[i - 2]), right = RightVector(ahead);
    const float angle = glm::degrees(std::atan2(ahead.x, ahead.z));
    const auto at = [&](float x, float z) { return line[i] + right * x + ahead * z; };
    // Seven patterns: `default` is the last of them.
    switch (site % 7) {
      case 0:  // an arrow
        for (int k = -4; k <= 4; ++k) put(obstacles.small, at(float(k) * 1.15f, -std::abs(float(k)) * 1.1f), 0);
        break;
      case 1:
        for (const float x : {-3.9f, -1.3f, 1.3f, 3.9f}) put(obstacles.wide, at(x, 0), angle + rng.Between(-8.f, 8.f));
        break;
      case 2:  // a wall, three high
        for (int row = 0; row < 3; ++row)
          for (int k = 0; k < 4 - row; ++k)
            put(obstacles.stacked, at((float(k) - float(3 - row) / 2) * 1.2f, 0), angle, float(row) * 1.1f);
        for (const float x : {-half, -3.6f, 3.6f, half}) put(obstacles.round, at(x, 0), 0);
        break;
      case 3:
        for (const float x : {-3.2f, 0.f, 3.2f})
          put(obstacles.lengthwise, at(x, rng.Between(-0.8f, 0.8f)), angle + rng.Between(-9.f, 9.f));
        break;
      case 4:
        for (int k = -3; k <= 3; ++k) put(obstacles.round, at(float(k) * 1.5f, k % 2 ? 1.4f : 0), 0);
        break;
      case 5:  // a row of tall things
        for (const float x : {-4.2f, -1.4f, 1.4f, 4.2f})
          put(obstacles.tall, at(x, 0), angle + rng.Between(-12.f, 12.f));
        break;
      default:
        for (const float x : {-4.2f, -2.1f, 0.f, 2.1f, 4.2f})
          put(obstacles.low, at(x, rng.Between(-0.6f, 0.6f)), angle);
    }
  }
}
