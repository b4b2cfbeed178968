#pragma once
#include "game/shared/core/Singleton.h"

// Reports how long the very first start took, and how long the player hesitated between clicks. Sent whenever the game
// goes to the background, until the player has completed a level.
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
  // Seconds since the program began; −1 = not yet.
  double _startupSeconds = -1, _firstViewRealtime = -1, _lastInteractionRealtime = 0;
  double _idleSum = 0;  // seconds from one click to the next, added up
  int _idleCount = 0;   // clicks
  bool _reportingDisabled = false;
};
