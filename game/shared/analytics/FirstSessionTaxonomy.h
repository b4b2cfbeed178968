#pragma once
#include "game/shared/core/Singleton.h"

// Reports, for the player's very first run, how long the start took and how long he hesitated between his presses. The
// report is sent whenever the game goes to the background, until he has completed a level.
class FirstSessionTaxonomy : public StrictSingleton<FirstSessionTaxonomy> {
 public:
  void OnCreate() override;
  void OnUpdate() override;
  void OnPause(bool paused) override;
  MEMBERS(FirstSessionTaxonomy, Component)

 private:
  void OnEventSent(const std::string& name);
  void Report() const;

  std::string _sessionId;
  double _startupSeconds = -1, _firstViewRealtime = -1, _lastInteractionRealtime = 0;  // since the program began
  double _idleSum = 0;
  int _idleCount = 0;
  bool _reportingDisabled = false;
};
