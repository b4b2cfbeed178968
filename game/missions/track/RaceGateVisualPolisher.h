/*
 * Declares a set of static functions that keep nothing between calls. What belongs to one gate
 * lives in a handle: a Polish function returns it, and the Ensure and Set functions take it back.
 * Start and finish have handles of different types, so one can't be passed for the other.
 */
#pragma once
#include "game/Game.h"

class GoalLine;
class StartingGate;

// Dresses the gates of a race: lamps that light up, rails of light, stripes on the road.
struct RaceGateVisualPolisher {
  enum class SignalPhase { Idle, Count3, Count2, Count1, Go };

  struct StartGateHandle {
    std::vector<Ref<Component>> LightMeshes, GroundLines, LedRails;
    bool HasExistingGroundLine = false, PlacedGroundStripe = false;
  };
  struct FinishGateHandle {
    std::vector<Ref<Component>> LedRails;
    bool PlacedGroundStripe = false;
  };

  static std::shared_ptr<StartGateHandle> PolishStartGate(StartingGate* gate);
  static void EnsureStartGroundStripe(StartingGate* gate, const std::shared_ptr<StartGateHandle>& handle);
  static void SetStartGatePhase(const std::shared_ptr<StartGateHandle>& handle, SignalPhase phase);
  static std::shared_ptr<FinishGateHandle> PolishFinishGate(GoalLine* goalLine);
  static void EnsureFinishGroundStripe(GoalLine* goalLine, const std::shared_ptr<FinishGateHandle>& handle);
  static void SetFinishGateFlash(const std::shared_ptr<FinishGateHandle>& handle, bool flash);
};
