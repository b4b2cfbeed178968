#include "game/driving/vehicles/kit/VKX_Skidmarks.h"

REGISTER(VKX_Skidmarks)

VKX_Skidmarks& VKX_Skidmarks::Instance() {
  if (VKX_Skidmarks* found = Find<VKX_Skidmarks>()) return *found;
  return *(new SceneObject("SkidMarks"))->Add<VKX_Skidmarks>();
}

void VKX_Skidmarks::OnCreate() {
  marks.resize(pieceCount * marksInPiece);
  pieces.resize(pieceCount);
  for (Piece& piece : pieces) {
    piece.shape.vertices.resize(marksInPiece * 4);
    for (uint32_t i = 0; i < marksInPiece; ++i)
      for (const uint32_t corner : {0, 2, 1, 1, 2, 3}) piece.shape.indices.push_back(i * 4 + corner);
    // Marks can be anywhere.
    piece.shape.parts = {{"skid", 0, uint32_t(piece.shape.indices.size()), {vec3(-1e4f), vec3(1e4f)}}};
  }
}

int VKX_Skidmarks::AddSkidMark(vec3 position, vec3 normal, float intensity, int last) {
  constexpr float aboveRoad = 0.015f;  // metres; otherwise it would flicker
  constexpr float maxLength = 10;      // metres; no car is that fast, so it has been moved, as by a rewind
  const int capacity = int(marks.size());
  const bool continues = last >= 0 && count - last < capacity &&  // newer marks may have replaced the last one
                         glm::distance(marks[last % capacity].middle, position) < maxLength;
  Mark mark;
  mark.middle = position + normal * aboveRoad;
  mark.darkness = Clamp01(intensity);
  if (continues) {
    Mark& from = marks[last % capacity];
    const vec3 way = mark.middle - from.middle;
    const float length = glm::length(way);
    if (length < minMarkLength) return last;
    const vec3 side = glm::normalize(glm::cross(normal, way)) * (width / 2);
    mark.left = mark.middle - side;
    mark.right = mark.middle + side;
    mark.along = from.along + length;
    mark.begins = false;
    if (from.begins) {
      from.left = from.middle - side;
      from.right = from.middle + side;
      from.darkness = 0;
    }
    Draw(count, from, mark);
  } else
    Draw(count, mark, mark);  // nothing to show yet, but it replaces the oldest mark
  marks[count % capacity] = mark;
  return count++;
}

void VKX_Skidmarks::Draw(int number, const Mark& from, const Mark& to) {
  const int place = number % int(marks.size());
  Piece& piece = pieces[place / marksInPiece];
  Vertex* corner = &piece.shape.vertices[size_t(place % marksInPiece) * 4];
  for (const Mark* mark : {&from, &to})
    for (const float side : {-1.f, 1.f}) {
      corner->position = side < 0 ? mark->left : mark->right;
      corner->colour[3] = uint8_t(mark->darkness * 255);
      corner->uv = {side, mark->along};
      ++corner;
    }
  piece.changed = true;
}

void VKX_Skidmarks::OnLateUpdate() {
  for (Piece& piece : pieces) {
    if (!piece.changed) continue;
    piece.changed = false;
    if (piece.mesh) {
      piece.mesh->Set(piece.shape);
      continue;
    }
    piece.mesh = std::make_shared<Mesh>(piece.shape);
    MeshRenderer* renderer = object->Add<MeshRenderer>();
    renderer->castsShadow = false;
    renderer->SetMesh(piece.mesh);
  }
}
