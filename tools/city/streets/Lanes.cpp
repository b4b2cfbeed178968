#include "tools/city/streets/Lanes.h"

#include "engine/base/Spline.h"

using namespace engine;

namespace {

constexpr float spacing = 24, spacingInBends = 15;  // metres between the nodes of a lane

// What is needed to connect a lane to others.
struct LaneEnds {
  const StreetPiece *from, *to;  // junctions
  size_t street, index, count;   // `index`: among the `count` lanes of its direction, from the middle of the street
  vec3 startDirection, endDirection;
};

const StreetPiece* JunctionNear(const PlanLayout& layout, vec3 end) {
  for (const StreetPiece& piece : layout.pieces)
    if (piece.junction && piece.Holds({end.x, end.z}, 1)) return &piece;
  throw std::runtime_error(fmt::format("a street ends without a crossing at {:.0f}, {:.0f}", end.x, end.z));
}

// How a car gets from one lane into another, if it may. Left turns connect the innermost lanes of both streets, and
// right turns the outermost ones. Straight on, cars keep their lane.
std::optional<std::string> TurnInto(const LaneEnds& from, const LaneEnds& to) {
  const float turn = glm::dot(glm::cross(from.endDirection, to.startDirection), vec3(0, 1, 0)),
              ahead = glm::dot(from.endDirection, to.startDirection);
  if (ahead > 0.7f) {
    if (to.index == std::min(from.index, to.count - 1)) return "ahead";
  } else if (turn > 0) {
    if (from.index + 1 == from.count && to.index + 1 == to.count) return "right";
  } else if (from.index == 0 && to.index == 0) {
    return "left";
  }
  return std::nullopt;
}

// Throws if lanes are so far apart that the game would treat them as several streets, where cars can't make a U-turn.
void CheckLaneSpacing(const std::vector<float>& driven) {
  bool together = driven.empty() || 2 * driven.front() < Lane::besideOncoming;
  for (size_t i = 1; i < driven.size(); ++i) together &= driven[i] - driven[i - 1] < Lane::besideNext;
  if (!together)
    throw std::runtime_error("streets.json: the lanes \"driven\" in a street are too far apart, see Lane.h");
}

}  // namespace

std::vector<Lane> LayLanes(const PlanLayout& layout) {
  std::vector<Lane> lanes;
  std::vector<LaneEnds> laneEnds;  // one for each lane
  for (const StreetLine& street : layout.lines) CheckLaneSpacing(street.kind.driven);
  for (const StreetLine& street : layout.lines)
    for (const bool back : {false, true}) {
      std::vector<vec3> points = street.points;
      if (back) std::reverse(points.begin(), points.end());
      const Spline line(points);
      const float length = line.Length() - 2 * laneInset;
      const int pieces = std::max(1, int(std::round(length / (points.size() > 2 ? spacingInBends : spacing))));
      for (size_t k = 0; k < street.kind.driven.size(); ++k) {
        Lane lane{"Lane_" + std::to_string(lanes.size() + 1), {}, {}};
        for (int i = 0; i <= pieces; ++i) {
          const float metresAlong = laneInset + length * float(i) / float(pieces);
          const vec3 right = RightVector(line.Direction(metresAlong));
          lane.nodes.push_back(line.At(metresAlong) + right * street.kind.driven[k]);
        }
        lanes.push_back(lane);
        laneEnds.push_back({JunctionNear(layout, points.front()), JunctionNear(layout, points.back()),
                            size_t(&street - layout.lines.data()), k, street.kind.driven.size(), line.Direction(0),
                            line.Direction(line.Length())});
      }
    }
  for (size_t i = 0; i < lanes.size(); ++i) {
    for (size_t j = 0; j < lanes.size(); ++j)
      if (laneEnds[j].from == laneEnds[i].to && laneEnds[j].street != laneEnds[i].street)
        if (const auto turn = TurnInto(laneEnds[i], laneEnds[j])) lanes[i].next.push_back({lanes[j].name, *turn});
    if (lanes[i].next.empty())  // cars would be stuck at its end
      throw std::runtime_error(fmt::format("streets.json: no lane leads on from the {} at {:.0f}, {:.0f}",
                                           lanes[i].name, lanes[i].nodes.back().x, lanes[i].nodes.back().z));
  }
  return lanes;
}
