#include "tools/city/streets/ZoneWalls.h"

#include "tools/city/CityMesh.h"

using namespace engine;

namespace {

constexpr float panelHeight = 2.5f, panelLength = 4;  // metres

}  // namespace

std::vector<MeshData> ZoneWalls::Build(const ZoneWall& wall) {
  std::vector<MeshData> meshes;
  for (const Stretch& stretch : Stretches(wall)) meshes.push_back(Hoarding(stretch));
  if (meshes.empty()) throw std::runtime_error(wall.name + " closes nothing");
  return meshes;
}

// Whether the wall has to run between these two positions.
bool ZoneWalls::Divides(const ZoneWall& wall, vec2 a, vec2 b) const {
  const std::string &here = layout.AreaAt(a), &there = layout.AreaAt(b);
  if ((here == wall.around) == (there == wall.around)) return false;
  const std::string& other = here == wall.around ? there : here;
  return wall.against.empty() || Contains(wall.against, other);
}

std::vector<ZoneWalls::Stretch> ZoneWalls::Stretches(const ZoneWall& wall) {
  std::vector<Stretch> stretches;
  for (const StreetPiece& piece : layout.pieces) {
    if (piece.junction) continue;
    for (const bool atItsEnd : {false, true})
      if (const auto stretch = Across(piece, atItsEnd, wall)) stretches.push_back(*stretch);
  }
  for (const Block& block : layout.blocks) AddOpenGround(block, wall, stretches);
  return stretches;
}

// The wall across a street that leaves a junction in another area. It is in line with the house fronts beside the
// junction.
std::optional<ZoneWalls::Stretch> ZoneWalls::Across(const StreetPiece& street, bool atItsEnd, const ZoneWall& wall) {
  const vec2 ahead = (street.northSouth ? vec2(0, 1) : vec2(1, 0)) * (atItsEnd ? 1.f : -1.f), aside(ahead.y, ahead.x);
  const vec2 half((street.x1 - street.x0) / 2, (street.z1 - street.z0) / 2);
  const vec2 mouth = street.Centre() + ahead * half;
  const auto junction = std::find_if(layout.pieces.begin(), layout.pieces.end(),
                                     [&](const StreetPiece& p) { return p.junction && p.Holds(mouth + ahead); });
  if (junction == layout.pieces.end()) return std::nullopt;
  if (!Divides(wall, street.Centre(), junction->Centre())) return std::nullopt;

  float back = 0;  // metres from the end of the street back to the wall
  float ends[2];   // metres from the middle of the street to both ends of the wall
  for (const int side : {0, 1}) {
    const vec2 way = aside * (side ? 1.f : -1.f);
    const Block* block = layout.BlockAt(mouth - ahead + way * (street.kind.half + 1));
    ends[side] = street.kind.half + PlanLayout::border;
    if (!block) continue;
    const auto pavement = [&](vec2 towards) {
      if (towards.x != 0) return towards.x > 0 ? block->east : block->west;
      return towards.y > 0 ? block->north : block->south;
    };
    ends[side] = street.kind.half + pavement(-way);
    back = std::max(back, pavement(ahead));
  }
  const vec2 middle = mouth - ahead * back;
  const bool streetIsClosed = layout.AreaAt(street.Centre()) == wall.around;
  gates.push_back({middle, streetIsClosed ? ahead : -ahead, street.kind.half});
  return Stretch{middle - aside * ends[0], middle + aside * ends[1]};
}

// In blocks without houses, the wall follows the edge of the block. A hill has its own hedge.
void ZoneWalls::AddOpenGround(const Block& b, const ZoneWall& wall, std::vector<Stretch>& stretches) const {
  if (b.use == "plots" || b.use == "hill") return;
  const vec2 low(b.x0 + b.west, b.z0 + b.south), high(b.x1 - b.east, b.z1 - b.north), middle = b.Centre();
  const struct {
    vec2 street;  // its middle
    Stretch edge;
  } sides[] = {{{b.x0 - b.kinds[0].half, middle.y}, {low, {low.x, high.y}}},
               {{b.x1 + b.kinds[1].half, middle.y}, {{high.x, low.y}, high}},
               {{middle.x, b.z0 - b.kinds[2].half}, {low, {high.x, low.y}}},
               {{middle.x, b.z1 + b.kinds[3].half}, {{low.x, high.y}, high}}};
  for (const auto& [street, edge] : sides)
    if (Divides(wall, street, middle)) stretches.push_back(edge);
}

MeshData ZoneWalls::Portal(const Gate& gate, int zone) {
  constexpr float beamLow = 6, edge = 0.15f, stripe = 2.4f, halfThickness = portalDepth / 2;  // metres
  const std::string name = fmt::format("zone {}", zone + 1);
  const float halfHeight = gate.half / signs[name].aspect,
              beamHigh = beamLow + 2 * (halfHeight + edge);  // as wide as the street
  const vec3 facing(gate.towards.x, 0, gate.towards.y), right = ViewerRight(-facing);
  const vec3 middle = vec3(gate.middle.x, layout.plan.ground, gate.middle.y) + facing * portalDistance;
  MeshBuilder prop, sign;
  const auto block = [&](vec3 at, float halfWide, float low, float high) {
    const vec3 half = glm::abs(right) * halfWide + glm::abs(facing) * halfThickness;
    prop.Box(at - half + up * low, at + half + up * high);
  };
  prop.colour = HexColour(0x2d343f);
  for (const float side : {-1.f, 1.f}) block(middle + right * (side * gate.half), halfThickness, 0, beamHigh);
  for (int i = 0; i < 3; ++i) {  // red and white pylons, which are visible above the trees from far down the street
    prop.colour = HexColour(i % 2 ? 0xfdf8ec : 0xff6b57);
    const float from = beamHigh + float(i) * stripe;
    for (const float side : {-1.f, 1.f})
      block(middle + right * (side * gate.half), halfThickness * 1.4f, from, from + stripe);
  }
  prop.colour = HexColour(0x1fb8b0);
  block(middle, gate.half + halfThickness, beamLow, beamHigh);

  Solids none;
  CityMesh unused;
  Furniture furniture(unused, signs, none);
  sign.colour = vec3(1);
  for (const float side : {-1.f, 1.f}) {
    const vec3 way = facing * side, face = middle + way * (halfThickness + 0.02f) + up * ((beamLow + beamHigh) / 2);
    furniture.Board(sign, name, face, ViewerRight(way) * (halfHeight * signs[name].aspect), up * halfHeight, way, 1);
  }
  for (const float side : {-1.f, 1.f})  // lamps on the posts
    furniture.Board(sign, "glow", middle + right * (side * gate.half) + facing * (halfThickness + 0.02f) + up * 3.f,
                    right * 0.12f, up * 1.6f, facing, 1);
  MeshData mesh;
  AddPart(mesh, prop, "prop");
  AddPart(mesh, sign, "sign");
  return mesh;
}

// Painted panels on concrete feet, with a warning lamp on every other post.
MeshData ZoneWalls::Hoarding(const Stretch& s) {
  static constexpr uint32_t paints[] = {0x1fb8b0, 0xfdf8ec, 0xff6b57, 0xfdf8ec};
  const float length = glm::distance(s.from, s.to), ground = layout.plan.ground;
  const int panels = std::max(1, int(std::round(length / panelLength)));
  const vec3 from(s.from.x, ground, s.from.y), to(s.to.x, ground, s.to.y), along = (to - from) / length,
                                                                           across = ViewerRight(along);
  MeshBuilder prop, sign;
  const auto block = [&](vec3 middle, float halfLength, float halfDepth, float low, float high) {
    const vec3 half = glm::abs(along) * halfLength + glm::abs(across) * halfDepth;
    prop.Box(middle - half + up * low, middle + half + up * high);
  };
  Solids none;
  CityMesh unused;
  Furniture furniture(unused, signs, none);
  for (int i = 0; i <= panels; ++i) {
    const vec3 post = glm::mix(from, to, float(i) / float(panels));
    prop.colour = HexColour(0xc9c3b8);
    block(post, 0.6f, 0.45f, 0, 0.35f);
    prop.colour = HexColour(0x2d343f);
    block(post, 0.08f, 0.12f, 0.35f, panelHeight + 0.3f);
    if (i % 2) {
      prop.colour = HexColour(0xffb52e);
      block(post, 0.14f, 0.14f, panelHeight + 0.3f, panelHeight + 0.62f);
    }
    if (i == panels) continue;
    const float half = length / float(panels) / 2;
    const vec3 middle = post + along * half;
    prop.colour = HexColour(paints[size_t(i) % std::size(paints)]);
    block(middle, half - 0.06f, 0.04f, 0.3f, panelHeight);
    sign.colour = vec3(1);
    for (const float side : {-1.f, 1.f}) {
      const vec3 facing = across * side, at = middle + facing * 0.06f;
      furniture.Board(sign, "closed", at + up * 0.62f, ViewerRight(facing) * (half - 0.06f), up * 0.22f, facing, 0.25f);
      if (i % 4 == 2)  // never behind a post of the gate
        furniture.Board(sign, signs.posters[size_t(i / 4) % signs.posters.size()], at + up * 1.65f,
                        ViewerRight(facing) * 1.7f, up * 0.7f, facing, 0.3f);
    }
  }
  solids.Wall("Barrier_", "TrafficPassableWall", (from + to) * 0.5f, {0.6f, panelHeight, length},
              glm::degrees(std::atan2(along.x, along.z)));
  MeshData mesh;
  AddPart(mesh, prop, "prop");
  AddPart(mesh, sign, "sign");
  return mesh;
}
