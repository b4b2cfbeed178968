#pragma once

// Slows the game's clock, or stops it, for as long as somebody needs that. A window has one as a member: time runs
// again however that window went. Of several holds the slowest counts. Nobody else writes Time::scale.
//
//   TimeHold hold;                                        // in the class
//   void OnEnable() override { hold.Hold(); }
//   void OnDisable() override { hold.Release(); }
class TimeHold {
 public:
  TimeHold() = default;
  ~TimeHold() { Release(); }
  TimeHold(const TimeHold&) : TimeHold() {}  // a copied window holds nothing yet
  TimeHold& operator=(const TimeHold&) { return *this; }

  void Hold(float speed = 0);  // 0 stops the clock, 0.2 is slow motion; a second call changes the speed
  void Release();
  bool Holding() const;
};
