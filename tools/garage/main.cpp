// Builds the garage: the texture of its walls, which paint and glass reflect, its meshes, and the texture of its signs.
#include "engine/assets/MeshBuilder.h"
#include "engine/base/File.h"
#include "tools/garage/Props.h"
#include "tools/garage/Room.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

MeshData BuildWalls() {
  const vec3 h = roomHalf;
  MeshBuilder walls;
  const auto wall = [&](vec3 from, vec3 to, vec3 facing) {
    const vec3 up(0, h.y, 0);
    walls.Quad(from, to, to + up, from + up, facing);
  };
  wall({-h.x, 0, h.z}, {h.x, 0, h.z}, {0, 0, -1});
  wall({-h.x, 0, -h.z}, {h.x, 0, -h.z}, {0, 0, 1});
  wall({-h.x, 0, -h.z}, {-h.x, 0, h.z}, {1, 0, 0});
  wall({h.x, 0, -h.z}, {h.x, 0, h.z}, {-1, 0, 0});
  walls.Quad({-h.x, h.y, -h.z}, {h.x, h.y, -h.z}, {h.x, h.y, h.z}, {-h.x, h.y, h.z}, {0, -1, 0});
  MeshData mesh;
  AddPart(mesh, walls, "garage_room");
  return mesh;
}

MeshData BuildFloor() {
  const float x = roomHalf.x, z = roomHalf.z;
  MeshBuilder floor;
  floor.Quad({-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z}, {0, 1, 0}, {-x, -z}, {x, -z}, {x, z}, {-x, z});
  MeshData mesh;
  AddPart(mesh, floor, "garage_floor");
  return mesh;
}

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  const auto props = ReadTable<GarageProps>(content / "garage/props.json");
  WriteFile(out / "meshes/garage/room.mesh", BuildWalls().Pack());
  WriteFile(out / "meshes/garage/floor.mesh", BuildFloor().Pack());
  WriteFile(out / "meshes/garage/props.mesh", BuildProps(props).Pack());
  WriteFile(out / "pictures/garage/room.webp", PaintRoom().Webp());
  WriteFile(out / "pictures/garage/signs.webp", PaintSigns(props).Webp());
}
