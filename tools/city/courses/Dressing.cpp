#include "tools/city/courses/Dressing.h"

#include "tools/city/CityMesh.h"
#include "tools/city/Motion.h"
#include "tools/city/courses/Mascots.h"

using namespace engine;

namespace {

constexpr float postsFromKerb = 0.9f;  // metres from the kerb to the posts

constexpr float wallHeight = 1.2f;    // metres; height of the colliders that stop cars behind the boards
constexpr float toHouseCorners = 8;   // metres from the pavement to the corners of houses, which may be set back
constexpr float boardSpacing = 3.1f;  // metres; each board is 2.96 wide
constexpr float closedDepth = 2 * boardSpacing;  // leaves no room for a car between the boards and the houses behind
constexpr uint32_t flagColours[] = {0x1fc8be, 0xff6bb8};

}  // namespace

vec3 Dressing::Line::At(float x, float y, float z) const { return middle + right * x + up * y + ahead * z; }

Dressing::Line Dressing::Across(vec3 middle, float angle, float half) {
  const float turn = glm::radians(angle);
  const vec3 ahead(std::sin(turn), 0, std::cos(turn));
  return {middle, ahead, {ahead.z, 0, -ahead.x}, angle, half};
}

vec3 Dressing::StartLine(const TrackData& track) {
  return Across(track.start, track.startAngle, 0).At(0, 0, Course::gateDistance);
}

std::vector<MeshData> Dressing::Build(const TrackData& track, const std::vector<Closure>& closures,
                                      const std::vector<Closure>& onlookers, bool rivals) {
  const Line start = Across(StartLine(track), track.startAngle, track.startHalfWidth),
             goal = Across(track.goal, track.goalAngle, track.goalHalfWidth);
  std::vector<MeshData> places;
  Gate(start);
  Grid(track, rivals);
  if (HasFinishGate(track)) {
    Sides(Across(track.start, track.startAngle, track.startHalfWidth), {}, {});
    places.push_back(Take());
    Gate(goal);
  }
  Sides(goal, track.waypoints, closures);
  places.push_back(Take());
  constexpr float behindBoards = 0.7f;  // metres to the spectators: in front of the panes of bus stops, and of houses
  for (const Closure& c : closures) {
    const vec3 across = ViewerRight(c.facing), fromCorner = glm::normalize(c.middle - c.corner);
    const float toCorner = glm::distance(c.corner, c.middle), toHouses = c.half + toHouseCorners;
    const float length = std::ceil((toCorner + toHouses) / boardSpacing) * boardSpacing;  // whole boards
    const vec3 end = c.corner + fromCorner * length;
    Boards(c.corner, fromCorner, length, c.facing);
    Boards(end, -c.facing, closedDepth, fromCorner, /*plain*/ true);  // houses would cut off the words on these
    Crowd(c.middle - across * c.half - c.facing * behindBoards, across, 2 * c.half, c.facing);
    const float wall = toHouses + length - toCorner;  // goes on behind the corner, where it crosses the other one
    solids.Wall("RoadBlocker_", "ClosedRoad", end - fromCorner * (wall / 2) - c.facing * (closedDepth / 2),
                {wall, wallHeight, closedDepth}, glm::degrees(std::atan2(c.facing.x, c.facing.z)));
    if (rivals && c.hasRoom) BuildMascot(track.number, prop, leaf, c.middle - c.facing * Closure::toMascot, c.facing);
    places.push_back(Take());
  }
  for (const Closure& c : onlookers) {
    const vec3 along = ViewerRight(c.facing), first = c.middle - along * c.half;
    Boards(first, along, 2 * c.half, c.facing);
    Crowd(first - c.facing, along, 2 * c.half, c.facing);
    for (const float end : {-1.f, 1.f})
      Flag(c.middle + along * (end * c.half) - c.facing * 0.5f + up * 0.15f, along, -c.facing, flagColours[end > 0]);
    solids.Wall("Barrier_", "TrafficPassableWall", c.middle - c.facing * 0.2f, {2 * c.half, wallHeight, 0.5f},
                glm::degrees(std::atan2(c.facing.x, c.facing.z)));
    places.push_back(Take());
  }
  return places;
}

MeshData Dressing::Take() {
  MeshData place;
  AddPart(place, std::exchange(prop, {}), "prop");
  AddPart(place, std::exchange(sign, {}), "sign");
  AddPart(place, std::exchange(cut, {}), "cut");
  AddPart(place, std::exchange(leaf, {}), "leaf");
  AddPart(place, std::exchange(flat, {}), "solid");
  return place;
}

void Dressing::Truss(vec3 from, vec3 to, vec3 u, vec3 v, int cells) {
  const vec3 corners[4] = {-u - v, u - v, u + v, v - u};
  prop.colour = HexColour(0x39414d);
  for (const vec3& c : corners) prop.Tube(from + c, to + c, 0.055f, 0.055f, 4);
  for (int i = 0; i < cells; ++i)
    for (int s = 0; s < 4; ++s)
      prop.Tube(glm::mix(from, to, float(i) / float(cells)) + corners[s],
                glm::mix(from, to, float(i + 1) / float(cells)) + corners[(s + 1) % 4], 0.03f, 0.03f, 3);
}

void Dressing::Gate(const Line& line) {
  const float post = line.half + postsFromKerb;
  for (const float side : {-1.f, 1.f}) {
    Truss(line.At(side * post, 0, 0), line.At(side * post, gateHeight + 0.9f, 0), line.right * 0.42f,
          line.ahead * 0.42f, 7);
    solids.boxes.push_back({"GatePost_", "Default", line.At(side * post, 2, 0), {1.2f, 4, 1.2f}, line.angle});
  }
  Truss(line.At(-post, gateHeight + 0.45f, 0), line.At(post, gateHeight + 0.45f, 0), up * 0.42f, line.ahead * 0.42f,
        16);
  for (const float way : {-1.f, 1.f}) {
    const vec3 n = line.ahead * way, right = ViewerRight(n);
    sign.colour = vec3(1);
    for (const float side : {-1.f, 1.f})
      furniture.Board(sign, signs.boards[0], line.At(side * post, 3, 0) + n * 0.50f, up * 1.9f, -right * 0.42f, n,
                      0.47f);
  }
}

// The lamps are white. The game sets their colours, by the order of the parts.
MeshData Dressing::Lamps() {
  constexpr float spacing = 0.95f, radius = 0.39f;  // metres
  constexpr int corners = 16;
  MeshData mesh;
  const vec3 right(1, 0, 0), facing(0, 0, -1), housing(0, 0, 0.27f);
  MeshBuilder box;
  box.TurnedBox(housing, right * 1.5f, up * 0.55f, facing * 0.25f, true);
  for (const float side : {-0.7f, 0.7f}) {
    const vec3 foot = housing + right * side + up * 0.55f;
    box.Tube(foot, foot + up * 0.5f, 0.05f, 0.05f, 4);
  }
  AddPart(mesh, box, "prop");
  for (int i = 0; i < 3; ++i) {
    MeshBuilder lamp;
    const vec3 middle = right * (float(i - 1) * spacing);
    const uint32_t centre = lamp.Add(middle, facing);
    for (int k = 0; k <= corners; ++k) {
      const float angle = float(k) * 2 * pi / corners;
      lamp.Add(middle + (right * std::cos(angle) + up * std::sin(angle)) * radius, facing);
      if (k) lamp.JoinFacing(centre, centre + uint32_t(k), centre + uint32_t(k) + 1, facing);
    }
    AddPart(mesh, lamp, "prop");
  }
  return mesh;
}

// Two boards, one on each side of the truss.
MeshData Dressing::Banner(float halfRoad) {
  MeshBuilder banner;
  for (const float way : {-1.f, 1.f}) {
    const vec3 n(0, 0, way);
    furniture.Board(banner, "gate", n * 0.56f, ViewerRight(n) * (halfRoad + postsFromKerb - 0.55f), up * 0.92f, n,
                    0.92f);
  }
  MeshData mesh;
  AddPart(mesh, banner, "sign");
  return mesh;
}

bool Dressing::HasFinishGate(const TrackData& track) {
  // Metres. A finish that is as close to the start gate as on circuits shares that gate.
  constexpr float sharedGateDistance = 100;
  return glm::distance(StartLine(track), track.goal) > sharedGateDistance;
}

// The start line, and three strokes around the front of each car.
void Dressing::Grid(const TrackData& track, bool rivals) {
  const Line start = Across(track.start, track.startAngle, track.startHalfWidth);
  flat.colour = HexColour(0xf4f4f0);
  const auto stroke = [&](float x0, float x1, float z0, float z1) {
    const float y = 0.025f;
    flat.Quad(start.At(x0, y, z0), start.At(x1, y, z0), start.At(x1, y, z1), start.At(x0, y, z1), up);
  };
  stroke(-start.half, start.half, 3.7f, 4.1f);
  for (int i = 0; i < (rivals ? TrackData::gridSlots : 1); ++i) {
    const vec2 car = rivals ? TrackData::GridSlot(track.number, i) : vec2(0);
    stroke(car.x - 1.25f, car.x + 1.25f, car.y + 2.6f, car.y + 2.75f);
    stroke(car.x - 1.25f, car.x - 1.10f, car.y + 1.5f, car.y + 2.6f);
    stroke(car.x + 1.10f, car.x + 1.25f, car.y + 1.5f, car.y + 2.6f);
  }
}

void Dressing::Boards(vec3 from, vec3 along, float length, vec3 n, bool plain) {
  const vec3 w = ViewerRight(n) * 1.48f, h = up * 0.46f, d = n * 0.12f;
  for (int i = 0; float(i) * boardSpacing < length; ++i) {
    const vec3 board = from + along * (float(i) * boardSpacing + 1.5f) + up * 0.67f;
    sign.colour = plain ? HexColour(flagColours[i % 2]) : vec3(1);
    furniture.Board(sign, plain ? "white" : signs.boards[size_t(i) % signs.boards.size()], board, w, h, n, 0.45f);
    prop.colour = HexColour(0x2a303a);
    prop.Quad(board - w - h - d, board + w - h - d, board + w + h - d, board - w + h - d, -n);
    prop.colour = HexColour(0xdfe3e8);
    prop.Quad(board - w + h, board + w + h, board + w + h - d, board - w + h - d, up);
  }
}

// Pictures of people behind the boards, in two rows. Each picture shows several people, and neighbouring pictures
// overlap.
void Dressing::Crowd(vec3 from, vec3 along, float length, vec3 n) {
  constexpr float spacing = 1.28f;  // metres; the pictures are 1.5 wide and 2.25 high
  for (const bool behind : {true, false}) {
    const vec3 row = behind ? up * 1.245f - n * 0.35f : up * 1.105f;
    cut.colour = vec3(behind ? 0.84f : 1.f);
    for (float metresAlong = behind ? 0.75f : 1.2f; metresAlong + 0.75f <= length; metresAlong += spacing) {
      const std::string& people = rng.Pick(signs.crowds);
      const vec3 middle = from + along * metresAlong + row;
      const size_t first = cut.vertices.size();
      furniture.Board(cut, people, middle, ViewerRight(n) * (rng.Chance(0.5f) ? 0.75f : -0.75f), up * 1.125f, n, 0.3f);
      const float delay = rng.Value();
      // Neighbours jump at different times.
      SetMotion(cut, first, middle, [&](vec3 position) {
        return Motion{.sway = position.y > middle.y ? 7.f : 0.f,
                      .jump = 17,
                      .delay = delay + 0.3f * glm::dot(position - middle, along)};
      });
    }
  }
}

// A feather flag.
void Dressing::Flag(vec3 foot, vec3 along, vec3 aside, uint32_t colour) {
  prop.colour = HexColour(0xe9ecef);
  prop.Tube(foot, foot + up * 4.6f, 0.035f, 0.025f, 4);
  vec3 below = foot + up;
  float width = 0.55f;
  const size_t first = leaf.vertices.size();
  for (int k = 1; k <= 6; ++k) {
    const float t = float(k) / 6, next = 0.80f * std::sqrt(std::max(0.f, 1 - std::pow(t, 3.2f))) + 0.05f;
    const vec3 above = foot + up * Lerp(1.f, 4.6f, t);
    leaf.colour = k % 3 == 0 ? vec3(1) : HexColour(colour);
    leaf.Quad(below, below + along * width, above + along * next, above, aside + up * 0.5f);
    below = above;
    width = next;
  }
  SetMotion(leaf, first, foot, [&](vec3 position) {  // waves run down the free edge
    return Motion{.sway = 30 * glm::dot(position - foot, along), .delay = 0.17f * (position.y - foot.y)};
  });
}

// Boards, a crowd and flags on both sides of the start or the finish line. Course::CheckRoad() makes sure that the
// course is straight there.
void Dressing::Sides(const Line& line, const std::vector<vec3>& arriving, const std::vector<Closure>& closures) {
  constexpr float beforeLine = 34;  // metres from the beginning of the row to the line
  constexpr float length = 92;      // metres; length of the whole row
  constexpr float funnel = 12.4f;   // metres of boards that guide cars in
  constexpr float firstFlag = -27;  // metres ahead of the line
  constexpr float flagsApart = 12;  // metres
  const float half = line.half;
  const vec3 f = line.ahead, r = line.right;
  for (const float side : {-1.f, 1.f}) {
    const vec3 n = -r * side, mouth = line.At(side * (half + 0.5f), 0, -beforeLine);
    Boards(mouth, f, length, n);
    solids.Wall("Barrier_", "TrafficPassableWall", line.At(side * (half + 0.7f), 0, length / 2 - beforeLine),
                {0.5f, wallHeight, length}, line.angle);
    // The near end opens like a funnel, which guides back a car that comes wide out of the last bend. On the inside of
    // a bend there is none, because it would be in the way.
    const vec3 flared = glm::normalize(r * side - f * 2.2f), inwards = glm::normalize(-r * side * 2.2f - f);
    const vec3 end = mouth + flared * funnel;
    const bool free =
        std::all_of(arriving.begin(), arriving.end(), [&](vec3 position) { return glm::distance(position, end) > 8; });
    if (!arriving.empty() && free) {
      constexpr float labelled = 2 * boardSpacing;  // houses would cut off the words on the others
      // The boards of a closed street may cross the funnel. Behind its first board, they take its place.
      constexpr float reach = 27;  // metres from their corner to their end, at least
      const bool crossed = std::ranges::any_of(closures, [&](const Closure& c) {
        return glm::distance(end, c.corner) < reach && glm::dot(end - c.corner, c.facing) < 0;
      });
      Boards(mouth, flared, crossed ? boardSpacing : labelled, inwards);
      if (!crossed) Boards(mouth + flared * labelled, flared, funnel - labelled, inwards, /*plain*/ true);
      solids.Wall("Barrier_", "TrafficPassableWall", mouth + flared * (funnel / 2) - inwards * 0.2f,
                  {0.5f, wallHeight, funnel + 0.4f}, glm::degrees(std::atan2(flared.x, flared.z)));
    }
    Crowd(line.At(side * (half + 1.5f), 0, -beforeLine), f, length, n);
    for (float z = firstFlag; z < 50; z += flagsApart)
      Flag(line.At(side * (half + 1), 0.15f, z), f, r, flagColours[int((z - firstFlag) / flagsApart) % 2]);
  }
}
