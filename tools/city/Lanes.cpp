#include "tools/city/Lanes.h"

#include "engine/base/Spline.h"

using namespace engine;

namespace {

constexpr float spacing = 24, inBends = 15;  // metres

// A lane with what its neighbours need to know.
struct Way {
  const StreetPiece *from, *to;  // crossings
  size_t street, place, width;   // its place among the `width` lanes of its direction, from the street's middle
  vec3 begins, ends;             // directions
};

const StreetPiece* CrossingNear(const PlanLayout& layout, vec3 end) {
  for (const StreetPiece& piece : layout.pieces)
    if (piece.crossing && piece.Holds({end.x, end.z}, 1)) return &piece;
  throw std::runtime_error(fmt::format("a street ends without a crossing at {:.0f}, {:.0f}", end.x, end.z));
}

// A car that turns keeps to the side it turns to; straight on, lanes continue as they are.
std::optional<std::string> TurnInto(const Way& from, const Way& to) {
  const float turn = glm::dot(glm::cross(from.ends, to.begins), vec3(0, 1, 0)), ahead = glm::dot(from.ends, to.begins);
  if (ahead > 0.7f) {
    if (to.place == std::min(from.place, to.width - 1)) return "ahead";
  } else if (turn > 0) {
    if (from.place + 1 == from.width && to.place + 1 == to.width) return "right";
  } else if (from.place == 0 && to.place == 0) {
    return "left";
  }
  return std::nullopt;
}

// Fails if lanes lie so far apart that the game would take the street for several, in which no car can turn round.
void NeedOneStreet(const std::vector<float>& driven) {
  bool together = driven.empty() || 2 * driven.front() < Lane::besideOncoming;
  for (size_t i = 1; i < driven.size(); ++i) together &= driven[i] - driven[i - 1] < Lane::besideNext;
  if (!together)
    throw std::runtime_error("streets.json: the lanes \"driven\" in a street are too far apart, see Lane.h");
}

}  // namespace

std::vector<Lane> LayLanes(const PlanLayout& layout) {
  std::vector<Lane> lanes;
  std::vector<Way> ways;  // of each lane, in the same order
  for (const StreetLine& street : layout.lines) NeedOneStreet(street.kind.driven);
  for (const StreetLine& street : layout.lines)
    for (const bool back : {false, true}) {
      std::vector<vec3> points = street.points;
      if (back) std::reverse(points.begin(), points.end());
      const Spline line(points);
      const float length = line.Length() - 2 * lanesBegin;
      const int pieces = std::max(1, int(std::round(length / (points.size() > 2 ? inBends : spacing))));
      for (size_t k = 0; k < street.kind.driven.size(); ++k) {
        Lane lane{"Lane_" + std::to_string(lanes.size() + 1), {}, {}};
        for (int i = 0; i <= pieces; ++i) {
          const float at = lanesBegin + length * float(i) / float(pieces);
          const vec3 right = RightOfWay(line.Direction(at));
          lane.nodes.push_back(line.At(at) + right * street.kind.driven[k]);
        }
        lanes.push_back(lane);
        ways.push_back({CrossingNear(layout, points.front()), CrossingNear(layout, points.back()),
                        size_t(&street - layout.lines.data()), k, street.kind.driven.size(), line.Direction(0),
                        line.Direction(line.Length())});
      }
    }
  for (size_t i = 0; i < lanes.size(); ++i) {
    for (size_t j = 0; j < lanes.size(); ++j)
      if (ways[j].from == ways[i].to && ways[j].street != ways[i].street)
        if (const auto turn = TurnInto(ways[i], ways[j])) lanes[i].next.push_back({lanes[j].name, *turn});
    if (lanes[i].next.empty())  // cars would stand at its end for ever
      throw std::runtime_error(fmt::format("streets.json: no lane leads on from the {} at {:.0f}, {:.0f}",
                                           lanes[i].name, lanes[i].nodes.back().x, lanes[i].nodes.back().z));
  }
  return lanes;
}
