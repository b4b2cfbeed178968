#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

class GoalLine;
class StartingGate;

// Dresses the gates of a race, whatever models the course brings: lamps that light up, rails of light along the
// banners, stripes on the road. What it makes is called "RaceGate_…" and shared by all gates.
struct RaceGateVisualPolisher {
  enum class SignalPhase { Idle, Count3, Count2, Count1, Go };

  struct StartGateHandle {
    std::vector<Ref<MeshRenderer>> LightMeshes;  // the three lamps
    std::vector<Ref<MeshRenderer>> GroundLines;  // painted by the course itself
    std::vector<Ref<MeshRenderer>> LedRails;
    bool HasExistingGroundLine = false, PlacedGroundStripe = false;
  };
  struct FinishGateHandle {
    std::vector<Ref<MeshRenderer>> LedRails;
    bool PlacedGroundStripe = false;
  };

  // Each may be called again: what is dressed already stays as it is. The rails of a gate are only in the handle of the
  // call that made them, so that one has to be kept.
  static std::shared_ptr<StartGateHandle> PolishStartGate(StartingGate* gate);
  static void EnsureStartGroundStripe(StartingGate* gate, const std::shared_ptr<StartGateHandle>& handle);
  static void SetStartGatePhase(const std::shared_ptr<StartGateHandle>& handle, SignalPhase phase);
  static std::shared_ptr<FinishGateHandle> PolishFinishGate(GoalLine* goalLine);
  static void EnsureFinishGroundStripe(GoalLine* goalLine, const std::shared_ptr<FinishGateHandle>& handle);
  static void SetFinishGateFlash(const std::shared_ptr<FinishGateHandle>& handle, bool flash);

  // The chequered band across the road, from above: 512 × 64.
  static Picture StripePicture(bool finish);
};
