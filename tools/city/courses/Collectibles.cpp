#include "tools/city/courses/Collectibles.h"

#include "engine/assets/MeshBuilder.h"

using namespace engine;

namespace {

constexpr float floatHeight = 1.4f;   // metres; height of the middle of a collectible
constexpr float displayScale = 1.6f;  // compared with the real size

void BuildStar(MeshBuilder& m) {
  constexpr float outer = 0.85f, inner = 0.38f, thick = 0.22f;
  m.colour = HexColour(0xffc21f);
  const auto corner = [](int i) {
    const float angle = pi * float(i) / 5, reach = i % 2 ? inner : outer;
    return vec3(std::sin(angle) * reach, std::cos(angle) * reach, 0);
  };
  for (int i = 0; i < 10; ++i)
    for (const float side : {-1.f, 1.f})
      m.Triangle(corner(i), corner(i + 1), {0, 0, side * thick}, {corner(i).x, corner(i).y, side * 2});
}

// Car parts are shown as wheels, because everybody recognises those.
void BuildWheel(MeshBuilder& m) {
  m.colour = HexColour(0x22262e);
  m.Tube({0, 0, -0.18f}, {0, 0, 0.18f}, 0.55f, 0.55f, 18, true, true);
  m.colour = HexColour(0x28d7f0);
  m.Tube({0, 0, -0.2f}, {0, 0, 0.2f}, 0.36f, 0.36f, 18, true, true);
  m.colour = HexColour(0xf4f4f0);
  for (int i = 0; i < 5; ++i) {
    const float angle = 2 * pi * float(i) / 5;
    const vec3 out(std::cos(angle), std::sin(angle), 0), aside(-out.y, out.x, 0);
    m.TurnedBox(out * 0.18f, aside * 0.05f, out * 0.16f, {0, 0, 0.23f}, true);
  }
}

void BuildBarrel(MeshBuilder& m) {
  constexpr float bands[] = {-0.6f, -0.34f, -0.26f, 0.26f, 0.34f, 0.6f};
  for (int i = 0; i < 5; ++i) {
    m.colour = HexColour(i % 2 ? 0xf4f4f0 : 0xff4fa3);
    m.Tube({0, bands[i], 0}, {0, bands[i + 1], 0}, 0.42f, 0.42f, 14, i == 4, i == 0);
  }
}

struct Collectible {
  const char *name, *effect, *list;
  int count;  // how many there are in the city
  int place;  // the index of their entry in `list`
  void (*build)(MeshBuilder& m);
};
// The numbers of parts and barrels have to match ObjectiveCount in content/resources/FreeRoam.json.
constexpr Collectible collectibles[] = {{"Star", "StarCollected", "objectiveObjects", 12, 0, &BuildStar},
                                        {"Part", "CarPartCollected", "realObjectiveObjects", 10, 0, &BuildWheel},
                                        {"Barrel", "", "realObjectiveObjects", 12, 1, &BuildBarrel}};

// Positions in the lane ahead of each start point, so that players find something at once.
std::deque<vec2> PositionsAhead(const PlanLayout& layout) {
  constexpr float ahead = 55;  // metres
  std::deque<vec2> positions;
  for (const NamedPlace& place : layout.plan.places) {
    const vec3 offset = FromEuler({0, place.at.z, 0}) * vec3(0, 0, ahead);
    if (place.tag == "startPoint") positions.push_back({place.at.x + offset.x, place.at.y + offset.z});
  }
  return positions;
}

// Returns the middles of `count` streets, each as far as possible from all previous ones and from `taken`.
std::deque<vec2> SpreadPositions(const PlanLayout& layout, size_t count, const std::deque<vec2>& taken) {
  std::vector<vec2> free;
  std::deque<vec2> positions = taken;
  for (const StreetPiece& piece : layout.pieces)
    if (const std::string& area = layout.AreaAt(piece.Centre());
        !piece.junction && (area == "Tier0" || area == "Tier1"))
      free.push_back(piece.Centre());
  if (free.size() < count) throw std::runtime_error("there are not enough streets to hide things in");
  while (positions.size() < taken.size() + count) {
    const auto distanceToNearest = [&](vec2 position) {
      float nearest = positions.empty() ? 0 : INFINITY;
      for (const vec2 other : positions) nearest = std::min(nearest, glm::distance(position, other));
      return nearest;
    };
    positions.push_back(*std::max_element(free.begin(), free.end(),
                                          [&](vec2 a, vec2 b) { return distanceToNearest(a) < distanceToNearest(b); }));
  }
  positions.erase(positions.begin(), positions.begin() + long(taken.size()));
  return positions;
}

}  // namespace

void PlaceCollectibles(const PlanLayout& layout, const Objects& objects, Json& scene) {
  Json* mode = nullptr;
  for (Json& child : scene["children"])
    if (child["name"] == "FreeRoam") mode = &child;
  size_t total = 0;
  for (const Collectible& find : collectibles) total += size_t(find.count);
  std::deque<vec2> ahead = PositionsAhead(layout), spread = SpreadPositions(layout, total - ahead.size(), ahead);
  const auto take = [&](const Collectible& find) {
    const bool alwaysShown = find.build != &BuildStar;  // stars are only shown for quests
    std::deque<vec2>& from = alwaysShown && !ahead.empty() ? ahead : spread;
    const vec2 position = from.front();
    from.pop_front();
    return position;
  };

  // The kinds take turns, so that each of them is spread over the whole area.
  for (int i = 0; !spread.empty(); ++i)
    for (const Collectible& find : collectibles) {
      if (i >= find.count) continue;
      const std::string name = fmt::format("{}_{}", find.name, i + 1), path = "GameScene/FreeRoam/" + name;
      MeshBuilder builder;
      find.build(builder);
      MeshData mesh;
      AddPart(mesh, builder, "prop");
      Json shown = Objects::MeshObject("Seen", Json::array({objects.Level(std::string("find_") + find.name, mesh)}));
      shown["position"] = {0, floatHeight, 0};
      shown["with"]["Floater"] = {{"amplitude", 0.2}, {"frequency", 4}};
      shown["scale"] = {displayScale, displayScale, displayScale};  // so that it is noticed from far away
      const vec2 position = take(find);
      (*mode)["children"].push_back(
          {{"name", name},
           {"position", {position.x, layout.plan.ground, position.y}},
           {"with",
            {{"CollectibleObject", {{"effectName", find.effect}, {"Child", path + "/Seen"}}},
             {"BoxCollider", {{"isTrigger", true}, {"size", {3.6, 2.6, 3.6}}, {"centre", {0, 1.2, 0}}}}}},
           {"children", Json::array({shown})}});
      Json& lists = (*mode)["with"]["FreeRoamMode"][find.list];
      while (int(lists.size()) <= find.place) lists.push_back({{"objectivePrefab", Json::array()}});
      lists[find.place]["objectivePrefab"].push_back(path);
    }
}
