#include "tools/city/streets/Boards.h"

using namespace engine;

namespace {

constexpr vec2 picture(5.4f, 4.5f);     // metres
constexpr const char* aspect = "6:5";   // of the picture; one digit each, for the check below
constexpr float postHeight = 2.5f;      // metres; height of the picture's lower edge
constexpr float pictureOffset = 0.14f;  // metres from the middle of the frame to the picture
const vec3 pictureCentre(0, postHeight + picture.y / 2, pictureOffset);
static_assert(picture.x * (aspect[2] - '0') == picture.y * (aspect[0] - '0'), "the picture has another aspect");

}  // namespace

void Boards::Frame(vec3 position, vec3 facing) {
  const vec3 right = ViewerRight(facing), centre = position + up * pictureCentre.y;
  MeshBuilder& m = mesh.At(position, Surface::Prop);
  m.colour = HexColour(0x2d343f);
  m.TurnedBox(centre, right * (picture.x / 2 + 0.14f), up * (picture.y / 2 + 0.14f), facing * 0.1f, true);
  for (const float side : {-1.6f, 1.6f}) {
    const vec3 leg = position + right * side;
    m.Tube(leg, leg + up * postHeight, 0.13f, 0.13f, 8);
    solids.Box("Post_", "Default", leg - vec3(0.15f, 0, 0.15f), leg + vec3(0.15f, postHeight, 0.15f));
  }

  // Lamps on arms above it shine down on the picture.
  const vec3 top = centre + up * (picture.y / 2 + 0.1f);
  for (const float side : {-1.5f, 1.5f}) {
    const vec3 arm = top + right * side, lamp = arm + facing * 0.9f + up * 0.25f;
    m.Tube(arm, lamp, 0.03f, 0.03f, 4);
    m.TurnedBox(lamp, right * 0.28f, up * 0.05f, facing * 0.09f, true);
  }
  mesh.AddLamp(top + facing * 0.9f, {1, 0.86f, 0.66f}, 0, 7);
}

// Two posters, one above the other, which together have the aspect ratio of the picture.
Json Boards::Posters(size_t number) const {
  CityMesh unused;
  Solids none;
  Furniture furniture(unused, signs, none);
  MeshBuilder sheets;
  const vec3 facing(0, 0, 1), right = ViewerRight(facing) * (picture.x / 2), above = up * (picture.y / 4);
  for (int i = 0; i < 2; ++i) {
    const std::string& poster = signs.posters[(number * 2 + size_t(i)) % signs.posters.size()];
    furniture.Board(sheets, poster, above * float(i == 0 ? 1 : -1), right, above, facing, 0.6f);
  }
  MeshData data;
  AddPart(data, sheets, "sign");
  Json shown = Objects::MeshObject("Posters", Json::array({objects.Level(fmt::format("city/board_{}", number), data)}));
  shown["position"] = Objects::Numbers(pictureCentre);
  return shown;
}

Json Boards::Build() {
  Json boards = Json::array();
  for (const NamedPlace& place : layout.plan.places) {
    if (place.tag != tag) continue;
    const size_t number = boards.size();
    const std::string name = "Board_" + std::to_string(number + 1), path = "InGameObjects/Boards/" + name;
    const vec3 base(place.at.x, layout.plan.ground + layout.plan.kerb, place.at.y);
    const float angle = glm::radians(place.at.z);
    Frame(base, {std::sin(angle), 0, std::cos(angle)});
    // The game takes the width of an ad from this scale, and calculates its height from the aspect ratio.
    const Json preview{
        {"name", "Preview"}, {"position", Objects::Numbers(pictureCentre)}, {"scale", {picture.x, picture.x, 1}}};
    const Json previewSettings{{"aspectRatio", aspect}, {"preview", path + "/Preview"}};
    boards.push_back({{"name", name},
                      {"position", Objects::Numbers(base)},
                      {"angles", {0, place.at.z, 0}},
                      {"with",
                       {{"QvImmersiveAdPlaceholder",
                         {{"aspectRatio", aspect},
                          {"previews", Json::array({previewSettings})},
                          {"noFillPlaceholder", path + "/Posters"}}}}},
                      {"children", Json::array({preview, Posters(number)})}});
  }
  return {{"name", "Boards"}, {"children", boards}};
}
