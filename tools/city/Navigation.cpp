#include "tools/city/Navigation.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <Recast.h>

#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/base/Parallel.h"

using namespace engine;

namespace {

constexpr float voxel = 0.5f;        // metres; the width of a cell
constexpr float voxelHeight = 0.1f;  // metres
constexpr float tileSize = 128;      // metres
// In cells: the mesh ends a metre before the kerbs, which TargetGenerator.cpp allows for.
constexpr int kerbMargin = int(1 / voxel);
constexpr int tileBorder = kerbMargin + 3;  // cells around each tile that are only needed to build it
static_assert(int(tileSize / voxel) * voxel == tileSize, "there would be gaps between the tiles");
static_assert(kerbMargin * voxel == 1, "the mesh would not end a metre before the kerbs");
constexpr float headroom = 2.5f;      // metres of free space above the ground
constexpr float highestStep = 0.4f;   // metres that a car can climb
constexpr int areaMergeHeight = 3;    // voxels; if two areas are this close in height, the later one counts
constexpr int smallestRegion = 16;    // cells; smaller regions are dropped
constexpr int joinedBelow = 400;      // cells; smaller regions are joined with a neighbour
constexpr float maxEdgeError = 1.1f;  // cells that the edge of a polygon may be off
constexpr float longestSide = 24;     // metres; of a polygon

struct Ground {
  std::vector<float> corners;  // nine values per triangle
  std::vector<unsigned char> areas;
};

template <class T, void (*Free)(T*)>
struct RecastDeleter {
  void operator()(T* t) const { Free(t); }
};
template <class T, void (*Free)(T*)>
using RecastPtr = std::unique_ptr<T, RecastDeleter<T, Free>>;

std::string BuildTile(const Ground& ground, vec3 low, vec3 high, int x, int y) {
  rcContext context(false);
  rcConfig c{};
  c.cs = voxel;
  c.ch = voxelHeight;
  c.width = c.height = int(tileSize / voxel) + 2 * tileBorder;
  const float beyond = tileBorder * voxel;
  const vec3 from(low.x + float(x) * tileSize - beyond, low.y, low.z + float(y) * tileSize - beyond);
  const vec3 to(from.x + tileSize + 2 * beyond, high.y, from.z + tileSize + 2 * beyond);

  RecastPtr<rcHeightfield, rcFreeHeightField> field(rcAllocHeightfield());
  RecastPtr<rcCompactHeightfield, rcFreeCompactHeightfield> compact(rcAllocCompactHeightfield());
  RecastPtr<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
  RecastPtr<rcPolyMesh, rcFreePolyMesh> mesh(rcAllocPolyMesh());
  rcCreateHeightfield(&context, *field, c.width, c.height, &from.x, &to.x, voxel, voxelHeight);
  bool hasTriangles = false;
  for (size_t t = 0; t < ground.areas.size(); ++t) {
    const float* p = &ground.corners[t * 9];
    const auto [lowX, highX] = std::minmax({p[0], p[3], p[6]});
    const auto [lowZ, highZ] = std::minmax({p[2], p[5], p[8]});
    if (highX < from.x || lowX > to.x || highZ < from.z || lowZ > to.z) continue;
    rcRasterizeTriangle(&context, p, p + 3, p + 6, ground.areas[t], *field, areaMergeHeight);
    hasTriangles = true;
  }
  const int climb = int(highestStep / voxelHeight), clearance = int(headroom / voxelHeight);
  if (!hasTriangles || !rcBuildCompactHeightfield(&context, clearance, climb, *field, *compact) ||
      !rcErodeWalkableArea(&context, kerbMargin, *compact) || !rcBuildDistanceField(&context, *compact) ||
      !rcBuildRegions(&context, *compact, tileBorder, smallestRegion, joinedBelow) ||
      !rcBuildContours(&context, *compact, maxEdgeError, int(longestSide / voxel), *contours) || !contours->nconts ||
      !rcBuildPolyMesh(&context, *contours, DT_VERTS_PER_POLYGON, *mesh) || !mesh->npolys)
    return "";
  // One bit per area. BuildNavigation() makes sure that there are enough.
  for (int i = 0; i < mesh->npolys; ++i) mesh->flags[i] = static_cast<unsigned short>(1 << mesh->areas[i]);

  dtNavMeshCreateParams p{};
  p.verts = mesh->verts;
  p.vertCount = mesh->nverts;
  p.polys = mesh->polys;
  p.polyAreas = mesh->areas;
  p.polyFlags = mesh->flags;
  p.polyCount = mesh->npolys;
  p.nvp = mesh->nvp;
  p.walkableHeight = headroom;
  p.walkableRadius = kerbMargin * voxel;
  p.walkableClimb = highestStep;
  p.tileX = x;
  p.tileY = y;
  p.cs = voxel;
  p.ch = voxelHeight;
  p.buildBvTree = true;
  std::copy_n(mesh->bmin, 3, p.bmin);
  std::copy_n(mesh->bmax, 3, p.bmax);
  unsigned char* data = nullptr;
  int size = 0;
  if (!dtCreateNavMeshData(&p, &data, &size)) return "";
  const std::string tile(reinterpret_cast<char*>(data), size_t(size));
  dtFree(data);
  return tile;
}

}  // namespace

std::string BuildNavigation(const Json& areas) {
  Ground ground;
  Json names = Json::array({""});  // 0 = no area
  Bounds bounds;
  for (const auto& [name, numbers] : areas.items()) {
    for (size_t i = 0; i + 8 < numbers.size(); i += 9) {
      vec3 corners[3];
      for (int k = 0; k < 9; ++k) corners[k / 3][k % 3] = numbers[i + size_t(k)].get<float>();
      for (const vec3& corner : corners) {
        bounds.Add(corner);
        ground.corners.insert(ground.corners.end(), &corner.x, &corner.x + 3);
      }
      ground.areas.push_back(static_cast<unsigned char>(names.size()));
    }
    names.push_back(name);
  }
  constexpr size_t bits = 16;  // of a polygon's flags
  if (names.size() > bits) throw std::runtime_error("the navigation mesh cannot tell so many lands apart");
  // Half a voxel more than a metre, so that flat ground is never exactly between two layers of voxels.
  const vec3 low = bounds.low - vec3(0, 1 + voxelHeight / 2, 0), high = bounds.high + vec3(0, 5, 0);
  const ivec2 tiles(glm::ceil(vec2(high.x - low.x, high.z - low.z) / tileSize));
  std::vector<std::string> built(size_t(tiles.x * tiles.y));
  ParallelFor(int(built.size()), [&](int i) { built[i] = BuildTile(ground, low, high, i % tiles.x, i / tiles.x); });
  Json packed = Json::array();
  for (const std::string& tile : built)
    if (!tile.empty()) packed.push_back(Json::binary({tile.begin(), tile.end()}));
  Log("navigation: {} tiles", packed.size());
  const std::vector<uint8_t> bytes =
      Json::to_cbor({{"origin", {low.x, low.y, low.z}}, {"tileSize", tileSize}, {"areas", names}, {"tiles", packed}});
  return {bytes.begin(), bytes.end()};
}
