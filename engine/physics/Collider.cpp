#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>

#include "engine/assets/Content.h"
#include "engine/assets/MeshData.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Shared.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(Collider)
REGISTER(BoxCollider)
REGISTER(SphereCollider)
REGISTER(CapsuleCollider)
REGISTER(MeshCollider)

void Collider::OnEnable() { PhysicsWorld::Get().Add(*this); }
void Collider::OnDisable() { PhysicsWorld::Get().Remove(*this); }

Bounds Collider::GetBounds() const {
  if (!scaled.shape) return {transform->WorldPosition(), transform->WorldPosition()};
  btVector3 low, high;
  scaled.shape->getAabb(PoseOf(*transform, scaled.centre), low, high);
  return {FromBullet(low), FromBullet(high)};
}

vec3 Collider::ClosestPoint(vec3 point) const {
  if (!scaled.shape || !scaled.shape->isConvex()) return GetBounds().Nearest(point);
  btSphereShape pointShape(0.001f);
  btVoronoiSimplexSolver simplex;
  btGjkPairDetector detector(&pointShape, static_cast<const btConvexShape*>(scaled.shape.get()), &simplex, nullptr);
  btGjkPairDetector::ClosestPointInput input;
  input.m_transformA = btTransform(btQuaternion::getIdentity(), ToBullet(point));
  input.m_transformB = PoseOf(*transform, scaled.centre);
  btPointCollector result;
  detector.getClosestPoints(input, result, nullptr);
  return result.m_hasResult && result.m_distance > 0 ? FromBullet(result.m_pointInWorld) : point;
}

Collider::Shape BoxCollider::MakeShape(vec3 scale) const {
  constexpr float minHalfSize = 0.005f;  // metres: no box is thinner than a centimetre
  constexpr float maxMargin = 0.02f;     // metres
  const vec3 half = glm::max(glm::abs(size * scale) * 0.5f, vec3(minHalfSize));
  auto box = std::make_unique<btBoxShape>(ToBullet(half));
  box->setMargin(std::min(maxMargin, std::min({half.x, half.y, half.z}) * 0.5f));
  return {std::move(box), centre * scale, nullptr};
}

Collider::Shape SphereCollider::MakeShape(vec3 scale) const {
  return {std::make_unique<btSphereShape>(radius * std::max({scale.x, scale.y, scale.z})), centre * scale, nullptr};
}

Collider::Shape CapsuleCollider::MakeShape(vec3 scale) const {
  const float scaledRadius = radius * std::max(scale.x, scale.z);
  return {std::make_unique<btCapsuleShape>(scaledRadius, std::max(0.01f, height * scale.y - 2 * scaledRadius)),
          centre * scale, nullptr};
}

namespace {

struct Triangles {
  std::vector<btVector3> corners;
  std::vector<int> indices;
  btTriangleIndexVertexArray array;
  btTriangleInfoMap edges;                            // keeps sliding bodies from catching on edges inside the mesh
  std::unique_ptr<btBvhTriangleMeshShape> treeOwner;  // owns the search tree that all shapes of this mesh use
};

// Caches the triangles of static meshes: they take long to prepare, and are needed again and again while parts of the
// city are activated and deactivated. Cleared when memory runs low; shapes in use keep their triangles.
struct PreparedMeshes {
  std::unordered_map<std::string, std::shared_ptr<Triangles>> byNameAndScale;

  PreparedMeshes() {
    App::lowMemory.Add([this] { byNameAndScale.clear(); });
  }
};

PreparedMeshes& Prepared() {
  static PreparedMeshes prepared;
  return prepared;
}

Collider::Shape ShapeFrom(const std::shared_ptr<Triangles>& triangles) {
  auto shape = std::make_unique<btBvhTriangleMeshShape>(&triangles->array, true, false);  // false: builds no tree
  shape->setOptimizedBvh(triangles->treeOwner->getOptimizedBvh());
  shape->setTriangleInfoMap(&triangles->edges);
  return {std::move(shape), vec3(0), triangles};
}

std::shared_ptr<const MeshData> LoadFile(std::string_view path) {
  static SharedAssets<const MeshData> files;
  return files.Get(path, [](std::string_view name) {
    return std::make_shared<const MeshData>(MeshData::Parse(Content::ReadOrThrow(Resources::FileOf(name, "mesh"))));
  });
}

// The triangles of a mesh file, or of one of its parts.
std::shared_ptr<Triangles> ReadTriangles(const std::string& mesh, vec3 scale) {
  static std::shared_ptr<const MeshData> file;  // kept, since consecutive colliders often use the same one
  static std::string filePath;
  static std::unordered_map<std::string_view, const MeshPart*> parts;
  const size_t hash = mesh.find('#');
  const std::string path = mesh.substr(0, hash);
  if (!file || filePath != path) {
    file = LoadFile(path);
    filePath = path;
    parts.clear();
    for (const MeshPart& part : file->parts) parts.emplace(part.material, &part);
  }
  uint32_t first = 0, count = uint32_t(file->indices.size());
  if (hash != std::string::npos) {
    const auto part = parts.find(std::string_view(mesh).substr(hash + 1));
    if (part == parts.end()) throw std::runtime_error("no such part: " + mesh);
    first = part->second->first;
    count = part->second->count;
  }
  auto triangles = std::make_shared<Triangles>();
  triangles->corners.reserve(count);
  triangles->indices.reserve(count);
  for (uint32_t i = 0; i < count; ++i) {
    triangles->corners.push_back(ToBullet(file->vertices[file->indices[first + i]].position * scale));
    triangles->indices.push_back(int(i));
  }
  return triangles;
}

void BuildSearchTree(Triangles& triangles) {
  btIndexedMesh part;
  part.m_numTriangles = int(triangles.indices.size() / 3);
  part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(triangles.indices.data());
  part.m_triangleIndexStride = 3 * sizeof(int);
  part.m_numVertices = int(triangles.corners.size());
  part.m_vertexBase = reinterpret_cast<const unsigned char*>(triangles.corners.data());
  part.m_vertexStride = sizeof(btVector3);
  triangles.array.addIndexedMesh(part);
  triangles.treeOwner = std::make_unique<btBvhTriangleMeshShape>(&triangles.array, true);
  btGenerateInternalEdgeInfo(triangles.treeOwner.get(), &triangles.edges);
}

}  // namespace

Collider::Shape MeshCollider::MakeShape(vec3 scale) const {
  if (convex) {
    const auto triangles = ReadTriangles(mesh, scale);
    const std::vector<btVector3>& corners = triangles->corners;
    auto hull = std::make_unique<btConvexHullShape>(&corners[0][0], int(corners.size()), int(sizeof(btVector3)));
    hull->optimizeConvexHull();
    return {std::move(hull), vec3(0), nullptr};
  }
  const std::string nameAndScale = fmt::format("{} {} {} {}", mesh, scale.x, scale.y, scale.z);
  std::shared_ptr<Triangles>& cached = Prepared().byNameAndScale[nameAndScale];
  if (!cached) {
    const std::shared_ptr<Triangles> triangles = ReadTriangles(mesh, scale);
    BuildSearchTree(*triangles);
    cached = triangles;
  }
  return ShapeFrom(cached);
}

}  // namespace engine
