#include "engine/navigation/Navigation.h"

#include <DetourCommon.h>
#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>

#include "engine/assets/Content.h"
#include "engine/base/Log.h"

namespace engine {

REGISTER(NavMesh)

namespace {

struct Loaded {
  dtNavMesh* mesh = dtAllocNavMesh();
  dtNavMeshQuery* query = dtAllocNavMeshQuery();
  std::vector<std::string> areas;
  ~Loaded() {
    dtFreeNavMeshQuery(query);
    dtFreeNavMesh(mesh);
  }
};
std::map<std::string, std::unique_ptr<Loaded>> files;
std::vector<std::string> enabledFiles;  // the last one is in use

Loaded* Current() { return enabledFiles.empty() ? nullptr : files[enabledFiles.back()].get(); }

dtQueryFilter FilterFor(uint32_t areas) {  // a polygon's 16 flags hold the bit of its area, from 1 to 15
  dtQueryFilter filter;
  filter.setIncludeFlags(static_cast<unsigned short>(areas));
  return filter;
}

struct MeshPoint {
  dtPolyRef poly = 0;
  vec3 point{0};
};

MeshPoint Find(const Loaded& loaded, vec3 point, float radius, const dtQueryFilter& filter) {
  MeshPoint meshPoint;
  const vec3 reach(radius);
  const dtStatus status =
      loaded.query->findNearestPoly(&point.x, &reach.x, &filter, &meshPoint.poly, &meshPoint.point.x);
  if (dtStatusFailed(status) || !meshPoint.poly || glm::distance(meshPoint.point, point) > radius) return {};
  return meshPoint;
}

std::unique_ptr<Loaded> Read(const std::string& file) {
  const std::string bytes = Content::ReadOrThrow("navigation/" + file);
  const Json packed = Json::from_cbor(bytes);
  auto loaded = std::make_unique<Loaded>();
  dtNavMeshParams p{};
  for (int i = 0; i < 3; ++i) p.orig[i] = packed.at("origin").at(size_t(i)).get<float>();
  p.tileWidth = p.tileHeight = packed.at("tileSize").get<float>();
  // Both must be powers of two, with at most 22 bits together: the library needs the other bits of a polygon's ID
  // itself.
  p.maxTiles = 1 << 10;
  p.maxPolys = 1 << 12;  // per tile
  for (const Json& name : packed.at("areas")) loaded->areas.push_back(name.get<std::string>());
  if (dtStatusFailed(loaded->mesh->init(&p))) throw std::runtime_error("unusable navigation mesh " + file);
  for (const Json& tile : packed.at("tiles")) {
    const auto& data = tile.get_binary();
    auto* tileData = static_cast<unsigned char*>(dtAlloc(data.size(), DT_ALLOC_PERM));
    std::copy(data.begin(), data.end(), tileData);
    if (dtStatusFailed(loaded->mesh->addTile(tileData, int(data.size()), DT_TILE_FREE_DATA, 0, nullptr))) {
      dtFree(tileData);
      throw std::runtime_error("damaged navigation mesh " + file);
    }
  }
  constexpr int maxVisited = 8192;  // polygons that one search may visit
  loaded->query->init(loaded->mesh, maxVisited);
  return loaded;
}

}  // namespace

void NavMesh::OnEnable() {
  Guard("[Navigation]", [&] {
    if (!files.count(file)) files[file] = Read(file);
    enabledFiles.push_back(file);
  });
}

void NavMesh::OnDisable() {
  if (const auto at = std::find(enabledFiles.begin(), enabledFiles.end(), file); at != enabledFiles.end())
    enabledFiles.erase(at);
}

uint32_t Navigation::Area(std::string_view name) {
  const Loaded* loaded = Current();
  for (size_t i = 1; loaded && i < loaded->areas.size(); ++i)
    if (loaded->areas[i] == name) return 1u << i;
  if (loaded) LogWarning("[Navigation] the mesh has no area {}", name);
  return 0;
}

std::optional<vec3> Navigation::Nearest(vec3 point, float radius, uint32_t areas) {
  const Loaded* loaded = Current();
  const MeshPoint meshPoint = loaded ? Find(*loaded, point, radius, FilterFor(areas)) : MeshPoint();
  return meshPoint.poly ? std::optional(meshPoint.point) : std::nullopt;
}

RouteStatus Navigation::Route(vec3 from, vec3 to, std::vector<vec3>& corners, uint32_t areas) {
  corners.clear();
  const Loaded* loaded = Current();
  if (!loaded) return RouteStatus::None;
  const dtQueryFilter filter = FilterFor(areas);
  constexpr float maxOffset = 20;  // metres that either end may be away from the mesh
  const MeshPoint start = Find(*loaded, from, maxOffset, filter), end = Find(*loaded, to, maxOffset, filter);
  if (!start.poly || !end.poly) return RouteStatus::None;
  static dtPolyRef polygons[2048];
  int count = 0;
  const dtStatus status = loaded->query->findPath(start.poly, end.poly, &start.point.x, &end.point.x, &filter, polygons,
                                                  &count, int(std::size(polygons)));
  if (dtStatusFailed(status) || !count) return RouteStatus::None;
  vec3 reachableEnd = end.point;
  const bool complete = polygons[count - 1] == end.poly;
  if (!complete) loaded->query->closestPointOnPoly(polygons[count - 1], &end.point.x, &reachableEnd.x, nullptr);
  static vec3 found[std::size(polygons) + 1];  // at most one per polygon, plus the end
  int cornerCount = 0;
  loaded->query->findStraightPath(&start.point.x, &reachableEnd.x, polygons, count, &found[0].x, nullptr, nullptr,
                                  &cornerCount, int(std::size(found)));
  corners.assign(found, found + cornerCount);
  return complete ? RouteStatus::Complete : RouteStatus::Partial;
}

float Navigation::DistanceToEdge(vec3 point, float maxDistance, uint32_t areas) {
  const Loaded* loaded = Current();
  const dtQueryFilter filter = FilterFor(areas);
  constexpr float maxOffset = 5;  // metres that the point may be away from the mesh
  const MeshPoint meshPoint = loaded ? Find(*loaded, point, maxOffset, filter) : MeshPoint();
  if (!meshPoint.poly) return 0;
  float distance = maxDistance;
  vec3 hit, normal;
  loaded->query->findDistanceToWall(meshPoint.poly, &meshPoint.point.x, maxDistance, &filter, &distance, &hit.x,
                                    &normal.x);
  return distance;
}

std::vector<vec3> Navigation::Triangles(uint32_t areas) {
  std::vector<vec3> corners;
  const Loaded* loaded = Current();
  for (int t = 0; loaded && t < loaded->mesh->getMaxTiles(); ++t) {
    const dtMeshTile* tile = const_cast<const dtNavMesh*>(loaded->mesh)->getTile(t);
    if (!tile->header) continue;
    for (int i = 0; i < tile->header->polyCount; ++i) {
      const dtPoly& poly = tile->polys[i];
      if (!(poly.flags & areas)) continue;
      const auto corner = [&](int k) {
        return vec3(tile->verts[poly.verts[k] * 3], tile->verts[poly.verts[k] * 3 + 1],
                    tile->verts[poly.verts[k] * 3 + 2]);
      };
      for (int k = 2; k < poly.vertCount; ++k) corners.insert(corners.end(), {corner(0), corner(k - 1), corner(k)});
    }
  }
  return corners;
}

}  // namespace engine
