#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

class GoalLine;
class StartingGate;

// Decorates the gates of a race, whatever models the course uses: lamps that light up, LED rails along the banners,
// stripes on the road. Everything it creates is named "RaceGate_…"; materials and meshes are shared by all gates.
struct RaceGateVisualPolisher {
  enum class SignalPhase { Idle, Count3, Count2, Count1, Go };

  struct StartGateHandle {
    std::vector<Ref<MeshRenderer>> LightMeshes;  // each with all three lamps
    std::vector<Ref<MeshRenderer>> GroundLines;  // part of the course's own model
    std::vector<Ref<MeshRenderer>> LedRails;
    bool HasExistingGroundLine = false, PlacedGroundStripe = false;
  };
  struct FinishGateHandle {
    std::vector<Ref<MeshRenderer>> LedRails;
    bool PlacedGroundStripe = false;
  };

  // All of these can be called again; parts that are already decorated stay as they are. Keep the handle of the call
  // that decorated the banner: only that one contains the gate's rails.
  static std::shared_ptr<StartGateHandle> PolishStartGate(StartingGate* gate);
  static void EnsureStartGroundStripe(StartingGate* gate, const std::shared_ptr<StartGateHandle>& handle);
  static void SetStartGatePhase(const std::shared_ptr<StartGateHandle>& handle, SignalPhase phase);
  static std::shared_ptr<FinishGateHandle> PolishFinishGate(GoalLine* goalLine);
  static void EnsureFinishGroundStripe(GoalLine* goalLine, const std::shared_ptr<FinishGateHandle>& handle);
  static void SetFinishGateFlash(const std::shared_ptr<FinishGateHandle>& handle, bool flash);

  // The chequered band across the road, seen from above; 512 × 64 pixels.
  static Picture StripePicture(bool finish);
};
