#include "tools/garage/Props.h"

#include "engine/assets/Lettering.h"
#include "engine/assets/MeshBuilder.h"
#include "tools/garage/Room.h"

using namespace engine;

namespace {

constexpr int signSize = 1024;  // pixels
struct Area {
  int x, y, width, height;
};
// Areas of the picture that PaintSigns() fills, in pixels.
constexpr Area name{0, 0, 1024, 320}, posters[] = {{0, 336, 500, 250}, {512, 336, 500, 250}, {0, 600, 500, 250}};

class Props {
 public:
  MeshBuilder solid, posterMesh, neonMesh, windowMesh;

  void Box(vec3 low, vec3 high, uint32_t colour) {
    solid.colour = HexColour(colour);
    solid.Box(low, high, true);
  }

  void Hang(MeshBuilder& on, const Area& area, vec3 centre, vec3 facing, float width) {
    const vec3 up(0, width * float(area.height) / float(area.width) / 2, 0),
        right = glm::normalize(glm::cross(facing, up)) * width / 2.f;
    const vec2 low = vec2(area.x, signSize - area.y - area.height) / float(signSize),
               high = vec2(area.x + area.width, signSize - area.y) / float(signSize);
    on.Quad(centre - right - up, centre + right - up, centre + right + up, centre - right + up, facing, low,
            {high.x, low.y}, high, {low.x, high.y});
  }

  // A view of the city, in a dark frame with a bar every three metres.
  void Window() {
    const float wall = -roomHalf.z, glass = wall + 0.04f, front = wall + 0.14f;
    constexpr float bar = 0.07f, spacing = 3;
    constexpr uint32_t frame = 0x10131c;
    const vec2 low = windowLow, high = windowHigh;
    windowMesh.colour = vec3(0);  // lit only by the glow in its texture
    windowMesh.Quad({high.x, low.y, glass}, {low.x, low.y, glass}, {low.x, high.y, glass}, {high.x, high.y, glass},
                    {0, 0, 1}, {0, 0}, {1, 0}, {1, 1}, {0, 1});
    for (const float y : {low.y, high.y}) Box({low.x - bar, y - bar, wall}, {high.x + bar, y + bar, front}, frame);
    for (const float x : {low.x, high.x}) Box({x - bar, low.y, wall}, {x + bar, high.y, front}, frame);
    for (float x = std::ceil(low.x / spacing) * spacing; x < high.x; x += spacing)
      Box({x - bar, low.y, wall}, {x + bar, high.y, front}, frame);
  }

  // Drawers under a wooden top, along the south wall.
  void Workbench(float from, int cupboards) {
    const float wall = -roomHalf.z;
    for (int i = 0; i < cupboards; ++i) {
      const float x = from + float(i) * 1.15f;
      Box({x, 0.04f, wall + 0.1f}, {x + 1.08f, 0.95f, wall + 0.8f}, i % 3 == 1 ? 0xd8432f : 0x2a3140);
      for (int drawer = 0; drawer < 4; ++drawer) {
        const float y = 0.16f + float(drawer) * 0.2f;
        Box({x + 0.12f, y, wall + 0.8f}, {x + 0.96f, y + 0.025f, wall + 0.83f}, 0xc9d0da);
      }
    }
    Box({from - 0.1f, 0.95f, wall + 0.05f}, {from + float(cupboards) * 1.15f + 0.03f, 1.02f, wall + 0.9f}, 0x9a7350);
  }

  void Tyres(vec2 at, int count) {
    for (int i = 0; i < count; ++i) {
      const vec3 middle(at.x, 0.14f + float(i) * 0.27f, at.y), half(0, 0.12f, 0);
      solid.colour = HexColour(0x24262c);
      solid.Tube(middle - half, middle + half, 0.38f, 0.38f, 20, true);
      solid.colour = HexColour(0x9aa2ad);
      solid.Tube(middle + half, middle + half * 1.04f, 0.24f, 0.24f, 14, true);
    }
  }

  // With a lid, and a label on the side that faces the room.
  void Crate(vec3 low, vec3 high, float facing, uint32_t colour) {
    Box(low, high - vec3(0, 0.05f, 0), colour);
    Box({low.x - 0.015f, high.y - 0.05f, low.z - 0.012f}, high + vec3(0.015f, 0, 0.012f), 0x1a2130);
    const float front = facing > 0 ? high.x : low.x, middle = (low.y + high.y) / 2 - 0.02f;
    Box({front - 0.012f, middle - 0.04f, low.z + 0.07f}, {front + 0.012f, middle + 0.04f, high.z - 0.07f}, 0xe9e4da);
  }

  // A shelf full of boxes, against the west wall (`side` is −1) or the east wall (1).
  void Shelf(float side, float from, const Palette& boxColours) {
    const float wall = side * (roomHalf.x - 0.1f), front = wall - side * 0.6f;
    const float low = std::min(wall, front), high = std::max(wall, front), until = from + 2.1f;
    for (const float z : {from, until}) Box({low, 0, z}, {high, 2.2f, z + 0.06f}, 0x2a3140);
    int variant = int(std::abs(from) * 7) + (side > 0 ? 3 : 0);  // only varies the sizes and colours of the boxes
    for (const float y : {0.5f, 1.2f, 1.9f}) {
      Box({low, y, from}, {high, y + 0.05f, until + 0.06f}, 0x3a4356);
      for (float z = from + 0.14f; z < until - 0.25f; z += 0.30f + 0.07f * float(variant % 3)) {
        const float tall = 0.26f + 0.06f * float(variant * 5 % 4);
        Crate({low + 0.1f, y + 0.05f, z}, {high - 0.1f, y + 0.05f + tall, z + 0.27f}, -side,
              boxColours[size_t(variant) % boxColours.size()]);
        variant += 1 + variant % 2;
      }
    }
  }
};

}  // namespace

MeshData BuildProps(const GarageProps& plan) {
  Props props;
  props.Workbench(-4.6f, 4);
  props.Workbench(1.4f, 3);
  for (int i = 0; i < 3; ++i) props.Tyres({8.2f + 1.05f * float(i), -7.7f}, 3 + i % 2);
  for (int i = 0; i < 2; ++i) props.Tyres({-9.8f + 1.05f * float(i), -7.6f}, 4 - i);
  for (const float z : {-6.4f, -3.9f, 1.6f, 4.1f}) {
    props.Shelf(-1, z, plan.boxes);
    props.Shelf(1, z, plan.boxes);
  }
  props.Window();
  for (const float side : {-1.f, 1.f}) {
    const float wall = side * (roomHalf.x - 0.06f);
    const vec3 facing(-side, 0, 0);
    props.Hang(props.neonMesh, name, {wall, 3.65f, -7.25f}, facing, 2.2f);  // in the corner, where no panel covers it
    if (side > 0) props.Hang(props.posterMesh, posters[0], {wall, 2.6f, -0.15f}, facing, 2.8f);
    props.Hang(props.posterMesh, posters[side < 0 ? 1 : 2], {side * 6, 2.55f, roomHalf.z - 0.06f}, {0, 0, -1}, 2.8f);
  }
  MeshData mesh;
  AddPart(mesh, props.solid, "garage_prop");
  AddPart(mesh, props.posterMesh, "garage_sign");
  AddPart(mesh, props.neonMesh, "garage_neon");
  AddPart(mesh, props.windowMesh, "garage_window");
  return mesh;
}

Picture PaintSigns(const GarageProps& plan) {
  if (plan.posters.size() != std::size(posters))
    throw std::runtime_error("props.json: the garage has room for three posters");
  const Lettering script("/usr/share/fonts/opentype/lobster/lobster.otf"),
      tall("/usr/share/fonts/opentype/bebas-neue/BebasNeue-Bold.otf");
  Picture picture(signSize, signSize);
  const vec3 neon(0.55f, 1, 0.97f);
  for (int i = 0; i < picture.width * picture.height; ++i)
    for (int k = 0; k < 3; ++k) picture.pixels[i * 4 + k] = uint8_t(neon[k] * 255);
  script.Write(picture, {name.x, name.y}, {name.width, name.height}, plan.neon, 300, vec4(neon, 1));

  const Area* area = posters;
  for (const auto& [headline, poster] : plan.posters) {
    const Area& a = *area++;
    for (int y = 0; y < a.height; ++y)
      for (int x = 0; x < a.width; ++x) {
        const vec3 colour = HexColour((x + y) / 34 % 4 == 0 ? poster.stripes : poster.background);
        uint8_t* pixel = picture.At(a.x + x, a.y + y);
        for (int k = 0; k < 3; ++k) pixel[k] = uint8_t(colour[k] * 255);
        pixel[3] = 60;
      }
    tall.Write(picture, {a.x, a.y + 20}, {a.width, 140}, headline, 130, vec4(HexColour(poster.ink), 1));
    tall.Write(picture, {a.x, a.y + 160}, {a.width, 60}, poster.subtitle, 54, vec4(HexColour(0xf3f1ea), 0.7f));
  }
  return picture;
}
