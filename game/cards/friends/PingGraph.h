#pragma once
#include "game/Game.h"

// Shows the quality of the connection as a number of bars.
class PingGraph : public Component {
 public:
  static constexpr int pingForFullBars = 30, pingForNoBars = 300;  // milliseconds
  static constexpr int RunInterval = 5;                            // seconds

  std::vector<Ref<SceneObject>> pingObjects;  // the first one shows one bar, the next one two …

  void UpdatePing(int ping);
  int GetBarsForPing(int ping) const;
  static int GetBarsForPing(int ping, int pingForFullBars, int pingForNoBars, int availableBars);
  void UpdatePingBars(int pingBarToActivate);  // an index into pingObjects; −1 = none

  void OnStart() override;
  MEMBERS(PingGraph, Component, pingObjects)

 private:
  Routine StartupAnimation();
  Routine KeepUpdating();  // with the ping of the card game's connection
};
