#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

// The skid marks on the road. All cars of a scene share them, and new marks replace the oldest ones.
class VKX_Skidmarks : public Component {
 public:
  static VKX_Skidmarks& Instance();  // of the scene; created if there is none

  // Continues from the mark with the number `last`; −1 begins a new track. Returns the number for the next call.
  int AddSkidMark(vec3 position, vec3 normal, float intensity, int last);

  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(VKX_Skidmarks, Component)

 private:
  static constexpr int pieceCount = 12, marksInPiece = 256;
  static constexpr float width = 0.22f;          // metres
  static constexpr float minMarkLength = 0.25f;  // metres from one mark to the next, at least

  struct Mark {
    vec3 left{0}, right{0}, middle{0};
    float darkness = 0;  // 0 to 1
    float along = 0;     // metres from the start of the track
    // The first mark of a track, which only gets its sides when the second one follows.
    bool begins = true;
  };
  struct Piece {  // marks that are drawn as one mesh, which is only uploaded after a change
    std::shared_ptr<Mesh> mesh;
    MeshData shape;
    bool changed = false;
  };
  void Draw(int number, const Mark& from, const Mark& to);

  std::vector<Mark> marks;
  std::vector<Piece> pieces;
  int count = 0;  // of all marks ever made
};
