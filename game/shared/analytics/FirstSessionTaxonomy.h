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
  // Since the program began; −1 = not yet.
  double _startupSeconds = -1, _firstViewRealtime = -1, _lastInteractionRealtime = 0;
  // Seconds without a click, and the number of clicks that ended them.
  double _idleSum = 0;
  int _idleCount = 0;
  bool _reportingDisabled = false;
};
