#include "tools/city/Race.h"

using namespace engine;

namespace {

constexpr vec3 up(0, 1, 0);

// Sharp corners become arcs that a car can drive.
std::vector<vec2> RoundCorners(const std::vector<vec2>& path) {
  std::vector<vec2> line{path.front()};
  for (size_t i = 1; i + 1 < path.size(); ++i) {
    const vec2 a = path[i - 1], b = path[i], c = path[i + 1], in = glm::normalize(b - a), out = glm::normalize(c - b);
    if (glm::dot(in, out) > 0.85f) {
      line.push_back(b);
      continue;
    }
    const float radius = std::min({20.f, glm::distance(a, b) * 0.45f, glm::distance(b, c) * 0.45f});
    for (int k = 0; k <= 4; ++k) {
      const float t = float(k) / 4;
      line.push_back(glm::mix(glm::mix(b - in * radius, b, t), glm::mix(b, b + out * radius, t), t));
    }
  }
  line.push_back(path.back());
  return line;
}

// 30 to 60 m apart on the straight, closer in bends.
std::vector<vec2> Space(const std::vector<vec2>& line) {
  std::vector<vec2> points;
  for (size_t i = 0; i + 1 < line.size(); ++i) {
    const float length = glm::distance(line[i], line[i + 1]);
    const int pieces = std::max(1, int(std::round(length / 42)));
    for (int k = 0; k < pieces; ++k) {
      const vec2 p = glm::mix(line[i], line[i + 1], float(k) / float(pieces));
      if (points.empty() || glm::distance(points.back(), p) > 7) points.push_back(p);
    }
  }
  return points;
}

}  // namespace

TrackData LayTrack(const PlanLayout& layout, const TrackPlan& plan) {
  const float y = layout.plan.ground;
  TrackData track;
  track.number = plan.number, track.laps = plan.laps, track.name = plan.name;
  track.start = {plan.start.x, y, plan.start.y}, track.startAngle = plan.start.z;
  track.goal = {plan.goal.x, y, plan.goal.y}, track.goalAngle = plan.goal.z;
  const vec2 goal(plan.goal.x, plan.goal.y),
      ahead(std::sin(glm::radians(plan.goal.z)), std::cos(glm::radians(plan.goal.z)));
  for (const vec2 p : Space(RoundCorners(plan.path))) {
    if (glm::distance(p, {plan.start.x, plan.start.y}) < 20 && track.waypoints.empty()) continue;
    if (glm::dot(p - goal, ahead) > -2 && glm::distance(p, goal) < 60 && track.waypoints.size() > 4) continue;
    track.waypoints.push_back({p.x, y, p.y});
  }
  if (plan.dressed) track.dressing = "city/track_" + std::to_string(plan.number);
  return track;
}

std::vector<Closure> CloseSideStreets(const PlanLayout& layout, const TrackPlan& plan) {
  std::vector<Closure> closures;
  for (size_t i = 1; i + 1 < plan.path.size(); ++i) {
    const vec2 b = plan.path[i], in = glm::normalize(b - plan.path[i - 1]), out = glm::normalize(plan.path[i + 1] - b);
    if (glm::dot(in, out) > 0.5f) continue;
    for (const StreetPiece& p : layout.pieces) {
      if (!p.crossing || b.x < p.x0 || b.x > p.x1 || b.y < p.z0 || b.y > p.z1) continue;
      const vec2 middle((p.x0 + p.x1) / 2, (p.z0 + p.z1) / 2), half((p.x1 - p.x0) / 2, (p.z1 - p.z0) / 2);
      for (const vec2 way : {in, -out}) {
        const vec2 across(std::abs(way.y), std::abs(way.x));
        const vec2 mouth = middle + way * (glm::dot(glm::abs(way), half) + 3.f);
        const float road = glm::dot(across, half);
        float pavement = 0;  // closed from house to house
        for (const auto& [name, kind] : layout.plan.classes)
          if (std::abs(kind.half - road) < 0.1f) pavement = kind.pavement;
        closures.push_back({{mouth.x, layout.plan.ground, mouth.y}, {-way.x, 0, -way.y}, road + pavement});
      }
    }
  }
  return closures;
}

MeshData DressTrack(const TrackData& track, const std::vector<Closure>& closures, const SignAtlas& signs,
                    Solids& solids) {
  CityMesh local;  // everything ends up in one mesh
  Furniture furniture(local, signs);
  MeshBuilder prop, sign, cut, leaf, flat;
  Luck luck(5);
  const float turn = glm::radians(track.startAngle);
  const vec3 f(std::sin(turn), 0, std::cos(turn)), r(f.z, 0, -f.x);
  const vec3 line = track.goal;
  const float half = track.goalHalfWidth;
  const auto at = [&](float x, float y, float z) { return line + r * x + up * y + f * z; };
  const float post = half + 0.9f, height = 7;

  const auto truss = [&](vec3 a, vec3 b, vec3 u, vec3 v, int cells) {
    const vec3 corners[4] = {-u - v, u - v, u + v, v - u};
    prop.colour = HexColour(0x39414d);
    for (const vec3& c : corners) prop.Tube(a + c, b + c, 0.055f, 0.055f, 4);
    for (int i = 0; i < cells; ++i)
      for (int s = 0; s < 4; ++s)
        prop.Tube(glm::mix(a, b, float(i) / float(cells)) + corners[s],
                  glm::mix(a, b, float(i + 1) / float(cells)) + corners[(s + 1) % 4], 0.03f, 0.03f, 3);
  };
  for (const float side : {-1.f, 1.f}) {
    truss(at(side * post, 0, 0), at(side * post, height + 0.9f, 0), r * 0.42f, f * 0.42f, 7);
    solids.boxes.push_back({"GatePost_", "Default", at(side * post, 2, 0), {1.2f, 4, 1.2f}, track.startAngle});
  }
  truss(at(-post, height + 0.45f, 0), at(post, height + 0.45f, 0), up * 0.42f, f * 0.42f, 16);
  for (const float way : {-1.f, 1.f}) {
    const vec3 n = f * way, right = RightOf(n), middle = at(0, height + 0.45f, 0) + n * 0.56f;
    sign.colour = vec3(1);
    furniture.Board(sign, "gate", middle, right * (post - 0.55f), up * 0.92f, n, 0.92f);
    sign.colour = HexColour(0x40e8db);
    furniture.Board(sign, "glow", middle + up * 1.02f + n * 0.03f, right * (post - 0.55f), up * 0.06f, n);
    sign.colour = HexColour(0xff6bb8);
    furniture.Board(sign, "glow", middle - up * 1.02f + n * 0.03f, right * (post - 0.55f), up * 0.06f, n);
    sign.colour = vec3(1);
    for (const float side : {-1.f, 1.f})
      furniture.Board(sign, "board 0", at(side * post, 3, 0) + n * 0.50f, up * 1.9f, -right * 0.42f, n, 0.47f);
  }
  sign.colour = vec3(1);
  furniture.Board(sign, "stripe", at(0, 0.03f, 0), r * half, f * 0.75f, up, 0);

  flat.colour = HexColour(0xf4f4f0);
  const vec3 start = track.start;
  for (int i = 0; i < 8; ++i) {  // grid marks: three strokes before each car
    const vec3 slot = start + r * (i % 2 ? 3.f : -3.f) - f * 6.f * float(i / 2) + up * 0.025f;
    const auto stroke = [&](float x0, float x1, float z0, float z1) {
      flat.Quad(slot + r * x0 + f * z0, slot + r * x1 + f * z0, slot + r * x1 + f * z1, slot + r * x0 + f * z1, up);
    };
    stroke(-1.25f, 1.25f, 2.6f, 2.75f), stroke(-1.25f, -1.10f, 1.5f, 2.6f), stroke(1.10f, 1.25f, 1.5f, 2.6f);
  }

  const auto boards = [&](vec3 from, vec3 along, float length, vec3 n) {
    const vec3 w = RightOf(n) * 1.48f, h = up * 0.46f, d = n * 0.12f;
    for (int i = 0; float(i) * 3.1f < length; ++i) {
      const vec3 board = from + along * (float(i) * 3.1f + 1.5f) + up * 0.67f;
      sign.colour = vec3(1);
      furniture.Board(sign, "board " + std::to_string(i % 3), board, w, h, n, 0.16f);
      prop.colour = HexColour(0x2a303a);
      prop.Quad(board - w - h - d, board + w - h - d, board + w + h - d, board - w + h - d, -n);
      prop.colour = HexColour(0xdfe3e8);
      prop.Quad(board - w + h, board + w + h, board + w + h - d, board - w + h - d, up);
    }
  };
  for (const Closure& c : closures) {
    const vec3 across = RightOf(c.facing);
    boards(c.middle - across * c.half, across, 2 * c.half, c.facing);
    solids.boxes.push_back({"RoadBlocker_",
                            "Default",
                            c.middle - up * 1.4f - c.facing * 0.3f,
                            {2 * c.half, 5.2f, 0.6f},
                            glm::degrees(std::atan2(c.facing.x, c.facing.z))});
  }
  for (const float side : {-1.f, 1.f}) {
    const vec3 n = -r * side, right = RightOf(n);
    boards(at(side * (half + 0.5f), 0, -34), f, 92, n);
    // The near end opens like a funnel: who comes wide out of the last bend is led back.
    const vec3 flared = glm::normalize(r * side - f * 2.2f), inwards = glm::normalize(-r * side * 2.2f - f);
    const vec3 mouth = at(side * (half + 0.5f), 0, -34);
    boards(mouth, flared, 12.4f, inwards);
    solids.boxes.push_back({"Barrier_",
                            "TrafficPassableWall",
                            mouth + flared * 6.2f - inwards * 0.2f - up * 1.4f,
                            {0.5f, 5.2f, 12.8f},
                            glm::degrees(std::atan2(flared.x, flared.z))});
    solids.boxes.push_back(
        {"Barrier_", "TrafficPassableWall", at(side * (half + 0.7f), -1.4f, 12), {0.5f, 5.2f, 92}, track.startAngle});
    for (float z = -10; z < 58; z += 6) {
      cut.colour = vec3(1);
      furniture.Board(cut, luck.Chance(0.5f) ? "crowd 0" : "crowd 1", at(side * (half + 1.5f), 1.59f, z + 3),
                      right * 3.f, up * 0.75f, n, 0);
    }
    const float yaw = std::atan2(n.x, n.z);
    for (float z = -34; z < -10; z += 0.95f)
      for (int row = 0; row < 2; ++row)
        if (luck.Chance(row ? 0.5f : 0.8f))
          furniture.Person(at(side * (half + 1.3f + float(row) * 0.9f + luck.Between(-0.15f, 0.15f)), 0.15f,
                              z + luck.Between(-0.2f, 0.2f)),
                           yaw + luck.Between(-0.4f, 0.4f), luck, true);
    for (float z = -27; z < 50; z += 12) {  // feather flags
      const vec3 foot = at(side * (half + 1), 0.15f, z);
      prop.colour = HexColour(0xe9ecef);
      prop.Tube(foot, foot + up * 4.6f, 0.035f, 0.025f, 4);
      vec3 below = foot + up;
      float width = 0.55f;
      const vec3 colour = HexColour(int(z + 27) / 12 % 2 ? 0xff6bb8 : 0x1fc8be);
      for (int k = 1; k <= 6; ++k) {
        const float t = float(k) / 6, next = 0.80f * std::sqrt(std::max(0.f, 1 - std::pow(t, 3.2f))) + 0.05f;
        const vec3 above = foot + up * Lerp(1.f, 4.6f, t);
        leaf.colour = k % 3 == 0 ? vec3(1) : colour;
        leaf.Quad(below, below + f * width, above + f * next, above, r + up * 0.5f);
        below = above, width = next;
      }
    }
  }
  for (auto& [key, square] : local.squares) prop.Append(square.parts[0][int(Surface::Small)]);
  MeshData mesh;
  AddPart(mesh, prop, "prop"), AddPart(mesh, sign, "sign"), AddPart(mesh, cut, "cut"), AddPart(mesh, leaf, "leaf"),
      AddPart(mesh, flat, "solid");
  return mesh;
}
